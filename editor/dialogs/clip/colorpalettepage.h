// Sets the look of a picture in picture: colour key, shadow, border and rotation. Each has a tab at the side.
#pragma once

#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/overlays/picturestyle.h"

class ColorPalettePage : public SkinDialog
{
public:
    // Changes the owner's style directly. The user picks the key colour from the picture.
    ColorPalettePage(PictureStyle& style, std::function<void()> onChange, std::function<ImagePtr()> picture);

private:
    bool OnInitDialog() override;
    void Arrange();
    void ShowSideTab(int id);
    void AddKeyRows();
    void TakeKeyColor(ColorRef color);
    void AddShadeRows();
    void AddBorderRows();
    void AddRotateRows();
    void AddOutlineSliders(OutlineStyle& edited);
    void EnableOutlineRows();

    PictureStyle& style;
    const std::function<ImagePtr()> picture;
    PropertyListPage rows;
    const OutlineStyle* outline = nullptr; // the shadow or border that is shown
    std::vector<int> outlineRows;          // ids of the rows that need a distance
};
