/*
 * Runs a recording on three threads. The writer thread opens the target, starts one thread that
 * queues sound and one that queues frames, and then writes the frames until their queue ends.
 * Every ending goes through End, which sets the stop flag and pauses the clock. The capturing
 * threads then leave their loops and close their queues, the writer takes what is left, and the
 * files are finished before the result is filled in. Pausing only stops the clock, and the state
 * is derived from that clock and two flags.
 */
#include "recorder/capture/recordingsession.h"

#include "common/files/drives.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/text/time.h"
#include "audio/capture/microphone.h"
#include "audio/capture/soundaligner.h"
#include "framework/writefault.h"
#include "recorder/capture/writing/filmtarget.h"
#include "recorder/capture/writing/ownformattarget.h"

namespace {

constexpr double ReserveMegabytes = 200;

// Fills in the sources that the caller has left empty. The functions made here keep a reference to
// the settings, so the constructor passes the session's own copy, which must be initialized before
// the sources.
SessionSources Completed(SessionSources sources, const RecorderSettings& settings)
{
    if (!sources.sound)
        sources.sound = MakeMicrophone({{settings.Channels(), settings.bitsPerSample, settings.sampleRate},
                                        settings.soundDevice,
                                        settings.volume,
                                        settings.playMicrophone});
    if (!sources.clock) sources.clock = std::make_shared<SessionClock>(SteadyMicroseconds);
    if (!sources.freeMegabytes)
        sources.freeMegabytes = [&]() -> double {
            // If the free space can't be found out, it counts as unlimited, so that the recording
            // isn't ended for it.
            return GetDiskFreeMB(GetFolderOfPath(settings.recordingPath)).value_or(INFINITY);
        };
    if (!sources.largestFile)
        sources.largestFile = [&] { return LargestFileIn(GetFolderOfPath(settings.recordingPath)); };
    // The area is read now, not when a target is made. So all targets get the same one, even if
    // the source has moved since.
    if (!sources.makeTarget)
        sources.makeTarget = [&settings,
                              area = sources.pictures->Area()]() -> std::unique_ptr<RecordingTarget> {
            if (InfoOf(settings.outputFormat).isEncoded)
                return std::make_unique<FilmTarget>(settings, area.Size());
            return std::make_unique<OwnFormatTarget>(settings, area);
        };
    return sources;
}

} // namespace

RecordingSession::RecordingSession(const RecorderSettings& newSettings, SessionSources newSources)
    : settings(newSettings), sources(Completed(std::move(newSources), settings)), clock(*sources.clock),
      capture(settings, *sources.pictures, clock, queues)
{
}

void RecordingSession::Start()
{
    writerThread = CThread([this](std::stop_token) { Record(); });
}

void RecordingSession::Pause()
{
    if (GetState() == Recording) clock.Pause();
}

void RecordingSession::Continue()
{
    if (GetState() == Paused) clock.Continue();
}

void RecordingSession::RecordOneFrame()
{
    if (GetState() == Paused) capture.AskForOneFrame();
}

void RecordingSession::AddMark()
{
    // The marks are added on the caller's thread and read on the writer's.
    const std::lock_guard guard(marksLock);
    marks += FormatDuration(double(clock.Now()) / Second) + "\r\n";
}

RecordingSession::State RecordingSession::GetState() const
{
    // The order matters: End also pauses the clock, so without testing stop first, saving would
    // look like a pause.
    return stop ? Saving : !hasBegun ? Preparing : clock.IsRunning() ? Recording : Paused;
}

// Reports an error even if the user has already stopped the recording.
void RecordingSession::End(RecordingResult::Ending why)
{
    // The endings are ordered by weight. If writing fails after DiskFull, the result is Failed,
    // while a later Stopped changes nothing.
    if (why > ending) ending = why;
    const bool wasStopped = stop.exchange(true);
    clock.Pause();
    if (!wasStopped && why != RecordingResult::Stopped) onChange();
}

