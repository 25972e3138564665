/*
 * Joins WMV files by copying their packets unchanged into a new file. OpenAndCompare first opens
 * every input, pairs its streams with those of the first file and gives it a start time, so a
 * mismatch is found before anything is written. WmvJoiner then takes SetUp, one Copy per file in
 * order, and Finish. Only afterwards does Join collect the script commands and add them, because
 * that changes the finished file's header. Errors travel as JobError to the two public functions,
 * which turn them into a text or into false.
 */
#include "recorder/tools/wmv/wmvjoiner.h"

#include <algorithm>
#include <span>

#include "common/files/paths.h"
#include "media/engine/log.h"
#include "media/engine/output/localfile.h"
#include "media/engine/output/outputio.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/tools/wmv/wmvheader.h"

namespace {

constexpr AVRational Milliseconds{1, 1000}; // the unit of all times in a WMV file

// An opened input. outputStreams is indexed by this file's own stream numbers, while its values
// are stream numbers in the result.
struct WmvFile
{
    InputContextPtr context;
    std::vector<int> outputStreams; // for each stream of this file; -1 for a cover picture
    int64_t start = 0;              // in the result
};

// FFmpeg returns negative numbers for errors. Callers go on to use what they have just checked,
// such as a newly allocated marker, so Fail must not return.
void Check(int result)
{
    if (result < 0) Fail(result, "%s", ErrorText(result).c_str());
}

// Leaves out cover pictures, so a position in the result isn't a stream index: with a cover at 0,
// video at 1 and sound at 2, the video has position 0. SetUp creates the output streams in this
// order, and MapStreams relies on it.
std::vector<AVStream*> StreamsOf(const AVFormatContext& file)
{
    std::vector<AVStream*> streams(file.streams, file.streams + file.nb_streams);
    std::erase_if(streams,
                  [](AVStream* stream) { return stream->disposition & AV_DISPOSITION_ATTACHED_PIC; });
    return streams;
}

// The longest stream counts. FFmpeg's mark for an unknown duration is negative, so it loses
// against 0, and 0 means that no stream has a known duration.
int64_t DurationOf(const AVFormatContext& file)
{
    int64_t duration = 0;
    for (const AVStream* stream : StreamsOf(file)) duration = std::max(duration, stream->duration);
    return duration;
}

// Either entry is enough. Without flags, the lookup compares whole keys and ignores case.
bool IsProtected(const AVFormatContext& file)
{
    return av_dict_get(file.metadata, "ASF_Protection_Type", nullptr, 0) ||
           av_dict_get(file.metadata, "encryption", nullptr, 0);
}

InputContextPtr OpenWmv(const CString& path)
{
    AVFormatContext* opened = nullptr;
    // The prefix keeps a drive letter or a colon in the path from being taken for a protocol. The
    // result needn't be checked, because the pointer stays null after a failure.
    avformat_open_input(&opened, ("file:" + path).c_str(), av_find_input_format("asf"), nullptr);
    InputContextPtr file(opened);
    const CString name = GetFileNameOfPath(path);
    if (file && IsProtected(*file))
        throw JobError(0, "Protected attributes set for input file " + name + ".");
    // Files that are truncated or unfinished have no duration.
    if (!file || avformat_find_stream_info(opened, nullptr) < 0 || DurationOf(*file) == 0)
        throw JobError(0, "Could not open file " + name + ".");
    return file;
}

// The older decoders choose their tables by the bit rate in the header, so a variable one must be the same
// there, too. With another one, the second part would be noise.
bool DependsOnBitRate(const AVCodecParameters& codec)
{
    return codec.codec_id == AV_CODEC_ID_WMAV1 || codec.codec_id == AV_CODEC_ID_WMAV2;
}

// Returns whether the same decoder can play both streams.
bool AreAlike(const AVCodecParameters& one, const AVCodecParameters& other)
{
    const auto format = [](const AVCodecParameters& codec) {
        // The bit rate counts as 0 for codecs that don't depend on it. So two WMV3 streams may
        // differ in it, but WMAV2 streams of 64000 and 96000 bits per second don't match.
        return std::tuple(codec.codec_type, codec.codec_id, codec.width, codec.height, codec.sample_rate,
                          codec.ch_layout.nb_channels, codec.block_align,
                          DependsOnBitRate(codec) ? codec.bit_rate : 0);
    };
    return format(one) == format(other) &&
           std::ranges::equal(std::span(one.extradata, one.extradata_size),
                              std::span(other.extradata, other.extradata_size));
}

// The streams may have another order than those of the first file.
std::vector<int> MapStreams(const AVFormatContext& first, const AVFormatContext& file, const CString& path)
{
    const CString advice = "\n" + GetFileNameOfPath(path) +
                           " differs from the first film. You can join such films on the editor's timeline.";
    const std::vector<AVStream*> wanted = StreamsOf(first);
    std::vector<AVStream*> unused = StreamsOf(file);
    if (unused.size() != wanted.size())
        throw JobError(0, "The files have different numbers of streams." + advice);
    // Covers keep the -1, by which Copy skips their packets.
    std::vector<int> map(file.nb_streams, -1);
    for (size_t i = 0; i < wanted.size(); ++i) {
        const auto partner = std::ranges::find_if(unused, [&](const AVStream* stream) {
            return AreAlike(*wanted[i]->codecpar, *stream->codecpar);
        });
        if (partner == unused.end())
            throw JobError(0, "The media types of the streams don't match." + advice);
        // If the first file has video, then sound, and this one has sound, then video, the map is
        // {1, 0}.
        map[(*partner)->index] = int(i);
        // Each stream can be used once, so two sound tracks of the same format go to two different
        // output streams.
        unused.erase(partner);
    }
    return map;
}

std::vector<WmvFile> OpenAndCompare(const CStringArray& inputs)
{
    if (InitFFmpegLibraries() != 0) throw JobError(0, FFmpegLibraryFault());
    std::vector<WmvFile> files;
    int64_t start = 0;
    for (const CString& path : inputs) {
        WmvFile& file = files.emplace_back(OpenWmv(path));
        // The first file is compared with itself, which gives its streams their own order.
        file.outputStreams = MapStreams(*files.front().context, *file.context, path);
        // Durations of 10000, 5000 and 7000 ms give the starts 0, 10000 and 15000.
        file.start = std::exchange(start, start + DurationOf(*file.context));
    }
    return files;
}

class WmvJoiner
{
public:
    ~WmvJoiner()
    {
        // This matters when an exception prevents Finish. After Finish, pb is null, so the file
        // isn't closed twice.
        if (output) CloseOutput(output->pb);
    }
    void SetUp(const CString& path, const std::vector<WmvFile>& files);
    void Copy(const WmvFile& file, const std::function<bool(int64_t time)>& onProgress);
    void Finish();

private:
    void AddMarkers(const WmvFile& file);

