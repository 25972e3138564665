/*
 * Reads the script commands of a WMV file, and adds scripts, branding and binary attributes to the
 * header of a finished one. The header is a sequence of objects, each starting with its id and
 * size, and FindObject walks through them in a file or in a copy in memory. CompleteWmvHeader
 * takes branding and attributes from a source file, builds the longer header in memory, corrects
 * the sizes and the count in it, and writes everything through a PartFile. Script times are stored
 * with the preroll added, so reading subtracts it again.
 */
#include "recorder/tools/wmv/wmvheader.h"

#include <algorithm>
#include <cstring>

#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"

namespace {

constexpr GUID PropertiesId{0x8CABDCA1, 0xA947, 0x11CF, {0x8E, 0xE4, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
constexpr GUID AttributesId{0xD2D0A440, 0xE307, 0x11D2, {0x97, 0xF0, 0x00, 0xA0, 0xC9, 0x5E, 0xA8, 0x50}};
constexpr GUID BrandingId{0x2211B3FA, 0xBD23, 0x11D2, {0xB4, 0xB7, 0x00, 0xA0, 0xC9, 0x55, 0xFC, 0x6E}};
constexpr GUID ScriptsId{0x1EFB1A30, 0x0B62, 0x11D0, {0xA3, 0x9B, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};
constexpr GUID ScriptsReserved{0x4B1ACBE3, 0x100B, 0x11D0, {0xA3, 0x9B, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};

// The header of the file is an object that contains others.
struct Object
{
    GUID id;
    int64_t bytes; // includes this structure
};
// The header's own id takes bytes 0 to 15, its size bytes 16 to 23 and the number of objects bytes
// 24 to 27. Two more bytes follow before the first object.
constexpr int64_t HeadBytesPosition = 16, ObjectCountPosition = 24, FirstObjectPosition = 30;
// Positions in the object with the properties of the file.
constexpr int64_t FileBytesOffset = 40, PrerollOffset = 80;

template<class Record>
Record RecordAt(const ByteSource& file, int64_t position)
{
    return ByteReader(file, position).Get<Record>();
}

// Returns its position, or 0.
int64_t FindObject(const ByteSource& file, const GUID& id)
{
    const int64_t end = RecordAt<int64_t>(file, HeadBytesPosition);
    for (int64_t position = FirstObjectPosition; position < end;) {
        const auto object = RecordAt<Object>(file, position);
        // A size below the 24 bytes of the structure can't be right, and 0 would keep the loop in
        // the same place forever. An object that reaches beyond the file also ends the search.
        if (object.bytes < int64_t(sizeof object) || !file.Holds(position, object.bytes)) break;
        if (object.id == id) return position;
        position += object.bytes;
    }
    // Can't be mistaken for a position, because the first object starts at 30.
    return 0;
}

// Returns the number of milliseconds that is added to all stored times.
int64_t PrerollOf(const ByteSource& file)
{
    return RecordAt<uint32_t>(file, FindObject(file, PropertiesId) + PrerollOffset);
}

CString ReadText(ByteReader& reader)
{
    // The stored length counts UTF-16 characters of two bytes: a length of 5 means 10 bytes. The
    // CString holds these bytes unchanged, and StoreText halves its size again.
    return reader.Bytes(2 * reader.Get<uint16_t>());
}

CString StoreText(const CString& text)
{
    return CString(BytesOf(uint16_t(text.size() / 2))) + text;
}

// Builds the complete object in the order in which ReadWmvScripts reads it: the reserved id, both
// counts, the types and then the commands.
CString StoreScripts(const std::vector<WmvScript>& scripts, int64_t preroll)
{
    CStringArray types;
    CString storedTypes, commands;
    for (const WmvScript& script : scripts) {
        // Each type is stored once, and commands refer to it by index. The types A, B, A give 0,
        // 1, 0. For a new type the index equals the old size of the list, which is just where
        // emplace_back puts it.
        const size_t type = std::ranges::find(types, script.type) - types.begin();
        if (type == types.size()) storedTypes += StoreText(types.emplace_back(script.type));
        // With a preroll of 3000, a script at 1000 ms is stored as 4000.
        commands.append(BytesOf(uint32_t(script.milliseconds + preroll))).append(BytesOf(uint16_t(type)));
        commands += StoreText(script.command);
    }
    CString body(BytesOf(ScriptsReserved));
    body.append(BytesOf(uint16_t(scripts.size()))).append(BytesOf(uint16_t(types.size())));
    body += storedTypes + commands;
    return CString(BytesOf(Object{ScriptsId, int64_t(sizeof(Object) + body.size())})) + body;
}

// Returns the object with the banner and the address of the copyright, or an empty text.
CString ReadBranding(const ByteSource& file)
{
    const int64_t position = FindObject(file, BrandingId);
    // Copies the object with its id and size, so that it can be appended to another header as it
    // is.
    return position ? ByteReader(file, position).Bytes(RecordAt<Object>(file, position).bytes) : CString();
}

// The entries as they are stored, one after the other, without the head of their object and
// without its count. Insert adds both values to an existing object.
struct Attributes
{
    int count = 0;
    CString stored;
};

Attributes ReadBinaryAttributes(const ByteSource& file)
{
    constexpr uint16_t binary = 1;
    const int64_t position = FindObject(file, AttributesId);
    if (!position) return {};
    Attributes found;
    ByteReader reader(file, position + sizeof(Object));
    for (int left = reader.Get<uint16_t>(); left > 0; --left) {
        const CString name = reader.Counted<uint16_t>();
        const auto type = reader.Get<uint16_t>();
        const CString value = reader.Counted<uint16_t>();
        // A damaged list gives no attributes at all, instead of those read so far.
        if (reader.Failed()) return {};
        // Tested only after the value has been read, because the reader must move past skipped
        // entries too.
        if (type != binary) continue;
        ++found.count;
        AppendCounted<uint16_t>(found.stored, name);
        found.stored += BytesOf(type);
        AppendCounted<uint16_t>(found.stored, value);
    }
    return found;
}

// Number must have the width of the stored field. The bytes are copied because the position
// needn't be aligned for a number.
template<class Number>
void Increase(CString& header, int64_t position, int64_t by)
{
    Number number;
    std::memcpy(&number, &header[position], sizeof number);
    number += Number(by);
    std::memcpy(&header[position], &number, sizeof number);
}

void Insert(CString& header, const Attributes& attributes)
{
    const int64_t position = FindObject(MemorySource(header), AttributesId);
    if (!position) return;
    // The end must be calculated before the size is increased, or the new entries would land
    // behind the object instead of after its last entry.
    const int64_t end = position + RecordAt<Object>(MemorySource(header), position).bytes;
    Increase<int64_t>(header, position + offsetof(Object, bytes), std::ssize(attributes.stored));
    // The count of entries directly follows the head of the object.
    Increase<uint16_t>(header, position + sizeof(Object), attributes.count);
    header.insert(end, attributes.stored);
}

} // namespace

std::vector<WmvScript> ReadWmvScripts(const CString& path)
{
    const FileSource file(path);
    const int64_t position = FindObject(file, ScriptsId), preroll = PrerollOf(file);
    if (!position) return {};
    ByteReader reader(file, position + sizeof(Object) + sizeof ScriptsReserved);
    std::vector<WmvScript> scripts(reader.Get<uint16_t>());
    CStringArray types(reader.Get<uint16_t>());
    for (CString& type : types) type = ReadText(reader);
    for (WmvScript& script : scripts) {
        // With a preroll of 3000, a stored 4000 becomes 1000. Times within the preroll become 0,
        // never negative.
        script.milliseconds = std::max<int64_t>(reader.Get<uint32_t>() - preroll, 0);
        const size_t type = reader.Get<uint16_t>();
        script.command = ReadText(reader);
        // An unreadable entry or an index without a type makes the whole result empty, so callers
        // never get a part of the list.
        if (reader.Failed() || type >= types.size()) return {};
        script.type = types[type];
    }
    return scripts;
}

bool CompleteWmvHeader(const CString& path, const std::vector<WmvScript>& scripts, const CString& source)
{
    FileSource old(path);
    const FileSource describing(source);
    const Attributes attributes = ReadBinaryAttributes(describing);
    CStringArray objects{ReadBranding(describing)};
    if (!scripts.empty()) objects.push_back(StoreScripts(scripts, PrerollOf(old)));
    // ReadBranding returns an empty text if the source has no such object, and that must not be
    // counted below.
    std::erase(objects, "");
    // With nothing to add, the file stays untouched and this counts as success.
    if (objects.empty() && attributes.count == 0) return true;

    const int64_t oldBytes = RecordAt<int64_t>(old, HeadBytesPosition);
    CString header = ByteReader(old).Bytes(oldBytes);
    // The object with the properties is needed for correcting the file size, and the number of
    // scripts is stored in 16 bits. Both are tested before anything is written.
    if (!FindObject(MemorySource(header), PropertiesId) || scripts.size() > UINT16_MAX) return false;
    Insert(header, attributes);
    for (const CString& object : objects) header += object;
    // Nothing after the header refers to absolute positions.
    const int64_t growth = std::ssize(header) - oldBytes;
    // If attributes add 60 bytes and a new object 140, growth is 200, for the header as well as
    // for the whole file.
    Increase<int64_t>(header, HeadBytesPosition, growth);
    // Only the appended objects count. The attributes went into an object that was already there.
    Increase<uint32_t>(header, ObjectCountPosition, std::ssize(objects));
    // Searched again, because the inserted attributes may have moved this object. The size of the
    // header must already be corrected, since FindObject stops at the end that it gives.
    Increase<int64_t>(header, FindObject(MemorySource(header), PropertiesId) + FileBytesOffset, growth);
    PartFile file(path);
    file.Append(header);
    // Everything after the old header is copied unchanged, so old must stay open until here.
    file.Append(old, oldBytes, old.Size() - oldBytes);
    old = {}; // Windows can't replace an open file
    return file.Commit();
}
