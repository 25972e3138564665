/*
 * Loads the FFmpeg libraries at run time and fills the table of their function addresses. The
 * first call of InitFFmpegLibraries or ForgoFFmpegLibraries decides the outcome, which stays in
 * `fault`: an empty text means that the libraries can be used. FreeFFmpegLibraries undoes a
 * loading so that it can be tried again. The mutex keeps these steps from overlapping.
 */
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
// A null name ends the list. Entry i describes the address in FFmpegCalls[i].
extern const struct FFmpegCallName
{
    const char* name;
    int library;
} FFmpegCallNames[];
}

namespace {

std::mutex loading;
std::vector<HMODULE> modules;
bool wasTried = false;
CString loadedFrom;
CString fault;

// Returns an error message, or an empty string.
CString LoadFFmpegLibraries(const CString& folder)
{
    for (auto name = FFmpegLibraryNames; *name; ++name) {
        // With this flag, Windows searches the dependencies of each library in the library's own folder.
        const std::wstring path = Wide(folder + "\\" + *name);
        const HMODULE module = LoadLibraryExW(path.c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
        if (!module) return Format("%s cannot be loaded from %s", *name, folder.c_str());
        // The order must be that of FFmpegLibraryNames, because `library` is an index into both.
        modules.push_back(module);
    }
    for (int i = 0; FFmpegCallNames[i].name; ++i) {
        const auto& [name, library] = FFmpegCallNames[i];
        FFmpegCalls[i] = reinterpret_cast<void*>(GetProcAddress(modules[library], name));
        if (!FFmpegCalls[i]) return Format("%s lacks the function %s", FFmpegLibraryNames[library], name);
    }
    return {};
}

} // namespace

int InitFFmpegLibraries(const CString& folder)
{
    const std::lock_guard guard(loading);
    // The flag is set even if loading fails, so later calls return the same result and ignore
    // their folder.
    if (!std::exchange(wasTried, true)) {
        loadedFrom = folder.empty() ? GetModuleFolder() : folder;
        fault = LoadFFmpegLibraries(loadedFrom);
        if (fault.empty()) {
            InstallEngineLog();
            avdevice_register_all();
            avformat_network_init();
        }
    }
    return fault.empty() ? 0 : -1;
}

void ForgoFFmpegLibraries()
{
    const std::lock_guard guard(loading);
    // The fault makes later calls of InitFFmpegLibraries fail without loading anything. Libraries
    // that are already loaded stay usable.
    if (!std::exchange(wasTried, true)) fault = "The FFmpeg libraries have not been loaded";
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

void FreeFFmpegLibraries()
{
    const std::lock_guard guard(loading);
    // After ForgoFFmpegLibraries there are no modules, so its ban remains in force.
    if (modules.empty()) return;
    // Only a complete loading called avformat_network_init; after a partial one, this address may
    // be null.
    if (fault.empty()) avformat_network_deinit();
    for (int i = 0; FFmpegCallNames[i].name; ++i) FFmpegCalls[i] = nullptr;
    for (const HMODULE module : std::exchange(modules, {})) FreeLibrary(module);
    wasTried = false;
}
