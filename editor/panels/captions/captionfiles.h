// Reads and writes captions in a format that depends on the file's extension.
#pragma once

#include "editor/panels/captions/captiontexts.h"

// Reads everything that is valid, in any encoding. Captions of a ".cap" file keep their own styles. Some
// files count the frames of the film, so they need its frame rate.
Captions ReadCaptionFile(const CString& path, const CaptionItem& model, double frameRate);
// Returns the content of a ".txt", ".cap" or ".srt" file, or nothing if the format can't store any of them.
CString CaptionFileBytes(const CString& path, const Captions& captions);
