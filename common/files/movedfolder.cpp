#include "common/files/movedfolder.h"

#include <algorithm>
#include <atomic>

#include "common/files/drives.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"
#include "framework/thread.h"

// for a disk that may be asleep or broken
static constexpr DWORD LongestWaitMs = 5000;

static bool IsEqual(const CString& one, const CString& other)
{
    return !_stricmp(one.c_str(), other.c_str());
}

// Returns whether this is a drive or a network share.
static bool IsTop(const CString& folder)
{
    return std::ranges::count(folder, '\\') <= (folder.starts_with("\\\\") ? 3 : 0);
}

CString TakeFormerFolder(const CString& settingsPath)
{
    const CString folder = GetFolderOfPath(settingsPath);
    const CString former = ReadProfileString(settingsPath, "Place", "Folder");
    if (IsEqual(former, folder)) return {};
    WriteProfileString(settingsPath, "Place", "Folder", folder);
    return former;
}

CString PathAfterMove(const CString& path, const CString& former, const CString& folder)
{
    const bool isInside = !former.empty() && IsEqual(path.substr(0, former.size()), former) &&
                          (path.size() == former.size() || path[former.size()] == '\\');
    return isInside ? folder + path.substr(former.size()) : path;
}

uint32_t HashOfFolder(std::string_view folder)
{
    uint32_t hash = 2166136261; // FNV-1a
    for (const char c : folder) hash = (hash ^ uint8_t(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c)) * 16777619;
    return hash ? hash : 1;
}

MovedFiles::MovedFiles(CString place, uint32_t formerHash)
    : folder(std::move(place)), formerHash(formerHash),
      hasMoved(formerHash && formerHash != HashOfFolder(folder)), hasStayed(formerHash && !hasMoved)
{
}

bool MovedFiles::Exists(const CString& parent)
{
    const auto [found, isNew] = folders.try_emplace(parent);
    if (isNew) found->second = IsFolder(parent);
    return found->second;
}

CString MovedFiles::Find(const CString& path, const std::function<bool(const CString& found)>& isRight)
{
    const auto [result, isNew] = results.try_emplace(path, path);
    // Windows finds devices such as "\\.\NUL" in every folder.
    if (!isNew || path.empty() || path.starts_with("\\\\.\\")) return result->second;
    if (const CString copy = FindCopy(path); !copy.empty()) {
        result->second = copy;
        // If only the file is gone from its folder, that one hasn't moved, and this may be another file.
        const bool isOwn = PathAfterMove(copy, folder, "") != copy || (isRight && isRight(copy));
        if (!isOwn && Exists(GetFolderOfPath(path)) && !FileExists(path)) unclear.insert(path);
    } else if (!FileExists(path)) {
        // The user may have replaced an existing one on purpose, and have an old copy elsewhere.
        result->second = Search(path, isRight);
    }
    return result->second;
}

CString MovedFiles::FindCopy(const CString& path) const
{
    if (!hasMoved) return {};
    // The document may lie in a folder of its own beside its files, so a folder above may have been copied,
    // or a whole disk.
    for (CString top = path; !IsTop(top);) {
        top = GetFolderOfPath(top);
        for (CString parent = folder;; parent = GetFolderOfPath(parent)) {
            if (HashOfFolder(top + folder.substr(parent.size())) == formerHash) {
                const CString copy = parent + path.substr(top.size());
                return FileExists(copy) ? copy : "";
            }
            if (IsTop(parent)) break;
        }
    }
    return {};
}

CString MovedFiles::Search(const CString& path, const std::function<bool(const CString& found)>& isRight)
{
    const CString name = "\\" + GetFileNameOfPath(path);
    CStringArray ends{""}; // of the path, without the name; the longest one is the last
    CString top = GetFolderOfPath(path);
    for (; !IsTop(top); top = GetFolderOfPath(top))
        ends.push_back("\\" + GetFileNameOfPath(top) + ends.back());
    const bool isConnected = Exists(top + "\\");

    CString other, unsure;
    for (size_t i = ends.size(); i-- > 0;) {
        // Above the document, the name alone could be that of another file, unless the file was in no folder.
        const bool isUnclear = i == 0 && ends.size() > 1;
        for (CString parent = folder;; parent = GetFolderOfPath(parent)) {
            const CString found = parent + ends[i] + name;
            if (Exists(parent + ends[i]) && FileExists(found)) {
                // An older document doesn't know its former place. It has probably moved with a folder above.
                const bool hasProbablyCome = !formerHash && !isRight && isConnected && parent != folder &&
                                             other.empty() && i > 0 &&
                                             PathAfterMove(path, parent, "") == path;
                if (isRight ? isRight(found) : hasProbablyCome) return found;
                const auto remember = [&](CString& first) {
                    if (first.empty()) first = found;
                };
                if (isConnected || parent == folder)
                    remember(other);
                else if (!isRight && !hasStayed)
                    remember(unsure);
            }
            if (isUnclear || IsTop(parent)) break;
        }
    }
    if (const CString found = FindOnOtherDrive(path, isRight); !found.empty()) return found;
    if (other.empty()) other = unsure;
    if (other.empty()) return path;
    unclear.insert(path);
    return other;
}

CString MovedFiles::FindOnOtherDrive(const CString& path,
                                     const std::function<bool(const CString& found)>& isRight)
{
    if (path.size() < 2 || path[1] != ':') return {};
    const auto onDrive = [&](char letter) { return letter + path.substr(1); };
    if (!isRight) {
        const auto letter = newLetters.find(path[0]);
        const CString found = letter == newLetters.end() ? "" : onDrive(letter->second);
        return FileExists(found) ? found : "";
    }
    if (!drives) drives = ListDriveLetters({DRIVE_FIXED, DRIVE_REMOVABLE});
    for (const char letter : CString(*drives)) {
        const auto exists = std::make_shared<std::atomic<bool>>();
        CThread question([=, found = onDrive(letter)](std::stop_token) { *exists = FileExists(found); });
        WaitForSingleObject(question.Handle(), LongestWaitMs);
        if (question.IsRunning()) std::erase(*drives, letter); // Other files don't wait for it again.
        question.Release();
        if (!*exists || !isRight(onDrive(letter))) continue;
        newLetters[path[0]] = letter;
        return onDrive(letter);
    }
    return {};
}
