/*
 * Searches a program's user interface breadth first. A queue holds ways, which are lists of steps
 * from the start state, and PressEverything takes them from the front. Follow repeats the earlier
 * steps of a way, performs the last one and compares the scene before and after it. LookAround
 * then appends a longer way for each control whose key isn't known yet. Since the program returns
 * to its start after each way, and may be restarted, steps identify buttons by ids and not by
 * window handles.
 */
#include "tests/endurance/presser.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "framework/wide.h"
#include "tests/support/input.h"

namespace {

constexpr int MenuRowHeight = 24;
// Ways of six steps are still pressed, but what they open isn't searched, which bounds the search.
constexpr size_t LongestWay = 6;

// Group boxes also have the window class Button, so the style has to tell them apart.
bool IsButton(HWND control)
{
    return lstrcmpiA(ClassOf(control).c_str(), "Button") == 0 && IsWindowEnabled(control) &&
           (GetWindowLongW(control, GWL_STYLE) & BS_TYPEMASK) != BS_GROUPBOX;
}

bool IsCaptionButton(HWND control)
{
    const CString text = WindowText(control);
    return text == "-" || text == "?" || text == "x";
}

CString NameOf(HWND control)
{
    CString text = WindowText(control).substr(0, 30);
    std::erase(text, '&');
    return text.empty() ? Format("#%d", GetDlgCtrlID(control)) : text;
}

// Returns a text that is the same after a restart: the ids of the control and of its neighbours.
CString KeyOf(HWND control)
{
    // The set sorts the ids and merges equal ones, so the key doesn't depend on the order of the
    // windows. Control 5 beside 9 and 7 gives "5: 5 7 9".
    std::set<int> beside;
    for (HWND other = GetWindow(control, GW_HWNDFIRST); other; other = GetWindow(other, GW_HWNDNEXT))
        beside.insert(GetDlgCtrlID(other));
    CString key = Format("%d:", GetDlgCtrlID(control));
    for (const int id : beside) key += Format(" %d", id);
    return key;
}

bool IsQuestion(HWND window)
{
    return std::ranges::count_if(Inside(window), std::not_fn(IsCaptionButton)) == 2;
}

} // namespace

// The result is more than a text for messages: LookAround builds the keys of menu rows and of
// buttons in message boxes from it, so two different ways should not read the same.
CString Presser::Describe(const Way& way)
{
    CString text;
    for (const Step& step : way) text += (text.empty() ? "" : " > ") + step.name;
    return text;
}

void Presser::PressEverything()
{
    tested.ReturnToStart();
    // The empty way stands for the start state and fills the queue with the first steps.
    LookAround({}, false);
    while (!open.empty() && !testing::Test::HasFailure()) {
        const Way way = std::move(open.front());
        open.pop_front();
        if (std::getenv("ENDURANCE_TALKS")) std::printf("%s\n", Describe(way).c_str()), std::fflush(stdout);
        Follow(way);
        tested.ReturnToStart();
        tested.Survived("the way back from " + Describe(way));
    }
}

void Presser::Follow(const Way& way)
{
    // This covers all steps but the last. A way is not empty here, because LookAround adds a step
    // before it queues one.
    for (size_t i = 0; i + 1 < way.size(); ++i)
        if (!Take(way[i])) {
            std::printf("Lost the way %s\n", Describe(way).c_str());
            return;
        }
    const Step& last = way.back();
    const size_t menus = TestedProgram::Menus().size();
    // Take prepares again, but the preparation may itself select a row. Doing it before the scene
    // is recorded keeps that change from passing as the effect of the button.
    if (last.kind == Step::Button) tested.Prepare();
    const CString before = Scene();
    if (!Take(last)) {
        std::printf("Lost the way %s\n", Describe(way).c_str());
        return;
    }
    if (!tested.Survived(Describe(way))) return;
    // The row is a separator or a disabled item.
    if (menus > 0 && TestedProgram::Menus().size() == menus) return;
    ++presses;
    const bool menuHasOpened = TestedProgram::Menus().size() > menus;
    // The scene is compared before foreign windows are closed, and a closed foreign window counts
    // as a result too.
    if (last.kind != Step::RightClick && !menuHasOpened && Scene() == before && !tested.CloseForeignWindows())
        withoutResult.push_back(Describe(way));
    if (way.size() < LongestWay) LookAround(way, menuHasOpened);
}

