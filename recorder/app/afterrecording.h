// From the end of a recording to the file that the editor gets: the user hears what went wrong, sees the
// recording in the previewer, and says there what is to become of it.
#pragma once

#include "recorder/capture/recordingsession.h"

// Makes the formats that come from our own one, and tells the user what there is to know. Returns the
// recording, or no text when there is none to work on.
CString CompleteRecording(HWND owner, const RecordingResult& result, OutputFormat format);
// Such a file waits for the next start, which takes it away: the editor must not get it.
bool IsUnfinished(const CString& file);

// What the previewer has written into its result file; no text when there is no previewer or no answer.
CString AskPreviewer(const CString& recording, const CString& tempFolder);
// Keeps, moves, converts or deletes the recording. Returns what the editor gets.
CString ObeyPreviewer(HWND owner, const CString& recording, const CString& answer);

// Completes what a crash has left in the folder, and returns a message about it, or no text. The films are
// those that were unfinished before this program could begin one. Caption and logo come from the settings
// file. It takes long: call it on a worker.
CString RecoverRecordings(const CString& folder, const CStringArray& unfinishedFilms,
                          const CString& settingsFile);

// A text of the program with a value in the place of its "%s".
CString LoadTextWith(int id, const CString& value);
