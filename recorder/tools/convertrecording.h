// Makes a file of another format from a recording.
#pragma once

#include <functional>

#include "framework/progresscallback.h"
#include "framework/text.h"
#include "recorder/capture/writing/filmchoices.h"

// The target's extension names the format. `goOn` is told how far the work is, from 0 to 1, and cancels it by
// saying no. An older file of that name is replaced only after success. It takes long: call it on a worker.
bool ConvertRecording(const CString& source, const CString& target, const ProgressCallback& onProgress,
                      const FilmChoices& choices = {});
