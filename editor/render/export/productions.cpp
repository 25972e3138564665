#include "editor/render/export/productions.h"

#include <set>

#include "common/drawing/bmpfile.h"
#include "common/drawing/fitting.h"
#include "common/files/drives.h"
#include "common/files/paths.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/project/content/frameclock.h"
#include "editor/project/content/sourcefiles.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/files/projectfiles.h"
#include "editor/project/resource.h"
#include "editor/render/export/damagedsources.h"
#include "editor/render/export/ownformatwriter.h"
#include "editor/render/export/recordingsize.h"
#include "editor/render/frames/framepipeline.h"
#include "editor/render/frames/stillframes.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/file.h"
#include "framework/wide.h"

using namespace std::chrono_literals;

namespace {

// Within this time, a laptop that wakes up has connected its network drives again.
constexpr auto DiskPatience = 30s;

constexpr const char* NoMemory = "There is not enough memory for pictures of this size.";

void Check(SourceFaults& faults)
{
    CString lines;
    for (const CString& message : faults.TakeNew()) lines += (lines.empty() ? "" : "\n") + message;
    if (!lines.empty()) throw ExportFailure{lines};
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
void CheckDrawings(const ProjectContent& content, SourceFaults& faults)
{
    std::set<CString> checked;                            // Many callouts may show the same picture.
    for (const SourceFile& file : SourceFilesOf(content)) // A span outside the project ends before it starts.
        if (file.use == SourceFile::Drawing && file.span.startMs < file.span.endMs && file.span.endMs > 0 &&
            checked.insert(file.path).second && !CachedPicture(file.path))
            faults.Report(file.path);
}

void CheckSources(const ProjectContent& content, const ExportWriter& writer, SourceFaults& faults)
{
    const bool hasPictures = writer.size.cx > 0, hasSound = writer.sound.IsValid();
    if (!hasSound && !HasPictures(content)) throw ExportFailure{"The project has no pictures."};
    std::set<CString> checked; // Many clips may have the same source.
    CStringArray missing;
    for (const SourceFile& file : SourceFilesOf(content))
        if (file.use != SourceFile::Drawing && (file.use == SourceFile::Sound ? hasSound : hasPictures) &&
            checked.insert(file.path).second && !FileExists(file.path))
            missing.push_back(file.path);
    if (missing.size() > 1) throw ExportFailure{Listed(IDS_SOURCES_MISSING, missing)};
    for (const CString& path : missing) faults.Report(path);
    if (hasPictures) CheckDrawings(content, faults);
    Check(faults);
}

bool IsOwnFormat(const CString& path)
{
    return HasExtension(path, ".wqz") || HasExtension(path, ".wqn") || HasExtension(path, ".exe");
}

// Replaces the missing values by those of the sequence.
ExportSettings Completed(ExportSettings settings, const Sequence& sequence)
{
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
    return settings;
}

std::unique_ptr<ExportWriter> OpenWriter(const ExportSettings& settings, const ProjectContent& content,
                                         const Production::OtherWriter& other)
{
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

// Writes the sound of the film, in parts.
class SoundWriter
{
public:
    SoundWriter(const Production& production, ExportWriter& writer, SourceFaults& faults)
        : production(production), writer(writer), faults(faults)
    {
        if (writer.sound.IsValid()) mixer.emplace(production.items, 0, writer.sound, faults, production.stop);
    }

    // `report` is called before each part with the time that was reached.
    void WriteUntil(int64_t ms, const std::function<void(int64_t ms)>& report)
    {
        constexpr int64_t stepMs = 200;
        while (mixer && mixedMs < ms) {
            Check(faults);
            report(mixedMs);
            writer.AddSound(mixer->MixUntil(mixedMs += stepMs));
        }
    }

private:
    const Production& production;
    ExportWriter& writer;
    SourceFaults& faults;
    std::optional<SoundMixer> mixer;
    int64_t mixedMs = 0;
};

// USB sticks with FAT32 can't hold large files, and the disk may not have enough room. Asks the user as soon
// as a part of the film shows that it will be too large, instead of failing after hours.
class FileSizeCheck
{
public:
    FileSizeCheck(const Production& production, const ExportWriter& writer, const CString& path)
        : production(production), writer(writer), folder(GetFolderOfPath(path)),
          largest(double(LargestFileIn(folder))), copies(HasExtension(path, ".exe") ? 2 : 1)
    {
    }

    // Takes the finished part of the film, from 0 to 1.
    void Check(double done)
    {
        constexpr double checkedPart = 0.02;
        if (done < checks.back().done + checkedPart) return;
        const double written = double(writer.WrittenBytes());
        const double needed = written + (1 - done) * BytesOfSuchFilm(written, done);
        checks.push_back({done, written});
        if (!hasAskedForLimit) hasAskedForLimit = AskForLimit(needed);
        if (!hasAskedForRoom) hasAskedForRoom = AskForRoom(needed, written, done);
    }

private:
    // Both functions return false if the film will probably fit.
    bool AskForLimit(double needed) const
    {
        if (needed < largest) return false;
        Ask(Format("This film will probably need %.1f GB, but a file on this disk can have at most 4 GB.\nIt "
                   "may fit with a smaller size or bit rate. Other disks have no such limit.",
                   needed / Gigabyte));
        return true;
    }

    bool AskForRoom(double needed, double written, double done) const
    {
        constexpr double megabyte = 1 << 20;
        const double doubt = done < 0.25 ? 2 : 1;
        const double free = GetDiskFreeMB(folder).value_or(INFINITY) * megabyte,
                     rest = needed * copies - written;
        if (rest < free * doubt) return false;
        Ask(Format("This film will probably need another %.1f GB, but only %.1f GB are free on this "
                   "disk.\nPlease make room before you go on, or choose a smaller size or bit rate.",
                   rest / Gigabyte, free / Gigabyte));
        return true;
    }

    // Esc means "No", which must not delete the finished part of the film.
    void Ask(const CString& problem) const
    {
        if (production.ask(problem + "\nStop the production?")) throw ExportStopped();
    }

    // Returns how much a film needs that is like this one. Its beginning may be livelier than the rest, and
    // nobody may be there to answer. So the first half of the finished part only counts if it was quieter.
    double BytesOfSuchFilm(double written, double done) const
    {
        const auto& [halfDone, halfWritten] = checks[checks.size() / 2];
        return std::min(written / done, (written - halfWritten) / (done - halfDone));
    }

    static constexpr double Gigabyte = 1 << 30;

    struct State
    {
        double done, written;
    };

    const Production& production;
    const ExportWriter& writer;
    const CString folder;
    const double largest;
    const int copies; // A self-playing file is made from a copy of the finished recording.
    std::vector<State> checks{{}};
    bool hasAskedForLimit = false, hasAskedForRoom = false;
};

// Writes pictures and sound alternately, so that the muxer doesn't need to buffer either.
void WriteFilm(const Production& production, ExportWriter& writer, CSize size, const FrameFinish& finish,
               SourceFaults& faults, FileSizeCheck fileSize)
{
    const int64_t duration = production.items.content->GetDuration();
    SoundWriter sound(production, writer, faults);
    const auto report = [&](int64_t ms, const Picture* frame = nullptr) {
        Check(faults);
        fileSize.Check(double(ms) / double(duration));
        production.Report(writer.filmShare * double(ms) / double(duration), frame);
    };
    if (writer.size.cx > 0) {
        FramePipeline frames(production.items.content, production.libraries, {writer.clock, 0, size, finish},
                             faults);
        for (int64_t ms = 0; !frames.IsAtEnd();) {
            const std::optional<ComposedFrame> frame = frames.Take(20ms);
            if (frame) ms = frame->ms;
            report(ms, frame ? frame->picture.get() : nullptr);
            if (!frame) continue;
            if (frame->picture->Width() < 1) throw ExportFailure{NoMemory};
            sound.WriteUntil(ms, report);
            writer.AddFrame(frame->picture);
        }
    }
    sound.WriteUntil(duration, report);
    report(duration);
}

void Finish(const Production& production, ExportWriter& writer, const CString& path)
{
    writer.onFinishing = [&](double part) { production.Report(std::lerp(writer.filmShare, 1.0, part)); };
    writer.beforeKeep = [&] { production.BeforeKeep(path); };
    writer.Finish();
}

// Lists exactly the frames that the other productions decode.
std::vector<RecordedFrames> FramesOfFirstTrack(const ProjectContent& content, const FrameClock& clock)
{
    const Track& track = content.sequence.tracks.front();
    const FrameClock projectClock = FrameClock::OfRate(content.sequence.FrameRate());
    std::vector<RecordedFrames> parts{{&track.items.front()}};
    for (int64_t frame = 0; frame < clock.CountIn(content.GetDuration()); ++frame) {
        const int64_t time = content.sequence.FrameTimeAt(clock.TimeOf(frame));
        const TimelineItem* const clip = track.FindItemAt(time / 1000);
        if (clip && clip != parts.back().clip) parts.push_back({clip});
        parts.back().frames.push_back(
            clip ? RecordedFrameAt(ShownPictures(projectClock, *clip).SourceTime(time),
                                   clip->videoInfo.frameRate)
                 : -1);
    }
    std::erase_if(parts, [](const RecordedFrames& part) { return part.frames.empty(); });
    return parts;
}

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

void Production::BeforeKeep(const CString& path) const
{
    if (FileExists(path)) awaitAnswer();
    Report(1);
}

void Production::RenderFilm(const ExportSettings& settings, const OtherWriter& other) const
{
    CheckTarget(settings.outputPath, *items.content);
    const std::unique_ptr<ExportWriter> writer =
        OpenWriter(Completed(settings, items.content->sequence), *items.content, other);
    SourceFaults faults(DiskPatience);
    CheckSources(*items.content, *writer, faults);
    const CRect place = settings.keepShape ? PlaceInFrame(FrameSizeOf(items.content->sequence), writer->size,
                                                          writer->pixelShape)
                                           : CRect({}, writer->size);
    const FrameFinish finish = [&](SharedPicture frame) {
        if (place.Size() != writer->size) frame = WithBars(*frame, place, writer->size);
        return writer->Prepare(std::move(frame));
    };
    if (IsOwnFormat(settings.outputPath)) ConfirmRecordingFits(*this, *writer, place.Size(), finish);
    if (HasExtension(settings.outputPath, ".swf") && !other) CheckFlashMovieFits(*this, *writer);
    DamageSearch damage(writer->sound.IsValid() ? *items.content : ProjectContent(), faults);
    WriteFilm(*this, *writer, place.Size(), finish, faults,
              FileSizeCheck(*this, *writer, settings.outputPath));
    Finish(*this, *writer, settings.outputPath);
    damage.Await(stop);
    onDamagedSources(faults.Incomplete());
}

bool IsSourceFile(const ProjectContent& content, const CString& path)
{
    std::set<CString> sources; // Comparing files takes long, and many clips may have the same source.
    for (const SourceFile& file : SourceFilesOf(content)) sources.insert(file.path);
    return std::ranges::any_of(sources, [&](const CString& source) { return IsSameFile(source, path); });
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
    // Callouts and captions aren't included, so the film doesn't last until the last one has ended.
    ProjectContent content = *items.content;
    content.callouts.clear();
    content.captions.clear();
    const Production joined{
        PrepareRenderItems(content, 0), libraries, onProgress, stop, ask, awaitAnswer, {}};
    OwnFormatWriter writer(Completed({.outputPath = path}, content.sequence), content);
    const std::vector<RecordedFrames> parts = FramesOfFirstTrack(content, writer.clock);
    writer.Open(parts);
    const double framesShare = 0.8 * writer.filmShare; // followed by the sound
    SourceFaults faults(DiskPatience);
    CheckSources(content, writer, faults);
    ConfirmRecordingFits(*this, JoinedBytes(content.sequence.tracks.front()) + SoundBytes(joined, writer));

    const double count = double(std::max<int64_t>(writer.clock.CountIn(content.GetDuration()), 1));
    double copied = 0;
    for (const auto& [clip, frames] : parts) {
        bool isStopped = false;
        const auto progress = [&](double part) {
            const double done = (copied + part * double(frames.size())) / count;
            isStopped = isStopped || !onProgress(done * framesShare, nullptr);
            return !isStopped;
        };
        if (!writer.CopyFrames(clip->sourcePath, frames, progress) && !isStopped)
            faults.Report(clip->sourcePath);
        if (isStopped) throw ExportStopped();
        Check(faults);
        copied += double(frames.size());
    }
    DamageSearch damage(content, faults); // of the sound; the pictures were checked while copying them
    const double duration = double(content.GetDuration());
    SoundWriter(joined, writer, faults).WriteUntil(int64_t(duration), [&](int64_t ms) {
        Report(std::lerp(framesShare, writer.filmShare, double(ms) / duration));
    });
    Check(faults);
    Finish(*this, writer, path);
    damage.Await(stop);
    onDamagedSources(faults.Incomplete());
}

void Production::SaveFrame(const CString& path, int64_t ms) const
{
    CheckTarget(path, *items.content);
    SourceFaults faults;
    LayerReader reader(faults);
    const CSize size = FrameSizeOf(items.content->sequence);
    const SharedImage frame = MakeStillFrame({items.content, ms, size}, libraries, reader, true);
    reader.Close();
    Check(faults);
    if (!frame->IsValid()) throw ExportFailure{NoMemory};
    BeforeKeep(path);

    const size_t stride = FrameStride(size.cx);
    CString rows(stride * size.cy, '\0');
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            std::memcpy(&rows[(size.cy - 1 - y) * stride + x * 3], &frame->Row(y)[x], 3);
    if (!WriteBmpFile(path, size.cx, size.cy, 24, rows)) FailToWrite(path);
}