void RecordingSession::Record()
{
    const WriteFaultScope ownWriteFaults;
    PartWriter writer(settings, sources.makeTarget, queues, sources.largestFile());
    if (writer.Open()) {
        // Both threads belong to this block, so they have ended before the writer finishes the
        // files.
        const CThread soundThread([this](std::stop_token) { CaptureSound(); });
        const CThread captureThread([this](std::stop_token) { CaptureFrames(); });
        WriteFrames(writer);
    } else {
        End(RecordingResult::Failed);
    }
    if (!writer.Finish(onProgress)) End(RecordingResult::Failed);
    // Must be complete before this thread ends, because the end of the thread is the signal that
    // the result can be read.
    result = {ending,    writer.Files(), capture.FrameCount(),    capture.MissedFrames(),
              lostSound, hasOpenedSound, capture.AllSecondsAway()};
    if (ending == RecordingResult::Failed) result.writeFault = TakeWriteFault();
    WriteMarks();
}

void RecordingSession::WriteFrames(PartWriter& writer)
{
    const int framesPerSecond = int(settings.frameRate);
    // At 30 frames per second, the disk is checked after every 30th frame. DiskFull doesn't leave
    // the loop, so the waiting frames are still written, without further checks. A failed write
    // leaves it at once.
    for (int count = 1; std::optional<CapturedFrame> frame = queues.TakeFrame(); ++count) {
        if (!writer.Write(std::move(*frame))) return End(RecordingResult::Failed);
        if (!stop && count % framesPerSecond == 0 && !HasRoomToComplete(writer))
            End(RecordingResult::DiskFull);
    }
}

bool RecordingSession::HasRoomToComplete(const PartWriter& writer) const
{
    // The film of the webcam is copied at the same time.
    const int64_t bytes = writer.BytesToComplete() + GetFileSizeByName(WebcamFilmOf(settings.recordingPath));
    // If completing takes 3 GB, 3072 + 200 megabytes must be free.
    return sources.freeMegabytes() >= ReserveMegabytes + double(bytes >> 20);
}

// Some microphones need seconds to open. The user speaks as soon as the recording begins, so it waits for
// them.
void RecordingSession::CaptureFrames()
{
    while (!soundIsReady) Sleep(5);
    if (capture.Begin()) {
        // Set it before the call, so that a listener that asks for the state no longer gets
        // Preparing.
        hasBegun = true;
        onChange();
        if (!capture.Run(stop)) End(RecordingResult::WindowClosed);
    } else {
        End(RecordingResult::Failed);
    }
    // Needed after a failure too, since the writer takes frames until the queue ends.
    queues.EndFrames();
}

// If the microphone is missing or gets lost, the sound is silent from there on, and the recording continues.
void RecordingSession::CaptureSound()
{
    if (!settings.recordSound) {
        // CaptureFrames waits for this even if no sound is recorded.
        soundIsReady = true;
        return;
    }
    SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_ABOVE_NORMAL);
    SoundSource& source = *sources.sound;
    SoundAligner aligner(settings.sampleRate, settings.Channels());
    muteWatch.Start(settings.sampleRate, settings.Channels(), settings.bitsPerSample);
    const auto push = [&](const Samples& samples) {
        if (!queues.PushSound(samples)) End(RecordingResult::Failed);
    };
    const auto take = [&](const Samples& samples) {
        // Take the time first, so that the work below doesn't delay it.
        const int64_t arrival = clock.SourceTime();
        // Hears empty reads as well, before they are skipped.
        muteWatch.Hear(samples, clock.IsRunning());
        if (samples.empty()) return;
        hasOpenedSound = true;
        push(aligner.Add(samples, arrival, clock.Runs()));
    };
    source.Open();
    soundIsReady = true;
    while (!stop) {
        take(source.Read());
        isSilent = source.IsLost();
        if (!isSilent) continue;
        // Stays true even if the microphone returns, unlike isSilent. A loss during a pause
        // doesn't count.
        if (clock.IsRunning()) lostSound = true;
        push(aligner.SilenceUntil(clock.Now()));
    }
    // Closing can deliver last samples, which must be queued before the sound ends.
    take(source.Close());
    queues.EndSound();
}

void RecordingSession::WriteMarks()
{
    // Without marks or finished files, nothing is written.
    const std::lock_guard guard(marksLock);
    // If this fails, the recording is still complete.
    if (!marks.empty() && !result.files.empty())
        std::ignore = WriteTextToFile(MarksFileOf(settings.recordingPath), marks);
}

CString MarksFileOf(const CString& recording)
{
    // Appended to the whole name: "a.avi" gives "a.avi.marks.txt".
    return recording + ".marks.txt";
}
