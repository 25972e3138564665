#include "spare/editor/preview/embeddedplayer.h"

#include "common/text/strings.h"
#include "editor/places.h"
#include "framework/wide.h"
#include "media/engine/libraries.h"
#include "media/frameconversion.h"

namespace {

constexpr uint32_t SdlTimerAudioAndVideo = 49;

HMODULE PlayerLibraryModule = nullptr, SdlModule = nullptr;

struct Shape
{
    size_t arguments; // before the handle
    int resultBits;
    const char* names;
};
// All other functions return 32 bits. Those whose names start with "Set" have one argument, the others none.
constexpr Shape Shapes[]{
    {1, 0, "Stop"},
    {4, 32, "Seek SeekDelta"},
    {4, 8, "SendVideoFilterCommand"},
    {1, 8, "DefaultOptions"},
    {2, 32, "CurrentFramePTS CurrentPTS GetPlayTime SetPlayTime GetStartTime SetStartTime Set_start_time"},
    {0, 16, "GetAudioVolume"},
    {0, 8,
     "GetDisableAudio GetDisableVideo GetDisableDisplay GetAudioHook GetMute GetUseAudioPosition "
     "GetVerticalFlip "
     "GetVideoHook GetIs_full_screen GetFast GetGenpts GetHijackWndProc GetHijackCursor "
     "GetAutoAdjustFrameRate "
     "GetCheckIOEOF GetCheckIOERR GetNegativeOneAsEOF GetDeinterlace GetEnableAdjustment GetPaused "
     "GetSeeking"},
    // These return addresses or handles.
    {0, 64,
     "CurrentFrame GetForceFormat GetFileName GetLastErrMsg GetScreenHandle GetFileHandle GetAudioDriver "
     "GetVideoDriver GetVideoFilters GetAudio_codec_name GetVideo_codec_name GetSubtitle_codec_name"}};

Shape ShapeOf(const CString& name)
{
    for (const Shape& shape : Shapes)
        if (Format(" %s ", shape.names).find(" " + name + " ") != CString::npos) return shape;
    return {name.starts_with("Set"), 32};
}

template<class Function>
Function* Find(const char* name, HMODULE module = PlayerLibraryModule)
{
    return module ? reinterpret_cast<Function*>(GetProcAddress(module, name)) : nullptr;
}

// The library uses this to find FFmpeg and SDL.
void* Resolve(const char* name)
{
    void* const function = ResolveFFmpegFunction(name);
    return function || !SdlModule ? function : reinterpret_cast<void*>(GetProcAddress(SdlModule, name));
}

} // namespace

bool EmbeddedPlayer::Initialize(const CString& folder)
{
    const CString from = folder.empty() ? Places().programFolder : folder;
    for (const auto& [module, name] :
         {std::pair(&SdlModule, "\\SDL.dll"), {&PlayerLibraryModule, "\\ffplay20.dll"}})
        if (!*module)
            *module = LoadLibraryExW(Wide(from + name).c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
    const auto setResolver = Find<void(void* (*)(const char*))>("SetProcessGetterHandler");
    if (!setResolver || InitFFmpegLibraries(from) != 0) return false;
    setResolver(Resolve);
    return true;
}

std::optional<int> EmbeddedPlayer::Start(const CStringArray& arguments, HWND window, const CString& folder)
{
    if (!Initialize(folder)) return {};
    const auto startSdl = Find<int(uint32_t)>("SDL_Init", SdlModule);
    const auto setModule = Find<void(HMODULE)>("SDL_SetModuleHandle", SdlModule);
    const auto findIdle = Find<int()>("FindIdleVideoStateObjectHandle");
    const auto startPlay = Find<int(int, const char**, intptr_t, int)>("StartPlay");
    _putenv_s("SDL_WINDOWID", std::to_string(uintptr_t(window)).c_str());
    if (!startSdl || !setModule || !findIdle || !startPlay || startSdl(SdlTimerAudioAndVideo) != 0) return {};
    setModule(GetModuleHandleW(nullptr));
    if ((handle = findIdle()) < 0) return {};
    std::vector<const char*> words;
    for (const CString& argument : arguments) words.push_back(argument.c_str());
    words.push_back(nullptr);
    return startPlay(int(arguments.size()), words.data(), 0, handle);
}

std::optional<int> EmbeddedPlayer::StartFile(const CString& file, HWND window)
{
    _putenv_s("SDL_VIDEO_WINDOW_POS", "0,0");
    return Start({"cc", file}, window);
}

std::optional<intptr_t> EmbeddedPlayer::Call(const CString& name, std::vector<intptr_t> arguments) const
{
    // On 64-bit Windows, each integer argument has its own place, and additional ones are ignored.
    const auto function = Find<intptr_t(intptr_t, intptr_t, intptr_t, intptr_t, intptr_t)>(name.c_str());
    const Shape shape = ShapeOf(name);
    if (!function || handle < 0 || arguments.size() != shape.arguments) return {};
    arguments.push_back(handle);
    arguments.resize(5);
    const intptr_t result = function(arguments[0], arguments[1], arguments[2], arguments[3], arguments[4]);
    if (shape.resultBits == 64) return result;
    return shape.resultBits == 32 ? int32_t(result) : result & ((1 << shape.resultBits) - 1);
}

std::optional<float> EmbeddedPlayer::GetAspectRatio() const
{
    const auto function = Find<float(int)>("GetAspectRatio");
    return function && handle >= 0 ? std::optional(function(handle)) : std::nullopt;
}

bool EmbeddedPlayer::SetAspectRatio(float ratio) const
{
    const auto function = Find<int(float, int)>("SetAspectRatio");
    if (!function || handle < 0) return false;
    function(ratio, handle);
    return true;
}

int EmbeddedPlayer::LocateAt(int first, int second) const
{
    const auto function = Find<int(int, int, int)>("LocateAt");
    return function && handle >= 0 ? function(handle, first, second) : -1;
}

bool EmbeddedPlayer::Quit()
{
    const auto function = Find<void()>("Quit");
    if (function) function();
    return bool(function);
}

bool EmbeddedPlayer::SaveSnapshot(const char* type, const CString& path) const
{
    const auto frame = reinterpret_cast<const AVFrame*>(Call("CurrentFrame").value_or(0));
    BitmapConverter converter;
    ImagePtr bitmap;
    return frame && converter.FrameToGdiplusBitmap(*frame, bitmap) >= 0 && SaveImageAs(*bitmap, type, path);
}

bool EmbeddedPlayer::DrawBitmap(HBITMAP bitmap, HDC dc, const CRect& place)
{
    const ImagePtr image(bitmap ? Gdiplus::Bitmap::FromHBITMAP(bitmap, nullptr) : nullptr);
    if (!image || image->GetLastStatus() != Gdiplus::Ok) return false;
    DrawImageToDC(dc, image.get(), place.left, place.top, place.Width(), place.Height());
    return true;
}

std::optional<int> PlayFileInWindow(const CString& file, HWND window, CStringArray options,
                                    const CRect& place, EmbeddedPlayer& player)
{
    options.insert(options.begin(), "cc.exe");
    options.insert(options.end(),
                   {"-x", std::to_string(place.Width()), "-y", std::to_string(place.Height()), file});
    return player.Start(options, window);
}

std::optional<int> PlayFileWithOptions(const CString& file, HWND window, const CString& options,
                                       const CRect& place, EmbeddedPlayer& player)
{
    return PlayFileInWindow(file, window, SplitString(Trim(options), " "), place, player);
}
