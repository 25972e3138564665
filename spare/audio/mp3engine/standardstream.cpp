#include "spare/audio/mp3engine/standardstream.h"

#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#endif

FilePtr TakeStandardStream(FILE* stream)
{
#ifdef _WIN32
    // Programs with windows may have no console streams.
    if (const int descriptor = _fileno(stream); descriptor >= 0) _setmode(descriptor, _O_BINARY);
#endif
    return {stream, std::fflush};
}
