#include "audio/camera/webcamrecorder.h"

#include "audio/capture/microphone.h"
#include "audio/capture/soundaligner.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/awake.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/writefault.h"
#include "media/mediaencoder.h"

namespace {

constexpr DWORD LookPeriod = 10;
constexpr int64_t NoticeableGap = 10 * Second; // in the pictures

} // namespace

// Writes each picture to the frame that is nearest to its time. All times are those of the recording.
class WebcamFilm
{
public:
    // Opens a file that starts at this time.
    bool Open(const CString& path, const CameraPicture& first, const CaptureParams& params, int64_t newBegin)
    {
        begin = newBegin;
        frames = 0;
        samples = 0;
        encoder.width = first.width & ~1;
        encoder.height = first.height & ~1;
        encoder.frameRate = CameraFormatOf(params).frameRate;
        encoder.sampleRate = params.webcamAudio ? params.sampleRate : 0;
        encoder.channels = params.channels;
        encoder.inPlace = true;
        // Writes pieces of two seconds, so that the film can be played after a crash. In bad light, a camera
        // takes longer for the pictures between two key frames.
        encoder.options = {"-c:v",
                           "libx264",
                           "-preset",
                           "superfast",
                           "-crf",
                           "21",
                           "-bf",
                           "0",
                           "-threads",
                           "4",
                           "-pix_fmt",
                           "yuv420p",
                           "-vsync",
                           "vfr",
                           "-g",
                           Format("%d", int(2 * encoder.frameRate)),
                           "-movflags",
                           "+frag_keyframe",
                           "-frag_duration",
                           "2000000",
                           "-flush_packets",
                           "1"};
        return encoder.InitLibraries() && encoder.Start(path) >= 0 && AddPicture(first, begin);
    }

    bool AddPicture(const CameraPicture& picture, int64_t time)
    {
        if (FrameAt(time) < frames) return true;
        if (!SkipTo(FrameAt(time))) return false;
        ++frames;
        return encoder.EncodeFrame({reinterpret_cast<const BYTE*>(picture.pixels.data()), encoder.width,
                                    encoder.height, picture.width * 4}) >= 0;
    }

    bool AddSound(const Samples& more)
    {
        samples += more.size();
        return more.empty() || encoder.EncodeSound(more) >= 0;
    }

    // Repeats the last picture until `time`.
    bool ExtendTo(int64_t time)
    {
        if (FrameAt(time) <= frames) return true;
        if (!SkipTo(FrameAt(time) - 1)) return false;
        ++frames;
        return encoder.RepeatFrame() >= 0;
    }

    bool Close() { return AddSound(Samples(MissingSamples())) && encoder.Finish(); }

    int64_t End() const { return begin + Length(); }
    int64_t WrittenBytes() const { return encoder.WrittenBytes(); }
    // The sound is never longer than the pictures.
    size_t MissingSamples() const
    {
        return Length() * encoder.sampleRate / Second * encoder.channels - samples;
    }
    int64_t FrameAt(int64_t time) const
    {
        return std::llround(double(time - begin) * encoder.frameRate / Second);
    }

private:
    int64_t Length() const { return TimeOfFrame(frames, encoder.frameRate); }
    bool SkipTo(int64_t frame)
    {
        for (; frames < frame; ++frames)
            if (encoder.SkipFrame() < 0) return false;
        return true;
    }

    MediaEncoder encoder;
    int64_t begin = 0, frames = 0;
    size_t samples = 0;
};

namespace {

// Returns the place of a moment in the recording, or nothing if it was paused.
std::optional<int64_t> PositionOf(int64_t time, const std::vector<SessionClock::Run>& runs)
{
    const auto run = std::ranges::find_if(
        runs, [=](const SessionClock::Run& one) { return one.from <= time && time < one.to; });
    return run == runs.end() ? std::nullopt : std::optional(run->position + time - run->from);
}

// Some players only show the first piece of a film. If this fails, the film stays as it is.
void JoinPieces(const CString& film)
{
    const CString joined = DraftPath(film);
    ConversionEngine engine;
    if (engine.Main({"-i", film, "-map", "0", "-c", "copy", "-movflags", "+faststart", joined}) < 0 ||
        !MoveOver(joined, film))
        ForceDeleteFile(joined);
}

} // namespace

