// The MP3 engine as a library that takes command lines: the program's name, then options (engineoptions.h)
// and the file. Every call is complete in itself and may run beside others.
#pragma once

#include <memory>
#include <span>

#include "framework/text.h"

class Mp3EnginePlayer;

// These return 0, or 4 after a failure or for an option that makes no sense.
//
// Plays the last file on the sound card, and returns when it has been heard. RunPlain does not read its tags.
int Mp3EngineRun(const CStringArray& arguments);
int Mp3EngineRunPlain(const CStringArray& arguments);
// Copies the tags that stand before the start time into the file of the option -o. Without that option
// nothing happens.
int Mp3EngineCopyTags(const CStringArray& arguments);
// Goes through all frames without decoding them.
int Mp3EngineScanHeaders(const CStringArray& arguments);

// How many bytes of the last file lie before the first frame that does not end before the start time; -1 for
// a missing file. The second one reads an open file, and closes it.
int64_t Mp3EngineByteOffset(const CStringArray& arguments);
int64_t Mp3EngineByteOffsetFrom(int descriptor, const CStringArray& arguments);
// The length of the first file in whole seconds; 0 for a missing one.
int Mp3EngineProbe(const CStringArray& arguments);

// Plays a sound that comes in pieces, which may end anywhere. The first call makes the player. Free returns
// when all has been heard.
int Mp3EngineFeed(const CStringArray& arguments, std::shared_ptr<Mp3EnginePlayer>& player,
                  std::span<const uint8_t> piece);
void Mp3EngineFree(std::shared_ptr<Mp3EnginePlayer>& player);
