/*
 * Gives the frame editor one view of recordings, Flash films and other films: a frame count, a
 * rate, pictures by number and a way to write a range. CutSource::Open picks the class by the file
 * name, and its constructor opens the file and fills in the public fields. ReadPicture uses that
 * open reader under the lock of CutSource::Picture, while WriteRange takes no lock and works from
 * the path.
 */
#include "recorder/tools/cutting/cutsource.h"

#include <cmath>

#include "common/files/paths.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/mediareader.h"
#include "recfile/editing/recordingjoiner.h"
#include "recfile/recordingreader.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/flash/flashframegrabber.h"

namespace {

class RecordingSource : public CutSource
{
public:
    explicit RecordingSource(const CString& path) : path(path)
    {
        extensions = {".wqz"};
        if (reader.Open(path)) {
            frameCount = reader.video.frameCount;
            frameRate = reader.video.frameRate;
        } else if (reader.lastError == RecordingError::NeedsPassword) {
            // Only a missing password gets its own message. After other errors, fault stays empty
            // and the editor shows a general text.
            fault = LoadText(IDS_RECORDING_IS_ENCRYPTED) + "\n" + path;
        }
    }

    ImagePtr ReadPicture(int frame) override
    {
        // Seeking and rendering are two steps on one reader. Without the lock in Picture, another
        // thread could move the reader between them.
        reader.Seek(frame, true);
        return reader.RenderFrame();
    }

    bool WriteRange(int first, int end, const CString& target,
                    const ProgressCallback& onProgress) const override
    {
        const auto timeOf = [&](int frame) { return ConvertRecordingTime(frame, false, float(frameRate)); };
        bool wasDamaged = false;
        const bool isDone =
            CopyRecordingRangeByPath(target, path, timeOf(first), timeOf(end), onProgress, &wasDamaged);
        if (wasDamaged) ConvertedDamagedSource = true;
        return isDone;
    }

private:
    const CString path;
    RecordingReader reader;
};

class FlashSource : public CutSource
{
public:
    explicit FlashSource(const CString& path) : path(path)
    {
        extensions = {".swf"};
        // Milliseconds divides by the frame rate, so a film with a rate of 0 counts as unreadable
        // and keeps a frameCount of 0.
        if (grabber.Open(path) && grabber.FrameRate() > 0) {
            frameCount = grabber.TotalFrames();
            frameRate = grabber.FrameRate();
        }
        fault = grabber.Fault();
    }

    ImagePtr ReadPicture(int frame) override { return grabber.RenderFrame(frame); }

    bool WriteRange(int first, int end, const CString& target,
                    const ProgressCallback& onProgress) const override
    {
        // `end` is excluded, but the grabber gets the last frame itself: 10 to 20 becomes 10 to
        // 19.
        return FlashFrameGrabber::WriteRange(path, first, end - 1, target, onProgress);
    }

private:
    const CString path;
    FlashFrameGrabber grabber;
};

class FilmSource : public CutSource
{
public:
    explicit FilmSource(const CString& path) : path(path)
    {
        extensions = {CanWriteFilm(path) ? GetFileExtension(path) : ".mp4"};
        if (!HasFormat(path, OutputFormat::Avi)) extensions.push_back(".avi");
        const FileFacts facts = ReadFileFacts(path);
        if (facts.video.empty() || !reader.Open(path)) return;
        const VideoStreamInfo& pictures = facts.video.front();
        if (ShrinksPictures(path, {pictures.width, pictures.height}))
            extensions.insert(extensions.begin(), ".mp4");
        frameRate = pictures.frameRate > 0 ? pictures.frameRate : UsualRate;
        const auto [start, end] = reader.MeasurePictures(facts.milliseconds);
        startMs = start;
        // Pictures from 80 to 10,080 ms at 25 per second give 10,000 * 25 / 1000 = 250 frames.
        frameCount = int(std::lround(double(end - start) * frameRate / 1000));
    }

    ImagePtr ReadPicture(int frame) override
    {
        // Milliseconds rounds down, so 1 ms is added to land inside the frame. At 30 per second,
        // frame 1 starts at 33.3 ms: 33 would still belong to frame 0, but 34 doesn't.
        return reader.GetFrameAtTime(-1, startMs + Milliseconds(frame) + 1);
    }

    bool WriteRange(int first, int end, const CString& target,
                    const ProgressCallback& onProgress) const override
    {
        // The times of the pictures are rounded, so the end is between the last one and the next.
        const auto endMs = int64_t((end - 0.5) * 1000 / frameRate);
        // Pictures that start later are first shown at the mark. The times of an even film can be rounded by
        // this much. At the end of the film, all pictures are wanted.
        constexpr int64_t roundingMs = 3;
        // For frames 0 to 50 of a longer film at 25 per second, the last picture starts at 1960
        // ms, this limit is 1963 and the end is 1980, each counted from startMs.
        const int64_t lastMs = end < frameCount ? startMs + Milliseconds(end - 1) + roundingMs : -1;
        return EncodePart(path, startMs + Milliseconds(first), startMs + endMs, target, onProgress, lastMs);
    }

private:
    static constexpr double UsualRate = 25;

    const CString path;
    int64_t startMs = 0; // of the first picture
    MediaReader reader;
};

} // namespace

// Never returns null. A file that can't be read shows only in its frameCount of 0.
std::unique_ptr<CutSource> CutSource::Open(const CString& path)
{
    if (IsRecordingName(path)) return std::make_unique<RecordingSource>(path);
    if (HasFormat(path, OutputFormat::Swf)) return std::make_unique<FlashSource>(path);
    return std::make_unique<FilmSource>(path);
}
