// Creates the blocks of a new recording from settings, cursors and pictures.
#pragma once

#include <optional>

#include "common/drawing/images.h"
#include "common/files/playerwindowsettings.h"
#include "recfile/stored/storedblocks.h"

// Without the file, there is no overlay, and a normal window with controls.
StoredBlocks BlocksFromSettings(const CString& settingsFile, CSize frame);
void SetPlayerWindow(StoredBlocks& blocks, const PlayerWindowSettings& settings);
PlayerWindowSettings GetPlayerWindow(const StoredBlocks& blocks);

// Returns nothing for a cursor that its program doesn't let others read.
std::optional<StoredCursor> StoreCursor(HCURSOR cursor);
// Returns an empty text after a failure.
CString EncodePng(Gdiplus::Bitmap& picture);
