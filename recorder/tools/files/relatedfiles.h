// The files that belong to a recording by their names: its further parts and the film of the webcam. The
// editor plays them together with it. If another recording replaces it, they need other names.
#pragma once

#include <list>

#include "framework/filedraft.h"
#include "framework/progresscallback.h"
#include "recorder/tools/longwork.h"

// Returns the existing files in other formats with the same name. They were probably made from the recording.
CStringArray NamesakesOf(const CString& recording);

// Returns whether the webcam film with this name belongs to the file. A film that was made from a recording
// has the same name, but the webcam film stays with the recording.
bool OwnsWebcamFilm(const CString& path);

// Returns the name that is suggested for a film or recording that is cut out of this one.
CString NameForCut(const CString& source, const CString& extension);
// Suggests a name for a copy with only the pictures or only the sound.
CString NameForStreams(const CString& source, bool videoOnly, const CString& extension);

// Writes a new recording or film like WriteBeside. If it replaces another one, the further parts and the
// webcam film of that are set aside, even if such a part is one of the sources. The webcam film of a source
// stays. Afterwards, TakeKeptFiles returns the new names.
[[nodiscard]] bool WriteNewFilm(const CString& target, const CStringArray& sources, const FileWork& work,
                                const ProgressCallback& onProgress);

// Gives the complete parts of a recording their names. The first one replaces the target, whose further parts
// are set aside. Returns the names, or nothing after a failure, when TakeWriteFault says where the parts are.
CStringArray KeepParts(const std::list<FileDraft>& parts, const CString& target);

// Returns the path for a file that is made from a recording with this webcam film. If a recording with the
// same name in another format has a webcam film, too, this is a free name, so that each gets its own. When
// the file is complete, pass both paths to NoteName, which adds the reason to TakeKeptFiles.
CString NameForWebcamFilm(const CString& target, const CString& film);
void NoteName(const CString& chosen, const CString& used);

// Returns the webcam film for a file that was made from a recording with this one. The editor knows by the
// names that a webcam film belongs to a recording, and then its voice is only heard once. So the new file
// gets one with its own name. Returns the old one if that is not possible, and TakeKeptFiles names it.
constexpr double ConversionShare = 0.95; // of the progress; the rest is the webcam film
CString WebcamFilmFor(const CString& target, const CString& film, bool hasReplaced,
                      const ProgressCallback& onProgress);
