// Sets the name and the note of a marker.
#pragma once

#include "editor/dialogs/markers/resource.h"
#include "editor/project/content/companions.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/typingdialog.h"

class MarkerPropertiesDialog : public TypingDialog
{
public:
    MarkerPropertiesDialog(HWND parent, MarkerItem edited)
        : TypingDialog(IDD_MARKER_PROPERTIES, parent), marker(std::move(edited)), formerNote(marker.note)
    {
        title = LoadText(IDS_TITLE_MARKER);
        Field(IDC_MARKER_NAME, &marker.name);
        Field(IDC_MARKER_MEMO, &marker.note);
    }

    MarkerItem marker;

private:
    bool HasNewText() override
    {
        UpdateData(true);
        return marker.note != formerNote;
    }

    const CString formerNote;
};
