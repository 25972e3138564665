// A button of a tool bar, a tab or a tile: a picture with or without its label, on a plate that shows when
// somebody touches it. Its tip appears below it.
#pragma once

#include <optional>

#include "skin/controls/flatbutton.h"
#include "skin/windows/tooltippopup.h"

class ToolButton : public FlatButton
{
public:
    // For a button that no template has. A click on it leaves the keyboard where it is. The label names it to
    // screen readers even where it is not shown.
    bool Create(HWND parent, int command, const CString& label = {});
    void LoadPicture(int pictureId, int size); // a PNG resource; the size is in unscaled pixels
    void SetPicture(ImagePtr picture, int size);

    enum LabelPlace
    {
        NoLabel,
        Beside,
        Below
    };
    LabelPlace labelPlace = NoLabel;
    CString tip;
    std::optional<Gradient> plate; // one that shows at rest too
    void SetChosen(bool chosen);   // like the tab of the page that shows
    bool IsChosen() const { return chosen; }

    int LabelWidth() const;
    // The width that picture and label need side by side.
    int WidthWithLabel() const;
    bool ShowsWholeText() const override;
    // The point of the screen where a menu or tip hangs below it.
    CPoint DropPoint() const;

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
