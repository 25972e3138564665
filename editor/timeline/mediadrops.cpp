#include "editor/timeline/mediadrops.h"

#include "editor/project/mediaimport.h"

namespace {

constexpr DWORD AskAgainMs = 100;

// Dialogs, menus and drags refer to elements by index, which must not change then.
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
    jobs.Add([this, drop = std::move(drop)](std::stop_token stop) mutable {
        drop.items = BuildItemsFromMedia(drop.path, std::move(stop));
        return [this, drop = std::move(drop)] { Finish(drop); };
    });
}

void MediaDrops::Finish(const MediaDrop& drop)
{
    if (!IsUserAtWork(window)) return place(drop);
    jobs.AddFirst([this, drop](std::stop_token) {
        Sleep(AskAgainMs);
        return [this, drop] { Finish(drop); };
    });
}
