// Writes the pictures of a DVD menu as PNG files: its pages, and the layers that highlight the buttons.
#pragma once

#include "spare/editor/production/dvdmenus/dvdmenutemplate.h"

struct DvdMenuPage
{
    CString path;
    SharedImage picture;
    std::vector<DvdButton> buttons;
    int firstTitle = 0, endTitle = 0;
};

// Starts with the root menu. Returns nothing if a page could not be written.
std::vector<DvdMenuPage> MakeMenuImages(const DvdMenu& menu, const CString& folder);
// Writes the three files in `files`: an empty one for normal buttons, a tint for the selected button, and
// another one for a pressed button.
bool MakeSubpictureImages(const std::vector<DvdButton>& buttons, CSize size, const SpumuxValues& files);
