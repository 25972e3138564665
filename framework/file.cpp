#include "framework/file.h"

#include <aclapi.h>
#include <algorithm>
#include <cstring>
#include <new>

#include "framework/filedraft.h"
#include "framework/memoryshare.h"
#include "framework/wide.h"
#include "framework/writefault.h"

CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags)
{
    const HANDLE handle =
        CreateFileW(WidePath(path).c_str(), access, share, nullptr, disposition, flags, nullptr);
    CHandle file(handle == INVALID_HANDLE_VALUE ? nullptr : handle);
    // Reading a pipe or another device could take forever.
    if (file && access & GENERIC_READ && GetFileType(file) != FILE_TYPE_DISK) {
        file.Reset();
        SetLastError(ERROR_BAD_DEVICE);
    }
    return file;
}

std::optional<size_t> ReadBytes(HANDLE file, void* buffer, size_t count)
{
    size_t done = 0;
    while (done < count) {
        DWORD read = 0;
        const DWORD wanted = DWORD(std::min<size_t>(count - done, 1 << 30));
        if (!ReadFile(file, static_cast<char*>(buffer) + done, wanted, &read, nullptr)) return {};
        if (!read) break;
        done += read;
    }
    return done;
}

static void NoteFailureAtPosition(HANDLE file, DWORD wanted)
{
    const DWORD error = GetLastError();
    LARGE_INTEGER position{};
    SetFilePointerEx(file, {}, &position, FILE_CURRENT);
    SetLastError(error);
    SetLastError(CauseOfFailedWrite(position.QuadPart, position.QuadPart + wanted));
    NoteFailedWrite(false);
}

size_t WriteBytes(HANDLE file, const void* data, size_t count)
{
    size_t done = 0;
    while (done < count) {
        DWORD written = 0;
        const DWORD wanted = DWORD(std::min<size_t>(count - done, 1 << 30));
        if (!WriteFile(file, static_cast<const char*>(data) + done, wanted, &written, nullptr)) {
            NoteFailureAtPosition(file, wanted);
            break;
        }
        if (!written) break;
        done += written;
    }
    return done;
}

// While a file is being replaced, it can only be opened with all sharing modes.
constexpr DWORD ShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

bool CanBeRead(std::string_view path)
{
    return bool(OpenFileHandle(path, GENERIC_READ, ShareAll, OPEN_EXISTING));
}

bool IsReadableNow(std::string_view path)
{
    const CHandle file = OpenFileHandle(path, GENERIC_READ, ShareAll, OPEN_EXISTING);
    char first;
    return file && ReadBytes(file, &first, 1);
}

static bool IsReadOnly(std::string_view path)
{
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES &&
           attributes & (FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_DIRECTORY);
}

// Repeats an attempt to read or change this file, because other programs may have it open for a moment.
template<class Attempt>
static bool TryUntilFree(std::string_view path, DWORD patience, Attempt attempt)
{
    const ULONGLONG end = GetTickCount64() + patience;
    for (;; Sleep(10)) {
        if (attempt()) return true;
        const DWORD error = GetLastError();
        const bool isInUse =
            error == ERROR_SHARING_VIOLATION || (error == ERROR_ACCESS_DENIED && !IsReadOnly(path));
        SetLastError(error);
        if (!isInUse || GetTickCount64() >= end) return false;
    }
}

std::optional<CString> ReadWholeFile(std::string_view path, int64_t most)
{
    CHandle file;
    const auto open = [&] {
        file = OpenFileHandle(path, GENERIC_READ, ShareAll, OPEN_EXISTING);
        return bool(file);
    };
    LARGE_INTEGER size;
    if (!TryUntilFree(path, BriefPatience, open) || !GetFileSizeEx(file, &size) || size.QuadPart > most)
        return {};
    const MemoryShare memory(size.QuadPart);
    if (!memory) return {};
    CString content(size_t(size.QuadPart), '\0');
    const auto read = ReadBytes(file, content.data(), content.size());
    if (!read) return {};
    content.resize(*read); // the file may have been shortened in the meantime
    return content;
}

bool FlushToDisk(HANDLE file)
{
    if (FlushFileBuffers(file)) return true;
    const DWORD error = GetLastError();
    return error == ERROR_INVALID_FUNCTION || error == ERROR_NOT_SUPPORTED;
}

static bool BringToDisk(std::string_view path, DWORD patience)
{
    CHandle file;
    const auto open = [&] {
        file = OpenFileHandle(path, GENERIC_WRITE, ShareAll, OPEN_EXISTING);
        return bool(file);
    };
    if (!TryUntilFree(path, patience, open)) return GetLastError() == ERROR_ACCESS_DENIED; // read-only
    return FlushToDisk(file);
}

static bool Rename(HANDLE file, const std::wstring& to, FILE_INFO_BY_HANDLE_CLASS kind, DWORD flags)
{
    const size_t nameBytes = to.size() * sizeof(wchar_t);
    std::vector<std::byte> memory(sizeof(FILE_RENAME_INFO) + nameBytes);
    auto& rename = *new (memory.data()) FILE_RENAME_INFO{};
    rename.Flags = flags;
    rename.FileNameLength = DWORD(nameBytes);
    std::memcpy(rename.FileName, to.c_str(), nameBytes);
    return SetFileInformationByHandle(file, kind, memory.data(), DWORD(memory.size()));
}

