// Shows a transition in a window, step by step, over what the window shows at the beginning.
#pragma once

#include <optional>

#include "editor/effects/spare/framecanvas.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "framework/text.h"

class WindowTransition
{
public:
    static constexpr int AnyCode = transitionCount; // takes another one each time

    // The picture comes from a file or from the program's resources of the type "IMAGE". False when there is
    // none.
    bool LoadPictureFile(const CString& path);
    bool LoadPictureResource(int id);

    // Begins inside the window, so many pixels from its edges. False without a picture or room for it.
    bool Start(HWND window, TransitionPictureMode mode, int code, int duration, int inset = 0);
    // Both say whether there was a step or tick left.
    bool StepWindow();
    bool HoldTick() { return holdsForever || (effect && effect->HoldTick()); }

    bool holdsForever = false;

private:
    HWND window = nullptr;
    SharedImage picture;
    std::optional<FrameCanvas> canvas;
    std::optional<TransitionEffect> effect;
    PixelRect place; // in the window
};
