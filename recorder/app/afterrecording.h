// Handles the end of a recording: tells the user about problems, shows the recording in the previewer, and
// does what the user chooses there.
#pragma once

#include <span>
#include <stop_token>

#include "recorder/capture/recordingsession.h"

// Converts the recording to formats that are made from our own one, and shows messages. Returns its files,
// which are several if it was split, or nothing if there is none to work on.
CStringArray CompleteRecording(HWND owner, const RecordingResult& result, OutputFormat format);
// Virus scanners like to remove new programs. So the recordings from which self-playing files were made are
// only deleted at the end, if all files for the editor still exist. Otherwise the user is told, and the
// editor gets the recordings. Returns what it gets. `files` is empty if the user has deleted them. For the
// recording of a Flash movie, this asks again, because only it has the sound.
CString DropOriginals(const CString& files, CStringArray originals, OutputFormat format);
// Returns whether the file must be completed at the next start. The editor must not get it.
bool IsUnfinished(const CString& file);

// Returns the text of the previewer's result file, or nothing if there is no previewer or no answer.
CString AskPreviewer(const CStringArray& files, const CString& tempFolder);
// Brings the previewer to the front. Returns false if it isn't open.
bool ShowPreviewer();
// Keeps, converts or deletes the recording. Takes the files that CompleteRecording has returned, and
// returns what the editor gets, as a text for RecorderApp::HandBack. If there is a webcam film, its path is
// replaced by that of the film that belongs to the result.
CString ObeyPreviewer(HWND owner, const CStringArray& files, const CString& answer,
                      CString* webcamFilm = nullptr);

constexpr char BetweenFiles[] = " | ";
CString FilesForEditor(std::span<const CString> files);
// Returns the parts of a finished recording and the film of its webcam. Asks the disk.
CStringArray FilesOfRecording(const CString& recording);

// Completes recordings that a crash has left in the folder, and returns a message about it or an empty text.
// `unfinishedFilms` was listed before this program could start a recording. The caption and the logo come
// from the settings file. Call it on a worker thread, because it takes long. What it hasn't completed when
// it is stopped is kept for the next start.
CString RecoverRecordings(const CString& folder, const CStringArray& unfinishedFilms,
                          const CString& settingsFile, const std::stop_token& stop = {});

// Loads a text and replaces its "%s" by the value.
CString LoadTextWith(int id, const CString& value);
