// Small files that would need a lot of memory, as a stranger could build them.
#pragma once

#include "recfile/recordingformat.h"

// Returns a black picture with 1 bit per pixel.
CString BlankPng(int width, int height);
// Returns a file of 1 KB with this size. Its compressed pixels end at once, which is allowed.
CString BmpThatClaims(int width, int height);

// Returns a finished recording with black frames. Only the first frame takes space.
CString BlankRecording(int width, int height, int frames = 1, float rate = 25, const CStringArray& keys = {},
                       const CString& mp3 = {});
// Returns an unfinished recording of 50 MB whose key pictures use the same bytes again and again.
CString RecordingWithOverlappingPictures();

// Creates a file of this size without writing its content.
bool WriteSparseFile(const CString& path, int64_t bytes);
