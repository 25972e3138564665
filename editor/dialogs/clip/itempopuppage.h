// The mask of a clip: the shapes to choose from, and below them the sides of the one that is chosen.
#pragma once

#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/picturestyle.h"

class ItemPopupPage : public SkinDialog
{
public:
    // It changes the owner's mask in place.
    ItemPopupPage(const MaskLibrary& library, MaskSelection& mask, std::function<void()> onChange);

private:
    bool OnInitDialog() override;
    void Arrange();

    const MaskLibrary& library;
    MaskSelection& mask;
    LibraryGrid grid;
    PropertyListPage rows;
};
