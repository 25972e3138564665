// Files with options for an encoder, a line "key=value" each.
#pragma once

#include "media/engine/options/options.h"

// "-pre NAME": adds what "CODEC-NAME.avpreset" or "NAME.avpreset" says to the options that are not set yet.
// The folders are that of the environment variable AVCONV_DATADIR and ".avconv" in HOME. Ends the job when
// there is no such file.
void ReadStreamPreset(const CString& preset, const char* codec, const CString& stream,
                      Dictionary& codecOptions);
