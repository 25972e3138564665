// Replaces the external player library and SDL. It plays nothing, but returns values that show which
// arguments it got.
#include <cstdint>
#include <cstdlib>
#include <string>

extern "C" {
#include <libavutil/frame.h>
}

#define EXPORT extern "C" __declspec(dllexport)

constexpr int Handle = 7;
// Has to be set through SetProcessGetterHandler before StartPlay, which calls it without a check.
static void* (*resolve)(const char*);
static std::string started;
static float aspectRatio;
static bool mute;

EXPORT int SDL_Init(uint32_t parts)
{
    return parts == 49 ? 0 : -1;
}
EXPORT void SDL_SetModuleHandle(void*) {}
EXPORT void SetProcessGetterHandler(void* (*resolver)(const char*))
{
    resolve = resolver;
}
EXPORT int FindIdleVideoStateObjectHandle()
{
    return Handle;
}

// Needs SDL_WINDOWID in the environment, as a string can't be made from null. The arguments follow
// it, as in "12|a|b". The handle is returned only if the resolver knows both functions and returns
// null for an unknown name.
EXPORT int StartPlay(int count, const char** arguments, intptr_t, int handle)
{
    started = std::getenv("SDL_WINDOWID");
    for (int i = 0; i < count; ++i) started += std::string("|") + arguments[i];
    return resolve("avcodec_version") && resolve("SDL_Init") && !resolve("nothing") ? handle : -1;
}

EXPORT const char* GetFileName(int)
{
    return started.c_str();
}
// Each argument gets its own decimal place: 1, 2, 3, true and 7 give -12317, so a swapped argument
// shows.
EXPORT int Seek(int a, int b, int c, bool flag, int handle)
{
    return -(a * 10000 + b * 1000 + c * 100 + flag * 10 + handle);
}
EXPORT int LocateAt(int handle, int a, int b)
{
    return handle * 100 + a * 10 + b;
}
EXPORT int SetMute(bool value, int)
{
    return mute = value;
}
// The caller must only use the lowest byte of this result.
EXPORT int GetMute(int)
{
    return 0x5500 | mute;
}
EXPORT int SetAspectRatio(float ratio, int)
{
    aspectRatio = ratio;
    return 0;
}
EXPORT float GetAspectRatio(int)
{
    return aspectRatio;
}

EXPORT const AVFrame* CurrentFrame(int)
{
    static uint32_t pixels[64 * 49];
    static AVFrame frame{.data = {reinterpret_cast<uint8_t*>(pixels)},
                         .linesize = {64 * 4},
                         .width = 64,
                         .height = 48,
                         .format = AV_PIX_FMT_BGRA};
    // In memory, the lowest byte comes first: blue 0x40, green 0xC0, red 0x20, and opaque alpha,
    // as the BGRA format expects.
    for (uint32_t& pixel : pixels) pixel = 0xFF20C040;
    return &frame;
}
