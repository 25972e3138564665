#include "media/engine/libraries.h"

#include <windows.h>

#include <mutex>

#include "common/files/paths.h"
#include "framework/wide.h"
#include "media/engine/ffmpeg.h"
#include "media/engine/log.h"

// cmake/ffmpeg.cmake generates this table.
extern "C" {
extern void* FFmpegCalls[];
extern const char* const FFmpegLibraryNames[];
extern const struct FFmpegCallName
{
    const char* name;
    int library;
} FFmpegCallNames[];
}

namespace {

// Returns an error message, or an empty string.
CString LoadFFmpegLibraries(const CString& folder)
{
    std::vector<HMODULE> modules;
    for (auto name = FFmpegLibraryNames; *name; ++name) {
        // With this flag, Windows searches the dependencies of each library in the library's own folder.
        const std::wstring path = Wide(folder + "\\" + *name);
        modules.push_back(LoadLibraryExW(path.c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH));
        if (!modules.back()) return Format("%s cannot be loaded from %s", *name, folder.c_str());
    }
    for (int i = 0; FFmpegCallNames[i].name; ++i) {
        const auto& [name, library] = FFmpegCallNames[i];
        FFmpegCalls[i] = reinterpret_cast<void*>(GetProcAddress(modules[library], name));
        if (!FFmpegCalls[i]) return Format("%s lacks the function %s", FFmpegLibraryNames[library], name);
    }
    return {};
}

std::once_flag started;
CString loadedFrom;
CString fault = "The FFmpeg libraries have not been loaded";

} // namespace

int InitFFmpegLibraries(const CString& folder)
{
    std::call_once(started, [&] {
        loadedFrom = folder.empty() ? GetModuleFolder() : folder;
        fault = LoadFFmpegLibraries(loadedFrom);
        if (!fault.empty()) return;
        InstallEngineLog();
        avdevice_register_all();
        avformat_network_init();
    });
    return fault.empty() ? 0 : -1;
}

void ForgoFFmpegLibraries()
{
    std::call_once(started, [] {});
}

CString FFmpegFolder()
{
    return loadedFrom;
}

void* ResolveFFmpegFunction(const char* name)
{
    for (int i = 0; FFmpegCallNames[i].name; ++i)
        if (std::string_view(name) == FFmpegCallNames[i].name) return FFmpegCalls[i];
    return nullptr;
}

CString FFmpegLibraryFault()
{
    // If InitFFmpegLibraries wasn't called, searches the libraries next to the program.
    InitFFmpegLibraries();
    return fault;
}
