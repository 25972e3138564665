// The voice recordings of the user. Those for a film lie there until the film contains them, so that a crash
// or a log-off doesn't destroy them. All functions use the disk, so call them on a worker thread.
#pragma once

#include "framework/text.h"

// Returns the user's own folder for them, or one in the recorder's writable folder.
CString VoiceFolder(const CString& settingsFolder);
// Returns a path for a recording that is meant for a film.
CString NewDubTake(const CString& voiceFolder);
// Gives a recording that isn't in its film another name, so that the user can import it. Returns the new
// path, or an empty text after a failure.
CString KeepDubTake(const CString& take);
// Returns the recordings for films that earlier runs have left. They get other names, so that they are
// returned only once.
CStringArray RecoverDubTakes(const CString& voiceFolder, const CString& nameOfNewTake);
