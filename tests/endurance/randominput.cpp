/*
 * Sends random input to the front window of a program until the time is up. SendRandomInput asks
 * for the front window in each pass, lets RandomInput act on it and then checks that the program
 * has survived. All choices come from one seeded generator, so a seed repeats the sequence of
 * random numbers, but the targets also depend on the windows that are open at that moment. The
 * last actions are kept as text for the message of a failure.
 */
#include "tests/endurance/randominput.h"

#include <deque>
#include <random>

#include "tests/support/input.h"

namespace {

// Random input deletes the content and opens dialogs that it can't close.
constexpr int ActionsBetweenReturns = 200;

// Contains no characters with which a path could be typed.
constexpr WORD Keys[]{VK_TAB,  VK_TAB,   VK_SPACE, VK_RETURN,    VK_ESCAPE, VK_DELETE, VK_BACK,
                      VK_LEFT, VK_RIGHT, VK_UP,    VK_DOWN,      VK_HOME,   VK_END,    VK_NEXT,
                      VK_F2,   VK_F8,    VK_F9,    VK_OEM_MINUS, '0',       '1',       '9',
                      '9',     'A',      'C',      'V',          'X',       'Y',       'Z'};

class RandomInput
{
public:
    explicit RandomInput(unsigned seed) : random(seed) {}

    CString Act(HWND front)
    {
        const HWND screen = GetDesktopWindow();
        // One number selects the action through rising limits: 20 in 100 are keys, 50 clicks, 7
        // double clicks, 7 right clicks, 4 turns of the wheel and 12 drags. Changing one limit
        // also changes the share of the next action.
        const int action = Below(100);
        if (action < 20) {
            // Entries that occur twice in Keys, such as VK_TAB, are drawn twice as often. Ctrl is
            // held for about a quarter of the keys, but not with Escape, since Ctrl+Esc opens the
            // Start menu of Windows.
            const WORD key = Keys[Below(int(std::size(Keys)))],
                       held = Below(4) == 0 && key != VK_ESCAPE ? VK_CONTROL : 0;
            PressKey(key, held);
            return Format("key %d with %d", key, held);
        }
        const HWND target = ChooseTarget(front);
        const CPoint point = PointIn(target);
        const CString where =
            Format(" at %ld,%ld in %s #%d", point.x, point.y, ClassOf(target).c_str(), GetDlgCtrlID(target));
        if (action < 70) {
            Click(screen, point);
            return "click" + where;
        }
        if (action < 77) {
            DoubleClick(screen, point);
            return "double click" + where;
        }
        if (action < 84) {
            RightClick(screen, point);
            return "right click" + where;
        }
        if (action < 88) {
            // The turn ranges from -3 to 3 and may be 0.
            TurnWheel(screen, point, Below(7) - 3);
            return "wheel" + where;
        }
        Drag(screen, point, point + CPoint(Below(400) - 200, Below(100) - 50));
        return "drag" + where;
    }

private:
    // A limit of 0 or less is treated as 1 and gives 0, so a window without width or height
    // doesn't cause a division by zero.
    int Below(int limit) { return int(random() % unsigned(std::max(1, limit))); }

    // Usually returns a random control, so that small controls are also clicked.
    HWND ChooseTarget(HWND front)
    {
        // An open menu takes precedence over the controls of the window.
        if (const Windows menus = TestedProgram::Menus(); !menus.empty()) return menus.back();
        const Windows controls = Inside(front);
        return controls.empty() || Below(4) == 0 ? front : controls[Below(int(controls.size()))];
    }

    // Often returns a point in the upper left part, which contains the rows of lists and the clips of the
    // timeline.
    CPoint PointIn(HWND window)
    {
        const CRect place = PlaceOf(window);
        // "#32768" is the window class of menus, whose whole area is used. In other windows, half
        // of the points are limited to the left third and upper half: in one of 900 x 600 pixels,
        // x and y both stay below 300.
        const int part = ClassOf(window) != "#32768" && Below(2) ? 3 : 1;
        return place.TopLeft() +
               CPoint(Below(place.Width() / part), Below(place.Height() / (part > 1 ? 2 : 1)));
    }

    std::mt19937 random;
};

} // namespace

int SendRandomInput(TestedProgram& tested, unsigned seed, int seconds)
{
    RandomInput input(seed);
    std::deque<CString> last;
    int actions = 0, idle = 0;
    tested.ReturnToStart();
    for (const ULONGLONG end = GetTickCount64() + 1000ull * seconds; GetTickCount64() < end;) {
        const HWND front = tested.CloseForeignWindows() ? nullptr : tested.Front();
        if (!front || IsIconic(front)) {
            PumpMessages(100);
            // Waiting isn't counted as an action. After every 20 waits, about 2 seconds in total,
            // the program is brought back in case its window stays hidden or minimized.
            if (++idle % 20 == 0) tested.ReturnToStart();
            continue;
        }
        tested.Prepare();
        last.push_back(input.Act(front));
        if (last.size() > 12) last.pop_front();
        // The text is built before the check, because Survived needs it when the program has just
        // crashed or hung.
        CString actionsSoFar;
        for (const CString& action : last) actionsSoFar += "\n  " + action;
        // An action that the program didn't survive isn't counted, because the increment is
        // skipped then.
        if (!tested.Survived(actionsSoFar) || ++actions % ActionsBetweenReturns == 0) tested.ReturnToStart();
    }
    return actions;
}
