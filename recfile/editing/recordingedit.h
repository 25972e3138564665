// Changes finished recordings and self-playing files. Each function writes a new file and then replaces the
// old one, so a failure changes nothing. Call them on a worker thread.
#pragma once

#include <optional>

#include "common/files/playerwindowsettings.h"
#include "framework/progresscallback.h"

// Replaces the recording's own sound. Background music is kept.
[[nodiscard]] bool ReplaceAudioSegment(const CString& path, const CString& soundFile,
                                       const ProgressCallback& progress = {});
// Adds sound that plays together with the recording's own sound. An empty path changes nothing.
[[nodiscard]] bool SetBackgroundMusic(const CString& path, const CString& soundFile,
                                      const ProgressCallback& progress = {});
[[nodiscard]] bool RemoveBackgroundMusic(const CString& path, const ProgressCallback& progress = {});

// A protected recording keeps its password. An encrypted self-playing file gets the program `player`, like in
// ProtectRecording.
[[nodiscard]] bool SetRecordingHeadText(const CString& path, const CString& password, const CString& text,
                                        const ProgressCallback& progress = {}, const CString& player = {});
// Returns nothing if the recording can't be read.
std::optional<PlayerWindowSettings> GetRecordingPlayerWindow(const CString& path, const CString& password);
[[nodiscard]] bool SetRecordingPlayerWindow(const CString& path, const CString& password,
                                            const PlayerWindowSettings& settings,
                                            const ProgressCallback& progress = {},
                                            const CString& player = {});

// Writes the recording's own sound as a 16-bit WAV file. Returns false if there is none.
[[nodiscard]] bool SaveRecordingSound(const CString& path, const CString& wavFile,
                                      const ProgressCallback& progress = {});
