/*
 * Creates the muxer context of an output, passes packets to it and finishes the file on the disk.
 * The calls follow a fixed order: streams are added, then come the metadata, the header, the
 * packets, the trailer and finally Keep. The output pointer owns the I/O context, and the muxer
 * context only borrows it as pb, so both must be cleared together. Failures are thrown, and
 * FinishAfterFailure then saves what has been written.
 */
#include "media/engine/output/outputfile.h"

#include <algorithm>

#include "media/engine/log.h"

namespace {

// Some formats write several files, or don't write the named file.
bool IsOneFile(const CString& format, const CString& name)
{
    const AVOutputFormat* chosen =
        av_guess_format(format.empty() ? nullptr : format.c_str(), name.c_str(), nullptr);
    // Formats with AVFMT_NOFILE open their files themselves. Of these, only image2 with a plain
    // name such as "cover.png" counts as one file, since "img%03d.png" stands for a series.
    if (!chosen || !(chosen->flags & AVFMT_NOFILE)) return true;
    return CString(chosen->name) == "image2" && !av_filename_number_test(name.c_str());
}

int64_t RecordingTime(const FileOptions& options)
{
    // INT64_MAX means that an option is unset. With a start of 10 s and a stop of 25 s, the result
    // is 15,000,000 microseconds.
    if (options.stopTime == INT64_MAX) return options.recordingTime;
    if (options.recordingTime != INT64_MAX) {
        Log(AV_LOG_WARNING, "-t and -to cannot be used together; using -t.\n");
        return options.recordingTime;
    }
    if (options.stopTime > options.startTime) return options.stopTime - options.startTime;
    Log(AV_LOG_WARNING, "-to value smaller than -ss; ignoring -to.\n");
    return INT64_MAX;
}

// If a write has failed, for example because the disk is full, the format's own error code is misleading.
int CauseOf(int result, const AVFormatContext& context)
{
    return context.pb && context.pb->error < 0 ? context.pb->error : result;
}

} // namespace

// The target is built from the member name, in which "-" has already become "pipe:", so standard
// output gets no draft. This needs name and settings to be declared before target, because members
// are initialized in the order of their declaration.
OutputFile::OutputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings)
    : index(index), name(name == "-" ? "pipe:" : name), settings(settings), startTime(options.startTime),
      recordingTime(RecordingTime(options)), shortest(options.shortest),
      target(this->name, !settings.inPlace && IsOneFile(options.format, name)),
      limitFileSize(options.limitFileSize), formatOptions(options.formatOptions)
{
    AVFormatContext* created = nullptr;
    const int result = avformat_alloc_output_context2(
        &created, nullptr, options.format.empty() ? nullptr : options.format.c_str(),
        target.WritePath().c_str());
    if (result < 0) FailFor(name, result);
    context.reset(created);
    UseOwnOutput(*context);
    // The options are in seconds and the muxer expects microseconds, so 0.5 becomes 500,000.
    context->max_delay = static_cast<int>(options.muxMaxDelay * AV_TIME_BASE);
    if (options.muxPreload > 0)
        formatOptions.Set("preload", std::to_string(static_cast<int>(options.muxPreload * AV_TIME_BASE)));
}

AVStream* OutputFile::NewStream(AVMediaType type)
{
    // The context owns the stream, so the returned pointer is valid only as long as the context.
    AVStream* stream = avformat_new_stream(context.get(), nullptr);
    if (!stream) throw std::bad_alloc();
    stream->codecpar->codec_type = type;
    return stream;
}

void OutputFile::SetMetadata(const StreamValues<CString>& entries)
{
    for (const auto& [specifier, entry] : entries) {
        const size_t equals = entry.find('=');
        if (equals == CString::npos)
            Fail(AVERROR(EINVAL), "No '=' character in metadata string %s.", entry.c_str());
        const CString key = entry.substr(0, equals);
        // Only the first '=' separates, so "title=a=b" sets "a=b". With nothing after it, as in
        // "title=", the value is null and av_dict_set removes the key.
        Tag(specifier, key.c_str(), equals + 1 < entry.size() ? entry.c_str() + equals + 1 : nullptr);
    }
}

