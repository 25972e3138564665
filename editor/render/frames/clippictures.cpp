/*
 * Gives the picture that a source file shows at a certain time, through one interface for picture
 * files, films and recordings. ClipPictures::Open selects the class, and callers then alternate
 * between At and, to save memory, Rest. Films and recordings keep their last picture and return
 * the same object while the frame is unchanged, so that callers can recognize a repetition by its
 * address.
 */
#include "editor/render/frames/clippictures.h"

#include <cmath>
#include <utility>

#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"
#include "media/engine/input/frameaccess.h"
#include "media/frameconversion.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingreader.h"

namespace {

class StillSource : public ClipPictures
{
public:
    explicit StillSource(const CString& path)
    {
        if (SharedImage image = LoadPicture(path))
            picture = std::make_shared<const Picture>(std::move(image));
    }
    Shown At(int64_t, const CursorLook&) override { return {picture, !picture}; }

    int64_t KeptBytes() const override
    {
        return picture ? int64_t(picture->Width()) * picture->Height() * sizeof(Pixel) : 0;
    }
    void Rest(int64_t mostPixels) override
    {
        // The smaller picture replaces the original, which isn't loaded again, so later calls of
        // At return the smaller one, too.
        if (picture)
            picture = std::make_shared<const Picture>(WithFewerPixels(picture->Pixels(), mostPixels));
    }
    bool IsFilm() const override { return false; }

private:
    SharedPicture picture;
};

class FilmSource : public ClipPictures
{
public:
    FilmSource(const CString& path, const VideoStreamInfo& info, int wanted, std::stop_token stop)
    {
        film.mirrors = info.isMirrored;
        // After a failure `stream` stays -1, and At then returns no picture and reports damage.
        if (InitFFmpegLibraries() != 0 || film.OpenInput(path, std::move(stop)) < 0) return;
        const MediaInput& input = film.Input();
        stream = input.HasStream(wanted, AVMEDIA_TYPE_VIDEO) ? wanted : input.BestStream(AVMEDIA_TYPE_VIDEO);
    }

    Shown At(int64_t time, const CursorLook&) override
    {
        const AVFrame* frame = nullptr;
        if (stream < 0 || film.SeekDecode(time) < 0 || film.ReadDecodedFrame(stream, frame) < 0)
            return {last, true};
        // The last picture still uses its memory, so a picture at the same address is the same one.
        if (!last || !last->Decoded() || last->Decoded()->data[0] != frame->data[0])
            last = std::make_shared<const Picture>(*frame, scaler, PixelShape(film.Input().Stream()));
        return {last, film.Input().IsCutShortBefore(time), nullptr, film.ShowsDamage()};
    }

    void ReplaceStop(std::stop_token stop) override { film.ReplaceStop(std::move(stop)); }
    int64_t KeptBytes() const override { return film.DecoderBytes(); }
    void Rest(int64_t) override
    {
        // The last picture uses memory of the decoder, so it is given up before the film rests. If
        // the next frame can't be read, there is no older picture to return.
        last.reset();
        film.Rest();
    }

private:
    FrameAccess film;
    int stream = -1;
    const std::shared_ptr<FrameScaler> scaler = std::make_shared<FrameScaler>();
    SharedPicture last;
};

// Uses the canvas without copying its pixels.
SharedImage PixelsOf(std::shared_ptr<const DibCanvas> canvas)
{
    struct Drawn
    {
        std::shared_ptr<const DibCanvas> canvas;
        PixelImage image;
    };
    const auto [width, height] = SIZE(canvas->Size());
    PixelImage image(canvas->Pixels().data(), width, height, width * sizeof(Pixel));
    const auto drawn = std::make_shared<const Drawn>(std::move(canvas), std::move(image));
    // The pointer refers to the image but owns the whole `Drawn`, so the canvas lives as long as
    // anyone uses its pixels.
    return SharedImage(drawn, &drawn->image);
}

std::vector<PictureOverlay> OverlaysOf(const RecordingReader& reader)
{
    const CSize frame = reader.overlays->frameSize;
    std::vector<PictureOverlay> result;
    for (const auto& [picture, place] : reader.OverlaysAbove()) {
        struct Shown
        {
            std::shared_ptr<const RecordingOverlays> owner;
            PixelImage image;
        };
        const auto shown = std::make_shared<const Shown>(
            reader.overlays, PixelImage(const_cast<uint32_t*>(picture->pixels.data()), picture->width,
                                        picture->height, picture->width * sizeof(Pixel), true));
        // With a frame width of 1280, a left edge at 320 becomes 25, so the places suit every
        // output size.
        const auto percent = [](int part, int whole) { return 100.f * float(part) / float(whole); };
        result.push_back({SharedImage(shown, &shown->image),
                          {percent(place.left, frame.cx), percent(place.top, frame.cy),
                           percent(place.Width(), frame.cx), percent(place.Height(), frame.cy)}});
    }
    return result;
}

class RecordingSource : public ClipPictures
{
public:
    explicit RecordingSource(const CString& path) : path(path) {}

