#include "framework/inputpause.h"

#include <algorithm>
#include <vector>

namespace {
thread_local std::vector<HWND> pausedWindows;
}

InputPause::InputPause(HWND window)
    : window(window), focus(GetFocus()), wasDisabled(EnableWindow(window, FALSE))
{
    pausedWindows.push_back(window);
}

InputPause::~InputPause()
{
    pausedWindows.pop_back();
    EnableWindow(window, !wasDisabled);
    if (focus) SetFocus(focus);
}

bool InputPause::Includes(HWND window)
{
    return !pausedWindows.empty() && std::ranges::count(pausedWindows, GetAncestor(window, GA_ROOT));
}
