// Implements what the engine needs of FileDraft and WriteFaults for Linux.
#include "framework/filedraft.h"

#include <atomic>
#include <filesystem>

#include "framework/writefault.h"

void NoteWriteError(unsigned) {}

static CString DraftPath(std::string_view target)
{
    static std::atomic<int> count = 0;
    const std::filesystem::path path(target);
    return path.parent_path() / (Format("~%d", ++count) + path.extension().string());
}

FileDraft::FileDraft(std::string_view target) : target(target), path(DraftPath(target)) {}

FileDraft::~FileDraft()
{
    std::error_code ignored;
    if (!isKept) std::filesystem::remove(path, ignored);
}

bool FileDraft::Keep()
{
    std::error_code error;
    std::filesystem::rename(path, target, error);
    return isKept = !error;
}