// "" and "g" stand for the file, "s" for all of its streams, and "s:a" for some of them. Chapters and
// programs aren't supported.
void OutputFile::Tag(const CString& specifier, const char* key, const char* value)
{
    const char kind = specifier.empty() ? 'g' : specifier[0];
    if (kind == 'g') {
        av_dict_set(&context->metadata, key, value, 0);
    } else if (kind == 's' && (specifier.size() == 1 || specifier[1] == ':')) {
        for (auto& stream : streams)
            if (specifier.size() == 1 || MatchesStream(context.get(), stream->stream, specifier.substr(2)))
                av_dict_set(&stream->stream->metadata, key, value, 0);
    } else if (kind == 'c') {
        Fail(AVERROR(EINVAL), "Invalid chapter index %d in metadata specifier.",
             specifier.size() > 1 ? std::atoi(specifier.c_str() + 2) : 0);
    } else {
        Fail(AVERROR(EINVAL),
             kind == 's' || kind == 'p' ? "Invalid metadata specifier %s." : "Invalid metadata type %s.",
             specifier.c_str());
    }
}

void OutputFile::WriteHeader()
{
    // The filters must come first, because they can change the codec parameters and the time base
    // that the header is made from.
    for (auto& stream : streams) stream->OpenBitstreamFilters();
    if (!(context->oformat->flags & AVFMT_NOFILE)) {
        const int result = OpenOutput(context->pb, target.WritePath(), formatOptions.Address());
        if (result < 0) FailFor(name, result);
        output.reset(context->pb);
    }
    const int result = avformat_write_header(context.get(), formatOptions.Address());
    if (result < 0)
        Fail(result, "Could not write header for output file #%d (incorrect codec parameters ?): %s", index,
             ErrorText(result).c_str());
    av_dump_format(context.get(), index, name.c_str(), 1);
}

void OutputFile::Write(AVPacket& packet)
{
    // This call takes over the packet's data and leaves the packet blank, even if it fails.
    const int result = av_interleaved_write_frame(context.get(), &packet);
    if (result < 0) FailFor(name, CauseOf(result, *context));
    // This format collects pictures in the memory, which a recording would lose in a crash.
    if (settings.inPlace && std::string_view(context->oformat->name) == "matroska")
        av_write_frame(context.get(), nullptr);
}

void OutputFile::WriteTrailer()
{
    // Filters can still hold packets, which have to reach the muxer before the trailer ends the
    // file.
    for (auto& stream : streams) stream->EmptyBitstreamFilters();
    int result = av_write_trailer(context.get());
    if (result < 0) result = CauseOf(result, *context);
    // Read while pb still exists, because Size returns this value after the file is closed.
    finalSize = Size();
    if (output) {
        // Releasing the pointer first prevents a second close by its deleter and makes the result
        // of the last flush available. An earlier failure takes precedence over it.
        const int closed = CloseOutput(output.release());
        context->pb = nullptr;
        if (result >= 0) result = closed;
    }
    if (result < 0) FailFor(name, result);
}

void OutputFile::FinishAfterFailure()
{
    // If no stream has received any data, the file isn't kept, and its draft is deleted with the
    // target.
    if (std::ranges::none_of(streams, [](auto& stream) { return stream->bytes > 0; })) return;
    try {
        if (output) WriteTrailer();
    } catch (const JobError&) { // the disk is full; most of the file can be played without its end
        // WriteTrailer can throw before or after it closes the output. The reset closes it in the
        // first case and does nothing in the second. Either way the file is closed before Keep
        // renames it.
        context->pb = nullptr;
        output.reset();
    }
    Keep();
}

int64_t OutputFile::Size() const
{
    // The position includes bytes that are still in the buffer, while the file size is larger
    // after a muxer has sought back. For a pipe avio_size is negative, so the position counts.
    return context->pb ? std::max(avio_size(context->pb), avio_tell(context->pb)) : finalSize;
}
