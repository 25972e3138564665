// Edits a cursor effect: the picture and size of the cursor, a shape around it, and the marks of its clicks.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "recfile/overlays/cursoreffect.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"

class CursorSettingsPage : public LiveDialog<CursorEffectItem>
{
public:
    CursorSettingsPage(HWND parent, CursorEffectItem effect);

private:
    enum Source
    {
        SystemCursor,
        SelectedCursor,
        ImportedCursor
    };
    struct MarkControls
    {
        CursorMark CursorEffectItem::*mark;
        int shapeId, colorId, sizeId;
        COLORREF offeredColor;
        ColorPickerButton color;
        SkinSlider size;
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void DrawSample(const CDC& dc, const CRect& place, const CursorEffectItem& effect) const;
    void OnOK() override;
    void TakeValues();
    const SharedPixelPicture& ShippedCursor(size_t index);
    void SelectCursorSource();
    void ImportCursor();

    bool showCursor = false; // as recorded; the other controls then have no effect
    int source = SystemCursor, cursorIndex = 0, transparency = CursorEffectItem::Translucent;
    struct Shipped
    {
        CString path;
        std::optional<SharedPixelPicture> picture; // once it was needed
    };
    std::vector<Shipped> shipped;
    SharedPixelPicture imported;
    SkinSlider cursorSize;
    MarkControls marks[3];
};