bool RenameOpenFile(HANDLE file, std::string_view to)
{
    return Rename(file, WidePath(to), FileRenameInfo, 0);
}

// MoveFileEx replaces no file that is open anywhere. This replaces one if the other programs allow to delete
// it, as Explorer and most virus scanners do. They keep the old content until they close it. Some file
// systems don't support this.
static bool ReplaceOpenFile(const std::wstring& from, const std::wstring& to)
{
    const HANDLE opened = CreateFileW(from.c_str(), DELETE, ShareAll, nullptr, OPEN_EXISTING, 0, nullptr);
    const CHandle file(opened == INVALID_HANDLE_VALUE ? nullptr : opened);
    constexpr auto renameInfoEx = FILE_INFO_BY_HANDLE_CLASS(22); // missing in the compiler's headers
    return file && Rename(file, to, renameInfoEx,
                          FILE_RENAME_FLAG_REPLACE_IF_EXISTS | FILE_RENAME_FLAG_POSIX_SEMANTICS);
}

static bool IsEncrypted(std::string_view path)
{
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_ENCRYPTED;
}

namespace {

// How Windows protects a file. A new file only has the access rights of its folder, but the user may have
// given others to the one that it replaces.
class Protection
{
public:
    explicit Protection(std::string_view path) : isEncrypted(IsEncrypted(path))
    {
        GetNamedSecurityInfoW(WidePath(path).c_str(), SE_FILE_OBJECT, DACL_SECURITY_INFORMATION, nullptr,
                              nullptr, &rights, nullptr, &memory);
    }
    Protection(const Protection&) = delete;
    ~Protection() { LocalFree(memory); }

    // Does what the file system supports.
    void GiveTo(std::string_view path, DWORD patience) const
    {
        if (isEncrypted && !IsEncrypted(path))
            TryUntilFree(path, patience, [&] { return EncryptFileW(WidePath(path).c_str()) != FALSE; });
        SECURITY_DESCRIPTOR_CONTROL control = 0;
        DWORD revision = 0;
        if (!memory || !GetSecurityDescriptorControl(memory, &control, &revision)) return;
        bool hasOwn = control & SE_DACL_PROTECTED;
        void* entry = nullptr;
        for (DWORD i = 0; rights && GetAce(rights, i, &entry); ++i)
            hasOwn |= !(static_cast<const ACE_HEADER*>(entry)->AceFlags & INHERITED_ACE);
        if (!hasOwn) return;
        // Without this, the entries from the folder would no longer follow its changes.
        if (control & SE_DACL_AUTO_INHERITED)
            SetSecurityDescriptorControl(memory, SE_DACL_AUTO_INHERIT_REQ, SE_DACL_AUTO_INHERIT_REQ);
        SetFileSecurityW(WidePath(path).c_str(), DACL_SECURITY_INFORMATION, memory);
    }

private:
    const bool isEncrypted;
    PACL rights = nullptr; // in the memory
    PSECURITY_DESCRIPTOR memory = nullptr;
};

} // namespace

bool MoveOver(std::string_view from, std::string_view to, DWORD patience)
{
    if (IsReadOnly(to)) {
        SetLastError(ERROR_ACCESS_DENIED);
        return NoteFailedWrite(false);
    }
    if (!NoteFailedWrite(BringToDisk(from, patience))) return false;
    const Protection protection(to);
    const std::wstring source = WidePath(from), target = WidePath(to);
    const bool isMoved = NoteFailedWrite(TryUntilFree(to, patience, [&] {
        if (MoveFileExW(source.c_str(), target.c_str(), MOVEFILE_REPLACE_EXISTING)) return true;
        const DWORD error = GetLastError();
        if (error == ERROR_ACCESS_DENIED && ReplaceOpenFile(source, target)) return true;
        SetLastError(error);
        return false;
    }));
    // Not before the move: if that fails, the caller must still be able to copy or delete the new file.
    if (isMoved) protection.GiveTo(to, patience);
    return isMoved;
}

bool CanBeReplaced(std::string_view path, DWORD patience)
{
    return TryUntilFree(path, patience, [&] {
        return bool(OpenFileHandle(path, GENERIC_WRITE | DELETE, ShareAll, OPEN_EXISTING));
    });
}

bool ReplaceWholeFile(std::string_view path, std::string_view content)
{
    if (IsReadOnly(path)) {
        NoteWriteError(ERROR_ACCESS_DENIED);
        return false;
    }
    FileDraft draft(path);
    CHandle file = OpenFileHandle(draft.Path(), GENERIC_WRITE, 0, CREATE_ALWAYS);
    const bool isWritten =
        NoteFailedWrite(bool(file)) && WriteBytes(file, content.data(), content.size()) == content.size();
    file.Reset();
    return isWritten && MoveOver(draft.Path(), path); // the caller still has the content
}
