/*
 * Lets the user pick a transition type from a grid and see it in a preview. The chosen type and
 * the slider's position are stored in the public members, and both paths end in Changed, which
 * reads the check boxes and then tells the owner through onChange. Values that the caller sets
 * before opening the dialog are shown by OnInitDialog.
 */
#include "editor/dialogs/transitions/transitionchooserdialog.h"

#include "editor/dialogs/pictures/besidepreview.h"
#include "editor/dialogs/transitions/resource.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "skin/itemrect.h"
#include "framework/app.h"
#include "framework/resources.h"

constexpr int ShortestSeconds = 2, LongestSeconds = 10;

// Keeps only a reference to types, so the caller's list must outlive the dialog.
TransitionChooserDialog::TransitionChooserDialog(HWND parent, const std::vector<LibraryEntry>& types)
    : SkinDialog(IDD_TRANSITION_CHOOSER, parent), types(types)
{
    using Self = TransitionChooserDialog;
    title = LoadText(IDS_TITLE_TRANSITION_TYPE);
    Control(IDC_TRANSITION_DURATION, durationSlider);
    Field(IDC_DURATION_TO_ALL, &applyDurationToAll);
    Field(IDC_TYPE_TO_ALL, &applyTypeToAll);
    OnCommand(IDC_DURATION_TO_ALL, &Self::Changed);
    OnCommand(IDC_TYPE_TO_ALL, &Self::Changed);
    OnCommand(IDC_TRANSITION_PREVIEW, &Self::StartPreview);
    OnMessage(UWM_SLIDER_POSITION, &Self::OnDurationChanged);
    grid.onSelected = [this] { OnTypeChosen(); };
    grid.onDoubleClick = [this] { StartPreview(); };
}

bool TransitionChooserDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    grid.Create(*this, IDC_TRANSITION_TYPES);
    SetWindowPos(grid, Item(IDC_TRANSITION_TYPES_PLACE), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); // tab order
    grid.Fill(types);
    grid.Place(ItemRect(*this, IDC_TRANSITION_TYPES_PLACE));
    grid.Select(typeIndex);

    view.Create({.rect = ItemRect(*this, IDC_TRANSITION_VIEW_PLACE), .parent = *this});
    view.SetPictures(LoadPicture(Places().DataFile("Transitions\\TransFrom.dat")),
                     LoadPicture(Places().DataFile("Transitions\\TransTo.dat")));
    view.SetType(typeIndex);

    durationSlider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    durationSlider.SetRange(ShortestSeconds, LongestSeconds);
    durationSlider.SetPosNotify(durationSeconds);
    PlaceBesidePreview(*this);
    SetFocus(grid);
    // The focus has been set here; true would let Windows give it to the first control instead.
    return false;
}

void TransitionChooserDialog::OnTypeChosen()
{
    typeIndex = grid.Selected();
    // This also stops a running preview and shows the new type halfway.
    view.SetType(typeIndex);
    Changed();
}

void TransitionChooserDialog::OnDurationChanged()
{
    durationSeconds = durationSlider.Position();
    SetItemText(IDC_TRANSITION_SECONDS, Format("%d s", durationSeconds));
    Changed();
}

void TransitionChooserDialog::Changed()
{
    for (const int id : {IDC_TYPE_TO_ALL, IDC_TRANSITION_DURATION, IDC_DURATION_TO_ALL})
        EnableWindow(Item(id), typeIndex >= 0); // without a type, they change nothing
    // Brings the check boxes into the members first, so that onChange finds the current values.
    UpdateData(true);
    if (onChange) onChange();
}

// Reached by the button and by a double click in the grid. Play does nothing without a type, so a
// message tells the user why.
void TransitionChooserDialog::StartPreview()
{
    if (typeIndex < 0)
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_TRANSITION_FIRST));
    else
        view.Play();
}
