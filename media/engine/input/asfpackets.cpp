/*
 * Finds gaps in ASF files by following the packets' own bookkeeping. FindPackets reads the header
 * and leaves the stream at the first packet. PacketChecker must then get the packets in file
 * order, because it remembers how far the latest object of each stream has come and treats a jump
 * in numbers or offsets as a loss. Reader does the parsing, and its lasting failure flag lets
 * callers read several fields before they test once.
 */
#include "media/engine/input/asfpackets.h"

#include <cstring>
#include <fstream>
#include <map>
#include <optional>

#include "framework/text.h"

using namespace std::literals;

namespace {

// Reads little-endian numbers. After the first failure, all results are 0.
class Reader
{
public:
    explicit Reader(std::string_view bytes) : bytes(bytes) {}

    template<class Number>
    Number Get()
    {
        Number number{};
        if (const std::string_view taken = Take(sizeof number); !hasFailed)
            std::memcpy(&number, taken.data(), sizeof number);
        return number;
    }
    // Two bits contain the size of the number.
    uint32_t Sized(int kind)
    {
        return kind == 0 ? 0 : kind == 1 ? Get<uint8_t>() : kind == 2 ? Get<uint16_t>() : Get<uint32_t>();
    }
    std::string_view Take(size_t count)
    {
        hasFailed = hasFailed || count > bytes.size();
        if (hasFailed) return {};
        const std::string_view taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }
    size_t Left() const { return bytes.size(); }
    bool HasFailed() const { return hasFailed; }

private:
    // Only a view, so the string given to the constructor must outlive the reader and the pieces
    // it returns.
    std::string_view bytes;
    bool hasFailed = false;
};

// The suffix sv keeps the full length, since a plain C string would end at the first zero byte.
constexpr std::string_view HeaderId = "\x30\x26\xB2\x75\x8E\x66\xCF\x11\xA6\xD9\x00\xAA\x00\x62\xCE\x6C"sv,
                           PropertiesId =
                               "\xA1\xDC\xAB\x8C\x47\xA9\xCF\x11\x8E\xE4\x00\xC0\x0C\x20\x53\x65"sv,
                           DataId = "\x36\x26\xB2\x75\x8E\x66\xCF\x11\xA6\xD9\x00\xAA\x00\x62\xCE\x6C"sv;
constexpr size_t IdBytes = 16, MaxHeaderBytes = 64 << 20, MaxPacketBytes = 1 << 20;

// A picture or a piece of sound, which may be divided between several packets.
struct MediaObject
{
    uint32_t number = 0;
    // A size of 0 also means that no object is known yet; `present` is where the latest piece
    // ended.
    size_t bytes = 0, present = 0;
};

class PacketChecker
{
public:
    explicit PacketChecker(int64_t preroll) : preroll(preroll) {}

    // Returns false if something is missing before the packet or inside it.
    bool Check(std::string_view packet);
    // Returns the time of the last readable piece in milliseconds.
    int64_t Time() const { return time; }

private:
    bool CheckPayload(Reader& reader, int fieldKinds, int lengthKind, size_t padding);
    bool Add(MediaObject& object, uint32_t number, uint32_t mask, size_t offset, size_t count, size_t whole);

    // Ignores times that are far from the packet's time, because they are damaged.
    void SetTime(int64_t stored)
    {
        constexpr int64_t farthest = 60'000;
        // With a preroll of 3000 and a send time of 10000, a stored 13000 gives 10000, while
        // 200000 is ignored and the old time stays.
        if (std::abs(stored - preroll - sendTime) < farthest) time = stored - preroll;
    }