CameraFormat CameraFormatOf(const CaptureParams& params)
{
    const int rate = params.webcamQuality == 0 ? 25 : params.webcamQuality == 1 ? 15 : 5;
    return {{params.webcamWidth, params.webcamHeight}, rate, params.webcamRotation};
}

WebcamRecorder::~WebcamRecorder()
{
    Stop();
    if (!isDiscarded) return;
    ForceDeleteFile(path);
    for (const CString& part : furtherParts) ForceDeleteFile(part);
}

void WebcamRecorder::Record(const CaptureParams& params, int64_t lengthMs,
                            std::shared_ptr<SessionClock> newClock)
{
    Stop();
    path = params.outputPath + (params.outputMode == CaptureParams::WebcamAlone ? "" : "_webcam.mp4");
    isAlone = !newClock;
    clock = isAlone ? std::make_shared<SessionClock>(SteadyMicroseconds) : std::move(newClock);
    furtherParts.clear();
    milliseconds = 0;
    isSilent = lostSound = hasOpenedSound = failed = wasAwayForLong = false;
    soundIsReady = !params.webcamAudio;
    sound.clear();
    muteWatch.Start(params.sampleRate, params.channels);
    camera.Start(params.webcamDevice, CameraFormatOf(params), params.webcamName, !isAlone);
    worker = CThread([=, this](std::stop_token stop) {
        const LongJob job(StayAwake::Pictures);
        const WriteFaultScope ownWriteFaults;
        listener = CThread([&](std::stop_token end) {
            if (params.webcamAudio) return CaptureSound(params, end);
            // The clock takes a long time without a look for sleep, and the writer may wait for the disk.
            for (; !end.stop_requested(); Sleep(LookPeriod)) clock->Now();
        });
        if (WaitForBeginning(stop) && !Write(params, lengthMs, stop)) {
            writeFault = TakeWriteFault();
            failed = true;
        }
        listener = CThread();
        camera.Stop();
    });
}

void WebcamRecorder::Stop()
{
    worker = CThread();
    camera.Stop();
}

void WebcamRecorder::Discard()
{
    isDiscarded = true;
    RequestStop();
}

CString WebcamRecorder::Faults() const
{
    CString text = DescribeCameraFault(camera.GetState(), true);
    const auto add = [&](const CString& line) { text += (text.empty() ? "" : "\n") + line; };
    if (wasAwayForLong && text.empty())
        add("The webcam was removed for a while, or had stopped. Its picture stands still there.");
    if (lostSound && !File().empty())
        add("The microphone could not be used, or was removed: the webcam recording went on without sound.");
    if (!furtherParts.empty()) add("The webcam recording was too large for one file. Further parts:");
    for (const CString& part : furtherParts) add(part);
    if (failed) add("Failed to write file.\n" + path + writeFault);
    return text;
}

// Some microphones need longer than the camera to open, and the user speaks as soon as the recording begins.
bool WebcamRecorder::WaitForBeginning(std::stop_token stop)
{
    for (; !stop.stop_requested() && camera.GetState() <= WebcamCapture::Running; Sleep(LookPeriod)) {
        if (!camera.Newest()) continue;
        if (isAlone && soundIsReady) clock->Continue();
        if (!clock->Runs().empty()) return true;
    }
    return false;
}

