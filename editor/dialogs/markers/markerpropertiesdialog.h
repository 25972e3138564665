// Sets the name and the note of a marker.
#pragma once

#include "editor/dialogs/markers/resource.h"
#include "editor/project/content/companions.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/skindialog.h"

class MarkerPropertiesDialog : public SkinDialog
{
public:
    MarkerPropertiesDialog(HWND parent, MarkerItem edited)
        : SkinDialog(IDD_MARKER_PROPERTIES, parent), marker(std::move(edited))
    {
        title = LoadText(IDS_TITLE_MARKER);
        Field(IDC_MARKER_NAME, &marker.name);
        Field(IDC_MARKER_MEMO, &marker.note);
    }

    MarkerItem marker;
};
