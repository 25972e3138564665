/*
 * Gets single pictures through a FrameReader, either the caller's or one that is opened for a
 * single call. The ending of the file's name decides whether the function in OpenRecording or a
 * MediaReader opens it. The search for a visible picture knows only a callback, so it depends on
 * neither of them.
 */
#include "media/framegrabs.h"

#include <algorithm>

#include "media/mediareader.h"

static std::unique_ptr<FrameReader> OpenReader(const CString& path)
{
    if (IsRecordingName(path)) return OpenRecording ? OpenRecording(path) : nullptr;
    auto reader = std::make_unique<MediaReader>();
    if (!reader->Open(path)) return nullptr;
    return reader;
}

bool IsRecordingName(const CString& path)
{
    const CString ending = path.substr(path.size() < 4 ? 0 : path.size() - 4);
    for (const char* own : {".wqz", ".wqn", ".exe"})
        if (!_stricmp(ending.c_str(), own)) return true;
    return false;
}

ImagePtr GrabFrameAt(const CString& path, FrameReader* reader, int stream, int64_t milliseconds)
{
    std::unique_ptr<FrameReader> own;
    if (!reader) {
        own = OpenReader(path);
        reader = own.get();
    }
    return reader ? reader->GetFrameAtTime(stream, milliseconds) : nullptr;
}

static bool IsBlack(Gdiplus::Bitmap& picture)
{
    constexpr auto darkest = std::byte(32); // Compressed black isn't exactly 0.
    BitmapPixels pixels;
    // A picture whose pixels can't be copied counts as not black, so the search ends with it.
    return CopyBitmapPixels(picture, PixelFormat24bppRGB, pixels) &&
           std::ranges::all_of(pixels.bytes, [](std::byte channel) { return channel < darkest; });
}

ImagePtr FirstVisiblePicture(const std::function<ImagePtr(int64_t milliseconds)>& pictureAt)
{
    ImagePtr first = pictureAt(0);
    if (!first || !IsBlack(*first)) return first;
    for (const int64_t later : {500, 1000, 2000, 4000, 8000}) {
        ImagePtr picture = pictureAt(later);
        // Null means that the film has ended, so the search stops and the black first picture is
        // used.
        if (!picture) break;
        if (!IsBlack(*picture)) return picture;
    }
    return first;
}
