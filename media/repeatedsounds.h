// Finds sounds of a film that would be heard twice. Many films contain the same sound in two formats. Screen
// recorders can store the microphone and the computer's sound separately, and also both in one stream.
#pragma once

#include <stop_token>
#include <vector>

#include "media/mediainfo.h"

// Compares some seconds of the film's sounds, and marks those as alternatives that another one contains.
void MarkRepeatedSounds(const CString& path, int64_t durationMs, std::vector<AudioStreamInfo>& sounds,
                        std::stop_token stop = {});
