/*
 * Holds what encoded streams have in common: it takes frames from the sink of a filter graph,
 * passes them to Encode of the derived class, and writes the packets that come out of
 * SendToEncoder. The constructor collects the options, and Open lets Prepare fill in the encoder
 * before opening it. After that, TakeFrames fetches what the graph has ready, while MissingInput
 * makes the graph work and names the input file that it lacks. End flushes the encoder by passing
 * a null frame to Encode.
 */
#include "media/engine/output/encodedstream.h"

#include "media/engine/benchmark.h"
#include "media/engine/codecs.h"
#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/options/presets.h"
#include "media/engine/output/outputfile.h"

EncodedStream::EncodedStream(OutputFile& file, AVStream* stream, const AVCodec* codec,
                             const FileOptions& options)
    : OutputStream(file, stream, options), encoder(avcodec_alloc_context3(codec)), codec(codec)
{
    if (!encoder) throw std::bad_alloc();
    AVFormatContext* context = file.context.get();
    encoder->codec_tag = WellKnownTag(stream->codecpar->codec_tag, *file.context->oformat, codec->id);
    codecOptions = FilterCodecOptions(options.codecOptions, context, stream, codec->id, codec);
    // Has to follow the line above, because a preset adds just the keys that aren't set yet.
    if (const CString preset = ValueFor(options.presets, context, stream); !preset.empty())
        ReadStreamPreset(preset, codec->name, Name(), codecOptions);
    // The default is -1 because 0 is a valid quality. FF_QP2LAMBDA is 118, so a quality of 2 is
    // stored as 236.
    if (const double quality = ValueFor(options.qscales, context, stream, -1.0); quality >= 0) {
        encoder->flags |= AV_CODEC_FLAG_QSCALE;
        encoder->global_quality = static_cast<int>(FF_QP2LAMBDA * quality);
    }
    if (context->oformat->flags & AVFMT_GLOBALHEADER) encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;

    // "null" and "anull" pass everything through. IsReadPastEnd compares with these names to tell
    // whether the times stay as they are.
    filters =
        ValueFor(options.filters, context, stream, CString(Type() == AVMEDIA_TYPE_VIDEO ? "null" : "anull"));
    // The flags come first under their short name, and the other options follow.
    // "sws_flags=lanczos" and "param0=3" give "flags=lanczos:param0=3".
    CString flags = "bicubic", others;
    for (auto entry = options.scalerOptions.First(); entry; entry = options.scalerOptions.Next(entry)) {
        if (CString(entry->key) == "sws_flags")
            flags = entry->value;
        else
            others += Format(":%s=%s", entry->key, entry->value);
    }
    scalerOptions = "flags=" + flags + others;
}

CString EncodedStream::Origin() const
{
    // An input without a name takes the first source stream of its graph as the origin.
    if (!input->name.empty()) return input->name + input->graph.number;
    return "Stream " + input->graph.inputs.front()->stream.Name();
}

CString EncodedStream::Conversion() const
{
    if (!input->name.empty()) return Format(" (%s)", codec->name);
    return Format(" (%s -> %s)", input->graph.inputs.front()->stream.codec->name, codec->name);
}

EncodedStream::FilterSteps EncodedStream::FiltersBefore() const
{
    // Cuts between two samples, and tells the inputs early that no more is needed. Pictures are cut later:
    // how long the last one is shown is only known when the next one arrives.
    CString cut;
    if (file.startTime) cut = Format("start=%" PRId64 "us", file.startTime);
    // INT64_MAX means no limit and has to be ruled out before the sum, which would overflow. A
    // start of 5 s and a length of 10 s give "start=5000000us:end=15000000us" for sound, and the
    // first half of it for pictures.
    if (file.recordingTime != INT64_MAX && Type() == AVMEDIA_TYPE_AUDIO)
        cut += Format("%send=%" PRId64 "us", cut.empty() ? "" : ":", file.startTime + file.recordingTime);
    if (cut.empty()) return {};
    return {{Type() == AVMEDIA_TYPE_VIDEO ? "trim" : "atrim", cut}};
}

void EncodedStream::Open()
{
    // The encoder needs its format and time base before it is opened, and they come from the sink.
    Prepare(input ? input->sink : nullptr);
    if (!codecOptions.Get("threads")) codecOptions.Set("threads", "auto");
    int result = avcodec_open2(encoder.get(), codec, codecOptions.Address());
    if (result < 0)
        Fail(result,
             "Error while opening encoder for output stream %s - maybe incorrect parameters such as "
             "bit_rate, rate, width or height",
             Name().c_str());
    // avcodec_open2 takes out the options it knows, so what is left in the dictionary was not
    // recognized.
    CheckUnusedOptions(codecOptions);
    if (encoder->bit_rate && encoder->bit_rate < 1000)
        Log(AV_LOG_WARNING,
            "The bitrate parameter is set too low. It takes bits/s as argument, not kbits/s\n");
    result = avcodec_parameters_from_context(stream->codecpar, encoder.get());
    if (result < 0) FailFor(file.name, result);
    DescribeStream();
    stream->time_base = encoder->time_base;
    // Comes last, because the frame size that the sink may need is set by opening the encoder.
    SinkIsReady();
}

// Some formats need to know the highest bit rate and the buffer size, for example for the clock of MPEG.
void EncodedStream::DescribeStream()
{
    for (int i = 0; i < encoder->nb_coded_side_data; ++i) {
        const AVPacketSideData& facts = encoder->coded_side_data[i];
        // The new block belongs to the stream, so the encoder's data is copied into it and not
        // shared.
        uint8_t* const copy = av_stream_new_side_data(stream, facts.type, facts.size);
        if (!copy) throw std::bad_alloc();
        std::copy_n(facts.data, facts.size, copy);
    }
}

