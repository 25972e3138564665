#include "editor/render/export/productions.h"

#include "common/drawing/bmpfile.h"
#include "common/drawing/fitting.h"
#include "common/files/paths.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/project/content/frameclock.h"
#include "editor/project/content/sourcefiles.h"
#include "editor/render/export/exportedrecording.h"
#include "editor/render/export/recordingsize.h"
#include "editor/render/frames/framepipeline.h"
#include "editor/render/frames/stillframes.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recfile/editing/recordingjoiner.h"

using namespace std::chrono_literals;

namespace {

constexpr const char* NoMemory = "There is not enough memory for pictures of this size.";

void Check(SourceFaults& faults)
{
    if (const CStringArray messages = faults.TakeNew(); !messages.empty())
        throw ExportFailure{messages.front()};
}

// Checks everything in advance, so that an export doesn't fail after an hour.
void CheckTarget(const CString& path, const ProjectContent& content)
{
    if (IsSourceFile(content, path)) throw ExportFailure{SourceFileMessage + path};
    SetLastError(0);
    if (IsFolder(path)) FailToWrite(path, "a folder has this name.");
    // IsFolder returns false for the root of a drive.
    if (GetFileAttributesW(WidePath(GetFolderOfPath(path) + "\\").c_str()) == INVALID_FILE_ATTRIBUTES)
        FailToWrite(path);
    if (FileExists(path) && !CanBeReplaced(path)) FailToWrite(path);
}

// Damaged clips are reported when they are read. This checks the pictures that are drawn over them.
void CheckDrawings(const ProjectContent& content, const TimeSpan& span, SourceFaults& faults)
{
    for (const SourceFile& file : SourceFilesOf(content))
        if (file.use == SourceFile::Drawing && file.span.startMs < span.endMs &&
            file.span.endMs > span.startMs && !CachedPicture(file.path))
            faults.Report(file.path);
}

void CheckSources(const ProjectContent& content, const ExportWriter& writer, SourceFaults& faults)
{
    const bool hasPictures = writer.size.cx > 0, hasSound = writer.sound.IsValid();
    if (!hasSound && !HasPictures(content)) throw ExportFailure{"The project has no pictures."};
    for (const SourceFile& file : SourceFilesOf(content))
        if (file.use != SourceFile::Drawing && (file.use == SourceFile::Sound ? hasSound : hasPictures) &&
            !FileExists(file.path))
            faults.Report(file.path);
    if (hasPictures) CheckDrawings(content, {0, content.sequence.GetDuration()}, faults);
    Check(faults);
}

bool IsOwnFormat(const CString& path)
{
    return HasExtension(path, ".wqz") || HasExtension(path, ".wqn") || HasExtension(path, ".exe");
}

std::unique_ptr<ExportWriter> OpenWriter(ExportSettings settings, const ProjectContent& content,
                                         const Production::OtherWriter& other)
{
    const Sequence& sequence = content.sequence;
    if (settings.width < 1 || settings.height < 1) {
        settings.width = FrameSizeOf(sequence).cx;
        settings.height = FrameSizeOf(sequence).cy;
    }
    if (std::max(settings.width, settings.height) > MaxFrameSide)
        throw ExportFailure{Format("A film can be at most %d pixels wide and high.", MaxFrameSide)};
    settings.frameRate =
        settings.frameRate > 0 ? std::clamp(settings.frameRate, 0.01, 1000.0) : sequence.FrameRate();
    const PcmFormat sound = SoundFormatOf(sequence, settings.sampleRate, settings.channels);
    settings.sampleRate = sound.sampleRate;
    settings.channels = sound.channels;

    const CString& path = settings.outputPath;
    if (IsOwnFormat(path)) return OpenRecordingWriter(settings, content);
    if (other) return other(settings);
    return HasExtension(path, ".swf") ? OpenSwfWriter(settings) : OpenMediaWriter(settings, content);
}

SharedPicture WithBars(const Picture& frame, const CRect& place, CSize size)
{
    PixelImage framed = PixelImage::Filled(size.cx, size.cy, opaqueBlack);
    DrawScaled(framed, PixelRect::Of(place), *frame.Pixels());
    return PictureOf(std::move(framed));
}

// Writes pictures and sound alternately, so that the muxer doesn't need to buffer either.
void WriteFilm(const Production& production, ExportWriter& writer, CSize size, const FrameFinish& finish,
               SourceFaults& faults)
{
    constexpr int64_t soundStepMs = 200;
    const ProjectContent& content = *production.items.content;
    const int64_t duration = content.sequence.GetDuration();
    std::optional<SoundMixer> mixer;
    if (writer.sound.IsValid()) mixer.emplace(production.items, 0, writer.sound, faults, production.stop);
    int64_t mixedMs = 0;
    const auto onProgress = [&](int64_t ms, const Picture* frame) {
        Check(faults);
        production.Report(double(ms) / double(duration), frame);
    };
    const auto addSoundUntil = [&](int64_t ms) {
        while (mixer && mixedMs < ms) {
            onProgress(mixedMs, nullptr);
            writer.AddSound(mixer->MixUntil(mixedMs += soundStepMs));
        }
    };

    if (writer.size.cx > 0) {
        FramePipeline frames(production.items.content, production.libraries, {writer.clock, 0, size, finish},
                             faults);
        for (int64_t ms = 0; !frames.IsAtEnd();) {
            const std::optional<ComposedFrame> frame = frames.Take(20ms);
            if (frame) ms = frame->ms;
            onProgress(ms, frame ? frame->picture.get() : nullptr);
            if (!frame) continue;
            if (frame->picture->Width() < 1) throw ExportFailure{NoMemory};
            addSoundUntil(ms);
            writer.AddFrame(frame->picture);
        }
    }
    addSoundUntil(duration);
    onProgress(duration, nullptr);
}

// Joined clips follow each other without gaps, and their lengths are rounded to frames. So the quizzes need
// new times to appear with the same pictures.
class JoinedQuizzes
{
public:
    explicit JoinedQuizzes(std::vector<QuizItem> items) : quizzes(std::move(items))
    {
        std::ranges::stable_sort(quizzes, {}, &QuizItem::startMs);
    }

