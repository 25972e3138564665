/*
 * Finds the recording in a file, which is either the whole file or an entry of the list in a
 * self-playing program. The list consists of the entries and a tail with their number and the
 * list's position, so it is read from its end: FindTail looks for the tail, and ReadExeDirectory
 * goes from there to the entries. StoreExeDirectory creates the same layout.
 */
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
            EncryptedBody::IsMark(head.header.formatMark));
}

// Returns where the signatures of a program start, or 0 if it has none. They are the last part of a signed
// file.
int64_t SignaturesOf(const ByteSource& file)
{
    constexpr int64_t HeaderPointer = 0x3C, SmallDirectories = 120, LargeDirectories = 136,
                      SignatureEntry = 4 * 8;
    constexpr uint32_t Signature = 0x4550; // "PE"
    constexpr uint16_t Large = 0x20B;      // the format of 64-bit programs
    const auto header = int64_t(ByteReader(file, HeaderPointer).Get<uint32_t>());
    if (ByteReader(file, header).Get<uint32_t>() != Signature) return 0;
    const bool isLarge = ByteReader(file, header + 24).Get<uint16_t>() == Large;
    // This entry holds a position in the file and not an address in memory, so it needs no
    // conversion.
    return ByteReader(file, header + (isLarge ? LargeDirectories : SmallDirectories) + SignatureEntry)
        .Get<uint32_t>();
}

// Returns the record that ends the list, or nothing.
std::optional<Tail> FindTail(const ByteSource& file)
{
    const auto tailBefore = [&](int64_t end) {
        // A file that is too short gives a tail of zeros, which has no marker.
        const auto tail = ByteReader(file, end - int64_t(sizeof(Tail))).Get<Tail>();
        return tail.marker == Marker ? std::optional(tail) : std::nullopt;
    };
    if (const auto tail = tailBefore(file.Size())) return tail;
    // The signatures start at a multiple of 8.
    const int64_t signatures = SignaturesOf(file);
    // Up to 7 bytes of padding can follow the tail. If the signatures start at 4096, it ends
    // between 4089 and 4096.
    for (int64_t end = signatures; signatures && end > signatures - 8; --end)
        if (const auto tail = tailBefore(end)) return tail;
    return {};
}

} // namespace

std::optional<ExeDirectory> ReadExeDirectory(const ByteSource& file)
{
    const auto found = FindTail(file);
    if (!found) return {};
    const Tail& tail = *found;
    ExeDirectory directory{.position = tail.position};
    ByteReader reader(file, tail.position);
    for (int left = reader.Count(tail.count, MaxEntries); left; --left) {
        const auto entry = reader.Get<ExeEntry>();
        // Adds with 64 bits, because the sum of two large 32-bit values would wrap around and
        // pass.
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
    // The position must be the one where the caller writes these bytes. It has 32 bits, so the
    // list must start below 4 GB.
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
