// Returns the place of a control in its dialog. Dialogs use hidden controls to mark places that they paint.
#pragma once

#include "framework/wnd.h"

CRect ItemRect(const CWnd& dialog, int id);
