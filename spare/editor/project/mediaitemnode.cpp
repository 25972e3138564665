#include "spare/editor/project/mediaitemnode.h"

#include <cstring>
#include <stdexcept>

namespace {

enum PartKind
{
    Items = 1,
    Numbers,
    Strings
};

// The position of a part's offset in the record and, for an array, the position of its length.
struct RecordPart
{
    PartKind kind;
    size_t offset, countOffset = 0;
};

struct RecordLayout
{
    size_t size;
    std::vector<size_t> texts; // the positions of their offsets
    std::vector<RecordPart> parts;
    std::vector<std::pair<size_t, int32_t>> startValues;
};

constexpr int32_t white = 0xFFFFFF;
constexpr int32_t simSun = int32_t(0xE5CCCECB); // the font's Chinese name in its code page

const std::vector<RecordLayout>& Layouts()
{
    static const RecordLayout shortRecord{16, {0}, {}, {{4, 1}, {8, 1}, {12, 25}}};
    static const std::vector<RecordLayout> layouts{
        {},
        {8, {0}},
        {8, {0}},
        {24, {0}, {{Items, 20}}, {{4, 1}, {12, 1}, {16, 3}}},
        {100, {0, 92}, {}, {{12, 1}, {16, 3}, {88, white}}},
        shortRecord,
        shortRecord,
        shortRecord,
        {8, {0}, {}, {{4, 10}}},
        {52, {0, 4, 28}, {}, {{16, 96}, {20, 96}, {36, 5}, {40, 5}, {44, white}}},
        {172,
         {0, 8, 96},
         {{Items, 152}, {Numbers, 160, 128}, {Numbers, 156, 132}},
         {{12, 2},
          {16, 1},
          {20, 1},
          {24, 18},
          {52, simSun},
          {84, 1},
          {88, 3},
          {104, 1},
          {108, 3},
          {112, 1},
          {116, 1},
          {120, 1},
          {124, 1},
          {128, 15},
          {132, 5},
          {136, 3},
          {148, 2},
          {164, 1}}},
        {148,
         {0, 144},
         {},
         {{4, 2},
          {8, -1},
          {12, -1},
          {16, -1},
          {20, -1},
          {24, 21},
          {28, 88},
          {32, -1},
          {36, -1},
          {40, 5},
          {48, 1},
          {52, 12},
          {80, simSun},
          {120, -1},
          {124, -1},
          {128, -1},
          {132, -1},
          {136, -1},
          {140, -1}}},
        {20, {0, 4}, {{Strings, 8, 12}, {Items, 16}}},
        {164,
         {0, 4, 8, 44},
         {{Items, 128}},
         {{16, 3},
          {20, 3},
          {24, 20},
          {28, 1},
          {32, 1},
          {48, 12},
          {76, simSun},
          {108, 1},
          {116, 2},
          {120, 1},
          {124, 2},
          {148, 1},
          {156, 1},
          {160, 3}}},
        {128,
         {0, 4, 48, 52},
         {},
         {{8, 60}, {12, 1}, {20, 1}, {24, 1}, {32, 2}, {36, 2}, {60, 1}, {64, 8}, {92, simSun}}},
    };
    return layouts;
}

int32_t NumberAt(std::string_view bytes, size_t offset)
{
    int32_t value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

void PutNumber(CString& bytes, size_t offset, size_t value)
{
    const int32_t number = int32_t(value);
    std::memcpy(bytes.data() + offset, &number, sizeof number);
}

// Returns the data of the part, or null if the record has none. Fails if the part is outside the data.
std::optional<std::string_view> PartAt(std::string_view blob, size_t offset)
{
    const uint32_t place = uint32_t(NumberAt(blob, offset));
    if (place == 0) return {};
    if (place >= blob.size()) throw std::out_of_range("part of a media item");
    return blob.substr(place);
}

CString TakeText(std::string_view& rest)
{
    const size_t end = rest.find('\0');
    if (end == rest.npos) throw std::out_of_range("text of a media item");
    const CString text(rest.substr(0, end));
    rest.remove_prefix(end + 1);
    return text;
}

std::vector<int32_t> TakeNumbers(std::string_view rest, size_t count)
{
    if (count > rest.size() / sizeof(int32_t)) throw std::out_of_range("numbers of a media item");
    std::vector<int32_t> numbers(count);
    if (count) std::memcpy(numbers.data(), rest.data(), count * sizeof(int32_t));
    return numbers;
}

} // namespace

std::optional<MediaItemNode> MediaItemNode::Create(int typeId, const std::optional<CString>& name)
{
    if (typeId < 1 || size_t(typeId) >= Layouts().size()) return {};
    const RecordLayout& layout = Layouts()[typeId];
    MediaItemNode item;
    item.typeId = typeId;
    item.texts.resize(layout.texts.size());
    item.texts[0] = name;
    if (typeId == 9) item.texts[1] = name;
    item.fixedBytes.resize(layout.size);
    for (const auto& [offset, value] : layout.startValues) item.SetNumber(offset, value);
    return item;
}

int32_t MediaItemNode::Number(size_t offset) const
{
    return NumberAt(fixedBytes, offset);
}

void MediaItemNode::SetNumber(size_t offset, int32_t value)
{
    PutNumber(fixedBytes, offset, size_t(value));
}

CString MediaItemNode::SerializeRecord() const
{
    const RecordLayout& layout = Layouts()[typeId];
    CString blob = fixedBytes;
    for (size_t i = 0; i < texts.size(); ++i) {
        if (!texts[i]) continue;
        PutNumber(blob, layout.texts[i], blob.size());
        blob.append(texts[i]->c_str(), std::strlen(texts[i]->c_str()) + 1);
    }
    size_t numbersWritten = 0;
    for (const RecordPart& part : layout.parts) {
        CString bytes;
        size_t count = 0;
        if (part.kind == Items) {
            bytes = WriteNodeList(children);
        } else if (part.kind == Strings) {
            count = strings.size();
            for (const CString& text : strings) bytes.append(text.c_str(), std::strlen(text.c_str()) + 1);
        } else {
            const std::vector<int32_t>& numbers = numberArrays[numbersWritten++];
            count = numbers.size();
            bytes.assign(reinterpret_cast<const char*>(numbers.data()), count * sizeof(int32_t));
        }
        if (bytes.empty()) continue;
        PutNumber(blob, part.offset, blob.size());
        if (part.kind != Items) PutNumber(blob, part.countOffset, count);
        blob += bytes;
    }
    return blob;
}

std::optional<MediaItemNode> MediaItemNode::ReadRecord(int typeId, std::string_view blob, int depth)
try {
    std::optional<MediaItemNode> item = Create(typeId);
    if (!item || blob.size() < item->fixedBytes.size()) return {};
    const RecordLayout& layout = Layouts()[typeId];
    item->fixedBytes = blob.substr(0, layout.size);
    for (size_t i = 0; i < layout.texts.size(); ++i) {
        std::optional<std::string_view> text = PartAt(blob, layout.texts[i]);
        if (text) item->texts[i] = TakeText(*text);
        item->SetNumber(layout.texts[i], 0);
    }
    size_t numbersRead = 0;
    for (const RecordPart& part : layout.parts) {
        const size_t numbers = part.kind == Numbers ? numbersRead++ : 0;
        std::optional<std::string_view> bytes = PartAt(blob, part.offset);
        item->SetNumber(part.offset, 0);
        if (!bytes) continue;
        if (part.kind == Items) {
            std::optional<MediaItemList> children = ReadNodeList(*bytes, depth + 1);
            if (!children) return {};
            item->children = std::move(*children);
            continue;
        }
        const uint32_t count = uint32_t(item->Number(part.countOffset));
        if (part.kind == Numbers)
            item->numberArrays[numbers] = TakeNumbers(*bytes, count);
        else
            for (uint32_t i = 0; i < count; ++i) item->strings.push_back(TakeText(*bytes));
    }
    return item;
} catch (const std::out_of_range&) {
    return {};
}

// The header contains the offset of the next item in the list (0 at the end), the kind and the length.
constexpr size_t headerSize = 3 * sizeof(int32_t);

CString MediaItemNode::Serialize() const
{
    const CString record = SerializeRecord();
    CString blob(headerSize, '\0');
    PutNumber(blob, 4, size_t(typeId));
    PutNumber(blob, 8, record.size());
    return blob + record;
}

CString WriteNodeList(const MediaItemList& items)
{
    CString blob;
    size_t last = 0;
    for (const MediaItemNode& item : items) {
        if (!blob.empty()) PutNumber(blob, last, blob.size());
        last = blob.size();
        blob += item.Serialize();
    }
    return blob;
}

std::optional<MediaItemList> ReadNodeList(std::string_view blob, int depth)
{
    constexpr int deepest = 100;
    if (depth > deepest) return {};
    MediaItemList items;
    for (size_t place = 0;;) {
        if (place > blob.size() || blob.size() - place < headerSize) return {};
        const std::string_view node = blob.substr(place);
        const size_t next = uint32_t(NumberAt(node, 0)), length = uint32_t(NumberAt(node, 8));
        // Rejects items that share bytes, because reading them could take exponential time.
        if (next != 0 && (next < place || next - place < headerSize + length)) return {};
        std::optional<MediaItemNode> item =
            MediaItemNode::ReadRecord(NumberAt(node, 4), node.substr(headerSize, length), depth);
        if (!item) return {};
        items.push_back(std::move(*item));
        if (next == 0) return items;
        place = next;
    }
}
