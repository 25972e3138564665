// Sets the type and the duration of a clip's transition. Each type can be previewed with two sample pictures.
#pragma once

#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/dialogs/transitions/transitionview.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class TransitionChooserDialog : public SkinDialog
{
public:
    TransitionChooserDialog(HWND parent, const std::vector<LibraryEntry>& types);

    // The current settings of the dialog.
    int typeIndex = -1; // -1: none
    int durationSeconds = 4;
    bool applyDurationToAll = false, applyTypeToAll = false;
    std::function<void()> onChange;

private:
    bool OnInitDialog() override;
    void OnTypeChosen();
    void OnDurationChanged();
    void Changed();
    void StartPreview();

    const std::vector<LibraryEntry>& types;
    LibraryGrid grid;
    TransitionView view;
    SkinSlider durationSlider;
};
