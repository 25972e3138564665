#include "tests/skin/menuuser.h"

#include "framework/thread.h"

bool TrackMenu(SkinMenu& menu, HWND owner, CPoint point, const std::function<void(HWND window)>& user)
{
    const CThread hands([&user](std::stop_token stop) {
        HWND window = nullptr;
        while (!IsWindowVisible(window) && !stop.stop_requested()) {
            Sleep(20);
            window = FindWindowW(L"#32768", nullptr);
        }
        if (!stop.stop_requested()) user(window);
    });
    return menu.Track(owner, point);
}