void EncodedStream::TakeFrames()
{
    if (!input || !input->sink) return;
    int result = 0;
    // NO_REQUEST takes just the frames that are waiting in the sink and doesn't drive the graph,
    // which is the task of MissingInput. EAGAIN is therefore a normal end of this loop. If Encode
    // ends the stream, the result is not negative and neither branch below applies.
    while (!hasEnded && (result = av_buffersink_get_frame_flags(input->sink, frame.get(),
                                                                AV_BUFFERSINK_FLAG_NO_REQUEST)) >= 0) {
        if (frame->pts != AV_NOPTS_VALUE) {
            const AVRational sinkBase = av_buffersink_get_time_base(input->sink);
            const int64_t start = av_rescale_q(file.startTime, AV_TIME_BASE_Q, sinkBase);
            // Keeps the fraction that the rounded pts loses, and so has to be computed before pts
            // is replaced. A time of 50 ms in an encoder base of 1/25 gives 1.25 here, but a pts
            // of 1.
            sinkTime =
                static_cast<double>(frame->pts - start) * av_q2d(sinkBase) / av_q2d(encoder->time_base);
            frame->pts = av_rescale_q(frame->pts - start, sinkBase, encoder->time_base);
        }
        Encode(frame.get());
        av_frame_unref(frame.get());
    }
    if (result == AVERROR_EOF)
        End();
    else if (result < 0 && result != AVERROR(EAGAIN))
        Fail(result, "Error while filtering: %s", ErrorText(result).c_str());
}

InputFile* EncodedStream::MissingInput()
{
    FilterGraph& graph = input->graph;
    const int result = graph.Request();
    // Takes the frames before looking at the result, so that whatever the request produced is
    // encoded in any case.
    graph.TakeFrames();
    if (result >= 0 || result == AVERROR_EOF) return nullptr;
    if (result != AVERROR(EAGAIN)) Fail(result, "Error while filtering: %s", ErrorText(result).c_str());
    InputFile* wanted = graph.WantedFile();
    // Without a file to read, the graph can't be helped for now, and the stream is marked as
    // waiting.
    isWaiting = !wanted;
    if (wanted && IsReadPastEnd(*wanted)) {
        End();
        return nullptr;
    }
    return wanted;
}

// A stream that ends before a cut, such as a short voice in a long film, has nothing more to give. Without
// this, the rest of the film would be read for it.
bool EncodedStream::IsReadPastEnd(const InputFile& source) const
{
    constexpr int64_t farthestApart = 10 * AV_TIME_BASE; // the streams of a badly interleaved file
    // Any other filter may shift times or need later input, so a position in the source would
    // prove nothing about the end.
    const bool keepsTimes = input->name.empty() && (filters == "null" || filters == "anull");
    // With a start of 60 s, a length of 30 s and a file that starts at 0, the stream ends once the
    // file has been read beyond 100 s.
    return keepsTimes && file.recordingTime != INT64_MAX && !source.IsDevice() &&
           source.position > source.startsAt + file.startTime + file.recordingTime + farthestApart;
}

void EncodedStream::End()
{
    // Both TakeFrames and MissingInput can get here. The exchange makes sure that the encoder is
    // flushed once.
    if (std::exchange(isEmpty, true)) return;
    // An encoder that was not opened has nothing to flush and would refuse the null frame.
    if (avcodec_is_open(encoder.get())) Encode(nullptr);
    Close();
}

void EncodedStream::SendToEncoder(const AVFrame* next)
{
    const BenchmarkPoint point(file.settings.benchmarkAll, next ? "encode" : "flush", file.index,
                               stream->index);
    int result = avcodec_send_frame(encoder.get(), next);
    const char* kind = Type() == AVMEDIA_TYPE_VIDEO ? "Video" : "Audio";
    if (result < 0 && result != AVERROR_EOF)
        Fail(result, "%s encoding failed: %s", kind, ErrorText(result).c_str());
    // One frame may yield no packet or several. Taking all of them leaves the encoder ready for
    // the next frame, so avcodec_send_frame needn't be tried again.
    while ((result = avcodec_receive_packet(encoder.get(), packet.get())) >= 0) {
        if (file.settings.debugTs && IsReporting())
            Log(AV_LOG_INFO, "encoder -> type:%s %s\n", av_get_media_type_string(Type()),
                PacketTimesText(*packet, encoder->time_base).c_str());
        PacketIsReady(*packet);
        Write(*packet, encoder->time_base);
    }
    // EAGAIN means that the encoder wants more frames, and AVERROR_EOF that the flush is complete.
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
        Fail(result, "%s encoding failed: %s", kind, ErrorText(result).c_str());
}

// Null stands for "copy", which needs no encoder. Otherwise a given name wins over the format's
// default.
const AVCodec* ChooseEncoder(const OutputFile& file, AVMediaType type, const CString& name)
{
    if (name == "copy") return nullptr;
    if (!name.empty()) return FindCodecByName(name, type, true);
    // The file name matters for image formats, where the extension decides the codec.
    const AVCodecID id = av_guess_codec(file.context->oformat, nullptr, file.name.c_str(), nullptr, type);
    const AVCodec* codec = avcodec_find_encoder(id);
    if (!codec)
        Fail(AVERROR_ENCODER_NOT_FOUND, "Encoder (codec %s) not found for output file #%d",
             avcodec_get_name(id), file.index);
    return codec;
}
