// Makes a file of another format from a recording.
#pragma once

#include "framework/progresscallback.h"
#include "framework/text.h"
#include "recorder/capture/writing/filmchoices.h"

// The target's extension names the format. An older file of that name is replaced only after success. It
// takes long: call it on a worker.
bool ConvertRecording(const CString& source, const CString& target, const ProgressCallback& onProgress,
                      const FilmChoices& choices = {});
