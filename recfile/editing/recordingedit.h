// Changes to finished recordings and self-playing files. Each writes the whole file anew and moves it over
// the old one, so a failure changes nothing; call them from a thread of their own.
#pragma once

#include "common/files/playerwindowsettings.h"
#include "framework/progresscallback.h"

// The sound file becomes the recording's own sound. Background music stays.
bool ReplaceAudioSegment(const CString& path, const CString& soundFile,
                         const ProgressCallback& progress = {});
// It is heard together with the recording's own sound. An empty path changes nothing.
bool SetBackgroundMusic(const CString& path, const CString& soundFile, const ProgressCallback& progress = {});

// A protected recording keeps its password.
bool SetRecordingHeadText(const CString& path, const CString& password, const CString& text,
                          const ProgressCallback& progress = {});
bool SetRecordingPlayerWindow(const CString& path, const CString& password,
                              const PlayerWindowSettings& settings, const ProgressCallback& progress = {});

// These leave the recording as it is. Its own sound as a WAV file of 16 bits: false when it has none.
bool SaveRecordingSound(const CString& path, const CString& wavFile, const ProgressCallback& progress = {});
// With cursor and overlays, in 24 bits.
bool SaveRecordingFrameBmp(const CString& path, int frame, const CString& bmpFile);
