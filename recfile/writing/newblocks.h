// The blocks of a new recording, from settings, cursors and pictures.
#pragma once

#include <optional>

#include "common/drawing/images.h"
#include "common/files/playerwindowsettings.h"
#include "recfile/stored/storedblocks.h"

// Without the file: no overlay, and a normal window with controls.
StoredBlocks BlocksFromSettings(const CString& settingsFile, CSize frame);
void SetPlayerWindow(StoredBlocks& blocks, const PlayerWindowSettings& settings);

// Nothing for a cursor that its program keeps to itself.
std::optional<StoredCursor> StoreCursor(HCURSOR cursor);
// Empty when it cannot be done.
CString EncodePng(Gdiplus::Bitmap& picture);
