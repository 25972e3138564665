// The pictures of a DVD's menu as PNG files: its pages, and the layers that mark their buttons.
#pragma once

#include "editor/production/spare/dvdmenus/dvdmenutemplate.h"

struct DvdMenuPage
{
    CString path;
    std::vector<DvdButton> buttons;
    int firstTitle = 0, endTitle = 0;
};

// The root menu comes first. Empty when a page could not be written.
std::vector<DvdMenuPage> MakeMenuImages(const DvdMenu& menu, const CString& folder);
// Writes the three files that the values name: nothing for the buttons at rest, a tint for the one that the
// viewer points at, and another one for the moment when it is pressed.
bool MakeSubpictureImages(const std::vector<DvdButton>& buttons, CSize size, const SpumuxValues& files);
