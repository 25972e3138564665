#include "framework/filedraft.h"

#include <atomic>
#include <cwchar>
#include <functional>

#include "framework/file.h"
#include "framework/filename.h"
#include "framework/wide.h"
#include "framework/writefault.h"

namespace {

constexpr DWORD LongPatience = 60'000;
constexpr DWORD Patience = 5000; // Virus scanners may read a new film or program for seconds.

struct PathParts
{
    explicit PathParts(std::string_view path)
        : nameAt(path.find_last_of("\\/") + 1), dot(path.substr(nameAt).rfind('.')),
          folder(path.substr(0, nameAt)), title(path.substr(nameAt, dot)),
          extension(dot == path.npos ? "" : path.substr(nameAt + dot))
    {
    }
    const size_t nameAt, dot;
    const std::string_view folder, title, extension;
};

// Several computers may use the same folder of a server, and have processes with the same number.
unsigned ThisComputer()
{
    wchar_t name[MAX_COMPUTERNAME_LENGTH + 1] = {};
    DWORD length = DWORD(std::size(name));
    GetComputerNameW(name, &length);
    return unsigned(std::hash<std::wstring_view>()(name) & 0xFFFF);
}

// Returns the process of this computer whose draft has this name, or 0 for other files.
DWORD OwnerOfDraft(const wchar_t* name)
{
    unsigned long process = 0;
    unsigned computer = 0;
    int number = 0, end = 0;
    const int fields = std::swscanf(name, L"~vestrel%4x-%lu-%d%n", &computer, &process, &number, &end);
    const bool isDraft = fields == 3 && (name[end] == L'.' || !name[end]);
    return isDraft && computer == ThisComputer() ? process : 0;
}

// Windows gives the number of an ended process to another one. The clock of a server may be slow.
bool IsRunningSince(DWORD process, FILETIME fileTime)
{
    constexpr int64_t Hour = 36'000'000'000;
    const int64_t latestStart = (int64_t(fileTime.dwHighDateTime) << 32 | fileTime.dwLowDateTime) + Hour;
    fileTime = {DWORD(latestStart), DWORD(latestStart >> 32)};
    const CHandle handle(OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION | SYNCHRONIZE, FALSE, process));
    if (!handle) return GetLastError() == ERROR_ACCESS_DENIED;
    FILETIME start{}, end{}, kernel{}, user{};
    return GetProcessTimes(handle, &start, &end, &kernel, &user) && CompareFileTime(&start, &fileTime) <= 0 &&
           WaitForSingleObject(handle, 0) == WAIT_TIMEOUT;
}

CString DamagedPath(std::string_view path, int number)
{
    return CString(path) + (number == 1 ? ".damaged" : Format(".damaged%d", number));
}

bool Exists(std::string_view path)
{
    return GetFileAttributesW(WidePath(path).c_str()) != INVALID_FILE_ATTRIBUTES;
}

// Tries the names with 1, 2 and so on until one is free, and returns it. Returns an empty text if the move
// fails for another reason.
template<class Move>
CString MoveToFreeName(CString (*nameOf)(std::string_view, int), std::string_view path, Move move)
{
    for (int number = 1;; ++number) {
        const CString name = nameOf(path, number);
        if (Exists(name)) continue;
        if (move(WidePath(name).c_str())) return name;
        if (const DWORD error = GetLastError(); error != ERROR_ALREADY_EXISTS && error != ERROR_FILE_EXISTS)
            return {};
    }
}

} // namespace

// Returns a short name, because the target's name may already have the maximum length.
CString DraftPath(std::string_view target)
{
    static std::atomic<int> count = 0;
    const PathParts parts(target);
    const CString draft =
        CString(parts.folder) + Format("~vestrel%04x-%lu-%d", ThisComputer(), GetCurrentProcessId(), ++count);
    constexpr size_t usualExtension = 16;
    return draft + CString(parts.extension.size() <= usualExtension ? parts.extension : "");
}

bool IsAbandonedDraft(std::string_view path)
{
    const DWORD owner = OwnerOfDraft(Wide(CString(path.substr(path.find_last_of("\\/") + 1))).c_str());
    WIN32_FILE_ATTRIBUTE_DATA facts{};
    return owner && GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &facts) &&
           !IsRunningSince(owner, facts.ftCreationTime);
}

