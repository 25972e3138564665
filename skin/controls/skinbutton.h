// The button of both programs: push buttons, check boxes and radio buttons, with text, marks or pictures.
// A check box or radio button of the style BS_PUSHLIKE stays pressed instead of showing a tick.
#pragma once

#include <memory>

#include "common/drawing/cursor.h"
#include "common/drawing/images.h"
#include "framework/controls.h"
#include "skin/skinlook.h"

// The part of the picture that has another colour than the transparent one.
CRgn RegionFromBitmap(Gdiplus::Bitmap& bitmap, Gdiplus::Color transparent);

class SkinButton : public CButton
{
public:
    SkinButton();

    enum Glyph
    {
        NoGlyph,
        TwoBoxes,
        Cross,
        Bar,
        Box,
        ArrowLeft = 6,
        ArrowRight,
        ArrowUp,
        ArrowDown,
        BentRight,
        BentLeft,
        DropMark = 13
    };

    // The owner sets these before the button shows, or calls Redraw afterwards.
    Glyph glyph = NoGlyph; // in place of the text
    int glyphPenWidth = 2;
    COLORREF glyphPenColor;
    bool dropArrow = false; // "there is more below", at the right edge
    bool leftAligned = false;
    bool quiet = false;     // no face while nobody touches it
    bool takesFocus = true; // a click leaves the keyboard where it is when this is false
    bool drawEdge = false;  // a raised edge, sunken while the button is down
    int focusMargin = 0;    // between the button's edge and what shows the focus
    HCURSOR cursor = LoadHandCursor();

    // Pictures belong to the owner. The icon lies beside the text; the others are the face, and `image`
    // stands in for those that are missing.
    Gdiplus::Image* iconImage = nullptr;
    Gdiplus::Image *image = nullptr, *hoverImage = nullptr, *pressedImage = nullptr, *disabledImage = nullptr;
    enum BitmapMode
    {
        NaturalSize,
        Stretched,
        Tiled
    };
    BitmapMode bitmapMode = Stretched;

    // Returns the colour that the text had.
    COLORREF SetTextColor(COLORREF color);
    // Plain faces. A button that shows the colour it stands for has the same in all of them.
    void SetColors(COLORREF normal, COLORREF pressed, COLORREF hover, COLORREF disabled);
    // Shaded faces: at rest, and while somebody touches the button or it is checked.
    void SetGradient(const Gradient& rest, const Gradient& active);
    // Faces from bitmap resources, which the button keeps; 0 is none. It is cut to the shape that is not
    // white in the mask, and takes its size when bitmapMode is NaturalSize.
    void SetBitmaps(int normalId, int disabledId, int maskId);
    void SetTooltipText(std::string_view text);
    // Leaves the other buttons of the group as they are.
    void SetCheckQuiet(bool check);
    virtual bool ShowsWholeText() const;
    void Redraw() { Invalidate(); }

protected:
    // The whole button, over what lies under it. The state is that of an owner-drawn control.
    virtual void Paint(const CDC& dc, const CRect& rect, UINT state) const;
    bool IsHovered() const { return hover; }

    Gradient normal, hovered, pressed, disabled, checkedFace;

private:
    enum Kind
    {
        PushButton,
        CheckBox,
        RadioButton
    };

    void PreSubclassWindow() override;
    LRESULT OnDrawItem(WPARAM, LPARAM lParam);
    LRESULT OnNotified(WPARAM wParam, LPARAM);
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnGetDlgCode(WPARAM, LPARAM lParam);
    LRESULT OnSetStyle(WPARAM wParam, LPARAM);
    LRESULT OnSetCheck(WPARAM wParam, LPARAM);
    LRESULT OnGetCheck(WPARAM, LPARAM) { return checked; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    LRESULT OnDoubleClick(WPARAM wParam, LPARAM lParam) { return Send(WM_LBUTTONDOWN, wParam, lParam); }
    LRESULT OnSetCursor(WPARAM, LPARAM lParam);
    void OnSetFocus();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    LRESULT OnCaptureChanged(WPARAM, LPARAM);

    std::vector<HWND> Group() const;
    void GoToNeighbour(int step);
    bool HasFace() const { return buttonKind == PushButton || pushLike; }
    Gdiplus::Image* Picture(UINT state) const;
    void PaintPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect) const;
    void PaintFace(const CDC& dc, const CRect& rect, UINT state) const;
    CRect IconRect(const CRect& rect) const;
    CRect TextRect(CRect rect) const;
    int MarkExtent(int height) const;
    void PaintMark(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintText(const CDC& dc, CRect rect, UINT state) const;
    void PaintGlyph(const CDC& dc, const CRect& rect, COLORREF color) const;

    COLORREF textColor;
    Kind buttonKind = PushButton;
    bool automatic = false, pushLike = false, isDefault = false, checked = false, hover = false, held = false;
    std::unique_ptr<CToolTipCtrl> tooltip;
    ImagePtr normalBitmap, disabledBitmap;
};
