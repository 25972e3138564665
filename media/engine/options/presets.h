// Reads files with options for an encoder, with one "key=value" per line.
#pragma once

#include <fstream>

#include "media/engine/options/options.h"

// Handles "-pre NAME": adds the options of "CODEC-NAME.avpreset" or "NAME.avpreset" that aren't set yet.
// Searches the folder of the environment variable AVCONV_DATADIR, and ".avconv" in HOME. Ends the job if
// there is no such file.
void ReadStreamPreset(const CString& preset, const char* codec, const CString& stream,
                      Dictionary& codecOptions);

// Opens "NAME.ffpreset" for "-vpre NAME" and similar options. Callers that know the codec also get
// "CODEC-NAME.ffpreset" if the first file is missing. Searches the folder of the environment variable
// FFMPEG_DATADIR, ".ffmpeg" in HOME, and "ffpresets" beside the libraries. The stream has failed if there is
// no such file.
std::ifstream FindPresetFile(const CString& preset, const CString& codec = {});
