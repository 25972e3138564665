// What the players of Windows, phones and most graphics cards can show. Larger films can still be written,
// but the user should know.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

// The encoder has its name in FFmpeg, such as "libx264".
bool IsTooLargeForManyPlayers(CSize picture, const CString& encoder);
// Returns whether a film has more pixels per second than they can decode.
bool IsTooFastForManyPlayers(CSize picture, double frameRate);
