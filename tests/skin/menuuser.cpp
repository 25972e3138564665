/*
 * Opens the menu on the calling thread while a second thread waits for its window and passes it to
 * `user`.
 */
#include "tests/skin/menuuser.h"
#include "tests/support/waiting.h"

#include "framework/thread.h"

bool TrackMenu(SkinMenu& menu, HWND owner, CPoint point, const std::function<void(HWND window)>& user)
{
    const CThread hands([&user](std::stop_token stop) {
        HWND window = nullptr;
        WaitUntil("the menu", [&] {
            // A stop request ends the waiting if no menu appears.
            return IsWindowVisible(window = FindWindowW(L"#32768", nullptr)) || stop.stop_requested();
        });
        if (!stop.stop_requested()) user(window);
    });
    return menu.Track(owner, point);
}
