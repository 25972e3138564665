// The files that belong to a recording by their names: its further parts and the film of the webcam. The
// editor plays them together with it. If another recording replaces it, they need other names.
#pragma once

#include <list>

#include "framework/filedraft.h"
#include "framework/progresscallback.h"

// Returns the existing files in other formats with the same name. They were probably made from the recording.
CStringArray NamesakesOf(const CString& recording);

// Returns nothing if the recording doesn't exist. Call it before the recording is replaced, and SetAside
// afterwards, which gives the files free names. TakeKeptFiles returns them for the user, whose projects may
// contain these files.
CStringArray FurtherPartsOf(const CString& recording);
void SetAside(const CStringArray& files);

// Gives the complete parts of a recording their names. The first one replaces the target, whose further parts
// are set aside. Returns the names, or nothing after a failure, when TakeWriteFault says where the parts are.
CStringArray KeepParts(const std::list<FileDraft>& parts, const CString& target);

// Sets an older webcam film aside that the new recording would get, unless it is this film. If the recording
// has replaced another one, a film that was made from that one can have the same name, and loses it, too.
// Otherwise, a file with this name keeps its webcam film.
void SetOldWebcamFilmAside(const CString& recording, const CString& film, bool hasReplaced);

// Returns the webcam film for a file that was made from a recording with this one. The editor knows by the
// names that a webcam film belongs to a recording, and then its voice is only heard once. So the new file
// gets one with its own name. Returns the old one if that is not possible, or if the name belongs to the
// webcam film of another file that wasn't replaced.
constexpr double ConversionShare = 0.95; // of the progress; the rest is the webcam film
CString WebcamFilmFor(const CString& target, const CString& film, bool hasReplaced,
                      const ProgressCallback& onProgress);
