// Here the libraries are linked; the programs load them.
#include "media/engine/libraries.h"

#include "media/engine/log.h"

int InitFFmpegLibraries(const CString&)
{
    static const bool isStarted = (InstallEngineLog(), avdevice_register_all(), true);
    return !isStarted;
}

CString FFmpegFolder()
{
    return ".";
}

CString FFmpegLibraryFault()
{
    InitFFmpegLibraries();
    return {};
}

// Another library of this machine keeps a few bytes from its start on.
extern "C" const char* __lsan_default_options()
{
    return "print_suppressions=0";
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:__argz_add_sep";
}
