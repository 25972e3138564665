/*
 * Spreads a recording over one or more files and gives each the sound of its frames. Write sends
 * frames to the last part and opens another when it is full. Sound may arrive later than its
 * frames, so a full part stays open until its sound is complete, and a thread then closes it. The
 * counters frames and samplesWritten run over the whole recording. OpenPart must succeed before
 * the first Write; Finish closes the remaining parts and completes them all.
 */
#include "recorder/capture/writing/partwriter.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double ClickSeconds = 0.008;

// Returns a sample of a short tone that fades out.
int ClickSample(double seconds)
{
    // The tone makes 20 waves in its 0.008 seconds. After 0.004 seconds, its height has fallen
    // from 16000 to 8000.
    return int(16000 * (1 - seconds / ClickSeconds) * std::sin(seconds * 2500 * 6.2832));
}

} // namespace

bool PartWriter::OpenPart()
{
    const OutputFormatInfo& format = InfoOf(settings.outputFormat);
    const CString number = parts.empty() ? "" : Format("_%d", int(parts.size()) + 1);
    const char* const extension = format.isEncoded ? format.extension : InfoOf(OutputFormat::Wqz).extension;
    std::unique_ptr<RecordingTarget> part = makeTarget();
    if (!part->Open(WithoutExtension(settings.recordingPath) + number + extension)) return false;
    // The old part gets its end only once the new one is open. The end is exclusive: if it is 900,
    // frame 900 is the first of the new part.
    if (!parts.empty()) parts.back().end = frames;
    parts.push_back({std::move(part), frames});
    return true;
}

bool PartWriter::IsPartFull() const
{
    if (frames == parts.back().begin) return false;
    // The finished film is a little larger than what is written now.
    if (largestFile != INT64_MAX && parts.back().file->BytesWritten() >= largestFile - largestFile / 32)
        return true;
    // The value means megabytes here and minutes below: 700 gives 734003200 bytes, while 5 at 30
    // frames per second gives 9000 frames.
    if (settings.splitBySize) return parts.back().file->BytesWritten() >= int64_t(settings.splitValue) << 20;
    return frames - parts.back().begin >= 60.0 * settings.splitValue * settings.frameRate;
}

bool PartWriter::Write(CapturedFrame frame)
{
    if (frame.picture) lastPicture = frame.picture;
    RecordingTarget::Result result =
        IsPartFull() ? RecordingTarget::Full : parts.back().file->AddFrame(frame);
    if (result == RecordingTarget::Full) {
        if (!OpenPart()) return false;
        // A new file has no earlier picture to repeat, so it must start with one.
        frame.picture = lastPicture;
        result = parts.back().file->AddFrame(frame);
    }
    if (result != RecordingTarget::Written) return false;
    if (frame.input.isNewClick && settings.clickSound) clicks.push_back(SamplesBefore(frames));
    ++frames;
    return !hasFailedToClose && WriteArrivedSound();
}

int64_t PartWriter::SamplesBefore(int frame) const
{
    // Rounds before multiplying by the channels, so a stereo pair is never split: one frame at
    // 44100 Hz and 16 frames per second gives 2756 pairs, or 5512 samples.
    return int64_t(double(frame) * settings.sampleRate / settings.frameRate) * settings.Channels();
}

bool PartWriter::WriteArrivedSound()
{
    for (;;) {
        const Part& part = parts[closedParts];
        if (!WriteSound(part, false)) return false;
        // The last part has no end yet, so the loop stops there at the latest.
        const bool isComplete =
            part.end && (!settings.recordSound || samplesWritten == SamplesBefore(*part.end));
        if (!isComplete) return true;
        CloseInBackground(*part.file);
        ++closedParts;
    }
}

void PartWriter::CloseInBackground(RecordingTarget& file)
{
    const auto close = [this, &file](std::stop_token) {
        if (!file.Close()) hasFailedToClose = true;
    };
    // Only one part is closed at a time, so this waits if the former one isn't finished.
    closing.Join();
    closing = CThread(close);
    if (!closing.Handle()) close({}); // it couldn't be started
}

// Never writes more sound than frames, because a file can end after any frame.
bool PartWriter::WriteSound(const Part& part, bool all)
{
    if (!settings.recordSound) return true;
    std::vector<int16_t> samples =
        queues.TakeSound(SamplesBefore(part.end.value_or(frames)) - samplesWritten, all);
    // MixClicks takes samplesWritten as the position of the first sample, so it must run before
    // the count is raised.
    MixClicks(samples);
    samplesWritten += samples.size();
    return samples.empty() || part.file->AddSound(samples);
}

void PartWriter::MixClicks(std::vector<int16_t>& samples)
{
    const int channels = settings.Channels();
    const int64_t length = int64_t(ClickSeconds * settings.sampleRate) * channels;
    const int64_t end = samplesWritten + samples.size();
    // A click can reach into the next block of sound, so it stays in the list until its last
    // sample has been mixed.
    for (const int64_t click : clicks)
        for (int64_t at = std::max(click, samplesWritten); at < std::min(click + length, end); ++at) {
            int16_t& sample = samples[at - samplesWritten];
            const double seconds = double((at - click) / channels) / settings.sampleRate;
            sample = int16_t(std::clamp(sample + ClickSample(seconds), -32768, 32767));
        }
    while (!clicks.empty() && clicks.front() + length <= end) clicks.pop_front();
}

bool PartWriter::Finish(const ProgressCallback& progress)
{
    // Wait for the thread before reading its result or completing the file it closes.
    closing.Join();
    bool isWhole = !hasFailedToClose;
    for (; closedParts < parts.size(); ++closedParts) {
        // The operator &= doesn't skip its right side, so the other parts are still closed and
        // completed after a failure.
        isWhole &= WriteSound(parts[closedParts], true);
        isWhole &= parts[closedParts].file->Close();
    }
    for (size_t i = 0; i < parts.size(); ++i)
        isWhole &= parts[i].file->Complete([&](double part) { return progress((i + part) / parts.size()); });
    return isWhole;
}

int64_t PartWriter::BytesToComplete() const
{
    int64_t most = 0; // They are completed one after the other.
    // The part being closed is the one before closedParts, which was raised when the thread
    // started.
    for (size_t i = 0; i < parts.size(); ++i)
        // There was enough room when the thread began to close the last of the full parts.
        if (i + 1 != closedParts || !closing.IsRunning())
            most = std::max(most, parts[i].file->BytesToComplete());
    return most;
}

CStringArray PartWriter::Files() const
{
    CStringArray files;
    for (const Part& part : parts) files.push_back(part.file->File());
    std::erase(files, "");
    return files;
}
