#include "audio/spare/mp3engine/standardstream.h"

#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#endif

FilePtr TakeStandardStream(FILE* stream)
{
#ifdef _WIN32
    // A program with windows may have none.
    if (const int descriptor = _fileno(stream); descriptor >= 0) _setmode(descriptor, _O_BINARY);
#endif
    return {stream, std::fflush};
}
