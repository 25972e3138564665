/*
 * Turns the counters kept by a job's files and streams into one status line for the log and, if a
 * progress URL is set, a block of "key=value" lines. Update may be called often and drops calls
 * that come too soon. Finish forces a last report, adds the totals and closes the output, so it
 * comes last. Write gathers both texts in a single walk over the streams. The job is held by
 * reference and must outlive the report.
 */
#include "media/engine/progressreport.h"

#include <algorithm>
#include <cmath>

#include "media/engine/log.h"
#include "media/engine/output/videostream.h"

// Without a URL the output stays null, which later turns the block off. FFmpeg's "pipe:" without a
// number means standard output when writing.
ProgressReport::ProgressReport(const ConversionJob& job) : job(job)
{
    const CString& url = job.settings.progressUrl;
    if (url.empty()) return;
    AVIOContext* opened = nullptr;
    const int result =
        avio_open2(&opened, url == "-" ? "pipe:" : url.c_str(), AVIO_FLAG_WRITE, nullptr, nullptr);
    if (result < 0)
        Fail(result, "Failed to open progress URL \"%s\": %s", url.c_str(), ErrorText(result).c_str());
    output.reset(opened);
}

void ProgressReport::Update()
{
    const int64_t now = av_gettime_relative();
    // Times are in microseconds, so this is half a second. The first report waits that long too,
    // as writtenAt starts at startedAt.
    if (now - writtenAt < AV_TIME_BASE / 2) return;
    writtenAt = now;
    if (job.settings.printStats || output) Write(false);
}

void ProgressReport::Finish()
{
    // The last block must go out before the output closes. Unlike Update, this writes to the log
    // even if printStats is off.
    Write(true);
    WriteTotals();
    output.reset();
}

void ProgressReport::WriteTotals() const
{
    int64_t video = 0, audio = 0, subtitles = 0, headers = 0, size = 0;
    for (auto& file : job.outputs) {
        size += file->Size();
        for (auto& stream : file->streams) {
            // Whatever is neither video nor audio counts as subtitles.
            const AVMediaType type = stream->Type();
            (type == AVMEDIA_TYPE_VIDEO   ? video
             : type == AVMEDIA_TYPE_AUDIO ? audio
                                          : subtitles) += stream->bytes;
            if (const auto encoded = dynamic_cast<const EncodedStream*>(stream.get()))
                headers += encoded->encoder->extradata_size;
        }
    }
    const auto kilobytes = [](int64_t bytes) { return static_cast<double>(bytes) / 1024; };
    const int64_t sum = video + audio + subtitles + headers;
    // The share that the container adds to its contents: files of 1050 bytes around 1000 bytes of
    // streams and headers give 5%. A sum of zero must not become the divisor.
    const double overhead = sum ? 100 * static_cast<double>(size - sum) / static_cast<double>(sum) : 0;
    Log(AV_LOG_INFO,
        "video:%1.0fkB audio:%1.0fkB subtitle:%1.0f global headers:%1.0fkB muxing overhead %f%%\n",
        kilobytes(video), kilobytes(audio), kilobytes(subtitles), kilobytes(headers), overhead);
    if (!sum)
        Log(AV_LOG_WARNING, "Output file is empty, nothing was encoded (check -ss / -t / -frames parameters "
                            "if used)\n");
}

// Returns one digit per quality: the logarithm of its frequency.
CString ProgressReport::QuantizerHistogram(double quality)
{
    // The initial quality of -1 falls out here, as does anything that rounds above 31. The counts
    // grow with each report, not each frame, and all video streams share them. A count of 7 gives
    // log2(8), the digit 3.
    const auto nearest = std::llrint(quality);
    if (nearest >= 0 && static_cast<size_t>(nearest) < qualities.size()) ++qualities[nearest];
    CString digits;
    for (const int count : qualities)
        digits += Format("%X", static_cast<unsigned>(std::lrint(std::log2(count + 1))));
    return digits + " ";
}

void ProgressReport::Write(bool isLast)
{
    CString line, block;
    int64_t size = 0, duplicated = 0, dropped = 0;
    for (auto& file : job.outputs) {
        size += file->Size();
        for (auto& stream : file->streams) {
            const auto video = dynamic_cast<const VideoStream*>(stream.get());
            if (!video) continue;
            duplicated += video->duplicated;
            dropped += video->dropped;
            // Only the first video stream supplies the frame count and the speed. The line is
            // empty just until then.
            const bool isFirst = line.empty();
            if (isFirst) {
                const double seconds = static_cast<double>(av_gettime_relative() - startedAt) / 1e6;
                const double rate = seconds > 1 ? static_cast<double>(video->frameNumber) / seconds : 0;
                // Shows one decimal below 9.95 and none from there on: 9.94 becomes 9.9, and 9.95
                // becomes 10.
                line =
                    Format("frame=%5d fps=%3.*f ", static_cast<int>(video->frameNumber), rate < 9.95, rate);
                block = Format("frame=%d\nfps=%.1f\n", static_cast<int>(video->frameNumber), rate);
            }
            line += Format("q=%2.1f ", video->quality);
            if (isFirst && isLast) line += "L";
            block += Format("stream_%d_%d_q=%.1f\n", file->index, stream->stream->index, video->quality);
            if (job.settings.qpHistogram) line += QuantizerHistogram(video->quality);
            if (!job.settings.psnr) continue;
            const std::array<double, 4> noise = video->PeakSignalToNoise(isLast);
            line += Format("PSNR=Y:%2.2f U:%2.2f V:%2.2f *:%2.2f ", noise[0], noise[1], noise[2], noise[3]);
            constexpr const char* names[]{"y", "u", "v", "all"};
            for (int i = 0; i < 4; ++i)
                block += Format("stream_%d_%d_psnr_%s=%2.2f\n", file->index, stream->stream->index, names[i],
                                noise[i]);
        }
    }

    // A negative time from Done() counts as zero.
    const int64_t time = std::max<int64_t>(job.Done(), 0), seconds = time / AV_TIME_BASE;
    const auto clock = [&](const char* end) {
        return Format("%02d:%02d:%02d.", static_cast<int>(seconds / 3600),
                      static_cast<int>(seconds / 60 % 60), static_cast<int>(seconds % 60)) +
               end;
    };
    const int fraction = static_cast<int>(time % AV_TIME_BASE);
    line += Format("size=%8.0fkB time=", static_cast<double>(size) / 1024) +
            clock(Format("%02d", fraction / 10000).c_str());
    // Bytes times 8000 over microseconds are kilobits per second: 1,000,000 bytes in 8,000,000
    // microseconds give 1000.
    if (time)
        line += Format(" bitrate=%6.1fkbits/s", static_cast<double>(size) * 8000 / static_cast<double>(time));
    if (duplicated || dropped)
        line += Format(" dup=%d drop=%d", static_cast<int>(duplicated), static_cast<int>(dropped));
    Log(AV_LOG_INFO, "%s\n", line.c_str());
    if (!output) return;

    block += Format("total_size=%" PRId64 "\nout_time_ms=%" PRId64 "\nout_time=", size, time) +
             clock(Format("%06d", fraction).c_str()) +
             Format("\ndup_frames=%" PRId64 "\ndrop_frames=%" PRId64 "\nprogress=%s\n", duplicated, dropped,
                    isLast ? "end" : "continue");
    avio_write(output.get(), reinterpret_cast<const uint8_t*>(block.data()), static_cast<int>(block.size()));
    // Hands each block to the reader at once, instead of when the buffer is full.
    avio_flush(output.get());
}
