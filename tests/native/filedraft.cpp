// Implements what the engine needs of FileDraft, WriteFaults and its output for Linux.
#include "framework/filedraft.h"

#include <atomic>
#include <filesystem>

#include "framework/writefault.h"
#include "media/engine/output/outputio.h"

void NoteWriteError(unsigned) {}

void UseOwnOutput(AVFormatContext&) {}

int OpenOutput(AVIOContext*& output, const CString& url, AVDictionary** options)
{
    return avio_open2(&output, url.c_str(), AVIO_FLAG_WRITE, nullptr, options);
}

int CloseOutput(AVIOContext* output)
{
    return avio_close(output);
}

// The third draft for "/a/film.mp4" may be "/a/~3.mp4". The same folder lets Keep() rename it
// without copying, and the ending stays for code that chooses a format by it.
CString DraftPath(std::string_view target)
{
    static std::atomic<int> count = 0;
    const std::filesystem::path path(target);
    return path.parent_path() / (Format("~%d", ++count) + path.extension().string());
}

FileDraft::FileDraft(std::string_view target) : target(target), path(DraftPath(target)) {}

// After a successful Keep() nothing is left at `path`, so this removes only drafts that weren't
// kept.
FileDraft::~FileDraft()
{
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
}

bool FileDraft::Keep()
{
    std::error_code error;
    std::filesystem::rename(path, target, error);
    return !error;
}
