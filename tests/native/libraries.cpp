// The Linux tests link the FFmpeg libraries, while the programs load them at run time.
#include "media/engine/libraries.h"

#include "media/engine/log.h"

#include <mutex>

int InitFFmpegLibraries(const CString&)
{
    static std::once_flag isStarted;
    std::call_once(isStarted, [] {
        InstallEngineLog();
        avdevice_register_all();
    });
    return 0;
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

// Another library doesn't release a few bytes that it allocates at its start.
extern "C" const char* __lsan_default_options()
{
    return "print_suppressions=0";
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:__argz_add_sep";
}
