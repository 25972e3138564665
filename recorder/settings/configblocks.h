// configinit.dat: binary copies of some pages' values, each at a fixed place.
#pragma once

#include "common/files/playerwindowsettings.h"
#include "recfile/recordingformat.h"
#include "recorder/settings/recordersettings.h"

struct WmvRecordBlock
{
    int32_t kind = 0, definition = 0, noVoice = 0, normalQuality = 0, quality = 0;
    int32_t width = 0, height = 0; // 0 and 0: unchanged; a divisor and -1: smaller
    int32_t unused = 0;
};
static_assert(sizeof(WmvRecordBlock) == 32);

TimeStampSettings StoreTimeStamp(const TimeStampStyle& stamp);

// The other blocks stay as they are. False when the file could not be written.
bool WriteConfigBlock(const CString& path, const WmvRecordBlock& block);
bool WriteConfigBlock(const CString& path, const PlayerWindowSettings& player);
bool WriteConfigBlock(const CString& path, const TimeStampStyle& stamp);
bool WriteConfigBlock(const CString& path, const CaptionOverlaySettings& caption);
