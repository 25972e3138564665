// Asks for the name and the type of a new track.
#pragma once

#include "editor/project/content/sequence.h"
#include "skin/skindialog.h"

class TrackManagerDialog : public SkinDialog
{
public:
    explicit TrackManagerDialog(const Sequence& sequence);

    TrackType Type() const;
    // Returns the position after the last track of this type, or at the end.
    int InsertIndex() const;

    CString trackName;

private:
    void OnTypeChanged();

    const Sequence sequence;
    int trackTypeIndex = 0;
};