    // Call it for each clip with its new times.
    void Move(const TimelineItem& clip, const TimeSpan& joined)
    {
        for (; next < quizzes.size() && quizzes[next].startMs < clip.EndMs(); ++next) {
            const int64_t inClipMs = std::max<int64_t>(quizzes[next].startMs - clip.startMs, 0);
            quizzes[next].startMs = std::min(joined.startMs + inClipMs, joined.endMs);
        }
    }

    // Returns them. Those after the last clip move to the end of the film.
    std::vector<QuizItem> Finish(int64_t endMs)
    {
        for (; next < quizzes.size(); ++next) quizzes[next].startMs = endMs;
        return quizzes;
    }

private:
    std::vector<QuizItem> quizzes;
    size_t next = 0;
};

// Returns the probable size of the clips, which are copied without packing them again.
int64_t JoinedBytes(const Track& track)
{
    double bytes = 0;
    for (const TimelineItem& item : track.items) {
        const VideoStreamInfo& video = item.videoInfo;
        const double sourceMs = 1000.0 * video.frameCount / std::max(video.frameRate, 0.01f);
        bytes +=
            double(video.dataBytes) * std::min(double(item.sourceRangeMs) / std::max(sourceMs, 1.0), 1.0);
    }
    return int64_t(bytes);
}

} // namespace

void Production::Report(double done, const Picture* frame) const
{
    if (!onProgress(done, frame)) throw ExportStopped();
}

