// Sets the mask of a clip: a list of shapes, and below it the edges of the selected one.
#pragma once

#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/picturestyle.h"

class ItemPopupPage : public SkinDialog
{
public:
    // Changes the owner's mask directly.
    ItemPopupPage(const MaskLibrary& library, MaskSelection& mask, std::function<void()> onChange);

private:
    bool OnInitDialog() override;
    void Arrange();
    void EnableSides();

    const MaskLibrary& library;
    MaskSelection& mask;
    LibraryGrid grid;
    PropertyListPage rows;
    std::vector<int> sides; // ids of the rows
};
