/*
 * Gives access to the frames of a Flash movie by number and writes a range of them as a new movie.
 * A FlashMovieHost does the reading and drawing, and it exists only after a successful Open, so
 * the other methods test for it. WriteRange opens the source with a grabber of its own and passes
 * the frames as JPEG pictures to SwfExporter.
 */
#include "recorder/tools/flash/flashframegrabber.h"

#include <cmath>

#include "common/drawing/bmpfile.h"
#include "formats/swfexporter.h"
#include "recorder/tools/flash/flashmoviehost.h"

// Both are defined here because the header only declares FlashMovieHost, and unique_ptr needs the
// complete type to delete it.
FlashFrameGrabber::FlashFrameGrabber() = default;
FlashFrameGrabber::~FlashFrameGrabber() = default;

bool FlashFrameGrabber::Open(const CString& path)
{
    host = std::make_unique<FlashMovieHost>();
    fault = host->LoadMovie(path);
    if (!fault.empty()) host.reset();
    return host != nullptr;
}

int FlashFrameGrabber::TotalFrames() const
{
    return host ? int(host->Frames().size()) : 0;
}

double FlashFrameGrabber::FrameRate() const
{
    return host ? host->Header().frameRate : 0;
}

ImagePtr FlashFrameGrabber::RenderFrame(int frame)
{
    // Without a movie, TotalFrames is 0, so the host isn't used then.
    return frame >= 0 && frame < TotalFrames() ? host->Draw(host->Frames()[frame]) : nullptr;
}

bool FlashFrameGrabber::SetBackground(COLORREF color)
{
    if (host) host->SetBackground(color);
    return host != nullptr;
}

CString FlashFrameGrabber::GetBitmapFile(int frame)
{
    HBITMAP bitmap = nullptr;
    if (const ImagePtr picture = RenderFrame(frame)) picture->GetHBITMAP(Gdiplus::Color(), &bitmap);
    return BitmapToBmp(CBitmap(bitmap), 32);
}

bool FlashFrameGrabber::WriteRange(const CString& source, int first, int last, const CString& output,
                                   const ProgressCallback& onProgress)
{
    FlashFrameGrabber grabber;
    if (!grabber.Open(source)) return false;
    // A range that goes too far ends with the last frame. A movie without frames gives -1, which
    // the test of the range below rejects.
    last = std::min(last, grabber.TotalFrames() - 1);
    const SwfHeader header = grabber.host->Header();
    const std::vector<SwfScene>& frames = grabber.host->Frames();
    SwfExporter movie;
    // The exporter gets a whole number: 29.97 becomes 30, and 0.4 becomes 1 instead of 0.
    const int rate = std::clamp(int(std::lround(header.frameRate)), 1, 255);
    if (first < 0 || first > last || !movie.Open(output, header.width, header.height, 0xFFFFFF, rate))
        return false;
    CString jpeg;
    for (int frame = first; frame <= last; ++frame) {
        // A frame that equals the one before it reuses its JPEG, which saves drawing and encoding.
        if (frame == first || frames[frame] != frames[frame - 1]) jpeg = grabber.host->JpegOf(frames[frame]);
        if (!movie.AddJpegFrame(jpeg, header.width, header.height) ||
            !onProgress(double(frame + 1 - first) / (last + 1 - first)))
            return false;
    }
    grabber.host.reset(); // closes the source, because the output may replace it
    return movie.Close();
}
