#include "recfile/stored/exedirectory.h"

#include "recfile/encryptedbody.h"

namespace {

constexpr uint32_t Marker = 0x12345678;
constexpr size_t MaxEntries = 1000;

struct Tail
{
    uint32_t count, position, unused, marker;
};

bool IsRecording(const ByteSource& file, const RecordingPlace& place)
{
    RecordingHead head;
    return place.bytes >= VideoDataPosition && file.Read(place.position, &head, sizeof head) &&
           (head.header.formatMark == RecordingHeader().formatMark ||
            head.header.formatMark == EncryptedBody::Mark);
}

} // namespace

std::optional<ExeDirectory> ReadExeDirectory(const ByteSource& file)
{
    const auto tail = ByteReader(file, file.Size() - int64_t(sizeof(Tail))).Get<Tail>();
    if (tail.marker != Marker) return {};
    ExeDirectory directory{.position = tail.position};
    ByteReader reader(file, tail.position);
    for (int left = reader.Count(tail.count, MaxEntries); left; --left) {
        const auto entry = reader.Get<ExeEntry>();
        if (int64_t(entry.position) + entry.bytes > directory.position) return {};
        directory.entries.push_back(entry);
    }
    if (reader.Failed()) return {};
    return directory;
}

CString StoreExeDirectory(const ExeDirectory& directory)
{
    CString bytes;
    for (const ExeEntry& entry : directory.entries) bytes += BytesOf(entry);
    return bytes +=
           BytesOf(Tail{uint32_t(directory.entries.size()), uint32_t(directory.position), 0, Marker});
}

std::optional<RecordingPlace> FindRecording(const ByteSource& file)
{
    if (const RecordingPlace all{0, file.Size()}; IsRecording(file, all)) return all;
    if (const auto directory = ReadExeDirectory(file))
        for (const ExeEntry& entry : directory->entries)
            if (const RecordingPlace place{entry.position, entry.bytes}; IsRecording(file, place))
                return place;
    return {};
}