    const int64_t preroll;
    int64_t sendTime = 0, time = 0;
    std::optional<bool> areCorrected;  // the same for all packets of a file
    std::map<int, MediaObject> latest; // by stream number
};

bool PacketChecker::Check(std::string_view packet)
{
    Reader reader(packet);
    int lengthKinds = reader.Get<uint8_t>();
    const bool isCorrected = lengthKinds & 0x80;
    if (isCorrected != areCorrected.value_or(isCorrected)) return false;
    areCorrected = isCorrected;
    if (isCorrected) {
        // There are no other kinds of error correction.
        if (lengthKinds != 0x82 || reader.Get<uint16_t>() != 0) return false;
        lengthKinds = reader.Get<uint8_t>();
    }
    const int fieldKinds = reader.Get<uint8_t>();
    const bool hasSeveral = lengthKinds & 1;
    // These two values aren't needed, but reading them moves the reader on to the padding.
    reader.Sized(lengthKinds >> 5 & 3);
    reader.Sized(lengthKinds >> 1 & 3);
    const size_t padding = reader.Sized(lengthKinds >> 3 & 3);
    sendTime = reader.Get<uint32_t>();
    reader.Get<uint16_t>(); // the duration
    // The low six bits are the number of payloads and the top two the kind of their length fields:
    // 0x82 means two payloads with 16-bit lengths.
    const int count = hasSeveral ? reader.Get<uint8_t>() : 1;
    if (fieldKinds >> 6 != 1) return false;
    // Also reads the payloads after a gap, because the next packet continues the last one.
    bool isWhole = true;
    for (int payload = 0; !reader.HasFailed() && payload < (hasSeveral ? count & 0x3F : 1); ++payload)
        isWhole &= CheckPayload(reader, fieldKinds, hasSeveral ? count >> 6 : 0, padding);
    return isWhole && !reader.HasFailed();
}

bool PacketChecker::CheckPayload(Reader& reader, int fieldKinds, int lengthKind, size_t padding)
{
    constexpr uint32_t masks[] = {0, 0xFF, 0xFFFF, 0xFFFFFFFF};
    const int stream = reader.Get<uint8_t>() & 0x7F, numberKind = fieldKinds >> 4 & 3;
    const uint32_t number = reader.Sized(numberKind), offset = reader.Sized(fieldKinds >> 2 & 3);
    const size_t facts = reader.Sized(fieldKinds & 3);
    constexpr size_t SeveralSmallObjects = 1;
    size_t whole = 0;
    if (facts == SeveralSmallObjects) {
        reader.Get<uint8_t>();
    } else if (facts >= 8) {
        whole = reader.Get<uint32_t>();
        SetTime(reader.Get<uint32_t>());
        reader.Take(facts - 8);
    } else if (facts > 0) {
        return false;
    }
    // A payload without its own length extends to the padding: with 1000 bytes left and 100 of
    // padding, it has 900.
    const size_t rest = reader.Left() > padding ? reader.Left() - padding : 0;
    const size_t count = lengthKind ? reader.Sized(lengthKind) : rest;
    Reader data(reader.Take(count));
    // Leaves before `latest` is touched, so a truncated payload can't spoil the state of its
    // stream.
    if (reader.HasFailed()) return false;
    MediaObject& object = latest[stream];
    if (facts != SeveralSmallObjects)
        return facts == 0 || Add(object, number, masks[numberKind], offset, count, whole);
    // For grouped small objects, the offset field holds the time instead. Each object follows its
    // one-byte size, and their numbers count up from the first, wrapping at the field's width:
    // 254, 255, 0 for one byte.
    SetTime(offset);
    bool isWhole = true;
    for (uint32_t next = number; !data.HasFailed() && data.Left() > 0; ++next) {
        const size_t size = data.Get<uint8_t>();
        data.Take(size);
        isWhole &= Add(object, next & masks[numberKind], masks[numberKind], 0, size, size);
    }
    return isWhole && !data.HasFailed();
}

bool PacketChecker::Add(MediaObject& object, uint32_t number, uint32_t mask, size_t offset, size_t count,
                        size_t whole)
{
    const bool isFirst = object.bytes == 0, isNew = isFirst || number != object.number;
    // Pieces of a 3000-byte object 7 may start at 0, 1400 and 2800; then object 8 must start at 0.
    // If the piece at 1400 is lost, 2800 doesn't match `present` and the result is false.
    const bool follows =
        isFirst ? offset == 0
        : isNew ? offset == 0 && object.present == object.bytes && number == ((object.number + 1) & mask)
                : offset == object.present && whole == object.bytes;
    // Stored even after a gap, so that one loss isn't reported again for each later piece.
    object = {number, whole, offset + count};
    return follows && object.present <= whole;
}

struct PacketTable
{
    int64_t position = 0, count = 0, preroll = 0;
    size_t bytes = 0; // of each packet
};

CString ReadBytes(std::ifstream& file, size_t count)
{
    CString bytes(count, '\0');
    file.read(bytes.data(), std::streamsize(count));
    bytes.resize(size_t(file.gcount()));
    return bytes;
}

// Returns nothing if the file has another format.
std::optional<PacketTable> FindPackets(std::ifstream& file)
{
    const CString start = ReadBytes(file, 30);
    Reader reader(start);
    if (reader.Take(IdBytes) != HeaderId) return {};
    const uint64_t headerBytes = reader.Get<uint64_t>();
    // The size includes the 30 bytes already read, so a smaller one would make the subtraction
    // below wrap around.
    if (headerBytes < start.size() || headerBytes > MaxHeaderBytes) return {};
    const CString header = ReadBytes(file, size_t(headerBytes) - start.size());

    PacketTable table;
    for (Reader objects(header); !objects.HasFailed() && objects.Left() > 0;) {
        const std::string_view id = objects.Take(IdBytes);
        const uint64_t size = objects.Get<uint64_t>();
        // The size includes the 24 bytes of id and size. A smaller value asks for SIZE_MAX bytes,
        // which fails and ends the loop.
        Reader object(objects.Take(size < 24 ? SIZE_MAX : size_t(size) - 24));
        if (id != PropertiesId) continue;
        object.Take(56);
        table.preroll = object.Get<int64_t>();
        object.Take(4);
        table.bytes = object.Get<uint32_t>();
        // Both packet sizes must agree, because positions are calculated from one fixed size.
        if (object.Get<uint32_t>() != table.bytes) return {};
    }
    const CString data = ReadBytes(file, 50);
    Reader dataReader(data);
    if (dataReader.Take(IdBytes) != DataId || table.bytes == 0 || table.bytes > MaxPacketBytes) return {};
    dataReader.Take(24);
    table.count = dataReader.Get<int64_t>(); // 0 if the number is unknown
    table.position = int64_t(headerBytes) + 50;
    return table;
}

} // namespace

