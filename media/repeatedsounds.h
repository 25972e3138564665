// Finds out which sounds of a film are heard together. Many films contain the same sound in two formats.
// Screen recorders can store the microphone and the computer's sound separately, and also both in one stream.
#pragma once

#include <stop_token>
#include <vector>

#include "media/mediainfo.h"

// Compares some seconds of the film's sounds, and marks those as alternatives that another one contains.
void MarkRepeatedSounds(const CString& path, int64_t durationMs, std::vector<AudioStreamInfo>& sounds,
                        std::stop_token stop = {});

// Returns a filter for the conversion engine that mixes the sounds of a film like the editor. The engine's
// own choice is a single one. `input` is the film's number among its inputs.
CString MixOfSounds(int input, const CString& path, int64_t durationMs, std::vector<AudioStreamInfo> sounds,
                    int channels = 2);
