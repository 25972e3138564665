/*
 * Runs conversions in two ways. Main takes a command line and steps through the whole job within
 * one call. Push mode keeps a job between calls: after StartPushMode, the caller hands pictures
 * and sound straight to the encoders, until FinishPushMode completes the output. In both ways the
 * work goes through Run, which turns exceptions into a code and a message. A stop request ends the
 * loop of Main and its blocked reads.
 */
#include "media/engine/conversionengine.h"

#include <algorithm>
#include <cstdlib>

#include "media/engine/benchmark.h"
#include "media/engine/conversionjob.h"
#include "media/engine/log.h"
#include "media/engine/output/videostream.h"
#include "media/engine/progressreport.h"

ConversionEngine::ConversionEngine() = default;
ConversionEngine::~ConversionEngine() = default;

template<class Work>
int ConversionEngine::Run(Work work)
{
    // The message and the damage flag are cleared on each run, so they describe only the latest
    // call. The result is 0 on success.
    int code = 0;
    message.clear();
    sourceWasDamaged = false;
    try {
        if (const CString fault = FFmpegLibraryFault(); !fault.empty())
            throw JobError(AVERROR_EXTERNAL, fault);
        work();
    } catch (const JobError& error) {
        code = error.code;
        message = error.message;
    } catch (const std::bad_alloc&) {
        code = AVERROR(ENOMEM);
        message = "Out of memory";
    } catch (const std::exception& error) {
        code = AVERROR_UNKNOWN;
        message = error.what();
    }
    // If opening fails, the exception skips the reset in Main, so it is repeated here.
    openingSince = 0;
    return code;
}

// Ends a read that would block a stopped job forever. Opening a file may take a moment longer, so that a job
// that is stopped at once still writes a file.
int ConversionEngine::Interrupt(void* object)
{
    const auto& engine = *static_cast<const ConversionEngine*>(object);
    if (!engine.stopRequested) return 0;
    const int64_t since = engine.openingSince;
    // A stop 0.3 seconds after opening began lets reads go on until a full second has passed.
    // After opening, the value is 0 and a stop ends them at once.
    return !since || av_gettime_relative() - since > AV_TIME_BASE;
}

int ConversionEngine::Main(const CStringArray& arguments)
{
    const int code = Run([&] {
        const char* report = std::getenv("FFREPORT");
        // The environment variable takes precedence, and its text is passed on. The option alone
        // gives an empty text.
        if (report || std::ranges::find(arguments, "-report") != arguments.end())
            OpenReportFile(report ? report : "");
        ReportCommandLine(arguments);
        openingSince = av_gettime_relative();
        const int64_t cpuTime = UserCpuTime();
        ConversionJob job(arguments, {Interrupt, this});
        // Set before Open, so that they already apply while the files are opened.
        job.settings.convertHdr = convertHdr;
        job.settings.repairsPictures = repairsPictures;
        job.Open();
        openingSince = 0;
        Transcode(job);
        if (job.settings.benchmark) ReportBenchmark(cpuTime);
    });
    // Called after failures too. The job was local to the function above, so it is already
    // destroyed here.
    if (endCallback) endCallback(code);
    return code;
}

void ConversionEngine::Transcode(ConversionJob& job)
{
    const bool isRecording = job.HasDevices();
    try {
        TakeSteps(job);
    } catch (...) {
        // Noted before finishing, so the result is kept even if that throws as well.
        NoteDamage(job);
        // What was recorded from a device can't be recorded again, so keep it.
        if (isRecording) job.FinishAfterFailure();
        // Passes on the original error, so the caller learns of the failure although the recording
        // was finished.
        throw;
    }
}

void ConversionEngine::NoteDamage(const ConversionJob& job)
{
    sourceWasDamaged = std::ranges::any_of(job.inputs, [](auto& input) { return input->isDamaged; });
}

