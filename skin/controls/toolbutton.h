// A button of a tool bar, a tab or a tile. It shows a picture, optionally with a label, and gets a surface
// when the mouse is over it. Its tooltip appears below it.
#pragma once

#include <optional>

#include "skin/controls/flatbutton.h"
#include "skin/windows/tooltippopup.h"

class ToolButton : public FlatButton
{
public:
    // Creates a button without a template. Clicking it doesn't move the keyboard focus. Screen readers read
    // the label even if it isn't shown.
    bool Create(HWND parent, int command, const CString& label = {});
    void LoadPicture(int pictureId, int size); // a PNG resource; the size is in pixels at 100% scaling
    void SetPicture(ImagePtr picture, int size);

    enum LabelPlace
    {
        NoLabel,
        Beside,
        Below
    };
    LabelPlace labelPlace = NoLabel;
    CString tip;
    std::optional<Gradient> plate; // a surface that is always visible
    void SetChosen(bool chosen);   // highlights it, like the tab of the visible page

    int LabelWidth() const;
    // Returns the width of the picture and the label side by side.
    int WidthWithLabel() const;
    // Returns the point of the screen where a menu or tooltip opens below the button.
    CPoint DropPoint() const;

    // Only tests and unused code call these.

    bool ShowsWholeText() const override;
    bool IsChosen() const { return chosen; }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ShowTip();
    void Paint(const CDC& dc, const CRect& rect, UINT state) const override;
    void PaintPlate(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintPicture(const CDC& dc, CPoint corner, bool grey) const;

    ImagePtr picture;
    int pictureSize = 0;
    bool chosen = false;
    std::optional<TooltipPopup> popup;
};
