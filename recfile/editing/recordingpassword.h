// A password prevents our programs from playing a recording.
#pragma once

#include "framework/progresscallback.h"
#include "recfile/recordingformat.h"

// Returns None if the password opens the recording. Any password opens one without protection.
RecordingError CheckRecordingPassword(const CString& path, const CString& password = {});

// Returns whether an earlier version has encrypted only the start of the header. With the header of another
// recording in its place, anybody can see the pictures and hear the sound.
bool IsOnlyHeaderEncrypted(const CString& path);

// Encrypts everything in the recording. Returns false for an empty password, and if the file isn't a
// recording or is already protected. If only its header is, the password must be the same. A self-playing
// file gets the program `player`, unless that is empty, because the players of earlier versions can't open
// what is encrypted now.
bool ProtectRecording(const CString& path, const CString& password, const ProgressCallback& progress = {},
                      const CString& player = {});
