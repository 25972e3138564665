// The standard input and output as files of the engine. Nothing here needs Windows.
#pragma once

#include "media/engine/output/localfile.h"

// It stays open when its owner goes.
FilePtr TakeStandardStream(FILE* stream);
