// Sets the options of smart zooming. Nothing uses them.
#pragma once

#include "editor/dialogs/effects/resource.h"
#include "skin/skindialog.h"

class SmartZoomDialog : public SkinDialog
{
public:
    explicit SmartZoomDialog(HWND parent) : SkinDialog(IDD_SMART_ZOOM, parent) { title = "Smart Zooming"; }
};