bool IsCutShortAsf(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    const std::optional<PacketTable> table = FindPackets(file);
    if (!table) return false;
    // If the header reads met the end of the file, the stream has failed and tellg would return -1
    // without this.
    file.clear();
    file.seekg(0, std::ios::end);
    const int64_t present = int64_t(file.tellg()) - table->position;
    // Only whole packets count: 9500 bytes hold nine of 1000, so ten announced ones are too many.
    // An unknown count of 0 gives false.
    return table->count > present / int64_t(table->bytes);
}

bool HasLostAsfPackets(const std::filesystem::path& path, int64_t from, int64_t to)
{
    std::ifstream file(path, std::ios::binary);
    const std::optional<PacketTable> table = FindPackets(file);
    if (!table) return false;
    PacketChecker checker(table->preroll);
    for (int64_t number = 0; table->count == 0 || number < table->count; ++number) {
        const CString packet = ReadBytes(file, table->bytes);
        const int64_t before = checker.Time();
        // A missing packet is a loss only if it was announced. `from` doesn't matter here, as
        // everything after the last time is gone.
        if (packet.size() < table->bytes) return table->count > 0 && before <= to;
        const bool isWhole = checker.Check(packet);
        // Compares the time before this packet, since a gap may begin inside the range and end
        // after it.
        if (before > to) break;
        if (!isWhole && checker.Time() >= from) return true;
    }
    return false;
}