    OutputContextPtr output;
    std::vector<int64_t> lastTimes; // by stream
};

void WmvJoiner::SetUp(const CString& path, const std::vector<WmvFile>& files)
{
    AVFormatContext* made = nullptr;
    Check(avformat_alloc_output_context2(&made, nullptr, "asf", nullptr));
    output.reset(made);
    const AVFormatContext& first = *files.front().context;
    av_dict_copy(&output->metadata, first.metadata, 0);
    for (const AVStream* source : StreamsOf(first)) {
        AVStream* const stream = avformat_new_stream(made, nullptr);
        Check(stream ? avcodec_parameters_copy(stream->codecpar, source->codecpar) : AVERROR(ENOMEM));
        av_dict_copy(&stream->metadata, source->metadata, 0);
        stream->time_base = Milliseconds;
    }
    // With -1, the first packet of a stream can have the time 0.
    lastTimes.assign(output->nb_streams, -1);
    for (const WmvFile& file : files) AddMarkers(file);
    Check(OpenOutput(output->pb, "file:" + path));
    // The header is made from the context, so the streams, metadata and markers must be complete
    // by now.
    Check(avformat_write_header(made, nullptr));
}

// In the libraries, markers are called chapters. The context frees them.
void WmvJoiner::AddMarkers(const WmvFile& file)
{
    for (const AVChapter* source : std::span(file.context->chapters, file.context->nb_chapters)) {
        auto* const marker = static_cast<AVChapter*>(av_mallocz(sizeof(AVChapter)));
        // The library wants a pointer to an int, but nb_chapters is unsigned. The copy is dropped,
        // and the real count is raised below, where its old value becomes the id.
        int count = int(output->nb_chapters);
        Check(marker ? av_dynarray_add_nofree(&output->chapters, &count, marker) : AVERROR(ENOMEM));
        marker->id = output->nb_chapters++;
        marker->time_base = Milliseconds;
        // A marker is a point, so it ends where it starts. One at 2500 ms in a file that starts at
        // 10000 gets 12500.
        marker->start = marker->end =
            file.start + av_rescale_q(source->start, source->time_base, Milliseconds);
        av_dict_copy(&marker->metadata, source->metadata, 0);
    }
}

void WmvJoiner::Copy(const WmvFile& file, const std::function<bool(int64_t time)>& onProgress)
{
    const PacketPtr packet = NewPacket();
    // Only the end of the file ends the loop; other errors reach the check. The packet is also
    // released after a continue.
    for (int result; (result = av_read_frame(file.context.get(), packet.get())) != AVERROR_EOF;
         av_packet_unref(packet.get())) {
        Check(result);
        const size_t own = size_t(packet->stream_index);
        // Streams that turn up only while reading have no entry in the map.
        if (own >= file.outputStreams.size() || file.outputStreams[own] < 0) continue;
        packet->stream_index = file.outputStreams[own];
        // Times must increase. The last sound of a file may be longer than the file's stated duration.
        int64_t& time = lastTimes[packet->stream_index];
        // If the last sound was at 10004 and the next file starts at 10000, its first packets get
        // 10005, 10006 and so on until their own times are later. A packet without a time follows
        // its predecessor by 1 ms.
        time = std::max(time + 1, packet->dts == AV_NOPTS_VALUE ? 0 : file.start + packet->dts);
        packet->pts = packet->dts = time;
        Check(av_interleaved_write_frame(output.get(), packet.get()));
        // A false return cancels the job by way of an exception.
        if (!onProgress(std::ranges::max(lastTimes))) Check(AVERROR_EXIT);
    }
    // A read error can look like the end of the file, but the input keeps its code.
    Check(file.context->pb->error);
}

void WmvJoiner::Finish()
{
    Check(av_write_trailer(output.get()));
    // pb is cleared before the check can throw, so the destructor doesn't close it again. Closing
    // can fail, because it writes what is still buffered.
    Check(CloseOutput(std::exchange(output->pb, nullptr)));
}

void Join(const CString& output, const CStringArray& inputs, const ProgressCallback& onProgress)
{
    const std::vector<WmvFile> files = OpenAndCompare(inputs);
    const double length = double(files.back().start + DurationOf(*files.back().context));
    WmvJoiner joiner;
    joiner.SetUp(output, files);
    // The last sound may run past the stated length, so the progress is limited to 1.
    for (const WmvFile& file : files)
        joiner.Copy(file, [&](int64_t time) { return onProgress(std::min(time / length, 1.0)); });
    joiner.Finish();
    std::vector<WmvScript> scripts;
    // Scripts are moved by the start of their file, like the markers.
    for (size_t i = 0; i < files.size(); ++i)
        for (const WmvScript& script : ReadWmvScripts(inputs[i]))
            scripts.push_back({files[i].start + script.milliseconds, script.type, script.command});
    if (!CompleteWmvHeader(output, scripts, inputs.front())) Check(AVERROR(EIO));
}

} // namespace

// Runs the same checks as the join itself and closes the files again.
CString WmvJoinObstacle(const CStringArray& inputs)
{
    try {
        OpenAndCompare(inputs);
        return {};
    } catch (const JobError& error) {
        return error.message;
    }
}

bool JoinWmvFiles(const CString& output, const CStringArray& inputs, const ProgressCallback& onProgress)
{
    if (output.empty() || inputs.empty() || InitFFmpegLibraries() != 0) return false;
    try {
        PendingFile file(output, true);
        const auto join = [&](const ProgressCallback& report) {
            Join(file.WritePath(), inputs, report);
            return true;
        };
        // Join's inputs are closed when it returns. That must happen before Keep, as one of them
        // may be the file to be replaced.
        if (!RunAndFindDamage(inputs, onProgress, join)) return false;
        file.Keep();
        return true;
    } catch (const JobError&) {
        return false;
    }
}
