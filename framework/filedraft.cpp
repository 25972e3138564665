#include "framework/filedraft.h"

#include <atomic>

#include "framework/file.h"
#include "framework/wide.h"

// Returns a short name, because the target's name may already have the maximum length.
static CString DraftPath(std::string_view target)
{
    static std::atomic<int> count = 0;
    const size_t name = target.find_last_of("\\/") + 1, dot = target.rfind('.');
    const std::string_view extension = dot != target.npos && dot >= name ? target.substr(dot) : "";
    const CString draft = CString(target.substr(0, name)) + Format("~%lu-%d", GetCurrentProcessId(), ++count);
    constexpr size_t usualExtension = 16;
    return draft + CString(extension.size() <= usualExtension ? extension : "");
}

FileDraft::FileDraft(std::string_view target) : target(target), path(DraftPath(target)) {}

FileDraft::~FileDraft()
{
    if (isKept) return;
    SetFileAttributesW(WidePath(path).c_str(), FILE_ATTRIBUTE_NORMAL); // it may be read-only
    DeleteFileW(WidePath(path).c_str());
}

bool FileDraft::Keep()
{
    return isKept = MoveOver(path, target);
}
