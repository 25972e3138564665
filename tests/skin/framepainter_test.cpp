#include "skin/painting/framepainter.h"

#include <gtest/gtest.h>

#include "tests/common/canvas.h"

namespace {

TEST(FramePainter, MarksAreCentred)
{
    for (const int size : {12, 16, 33, 48})
        for (const auto draw : {&FramePainter::DrawCross, &FramePainter::DrawMinus, &FramePainter::DrawBox,
                                &FramePainter::DrawTwoBoxes, &FramePainter::DrawScissors}) {
            const Canvas canvas(80, 80);
            const CRect place({10, 10}, {size + 6, size});
            (FramePainter(RGB(200, 0, 0)).*draw)(canvas, place);
            const CRect drawn = canvas.Bounds();
            EXPECT_EQ(drawn.Common(place), drawn) << size;
            EXPECT_NEAR(drawn.Center().x, place.Center().x, 1) << size;
            EXPECT_NEAR(drawn.Center().y, place.Center().y, 1) << size;
        }
}

TEST(FramePainter, GripLinesStayInTheHeader)
{
    const Canvas canvas(200, 40);
    FramePainter(RGB(119, 136, 153)).DrawGripLines(canvas, {10, 5, 185, 25}, 5);
    int lines = 0;
    for (int y = 1; y < 40; ++y)
        lines += canvas.At(14, y) != Canvas::white && canvas.At(14, y - 1) == Canvas::white;
    EXPECT_EQ(lines, 5);
    EXPECT_EQ(canvas.Bounds(), CRect(14, 6, 180, 24)) << canvas.Bounds();
}

} // namespace
