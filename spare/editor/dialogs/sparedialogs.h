// Dialogs that consist of little more than their templates. Their buttons do nothing.
#pragma once

#include "spare/editor/dialogs/formdialog.h"
#include "spare/editor/dialogs/resource.h"

// Declares dialog types that differ mainly in their template ids. One group passes its id through
// FormOf to the shared function SpareForm, the other through BlankDialog to the constructor of its
// base class. What the classes add is mostly the choice of which keys may close a dialog.
Form SpareForm(int templateId);

using DubDialog = FormOf<SpareForm, IDD_DUB>;
using BackgroundMusicDialog = FormOf<SpareForm, IDD_BACKGROUND_MUSIC>;
using EditAudioDialog = FormOf<SpareForm, IDD_EDIT_AUDIO>;
using PipSettingsDialog = FormOf<SpareForm, IDD_PIP_SETTINGS>;
using FrameListDialog = FormOf<SpareForm, IDD_FRAME_LIST>;
using SmartZoomDialog = FormOf<SpareForm, IDD_SMART_ZOOM>;
using ClipPropertiesDialog = FormOf<SpareForm, IDD_CLIP_PROPERTIES_BLANK>;

// It is closed only by the button in its caption.
class TextEffectSelectDialog : public FormOf<SpareForm, IDD_TEXT_EFFECT_SELECT>
{
public:
    using FormOf::FormOf;

private:
    void OnPaint(const CDC& dc) override;
    // Windows sends IDOK when Enter is pressed, even without an Ok button, so the empty override
    // keeps the dialog open.
    void OnOK() override {}
    // Escape arrives as IDCANCEL in the same way.
    void OnCancel() override {}
};

// Base needs a constructor that takes the template id and the parent, and an OnOK that can be
// called from here.
template<class Base, int id, bool enterCloses = false>
class BlankDialog : public Base
{
public:
    explicit BlankDialog(HWND parent = nullptr) : Base(id, parent) {}

private:
    void OnOK() override
    {
        // Without enterCloses the command ends here. OnCancel isn't overridden, so cancelling
        // works as in the base.
        if (enterCloses) Base::OnOK();
    }
};

using BlankPopupDialog = BlankDialog<CDialog, IDD_BLANK_POPUP>;
using BlankChildPage = BlankDialog<CDialog, IDD_BLANK_CHILD>;
using TextFieldsPage = BlankDialog<CDialog, IDD_TEXT_FIELDS, true>;
using RectCanvasPage = BlankDialog<CDialog, IDD_RECT_CANVAS>;
using SkinBlankDialog = BlankDialog<SkinDialog, IDD_SKIN_BLANK>;
using SkinBlankDialogWide = BlankDialog<SkinDialog, IDD_SKIN_BLANK_WIDE>;
using OverlayPropertiesDialog = BlankDialog<CDialog, IDD_OVERLAY_PROPERTIES>;
using TransitionsDialog = BlankDialog<CDialog, IDD_CLIP_TRANSITIONS, true>;
using DefaultButtonsDialog = BlankDialog<CDialog, IDD_DEFAULT_BUTTONS, true>;
using DefaultButtonsDialogB = BlankDialog<CDialog, IDD_DEFAULT_BUTTONS_B, true>;