// If the camera starts late, its first picture is used from the beginning.
bool WebcamRecorder::Write(const CaptureParams& params, int64_t lengthMs, std::stop_token stop)
{
    const int64_t largest = largestFileIn(GetFolderOfPath(path));
    WebcamFilm film;
    if (!film.Open(path, *camera.Newest(), params, 0)) return false;
    int64_t end = lengthMs > 0 ? lengthMs * 1000 : SessionClock::NoEnd, latestPicture = 0;
    bool isWritten = true;
    for (bool isOver = false; isWritten && !isOver; Sleep(LookPeriod)) {
        const int64_t now = clock->Now();
        const std::vector<SessionClock::Run> runs = clock->Runs();
        if (stop.stop_requested() || camera.GetState() != WebcamCapture::Running) end = std::min(end, now);
        isOver = now >= end;
        for (const SharedCameraPicture& picture : camera.TakePictures())
            if (const std::optional<int64_t> time = PositionOf(picture->time, runs);
                time && film.FrameAt(*time) < film.FrameAt(end)) {
                isWritten = isWritten && film.AddPicture(*picture, *time);
                latestPicture = *time;
            }
        if (camera.IsAway()) {
            if (now - latestPicture > NoticeableGap) wasAwayForLong = true;
            // The sound is only written as far as the pictures.
            if (!isOver && now - film.End() > Second) isWritten = isWritten && film.ExtendTo(now);
        }
        if (isOver) {
            listener = CThread();
            isWritten = isWritten && film.ExtendTo(end);
        }
        isWritten = isWritten && film.AddSound(TakeSound(film.MissingSamples()));
        milliseconds = film.End() / 1000;
        // The joined film is a little larger.
        if (isWritten && !isOver && film.WrittenBytes() >= largest - largest / 32)
            isWritten = OpenNextPart(film, params);
    }
    if (!film.Close() || !isWritten) return false;
    JoinPieces(path);
    for (const CString& part : furtherParts) JoinPieces(part);
    return true;
}

// Waits for the sound of the last pictures, which arrives later. Without sound for so long, the device counts
// as lost.
bool WebcamRecorder::OpenNextPart(WebcamFilm& film, const CaptureParams& params)
{
    for (int looks = 0; looks < 1000 && film.MissingSamples() > 0; ++looks) {
        Sleep(LookPeriod);
        if (!film.AddSound(TakeSound(film.MissingSamples()))) return false;
    }
    if (!film.Close()) return false;
    CString part = path;
    part.insert(path.size() - GetFileExtension(path).size(), Format("_%d", int(furtherParts.size()) + 2));
    furtherParts.push_back(part);
    return film.Open(furtherParts.back(), *camera.Newest(), params, film.End());
}

// If there is no device, continues with silence.
void WebcamRecorder::CaptureSound(const CaptureParams& params, std::stop_token stop)
{
    SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_ABOVE_NORMAL);
    const auto source =
        MakeMicrophone({{params.channels, 16, params.sampleRate}, params.audioDevice, params.volume});
    SoundAligner aligner(params.sampleRate, params.channels);
    const auto take = [&](const Samples& samples) {
        const int64_t arrival = SteadyMicroseconds();
        muteWatch.Hear(samples, clock->IsRunning());
        if (!samples.empty()) hasOpenedSound = true;
        Samples placed = samples.empty() ? Samples() : aligner.Add(samples, arrival, clock->Runs());
        if (isSilent && placed.empty()) placed = aligner.SilenceUntil(clock->Now());
        const std::lock_guard guard(soundLock);
        sound.insert(sound.end(), placed.begin(), placed.end());
    };
    source->Open();
    soundIsReady = true;
    while (!stop.stop_requested()) {
        isSilent = source->IsLost();
        if (isSilent && clock->IsRunning()) lostSound = true;
        take(source->Read());
    }
    take(source->Close());
}

Samples WebcamRecorder::TakeSound(size_t most)
{
    const std::lock_guard guard(soundLock);
    const Samples taken(sound.begin(), sound.begin() + std::min(most, sound.size()));
    sound.erase(sound.begin(), sound.begin() + taken.size());
    return taken;
}