    Shown At(int64_t time, const CursorLook& cursor) override
    {
        std::shared_ptr<const MemoryShare> memory;
        // True at first and after Rest, so the file is opened by the first At that needs it. The
        // flag is cleared even if that fails, so the next call doesn't try again.
        if (std::exchange(isResting, false)) reader.Open(path, {}, &memory);
        reader.Seek(RecordedFrameAt(time, reader.video.frameRate), true);
        const auto effect = cursor.effect ? std::optional(*cursor.effect) : std::nullopt;
        // Composes again only if the frame or the look of the cursor has changed. The effect is
        // compared by value with a copy, because the caller's pointer may not stay valid.
        if (last.picture && frame == reader.Position() && cursorShown == cursor.shown &&
            cursorEffect == effect)
            return last;
        frame = reader.Position();
        cursorShown = cursor.shown;
        cursorEffect = effect;

        const std::shared_ptr<const DibCanvas> canvas = reader.Compose(
            cursor.shown ? RecordingReader::WithCursor : RecordingReader::OnlyPicture, cursor.effect);
        if (!canvas) return last = {nullptr, true};
        last = {std::make_shared<const Picture>(PixelsOf(canvas), OverlaysOf(reader)),
                reader.ShowedDamagedFrame()};
        // `memory` isn't stored in `last`, because the share would then be held until the next
        // picture instead of until the caller lets go.
        return {last.picture, last.damaged, std::move(memory)};
    }

    bool CanChangeThread() const override { return false; }
    int64_t KeptBytes() const override { return reader.KeptBytes(); }
    void Rest(int64_t) override
    {
        last = {};
        reader.Close();
        isResting = true;
    }

private:
    const CString path;
    RecordingReader reader;
    bool isResting = true;
    Shown last;
    // The properties of the last picture.
    int frame = 0;
    bool cursorShown = false;
    std::optional<CursorEffectItem> cursorEffect;
};

} // namespace

// Cuts are rounded to milliseconds, so this includes a frame that starts within the next one.
int RecordedFrameAt(int64_t time, double frameRate)
{
    // At 30 frames per second, frame 1 starts at 33333 µs, and a cut there is rounded to 33000.
    // Adding 999 gives 1.02 and thus frame 1, where 33000 alone would give 0.99 and frame 0.
    return int(std::floor(double(time + 999) * frameRate / 1e6));
}

std::unique_ptr<ClipPictures> ClipPictures::Open(const TimelineItem& item, std::stop_token stop)
{
    if (item.itemKind == ItemKind::Picture) return std::make_unique<StillSource>(item.sourcePath);
    if (item.fromRecording) return std::make_unique<RecordingSource>(item.sourcePath);
    return std::make_unique<FilmSource>(item.sourcePath, item.videoInfo, item.StreamIndex(), std::move(stop));
}
