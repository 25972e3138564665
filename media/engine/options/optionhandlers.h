// Handles options that do more than store a value.
#pragma once

#include "media/engine/options/optiontable.h"

void ApplyVideoSync(OptionScope& scope, const CString& key, const CString& value);
void ApplyVideoStats(OptionScope& scope, const CString& key, const CString& value);
void ApplyDeinterlace(OptionScope& scope, const CString& key, const CString& value);
void WarnOfTimeLimit(OptionScope& scope, const CString& key, const CString& value);
void RefuseSameQuality(OptionScope& scope, const CString& key, const CString& value);

// Handles short names that include the type of the stream: "acodec" is "codec:a", "vbsf" is "bsf:v".
void ApplyForMedia(OptionScope& scope, const CString& key, const CString& value);
void ApplyQscale(OptionScope& scope, const CString& key, const CString& value);
void ApplyCodecOption(OptionScope& scope, const CString& key, const CString& value);
void ApplyDeviceOption(OptionScope& scope, const CString& key, const CString& value);
void ApplyChannelLayout(OptionScope& scope, const CString& key, const CString& value);
void ApplyTimestamp(OptionScope& scope, const CString& key, const CString& value);
void ApplyTimecode(OptionScope& scope, const CString& key, const CString& value);
void ApplyStreamId(OptionScope& scope, const CString& key, const CString& value);
void ApplyMap(OptionScope& scope, const CString& key, const CString& value);
void ApplyMapChannel(OptionScope& scope, const CString& key, const CString& value);

// Handles "-target pal-dvd" and similar options. See outputtarget.cpp.
void ApplyTarget(OptionScope& scope, const CString& key, const CString& value);
// Handles files with options. See presets.cpp.
void ApplyPreset(OptionScope& scope, const CString& key, const CString& value);
