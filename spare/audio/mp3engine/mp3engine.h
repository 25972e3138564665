// The public functions of the MP3 engine. They take a command line: the name of the program, the options (see
// engineoptions.h) and the file. Calls are independent of each other and can run in parallel.
#pragma once

#include <memory>
#include <span>

#include "framework/text.h"

class Mp3EnginePlayer;

// These functions return 0, or 4 after a failure, for an invalid option, and for "--version" and "--license",
// which only show their texts.
//
// Plays the last file on the sound card and returns at its end. RunPlain doesn't read its tags.
int Mp3EngineRun(const CStringArray& arguments);
int Mp3EngineRunPlain(const CStringArray& arguments);
// Copies the tags before the start time to the file of the option -o. Does nothing without that
// option.
int Mp3EngineCopyTags(const CStringArray& arguments);
// Reads all frames without decoding them.
int Mp3EngineScanHeaders(const CStringArray& arguments);

// Returns how many bytes of the last file come before the first frame that ends after the start time, or -1
// for a missing file. The second function reads an open file and closes it.
int64_t Mp3EngineByteOffset(const CStringArray& arguments);
int64_t Mp3EngineByteOffsetFrom(int descriptor, const CStringArray& arguments);
// Returns the length of the first file in whole seconds, or 0 if it is missing.
int Mp3EngineProbe(const CStringArray& arguments);

// Plays a sound in parts that can be split at any position. The first call creates the player. Free returns
// when everything has been heard.
int Mp3EngineFeed(const CStringArray& arguments, std::shared_ptr<Mp3EnginePlayer>& player,
                  std::span<const uint8_t> piece);
void Mp3EngineFree(std::shared_ptr<Mp3EnginePlayer>& player);
