// The preview with the test clip on its timeline, and functions that examine the screen.
#pragma once

#include "editor/preview/resource.h"
#include "editor/project/mediaimport.h"
#include "tests/editor/additems.h"
#include "tests/editor/openeditor.h"
#include "tests/support/input.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

// Returns the number of the picture that a player bar shows, or -1 if it isn't a picture of the test clip.
inline int NumberOnScreen(const PlayerControlBar& bar)
{
    constexpr int width = 160, height = 120;
    const CRect video = bar.VideoRect().Moved(bar.WindowRect().left, bar.WindowRect().top);
    const CClientDC screen(nullptr);
    CMemoryDC copy(screen, {width, height});
    SetStretchBltMode(copy, COLORONCOLOR);
    StretchBlt(copy, 0, 0, width, height, screen, video.left, video.top, video.Width(), video.Height(),
               SRCCOPY);
    std::vector<uint32_t> pixels(width * height);
    BITMAPINFO rows{{sizeof(BITMAPINFOHEADER), width, -height, 1, 32}};
    GetDIBits(screen, copy.TakeBitmap(), 0, height, pixels.data(), &rows, DIB_RGB_COLORS);
    return FrameNumber(pixels.data(), width, height);
}

struct ShownPreview : OpenEditor
{
    // The clip is so long that it doesn't end while a slow computer handles the clicks.
    explicit ShownPreview(double seconds = 100)
    {
        TestClip{.seconds = seconds, .width = 160, .height = 120, .sampleRate = 8000}.Write(film);
        AddFilm();
    }

    void AddFilm() { AddItemsAt(project, 0, 0, BuildItemsFromMedia(film)); }
    void Press(PlayerControlBar::Button button) { Click(bar.Item(IDC_PLAYER_BUTTON + button)); }
    bool Shows(int number)
    {
        return WaitUntil([&] { return NumberOnScreen(bar) == number; });
    }
    // Returns whether the picture on the screen changes, not only the position.
    bool PlaysOn()
    {
        const int from = int(project.PlayPosition() / 40);
        return WaitUntil([&] { return NumberOnScreen(bar) > from + 2; }) && bar.IsPlaying();
    }

    const CString film = folder.path + "\\clip.mp4";
    TimelineProject& project = Project();
    PlayerControlBar& bar = Window().PlayerBar();
    PreviewCanvas& canvas = Window().Canvas();
};
