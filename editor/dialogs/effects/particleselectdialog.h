// Shows thumbnails of the patterns that an effect can draw over the picture, and lets the user select one.
#pragma once

#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/effects/frames/effectlibrary.h"
#include "skin/skindialog.h"

class ParticleSelectDialog : public SkinDialog
{
public:
    ParticleSelectDialog(HWND parent, const EffectLibrary& library, int selection);

    int selection;

private:
    bool OnInitDialog() override;

    const EffectLibrary& library;
    LibraryGrid grid;
};
