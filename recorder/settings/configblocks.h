// Writes configinit.dat, which contains binary copies of some settings at fixed positions.
#pragma once

#include "common/files/playerwindowsettings.h"
#include "recfile/recordingformat.h"
#include "recorder/settings/recordersettings.h"

constexpr int LongestCaption = 2048; // bytes

struct WmvRecordBlock
{
    int32_t kind = 0, definition = 0, noVoice = 0, normalQuality = 0, quality = 0;
    int32_t width = 0, height = 0; // 0 and 0: unchanged; a divisor and -1: reduced
    int32_t unused = 0;
};
static_assert(sizeof(WmvRecordBlock) == 32);

TimeStampSettings StoreTimeStamp(const TimeStampStyle& stamp);

// Changes only this block. Returns false if the file could not be written.
[[nodiscard]] bool WriteConfigBlock(const CString& path, const WmvRecordBlock& block);
[[nodiscard]] bool WriteConfigBlock(const CString& path, const PlayerWindowSettings& player);
[[nodiscard]] bool WriteConfigBlock(const CString& path, const TimeStampStyle& stamp);
[[nodiscard]] bool WriteConfigBlock(const CString& path, const CaptionOverlaySettings& caption);
