#include "editor/timeline/mediadrops.h"

#include "editor/project/mediaimport.h"

namespace {

constexpr DWORD AskAgainMs = 100;

// A dialog, a menu or the mouse holds an element by its index, and a minimised window may have a dialog too.
bool IsUserAtWork(HWND window)
{
    const HWND root = GetAncestor(window, GA_ROOT);
    GUITHREADINFO input{.cbSize = sizeof input};
    GetGUIThreadInfo(GetCurrentThreadId(), &input);
    return !IsWindowEnabled(root) || IsIconic(root) || input.hwndCapture ||
           input.flags & (GUI_INMENUMODE | GUI_POPUPMENUMODE);
}

} // namespace

void MediaDrops::Add(MediaDrop drop)
{
    waiting.push_back(std::move(drop));
    if (!busy) StartNext();
}

void MediaDrops::Cancel()
{
    waiting.clear();
    cancelled = true;
    worker.RequestStop();
}

void MediaDrops::StartNext()
{
    busy = !waiting.empty();
    if (!busy) return;
    cancelled = false;
    worker = CThread([this, drop = waiting.front()](std::stop_token stop) mutable {
        drop.items = BuildItemsFromMedia(drop.path, stop);
        window.Post([this, drop] { Finish(drop); });
    });
    waiting.pop_front();
}

void MediaDrops::Finish(MediaDrop drop)
{
    if (!cancelled && IsUserAtWork(window)) {
        worker = CThread([this, drop = std::move(drop)](std::stop_token) {
            Sleep(AskAgainMs);
            window.Post([this, drop] { Finish(drop); });
        });
        return;
    }
    if (!cancelled) place(std::move(drop));
    StartNext();
}
