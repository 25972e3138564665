// Provides stdin and stdout as files for the engine. Nothing here needs Windows.
#pragma once

#include "media/engine/output/localfile.h"

// The stream isn't closed when its owner is destroyed.
FilePtr TakeStandardStream(FILE* stream);
