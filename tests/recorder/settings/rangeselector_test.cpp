#include "recorder/settings/rangeselector.h"

#include <gtest/gtest.h>

#include "tests/recorder/testrecorder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/picture.h"

TEST(RangeSelector, IsMovedAndSizedWithinTheScreen)
{
    const CRect start(100, 100, 500, 400);
    const struct
    {
        const char* name;
        CPoint from, to; // screen coordinates
        WORD key;
        CRect range;
    } cases[] = {{"by its line", {200, 96}, {230, 146}, VK_RETURN, start.Moved(30, 50)},
                 {"against the screen's edge", {400, 404}, {20, 200}, VK_RETURN, start.Moved(-100, -100)},
                 {"by a corner", {504, 404}, {604, 454}, VK_RETURN, {100, 100, 600, 450}},
                 {"by an edge, too far", {96, 250}, {700, 300}, VK_RETURN, {468, 100, 500, 400}},
                 {"cancelled", {200, 96}, {230, 146}, VK_ESCAPE, start}};
    TestRecorder recorder;
    RangeSelector selector(recorder.settings);
    for (const auto& one : cases) {
        recorder.settings.range = start;
        EXPECT_TRUE(recorder.settings.SaveRecordDest());
        selector.Open({});
        PumpMessages();
        EXPECT_NE(WindowFromPoint(start.Center()), HWND(selector));
        Drag(GetDesktopWindow(), one.from, one.to);
        PressKey(one.key);
        EXPECT_FALSE(IsWindowVisible(selector)) << one.name;
        EXPECT_EQ(recorder.settings.range, one.range) << one.name;
        EXPECT_EQ(recorder.StoredSettings().range, one.range) << one.name;
        EXPECT_EQ(recorder.StoredSettings().captureMode, CaptureRange);
    }
}

TEST(RangeSelector, IsMovedAndSizedWithTheArrowKeys)
{
    TestRecorder recorder;
    recorder.settings.range = {100, 100, 500, 400};
    RangeSelector selector(recorder.settings);
    const auto press = [](WORD held) {
        for (const WORD key : {VK_RIGHT, VK_RIGHT, VK_DOWN, VK_LEFT, VK_UP, VK_UP}) PressKey(key, held);
    };
    selector.Open({});
    press(0);
    TakePicture(GetActiveWindow(), "range-label");
    EXPECT_EQ(LayoutFaults(GetActiveWindow()), "");
    PressKey(VK_RETURN);
    EXPECT_EQ(recorder.settings.range, CRect(101, 99, 501, 399));
    selector.Open({});
    press(VK_SHIFT);
    HoldKey(VK_DOWN, 500);
    PressKey(VK_RETURN);
    const int bottom = GetSystemMetrics(SM_CYSCREEN);
    EXPECT_EQ(recorder.settings.range, CRect(101, bottom - 299, 502, bottom));
    selector.Open({});
    press(0);
    PressKey(VK_ESCAPE);
    EXPECT_EQ(recorder.settings.range, CRect(101, bottom - 299, 502, bottom));
}

TEST(RangeSelector, ADoubleClickTakesTheWholeDisplay)
{
    TestRecorder recorder;
    recorder.settings.range = {100, 100, 500, 400};
    RangeSelector selector(recorder.settings);
    selector.Open({});
    DoubleClick(GetDesktopWindow(), {200, 96});
    PressKey(VK_RETURN);
    EXPECT_EQ(recorder.settings.range, PrimaryScreenRect());
}

static decltype(&GetSystemMetrics) systemMetrics;

// A second monitor stands on the right.
static int WINAPI MetricsOfTwoMonitors(int index)
{
    return systemMetrics(index) * (index == SM_CXVIRTUALSCREEN ? 2 : 1);
}

static BOOL WINAPI EnumTwoMonitors(HDC, LPCRECT, MONITORENUMPROC each, LPARAM data)
{
    for (CRect monitor : {CRect(0, 0, 1920, 1080), CRect(1920, 0, 3840, 800)})
        each(nullptr, nullptr, &monitor, data);
    return TRUE;
}

TEST(RangeSelector, KeepsWhatTwoMonitorsShowOfARange)
{
    TestRecorder recorder;
    RangeSelector selector(recorder.settings);
    systemMetrics = &GetSystemMetrics;
    ASSERT_TRUE(ReplaceImports(nullptr, systemMetrics, &MetricsOfTwoMonitors));
    const auto systemEnum = &EnumDisplayMonitors;
    ASSERT_TRUE(ReplaceImports(nullptr, systemEnum, &EnumTwoMonitors));
    const CRect usual(40, 40, 840, 640);
    for (const auto& [range, kept] : {std::pair(CRect(100, 100, 3000, 900), CRect(100, 100, 3000, 900)),
                                      {CRect(2000, 100, 3000, 900), CRect(2000, 100, 3000, 800)},
                                      {CRect(0, 0, 1920, 1080), usual},
                                      {CRect(0, 0, 3840, 1080), usual}}) {
        recorder.settings.range = range;
        selector.Open({});
        selector.Confirm();
        EXPECT_EQ(recorder.settings.range, kept);
    }
    recorder.settings.range = {2000, 100, 3000, 800};
    selector.Open({});
    PressKey(VK_DOWN); // below the second monitor
    PressKey(VK_RETURN);
    EXPECT_EQ(recorder.settings.range, CRect(2000, 101, 3000, 800));
    ReplaceImports(nullptr, &MetricsOfTwoMonitors, systemMetrics);
    ReplaceImports(nullptr, &EnumTwoMonitors, systemEnum);
}