void ConversionEngine::TakeSteps(ConversionJob& job)
{
    ProgressReport report(job);
    bool isDone = false;
    while (!isDone && !stopRequested) {
        // While throttled, each round sleeps for 20 ms. If SkipDevices returns true, no step is
        // taken, but the loop condition is still checked, so a stop also ends a waiting job.
        if (throttle) {
            av_usleep(20000);
            if (job.SkipDevices()) continue;
        }
        isDone = !job.Step();
        report.Update();
        if (progressCallback) progressCallback(job.Done(), job.Total());
    }
    // `stopIsFailure` decides whether a stop cancels the job or merely ends it early with a
    // finished file. The check is also handed to Finish, for a stop that comes after the first
    // one.
    const auto endIfCancelled = [this] {
        if (stopRequested && stopIsFailure) Fail(AVERROR_EXIT, "The job was cancelled.");
    };
    endIfCancelled();
    job.Finish(!isDone, endIfCancelled);
    NoteDamage(job);
    report.Finish();
    if (progressCallback) {
        // The total may be an estimate. Taking the larger value for both numbers makes the last
        // report exactly 100%: 103 of 100 becomes 103 of 103.
        const int64_t total = std::max(job.Done(), job.Total());
        progressCallback(total, total);
    }
}

int ConversionEngine::StartPushMode(const CString& input, const CString& output)
{
    return StartPushMode({"-y", "-i", input, "-q:a", "0", "-q:v", "0", output});
}

int ConversionEngine::StartPushMode(const CStringArray& arguments)
{
    // A job that is still open is dropped without being finished.
    pushJob.reset();
    return Run([&] {
        // The interrupt callback is empty, so `stopRequested` doesn't end the reads of a pushed
        // job.
        auto job = std::make_unique<ConversionJob>(arguments, AVIOInterruptCB{});
        job->settings.isPushed = true;
        job->settings.debugTs = false;
        job->Open();
        waitingSound.assign(job->outputs.front()->streams.size(), {});
        // Stored only when everything has succeeded. After a failed start, pushing therefore
        // reports that push mode has not been started.
        pushJob = std::move(job);
    });
}

// Returns null without a job, for a number out of range and for a stream that has no encoder.
const AVCodecContext* ConversionEngine::PushEncoder(int stream) const
{
    if (!pushJob) return nullptr;
    const auto& streams = pushJob->outputs.front()->streams;
    if (stream < 0 || static_cast<size_t>(stream) >= streams.size()) return nullptr;
    const auto encoded = dynamic_cast<const EncodedStream*>(streams[stream].get());
    return encoded ? encoded->encoder.get() : nullptr;
}

int64_t ConversionEngine::WrittenBytes() const
{
    return pushJob ? pushJob->WrittenBytes() : 0;
}

EncodedStream& ConversionEngine::PushedStream(int stream, int type) const
{
    if (!pushJob) Fail(AVERROR(EINVAL), "Nothing can be pushed: push mode has not been started.");
    const AVCodecContext* encoder = PushEncoder(stream);
    if (!encoder || encoder->codec_type != type)
        Fail(AVERROR_STREAM_NOT_FOUND, "The output has no such stream: %d", stream);
    // The cast is valid because PushEncoder has found an encoder, which it does only for an
    // EncodedStream.
    return static_cast<EncodedStream&>(*pushJob->outputs.front()->streams[stream]);
}

int ConversionEngine::PushFrame(int stream, const uint8_t* const planes[], const int lineSizes[])
{
    return Run([&] {
        EncodedStream& target = PushedStream(stream, AVMEDIA_TYPE_VIDEO);
        const FramePtr picture = NewFrame();
        picture->format = target.encoder->pix_fmt;
        picture->width = target.encoder->width;
        picture->height = target.encoder->height;
        if (av_frame_get_buffer(picture.get(), 0) < 0) throw std::bad_alloc();
        // Four entries are read whatever the format, so the array of the caller must have that
        // many. The picture must have the encoder's format and size. It is copied, so the caller
        // can reuse its memory afterwards.
        const uint8_t* sources[4] = {planes[0], planes[1], planes[2], planes[3]};
        av_image_copy(picture->data, picture->linesize, sources, lineSizes, target.encoder->pix_fmt,
                      picture->width, picture->height);
        target.Encode(picture.get());
    });
}

