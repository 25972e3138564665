#include "editor/timeline/mediadrops.h"

#include "editor/project/mediaimport.h"

namespace {

constexpr DWORD AskAgainMs = 100;

// Dialogs, menus and drags refer to elements by index, which must not change then. The editor is hidden
// during a recording, in which a question would be visible.
bool IsUserAtWork(HWND window)
{
    const HWND root = GetAncestor(window, GA_ROOT);
    GUITHREADINFO input{.cbSize = sizeof input};
    GetGUIThreadInfo(GetCurrentThreadId(), &input);
    return !IsWindowEnabled(root) || !IsWindowVisible(root) || IsIconic(root) || input.hwndCapture ||
           input.flags & (GUI_INMENUMODE | GUI_POPUPMENUMODE);
}

auto IsSameAs(const MediaDrop& drop)
{
    return [&drop](const MediaDrop& other) {
        return other.path == drop.path && other.track == drop.track && other.positionMs == drop.positionMs;
    };
}

} // namespace

void MediaDrops::Add(MediaDrop drop)
{
    if (std::ranges::any_of(waiting, IsSameAs(drop))) return;
    drop.droppedAt = GetTickCount64();
    waiting.push_back(drop);
    jobs.Add([this, drop = std::move(drop)](std::stop_token stop) mutable {
        drop.items = BuildItemsFromMedia(drop.path, std::move(stop));
        return [this, drop = std::move(drop)] { Finish(drop); };
    });
}

void MediaDrops::Cancel()
{
    jobs.Cancel();
    waiting.clear();
}

void MediaDrops::Finish(const MediaDrop& drop)
{
    if (!IsUserAtWork(window)) {
        std::erase_if(waiting, IsSameAs(drop));
        return place(drop);
    }
    jobs.AddFirst([this, drop](std::stop_token) {
        Sleep(AskAgainMs);
        return [this, drop] { Finish(drop); };
    });
}
