// Shows a transition step by step in a window, starting from its current content.
#pragma once

#include <optional>

#include "spare/editor/effects/framecanvas.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "framework/text.h"

class WindowTransition
{
public:
    static constexpr int AnyCode = transitionCount; // selects a random one each time

    // Load the picture from a file or from a resource of the type "IMAGE". Return false if there is
    // none.
    bool LoadPictureFile(const CString& path);
    bool LoadPictureResource(int id);

    // Starts inside the window, `inset` pixels from its edges. Returns false if there is no picture or no
    // room.
    bool Start(HWND window, MediaRecord settings, int inset = 0);
    // Both return whether there was a step or tick left.
    bool StepWindow();
    bool HoldTick() { return holdsForever || (effect && effect->HoldTick()); }

    bool holdsForever = false;

private:
    HWND window = nullptr;
    SharedImage picture;
    std::optional<FrameCanvas> canvas;
    std::optional<TransitionEffect> effect;
    PixelRect place; // in client coordinates
};
