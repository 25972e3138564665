#include "framework/inputpause.h"

#include <utility>

static thread_local const InputPause* latest = nullptr;

InputPause::InputPause(HWND window)
    : outer(std::exchange(latest, this)), window(window), focus(GetFocus()),
      wasDisabled(EnableWindow(window, FALSE))
{
}

InputPause::~InputPause()
{
    latest = outer;
    EnableWindow(window, !wasDisabled);
    if (focus) SetFocus(focus);
}

bool InputPause::Includes(HWND window)
{
    if (!latest) return false;
    const HWND root = GetAncestor(window, GA_ROOT);
    const InputPause* pause = latest;
    while (pause && pause->window != root) pause = pause->outer;
    return pause != nullptr;
}
