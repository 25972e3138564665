#include "spare/skin/progresstextpainter.h"

#include <gtest/gtest.h>

#include "tests/support/picture.h"

TEST(ProgressTextPainter, TheTextIsBlueUpToThePosition)
{
    CWnd window;
    window.Create({.className = L"Static",
                   .style = WS_POPUP | WS_VISIBLE,
                   .exStyle = WS_EX_TOPMOST,
                   .rect = CRect(20, 20, 520, 170)});
    HandleMessages();
    ProgressTextPainter painter;
    painter.SetWindow(window);
    EXPECT_FALSE(painter.DrawProgress(0));
    painter.SetSegments({{"H", 1000}, {"", 0}, {"HHH", 3000}}, 500);
    const int letter = painter.SplitPoint(1500);
    ASSERT_GT(letter, 50);
    EXPECT_EQ(painter.SplitPoint(3000), letter + 3 * letter / 2);
    for (const int outside : {100, 4500}) {
        EXPECT_EQ(painter.SplitPoint(outside), 4 * letter);
        EXPECT_FALSE(painter.DrawProgressBuffered(outside));
    }

    EXPECT_TRUE(painter.DrawProgressBuffered(3000));
    const CClientDC dc(window);
    CMemoryDC copy(dc, {500, 150});
    BitBlt(copy, 0, 0, 500, 150, dc, 0, 0, SRCCOPY);
    int lastBlue = 0, firstBlack = 500;
    for (int x = 0; x < 500; ++x)
        for (int y = 0; y < 150; ++y) {
            const COLORREF color = GetPixel(copy, x, y);
            if (color == RGB(0, 0, 255)) lastBlue = x;
            if (color == 0) firstBlack = std::min(firstBlack, x);
        }
    // The progress ends in the vertical line of the third letter.
    EXPECT_EQ(lastBlue + 1, painter.SplitPoint(3000));
    EXPECT_EQ(firstBlack, lastBlue + 1);
    SavePicture(copy.TakeBitmap(), "progress-text");
}
