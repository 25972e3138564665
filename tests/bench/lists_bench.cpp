/*
 * Measures how long a list and a tree with 10,000 rows take to paint after each scroll step, and
 * compares the times with the duration of a frame. Both tests fill a control inside the visible
 * window of their fixture and then pass scroll steps to StepTime, which runs each one and forces
 * the painting. DragTime is built on StepTime and moves the thumb with mouse messages. The rows
 * and the scroll bars must be there before the first measurement.
 */
#include <gtest/gtest.h>

#include <windows.h>
#include <gdiplus.h>

#include "skin/lists/skinlistctrl.h"
#include "skin/lists/treelistframe.h"
#include "skin/skinhost.h"
#include "tests/bench/timing.h"

namespace {

class Host : public SkinHost
{
    void ShowHelp() override {}
};

// Returns the time until the rows, the header and the scroll bars are painted. Uses one of the faster of many
// runs, so that other programs don't influence it.
template<class Step>
double StepTime(HWND window, Step step)
{
    std::vector<double> times;
    for (int i = 0; i < 101; ++i) {
        // RDW_UPDATENOW paints before the call returns, so the painting falls into the measured
        // time. Nothing is invalidated here, so only what the step itself made invalid is painted.
        times.push_back(1000 * SecondsOf([&] {
                            step(i);
                            RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
                        }));
    }
    // Puts the eleventh fastest time at index 10 without sorting the rest. A single lucky run
    // can't decide the result.
    std::ranges::nth_element(times, times.begin() + 10);
    return times[10];
}

// Drags the thumb over the whole scroll bar and back in about twenty steps.
double DragTime(HWND window, SkinVScrollBar& bar)
{
    const int travel = bar.ClientRect().Height() - 4 * SkinScrollBar::BarSize;
    const auto at = [](int along) { return MAKELPARAM(6, 18 + along); };
    while (bar.position > 0) bar.PageUp();
    // The bar was paged to its top before, so that a press at this height meets the thumb.
    bar.Send(WM_LBUTTONDOWN, MK_LBUTTON, at(0));
    const double time = StepTime(window, [&](int i) {
        // Goes down in 20 steps and up in 20: i = 0 gives 0, 10 half of the travel, 20 all of it,
        // 30 half and 40 gives 0 again. The 101 steps make two and a half rounds.
        bar.Send(WM_MOUSEMOVE, MK_LBUTTON, at(travel * (20 - std::abs(i % 40 - 20)) / 20));
    });
    // Ends the drag, so that the bar doesn't follow later mouse messages.
    bar.Send(WM_LBUTTONUP, 0, at(0));
    return time;
}

// Milliseconds. At 60 Hz a frame lasts 16.7.
constexpr double Frame = 16;
constexpr int Rows = 10000;

class ListSpeed : public testing::Test
{
protected:
    ListSpeed()
    {
        window.Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect = {0, 0, 800, 700}});
    }

    // Declared before the window, so it exists first and is destroyed last.
    const Host host;
    CWnd window;
};

TEST_F(ListSpeed, ListOfManyRowsScrollsWithinAFrame)
{
    SkinGridList list;
    list.Create({.className = WC_LISTVIEWW,
                 .style = WS_CHILD | WS_VISIBLE | LVS_REPORT,
                 .rect = {0, 0, 780, 680},
                 .parent = window});
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    for (int i = 0; i < 5; ++i) list.InsertColumn(i, Format("Column %d", i), LVCFMT_LEFT, 150);
    {
        // Lives only in this block, so that the list paints again before it is measured.
        const RedrawPause pause(list);
        for (int i = 0; i < Rows; ++i)
            list.AddRow({Format("Lesson %d", i), "1:30", "Video", "1920 x 1080", "25"});
    }
    list.CreateScrollBars();
    const double line = StepTime(window, [&](int) { list.vScroll.LineDown(); });
    // Even runs go down and odd ones up, so the list swaps between two places and never reaches
    // its end.
    const double page =
        StepTime(window, [&](int i) { i % 2 ? list.vScroll.PageUp() : list.vScroll.PageDown(); });
    CompareWithGoal("milliseconds for a line", line, Frame);
    const double drag = DragTime(window, list.vScroll);
    CompareWithGoal("milliseconds for a page", page, Frame);
    CompareWithGoal("milliseconds for a move of the thumb", drag, Frame);
    std::printf("List: %.1f ms a line, %.1f ms a page, %.1f ms a move of the thumb\n", line, page, drag);
}

TEST_F(ListSpeed, TreeOfManyRowsScrollsWithinAFrame)
{
    // Has the number 1, which CreateControl gets below, so it must exist before that call.
    CreateWindowW(L"STATIC", L"", WS_CHILD | WS_VISIBLE, 0, 0, 10, 10, window, HMENU(1), nullptr, nullptr);
    TreeListFrame frame;
    frame.CreateControl(1, window, {0, 0, 780, 680});
    for (int i = 0; i < 3; ++i) frame.tree.InsertColumn(i, Format("Column %d", i), 0, 250);
    Gdiplus::Bitmap picture(16, 16, PixelFormat32bppARGB);
    frame.tree.images = {&picture, &picture, &picture};
    {
        const RedrawPause pause(frame.tree);
        for (int i = 0; i < Rows; ++i)
            frame.tree.SetItemText(frame.tree.InsertItem(Format("Clip %d", i), 2), 1, "Video");
    }
    // A hundred lines are few among 10,000 rows, so each step really scrolls.
    const double line = StepTime(window, [&](int) { frame.vertBar.LineDown(); });
    const double page =
        StepTime(window, [&](int i) { i % 2 ? frame.vertBar.PageUp() : frame.vertBar.PageDown(); });
    CompareWithGoal("milliseconds for a line", line, Frame);
    const double drag = DragTime(window, frame.vertBar);
    CompareWithGoal("milliseconds for a page", page, Frame);
    CompareWithGoal("milliseconds for a move of the thumb", drag, Frame);
    std::printf("Tree: %.1f ms a line, %.1f ms a page, %.1f ms a move of the thumb\n", line, page, drag);
}

} // namespace
