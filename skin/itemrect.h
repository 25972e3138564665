// Where a control lies in its dialog. Hidden ones mark the places that a dialog paints itself.
#pragma once

#include "framework/wnd.h"

CRect ItemRect(const CWnd& dialog, int id);
