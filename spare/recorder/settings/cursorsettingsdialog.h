// Chooses the cursor's picture and the shapes that mark it and its clicks, for a recording that can't be
// edited later.
#pragma once

#include "recfile/overlays/cursoreffect.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class CursorSettingsDialog : public SkinDialog
{
public:
    // The user can choose from the cursors in `imageFolder`.
    CursorSettingsDialog(const CString& imageFolder, HWND parent);

    bool isEditable = false; // the recording can be edited later, so the dialog is disabled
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