void Production::RenderFilm(const ExportSettings& settings, const OtherWriter& other) const
{
    CheckTarget(settings.outputPath, *items.content);
    const std::unique_ptr<ExportWriter> writer = OpenWriter(settings, *items.content, other);
    SourceFaults faults;
    CheckSources(*items.content, *writer, faults);
    const CRect place = settings.keepShape ? PlaceInFrame(FrameSizeOf(items.content->sequence), writer->size,
                                                          writer->pixelShape)
                                           : CRect({}, writer->size);
    const FrameFinish finish = [&](SharedPicture frame) {
        if (place.Size() != writer->size) frame = WithBars(*frame, place, writer->size);
        return writer->Prepare(std::move(frame));
    };
    if (IsOwnFormat(settings.outputPath)) ConfirmRecordingFits(*this, *writer, place.Size(), finish);
    WriteFilm(*this, *writer, place.Size(), finish, faults);
    writer->beforeKeep = [this] { Report(1); };
    writer->Finish();
}

bool IsSourceFile(const ProjectContent& content, const CString& path)
{
    return std::ranges::any_of(SourceFilesOf(content),
                               [&](const SourceFile& file) { return IsSameFile(file.path, path); });
}

bool CanJoinRecordings(const Sequence& sequence)
{
    const Track* first = sequence.GetTrack(0);
    return first && first->trackType == TrackType::Video && !first->items.empty() &&
           std::ranges::all_of(first->items, &TimelineItem::fromRecording);
}

void Production::JoinRecordings(const CString& path) const
{
    CheckTarget(path, *items.content);
    const Track& track = items.content->sequence.tracks.front();
    SourceFaults faults;
    for (const TimelineItem& item : track.items)
        if (ClipPictures::Open(item)->At(item.SourceTimeAt(item.EndMs() - 1) * 1000, {false}).damaged)
            faults.Report(item.sourcePath);
    Check(faults);
    ConfirmRecordingFits(*this, JoinedBytes(track));

    const ExportedRecording target(path);
    RecordingJoiner joiner;
    joiner.Begin(target.WorkPath());
    const FrameClock clock = FrameClock::OfRate(track.items.front().videoInfo.frameRate);
    JoinedQuizzes quizzes(items.content->quizItems);
    int64_t joinedMs = 0;
    bool stopped = false;
    for (const TimelineItem& item : track.items) {
        joiner.progress = [&](double part) {
            stopped = stopped ||
                      !onProgress((item.startMs + part * item.lengthMs) / track.GetTrackLength(), nullptr);
            return !stopped;
        };
        const bool isAdded = joiner.progress(0) &&
                             joiner.Add(item.sourcePath, item.trimInMs, item.trimInMs + item.sourceRangeMs);
        if (isAdded && !joiner.SourceWasDamaged()) {
            const int64_t startMs = std::exchange(joinedMs, clock.TimeOf(joiner.FrameCount()) / 1000);
            quizzes.Move(item, {startMs, joinedMs});
            continue;
        }
        if (stopped) throw ExportStopped();
        const RecordingError error = joiner.LastError();
        if (!isAdded && (error == RecordingError::WriteFailed || error == RecordingError::TooLong))
            target.Fail(error);
        faults.Report(item.sourcePath);
        Check(faults);
    }
    if (!joiner.Finish()) target.Fail(joiner.LastError());
    Report(1);
    target.Deliver(quizzes.Finish(joinedMs));
}

void Production::SaveFrame(const CString& path, int64_t ms) const
{
    CheckTarget(path, *items.content);
    SourceFaults faults;
    LayerReader reader(faults);
    const CSize size = FrameSizeOf(items.content->sequence);
    const SharedImage frame = MakeStillFrame({items.content, ms, size}, libraries, reader);
    reader.Close();
    CheckDrawings(*items.content, {ms, ms + 1}, faults);
    Check(faults);
    if (!frame->IsValid()) throw ExportFailure{NoMemory};
    Report(1);

    const size_t stride = FrameStride(size.cx);
    CString rows(stride * size.cy, '\0');
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            std::memcpy(&rows[(size.cy - 1 - y) * stride + x * 3], &frame->Row(y)[x], 3);
    if (!WriteBmpFile(path, size.cx, size.cy, 24, rows)) FailToWrite(path);
}
