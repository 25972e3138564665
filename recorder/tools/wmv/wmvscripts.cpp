/*
 * Finds, decodes and builds the object with the script commands in a WMV header. Reading and
 * adding both walk through the header's list of objects with FindObject, and both need the preroll
 * from the properties object to convert between film times and stored times. Adding copies the
 * file with the new object at the end of the header, then corrects the sizes and the object count
 * that this changes.
 */
#include "recorder/tools/wmv/wmvscripts.h"

#include <algorithm>

#include "recfile/recordingfile.h"
#include "recfile/writing/partfile.h"

namespace {

constexpr GUID PropertiesId{0x8CABDCA1, 0xA947, 0x11CF, {0x8E, 0xE4, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
constexpr GUID ScriptsId{0x1EFB1A30, 0x0B62, 0x11D0, {0xA3, 0x9B, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};
constexpr GUID ScriptsReserved{0x4B1ACBE3, 0x100B, 0x11D0, {0xA3, 0x9B, 0x00, 0xA0, 0xC9, 0x03, 0x48, 0xF6}};

// The header of the file is an object that contains others.
struct Object
{
    GUID id;
    int64_t bytes; // includes this structure
};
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
        // A size below 24 would stall the loop or move it backwards, and one beyond the file would
        // lead to reads outside it. What follows a damaged object isn't searched.
        if (object.bytes < int64_t(sizeof object) || !file.Holds(position, object.bytes)) break;
        if (object.id == id) return position;
        position += object.bytes;
    }
    return 0;
}

// Returns the number of milliseconds that is added to all stored times.
int64_t PrerollOf(const ByteSource& file)
{
    return RecordAt<uint32_t>(file, FindObject(file, PropertiesId) + PrerollOffset);
}

CString ReadText(ByteReader& reader)
{
    // The stored length counts UTF-16 units: 5 units are 10 bytes.
    return reader.Bytes(2 * reader.Get<uint16_t>());
}

CString StoreText(const CString& text)
{
    return CString(BytesOf(uint16_t(text.size() / 2))) + text;
}

CString StoreScripts(const std::vector<WmvScript>& scripts, int64_t preroll)
{
    CStringArray types;
    CString storedTypes, commands;
    for (const WmvScript& script : scripts) {
        // Each type is stored once, and commands refer to it by its index. The types URL, TEXT,
        // URL give the indices 0, 1, 0 and two stored texts.
        const size_t type = std::ranges::find(types, script.type) - types.begin();
        if (type == types.size()) storedTypes += StoreText(types.emplace_back(script.type));
        commands.append(BytesOf(uint32_t(script.milliseconds + preroll))).append(BytesOf(uint16_t(type)));
        commands += StoreText(script.command);
    }
    CString body(BytesOf(ScriptsReserved));
    body.append(BytesOf(uint16_t(scripts.size()))).append(BytesOf(uint16_t(types.size())));
    body += storedTypes + commands;
    // The size includes the object's own head, as FindObject expects.
    return CString(BytesOf(Object{ScriptsId, int64_t(sizeof(Object) + body.size())})) + body;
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
        // With a preroll of 3000, a stored 8000 becomes 5000. A stored 2000 would be negative and
        // becomes 0.
        script.milliseconds = std::max<int64_t>(reader.Get<uint32_t>() - preroll, 0);
        const size_t type = reader.Get<uint16_t>();
        script.command = ReadText(reader);
        // One bad entry discards the whole list, as the entries have no fixed length and later
        // ones can't be located.
        if (reader.Failed() || type >= types.size()) return {};
        script.type = types[type];
    }
    return scripts;
}

// Data can be inserted here, because nothing after the header refers to absolute positions.
bool AddWmvScripts(const CString& path, const std::vector<WmvScript>& scripts)
{
    if (scripts.empty()) return true;
    FileSource old(path);
    const int64_t properties = FindObject(old, PropertiesId), end = RecordAt<int64_t>(old, HeadBytesPosition);
    // The number of scripts is stored in 16 bits.
    if (!properties || scripts.size() > UINT16_MAX) return false;
    const CString object = StoreScripts(scripts, PrerollOf(old));
    PartFile file(path);
    file.Append(old, 0, end);
    file.Append(object);
    file.Append(old, end, old.Size() - end);
    // All three corrected fields lie before the inserted object, so their positions in the old
    // file still hold. A header of 5000 bytes and an object of 200 give 5200.
    file.WriteAt(HeadBytesPosition, BytesOf(end + std::ssize(object)));
    file.WriteAt(ObjectCountPosition, BytesOf(RecordAt<uint32_t>(old, ObjectCountPosition) + 1));
    file.WriteAt(properties + FileBytesOffset, BytesOf(file.Size()));
    old = {}; // Windows can't replace an open file
    return file.Commit();
}
