// How the cursor looks in a recording that cannot be edited later: its picture, and the shapes around it at
// rest and at a click.
#pragma once

#include "recfile/overlays/cursoreffect.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class CursorSettingsDialog : public SkinDialog
{
public:
    // The folder holds the cursors to choose from.
    CursorSettingsDialog(const CString& imageFolder, HWND parent);

    bool isEditable = false; // later, so nothing is chosen here
    CursorEffectItem effect;

private:
    enum Source
    {
        RecordedCursor,
        ListedCursor,
        CursorFile
    };
    struct MarkControls
    {
        CursorMark CursorEffectItem::*mark;
        int shapeId, colorId, sizeId;
        ColorPickerButton color;
        SkinSlider size;
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void ChooseFile();
    void TakeValues();

    const CString imageFolder;
    int source = RecordedCursor;
    CString file;
    CComboBox images;
    MarkControls marks[3];
};
