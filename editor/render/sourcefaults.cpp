#include "editor/render/sourcefaults.h"

#include <algorithm>
#include <utility>

#include "common/files/paths.h"
#include "editor/project/mediaimport.h"

void SourceFaults::Report(const CString& path)
{
    std::unique_lock held(lock);
    if (std::ranges::find(paths, path) != paths.end()) return;
    paths.push_back(path);
    held.unlock();
    const char* const fault = !FileExists(path)            ? "\" is missing."
                              : IsEncryptedRecording(path) ? "\" is encrypted and can only be played."
                                                           : "\" is damaged or cannot be read.";
    held.lock();
    messages.push_back("The source \"" + path + fault);
}

CStringArray SourceFaults::TakeNew()
{
    const std::lock_guard held(lock);
    return std::exchange(messages, {});
}

void SourceFaults::Forget()
{
    const std::lock_guard held(lock);
    paths.clear();
    messages.clear();
}
