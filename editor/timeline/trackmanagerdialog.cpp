#include "editor/timeline/trackmanagerdialog.h"

#include "editor/resource.h"
#include "editor/timeline/resource.h"
#include "framework/resources.h"

TrackManagerDialog::TrackManagerDialog(const Sequence& sequence)
    : SkinDialog(IDD_TRACK_MANAGER), sequence(sequence)
{
    title = LoadText(IDS_TITLE_TRACK_MANAGER);
    trackName = sequence.FreeTrackName(InsertIndex());
    Field(IDC_TRACK_NAME, &trackName, 0, Track::LongestName);
    Choice(IDC_TRACK_TYPE, trackTypeIndex);
    OnControl(IDC_TRACK_TYPE, CBN_SELCHANGE, &TrackManagerDialog::OnTypeChanged);
}

TrackType TrackManagerDialog::Type() const
{
    return trackTypeIndex == 1 ? TrackType::Audio : trackTypeIndex == 2 ? TrackType::Text : TrackType::Video;
}

int TrackManagerDialog::InsertIndex() const
{
    const int last = sequence.FindTrackOfType(Type());
    return last < 0 ? sequence.TrackCount() : last + 1;
}

void TrackManagerDialog::OnTypeChanged()
{
    const CString proposed = sequence.FreeTrackName(InsertIndex());
    UpdateData(true);
    // Doesn't replace a name that the user has typed.
    if (trackName == proposed) trackName = sequence.FreeTrackName(InsertIndex());
    UpdateData(false);
}
