// Converts a recording to another format.
#pragma once

#include "framework/progresscallback.h"
#include "framework/text.h"
#include "recorder/capture/writing/filmchoices.h"

// The extension of the target sets the format. An existing file is replaced only after success. Call it on a
// worker thread, because it takes long.
[[nodiscard]] bool ConvertRecording(const CString& source, const CString& target,
                                    const ProgressCallback& onProgress, const FilmChoices& choices = {});

// Does the same with all parts of a recording that was split. A film shows all of them. In other formats,
// each part becomes a file of its own: NAME, NAME_2 and so on. Returns the new files, or nothing after a
// failure. The further parts of a replaced file get other names.
CStringArray ConvertParts(const CStringArray& parts, const CString& target,
                          const ProgressCallback& onProgress, const FilmChoices& choices = {});

// After a failure, returns lines for the message: why the target couldn't be written, or which part of the
// source can't be converted, and why. Returns an empty text if the cause is unknown. Call it on the window's
// thread.
CString CauseOfFailedConversion(const CString& source, const CString& target);

// Flash Player shows 16,000 frames, so long recordings get fewer frames per second than they have. Returns
// their number.
int FlashRateFor(double frameRate, double seconds);