// The text contains window handles, so a control that was replaced by an equal one counts as a
// change. File contents come first, so a press that only saves something is noticed as well.
CString Presser::Scene() const
{
    CString scene = tested.Written();
    for (const HWND control : Inside(tested.Front())) {
        wchar_t text[200] = {};
        Ask(control, WM_GETTEXT, std::size(text), LPARAM(text));
        const CRect place = PlaceOf(control);
        scene += Format("%p %ld %ld %d %d ", control, place.left, place.bottom, IsWindowEnabled(control),
                        IsButton(control) ? int(Ask(control, BM_GETCHECK, 0, 0)) : 0) +
                 Narrow(text);
    }
    return scene;
}

bool Presser::Take(const Step& step)
{
    if (step.kind == Step::MenuRow) {
        const Windows menus = TestedProgram::Menus();
        if (menus.empty()) return false;
        // The point is relative to the corner of the last menu, because the menu may open
        // elsewhere when the way is repeated.
        Click(GetDesktopWindow(), PlaceOf(menus.back()).TopLeft() + step.point);
    } else if (step.kind == Step::RightClick) {
        RightClick(GetDesktopWindow(), step.point);
    } else {
        tested.Prepare();
        HWND button = nullptr;
        // The first look is immediate and up to 29 more follow at 100 ms, which gives a slow
        // dialog about 3 seconds to appear.
        for (int round = 0; round < 30 && !button; ++round) {
            if (round > 0) PumpMessages(100);
            for (const HWND control : Inside(tested.Front()))
                if (IsButton(control) && KeyOf(control) == step.control) button = control;
        }
        if (!button) return false;
        Click(button);
    }
    PumpMessages(300);
    return true;
}

void Presser::LookAround(const Way& way, bool menuHasOpened)
{
    const auto add = [&](const CString& key, const Step& step) {
        // The key is recorded when a control is found, not when it is pressed, so one that is
        // reached in several ways is queued once, with the way found first.
        if (!known.insert(key).second) return;
        open.push_back(way);
        open.back().push_back(step);
    };
    if (const Windows menus = TestedProgram::Menus(); !menus.empty()) {
        const CRect menu = PlaceOf(menus.back());
        // The points lie in the middle of assumed rows: a menu 100 pixels high gives y = 12, 36,
        // 60 and 84, called rows 1 to 4. Without a newly opened menu no rows are added, but the
        // controls behind the menu are still left out.
        for (int y = MenuRowHeight / 2; menuHasOpened && y < menu.Height(); y += MenuRowHeight)
            add(Describe(way) + std::to_string(y),
                {Step::MenuRow, Format("row %d", y / MenuRowHeight + 1), {}, {menu.Width() / 2, y}});
        return;
    }
    const HWND front = tested.Front();
    // All message boxes have the same buttons, so the steps that lead to this one are added.
    const CString question = IsQuestion(front) ? Describe(way) : CString();
    for (const HWND control : Inside(front)) {
        const CRect place = PlaceOf(control);
        // The buttons "-" and "?" have their name as key and are thus pressed once in the whole
        // search, while "x" is keyed by its neighbours and so tried in different windows.
        if (IsButton(control))
            add(IsCaptionButton(control) && WindowText(control) != "x" ? NameOf(control)
                                                                       : question + KeyOf(control),
                {Step::Button, NameOf(control), KeyOf(control)});
        else if (place.Width() > 300 && place.Height() > 150 && ClassOf(control) != "Edit" &&
                 ClassOf(control) != "Button")
            add(KeyOf(control), {Step::RightClick,
                                 "right click in " + NameOf(control),
                                 {},
                                 place.TopLeft() + CPoint(60, 32)});
    }
    for (const CPoint point : way.empty() ? tested.MenuPlaces() : std::vector<CPoint>()) {
        const CString name = Format("right click at %ld,%ld", point.x, point.y);
        add(name, {Step::RightClick, name, {}, point});
    }
}