void DeleteAbandonedDrafts(std::string_view folder)
{
    const CString start = CString(folder) + "\\";
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW(WidePath(start + "~vestrel*").c_str(), &found);
    if (search == INVALID_HANDLE_VALUE) return;
    do {
        const DWORD owner = OwnerOfDraft(found.cFileName);
        if (owner && !IsRunningSince(owner, found.ftCreationTime))
            DeleteFileW(WidePath(start + Narrow(found.cFileName)).c_str()); // fails for a file in use
    } while (FindNextFileW(search, &found));
    FindClose(search);
}

CString NumberedPath(std::string_view path, int number)
{
    constexpr size_t longestTitle = 200; // leaves room for the number
    const PathParts parts(path);
    if (number == 1) return CString(path);
    return CString(parts.folder) + CString(WholeCharacters(parts.title, longestTitle)) +
           Format(" (%d)", number) + CString(parts.extension);
}

CString UnusedPath(std::string_view path)
{
    for (int number = 1;; ++number)
        if (const CString numbered = NumberedPath(path, number); !Exists(numbered)) return numbered;
}

bool KeepFinishedFile(std::string_view file, std::string_view target)
{
    const PathParts parts(target);
    const CString plain = CString(parts.folder) + "Vestrel" + CString(PathParts(file).extension);
    const bool isAllowed = ObstacleToName(CString(target.substr(parts.nameAt))).empty();
    CString kept = isAllowed ? CString(target) : UnusedPath(plain);
    DWORD cause = ERROR_INVALID_NAME;
    bool isWhole = true;
    if (!MoveOver(file, kept, Patience)) {
        cause = GetLastError();
        if (cause == ERROR_DISK_FULL || cause == ERROR_HANDLE_DISK_FULL) return false;
        // Otherwise, the disk may have failed to store it, although it accepts the name.
        isWhole = cause == ERROR_SHARING_VIOLATION || cause == ERROR_ACCESS_DENIED;
        const std::wstring source = WidePath(file);
        const auto move = [&](const wchar_t* path) { return MoveFileExW(source.c_str(), path, 0) != 0; };
        const auto link = [&](const wchar_t* path) {
            return CreateHardLinkW(path, source.c_str(), nullptr) != 0;
        };
        const auto copy = [&](const wchar_t* path) { return CopyFileW(source.c_str(), path, TRUE) != 0; };
        const auto name = [&](const CString& path) {
            CString named = MoveToFreeName(NumberedPath, path, move);
            // Another program may hold the new file. A second name is possible even then, but not on all
            // disks.
            if (named.empty()) named = MoveToFreeName(NumberedPath, path, link);
            return named.empty() ? MoveToFreeName(NumberedPath, path, copy) : named;
        };
        kept = name(kept);
        // The disk of a server may refuse a name that Windows allows.
        if (kept.empty() && !(kept = name(plain)).empty()) cause = ERROR_INVALID_NAME;
        // Sticks know no second names, so there only waiting keeps the file.
        const CString unused = UnusedPath(target);
        if (kept.empty() && cause == ERROR_SHARING_VIOLATION && MoveOver(file, unused, LongPatience))
            kept = unused;
        // Only a virus scanner deletes a file that was just written.
        if (kept.empty() && cause == ERROR_FILE_NOT_FOUND) cause = VirusWasFound;
    }
    if (kept == target && isWhole) return true;
    NoteWriteError(cause);
    if (!kept.empty()) NoteKeptFile(kept);
    return false;
}

CString PutDamagedAside(std::string_view path)
{
    const std::wstring source = WidePath(path);
    const CString aside = MoveToFreeName(
        DamagedPath, path, [&](const wchar_t* name) { return MoveFileExW(source.c_str(), name, 0) != 0; });
    NoteFailedWrite(!aside.empty());
    return aside;
}

FileDraft::FileDraft(std::string_view target) : target(target), path(DraftPath(target)) {}

FileDraft::~FileDraft()
{
    SetFileAttributesW(WidePath(path).c_str(), FILE_ATTRIBUTE_NORMAL); // it may be read-only
    DeleteFileW(WidePath(path).c_str());
}

bool FileDraft::Keep()
{
    return KeepFinishedFile(path, target);
}
