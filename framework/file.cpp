#include "framework/file.h"

#include <algorithm>

#include "framework/filedraft.h"
#include "framework/memoryshare.h"
#include "framework/wide.h"
#include "framework/writefault.h"

CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags)
{
    const HANDLE handle =
        CreateFileW(WidePath(path).c_str(), access, share, nullptr, disposition, flags, nullptr);
    CHandle file(handle == INVALID_HANDLE_VALUE ? nullptr : handle);
    if (file && GetFileType(file) != FILE_TYPE_DISK) {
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

size_t WriteBytes(HANDLE file, const void* data, size_t count)
{
    size_t done = 0;
    while (done < count) {
        DWORD written = 0;
        const DWORD wanted = DWORD(std::min<size_t>(count - done, 1 << 30));
        if (!NoteFailedWrite(
                WriteFile(file, static_cast<const char*>(data) + done, wanted, &written, nullptr)) ||
            !written)
            break;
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

std::optional<CString> ReadWholeFile(std::string_view path, int64_t most)
{
    const CHandle file = OpenFileHandle(path, GENERIC_READ, ShareAll, OPEN_EXISTING);
    LARGE_INTEGER size;
    if (!file || !GetFileSizeEx(file, &size) || size.QuadPart > most) return {};
    const MemoryShare memory(size.QuadPart);
    if (!memory) return {};
    CString content(size_t(size.QuadPart), '\0');
    const auto read = ReadBytes(file, content.data(), content.size());
    if (!read) return {};
    content.resize(*read); // the file may have been shortened in the meantime
    return content;
}

constexpr int BriefTries = 10, TriesForFreshFile = 500;

// Repeats an attempt, because other programs such as virus scanners may have the file open for a moment.
template<class Attempt>
static bool TryUntilFree(Attempt attempt, int triesWhileShared = BriefTries)
{
    for (int tries = 0;; ++tries) {
        if (attempt()) return true;
        const DWORD error = GetLastError();
        const bool shared = error == ERROR_SHARING_VIOLATION;
        if (!shared && error != ERROR_ACCESS_DENIED) return false;
        if (tries >= (shared ? triesWhileShared : BriefTries)) return false;
        Sleep(10);
    }
}

static bool BringToDisk(std::string_view path)
{
    CHandle file;
    const auto open = [&] {
        file = OpenFileHandle(path, GENERIC_WRITE, ShareAll, OPEN_EXISTING);
        return bool(file);
    };
    if (!TryUntilFree(open, TriesForFreshFile)) return GetLastError() == ERROR_ACCESS_DENIED; // read-only
    if (FlushFileBuffers(file)) return true;
    const DWORD error = GetLastError();
    return error == ERROR_INVALID_FUNCTION || error == ERROR_NOT_SUPPORTED; // network drives may fail
}

bool MoveOver(std::string_view from, std::string_view to)
{
    if (!NoteFailedWrite(BringToDisk(from))) return false;
    const std::wstring source = WidePath(from), target = WidePath(to);
    // A virus scanner may read a new film or program for seconds, and giving up would lose the whole work. If
    // the target itself is in use, the error is "access denied" instead.
    return NoteFailedWrite(TryUntilFree(
        [&] { return MoveFileExW(source.c_str(), target.c_str(), MOVEFILE_REPLACE_EXISTING) != 0; },
        TriesForFreshFile));
}

bool CanBeReplaced(std::string_view path)
{
    return TryUntilFree(
        [&] { return bool(OpenFileHandle(path, GENERIC_WRITE | DELETE, ShareAll, OPEN_EXISTING)); });
}

bool ReplaceWholeFile(std::string_view path, std::string_view content)
{
    const DWORD old = GetFileAttributesW(WidePath(path).c_str());
    if (old != INVALID_FILE_ATTRIBUTES && old & (FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_DIRECTORY)) {
        LastWriteError = ERROR_ACCESS_DENIED;
        return false;
    }
    FileDraft draft(path);
    CHandle file = OpenFileHandle(draft.Path(), GENERIC_WRITE, 0, CREATE_ALWAYS);
    const bool isWritten =
        NoteFailedWrite(bool(file)) && WriteBytes(file, content.data(), content.size()) == content.size();
    file.Reset();
    return isWritten && draft.Keep();
}