int ConversionEngine::SkipFrame(int stream)
{
    return Run([&] { static_cast<VideoStream&>(PushedStream(stream, AVMEDIA_TYPE_VIDEO)).Skip(); });
}

int ConversionEngine::PushFrame(int stream, const uint8_t* samples, size_t size)
{
    return Run([&] {
        EncodedStream& target = PushedStream(stream, AVMEDIA_TYPE_AUDIO);
        const AVCodecContext& encoder = *target.encoder;
        const int channels = encoder.ch_layout.nb_channels;
        // An encoder without a fixed frame size gets 1024 samples at a time.
        const int count = encoder.frame_size ? encoder.frame_size : 1024;
        const size_t plane = static_cast<size_t>(count) * av_get_bytes_per_sample(encoder.sample_fmt);
        std::vector<uint8_t>& waiting = waitingSound[stream];
        waiting.insert(waiting.end(), samples, samples + size);

        size_t done = 0;
        // Encodes whole frames only; the rest waits for the next call. With 1152 samples, two
        // channels and 2 bytes per sample, a frame has 4608 bytes, so 10,000 bytes give two frames
        // and 784 wait.
        for (; waiting.size() - done >= plane * channels; done += plane * channels) {
            const FramePtr frame = NewFrame();
            frame->format = encoder.sample_fmt;
            frame->sample_rate = encoder.sample_rate;
            frame->nb_samples = count;
            if (av_channel_layout_copy(&frame->ch_layout, &encoder.ch_layout) < 0 ||
                av_frame_get_buffer(frame.get(), 0) < 0)
                throw std::bad_alloc();
            const uint8_t* from = waiting.data() + done;
            // Planar sound must arrive frame by frame, with the full plane of each channel after
            // the other. `extended_data` also reaches channels beyond the eighth, for which `data`
            // has no room.
            if (av_sample_fmt_is_planar(encoder.sample_fmt))
                for (int i = 0; i < channels; ++i)
                    std::copy_n(from + i * plane, plane, frame->extended_data[i]);
            else
                std::copy_n(from, plane * channels, frame->data[0]);
            target.Encode(frame.get());
        }
        waiting.erase(waiting.begin(), waiting.begin() + static_cast<ptrdiff_t>(done));
    });
}

int ConversionEngine::PushFrame(int stream, const AVFrame& frame)
{
    return Run([&] {
        // Only sound has a number of samples, so this tells the two kinds apart.
        EncodedStream& target =
            PushedStream(stream, frame.nb_samples ? AVMEDIA_TYPE_AUDIO : AVMEDIA_TYPE_VIDEO);
        // The clone has its own properties, so the changes below don't affect the caller's frame.
        const FramePtr shared(av_frame_clone(&frame));
        if (!shared) throw std::bad_alloc();
        // The time from another file is meaningless here.
        shared->pts = AV_NOPTS_VALUE;
        shared->sample_aspect_ratio = target.encoder->sample_aspect_ratio;
        shared->interlaced_frame = 0;
        while (shared->nb_side_data) av_frame_remove_side_data(shared.get(), shared->side_data[0]->type);
        target.Encode(shared.get());
    });
}

int ConversionEngine::FinishPushMode(const std::function<void()>& beforeKeep)
{
    // Taken out of the member first, so push mode is over even if finishing fails, and the job is
    // destroyed on return.
    const std::unique_ptr<ConversionJob> job = std::move(pushJob);
    return Run([&] {
        if (!job) Fail(AVERROR(EINVAL), "Nothing was written: push mode has not been started.");
        job->Finish(false, beforeKeep);
    });
}
