/*
 * Takes packets from the derived streams, runs them through optional bitstream filters, repairs
 * their timestamps and hands them to the file. Each packet goes from Write to Mux, either directly
 * or through Filter, and its times are converted to the next time base at each step. Mux remembers
 * the last decoding time, which the next packet is checked against. Streams of a file also share
 * its recordingTime, which Close can shorten.
 */
#include "media/engine/output/outputstream.h"

#include <algorithm>

#include "media/engine/codecs.h"
#include "media/engine/log.h"
#include "media/engine/output/outputfile.h"

OutputStream::OutputStream(OutputFile& file, AVStream* stream, const FileOptions& options)
    : file(file), stream(stream),
      maxFrames(ValueFor(options.maxFrames, file.context.get(), stream, INT64_MAX))
{
    AVFormatContext* context = file.context.get();
    if (static_cast<size_t>(stream->index) < options.streamIds.size())
        stream->id = options.streamIds[stream->index];
    if (const CString tag = ValueFor(options.codecTags, context, stream); !tag.empty())
        stream->codecpar->codec_tag = ParseCodecTag(tag);
    bitstreamFilters = ValueFor(options.bitstreamFilters, context, stream);
}

CString OutputStream::Name() const
{
    return Format("#%d:%d", file.index, stream->index);
}

bool OutputStream::IsWithinLimits(int64_t time)
{
    // The limit itself is excluded: with 5,000,000 microseconds, a time of 4,999,999 passes and
    // 5,000,000 closes the stream.
    if (time < file.recordingTime) return true;
    Close();
    return false;
}

void OutputStream::Close()
{
    // Only the first call has an effect. With "-shortest", a stream that ends at 8 s lowers the
    // limit for all streams to 8 s. One that was never fed still has the position INT64_MIN, which
    // becomes 0.
    if (std::exchange(hasEnded, true)) return;
    if (file.shortest) file.recordingTime = std::min(file.recordingTime, std::max<int64_t>(position, 0));
}

void OutputStream::OpenBitstreamFilters()
{
    if (bitstreamFilters.empty() || hasEnded) return;
    AVBSFContext* filters = nullptr;
    int result = av_bsf_list_parse_str(bitstreamFilters.c_str(), &filters);
    if (result < 0) Fail(result, "Unknown bitstream filter %s", bitstreamFilters.c_str());
    bitstream.reset(filters);
    // The input parameters and time base must be set before av_bsf_init, which derives the output
    // values from them. These are then copied back to the stream for the header.
    result = avcodec_parameters_copy(filters->par_in, stream->codecpar);
    filters->time_base_in = stream->time_base;
    if (result >= 0) result = av_bsf_init(filters);
    if (result >= 0) result = avcodec_parameters_copy(stream->codecpar, filters->par_out);
    if (result < 0)
        Fail(result, "Failed to open bitstream filter %s for stream %d", bitstreamFilters.c_str(),
             stream->index);
    stream->time_base = filters->time_base_out;
}

void OutputStream::Write(AVPacket& packet, AVRational timeBase)
{
    // Counted before the filters, so this is the size of what the stream delivered and can differ
    // from what is written.
    bytes += packet.size;
    if (bitstream) {
        av_packet_rescale_ts(&packet, timeBase, bitstream->time_base_in);
        return Filter(&packet);
    }
    av_packet_rescale_ts(&packet, timeBase, stream->time_base);
    Mux(packet);
}

void OutputStream::EmptyBitstreamFilters()
{
    if (bitstream) Filter(nullptr);
}

void OutputStream::Filter(AVPacket* packet)
{
    int result = av_bsf_send_packet(bitstream.get(), packet);
    const PacketPtr filtered = NewPacket();
    // One packet can result in none, one or several. The same packet object is reused, since the
    // muxer leaves it blank after each write.
    while (result >= 0 && (result = av_bsf_receive_packet(bitstream.get(), filtered.get())) >= 0) {
        // The time base is read from the stream each time, because the muxer may have changed it
        // when it wrote the header.
        av_packet_rescale_ts(filtered.get(), bitstream->time_base_out, stream->time_base);
        Mux(*filtered);
    }
    // Neither code is a failure: EAGAIN means that the filters need more input, and EOF that they
    // have been flushed completely.
    if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
    const CString message =
        Format("Bitstream filter %s: %s", bitstreamFilters.c_str(), ErrorText(result).c_str());
    if (file.settings.exitOnError) Fail(result, "%s", message.c_str());
    Log(AV_LOG_ERROR, "%s\n", message.c_str());
}

// Encoded sound starts slightly before 0. If a format has no timestamps, the muxer would compensate that by
// adding an empty frame after the first picture.
void OutputStream::CutLeadIn(AVPacket& packet) const
{
    if (Type() == AVMEDIA_TYPE_AUDIO && packet.dts != AV_NOPTS_VALUE && packet.dts < 0 &&
        !file.HasTimeStamps())
        packet.pts = packet.dts = 0;
}

void OutputStream::Mux(AVPacket& packet)
{
    packet.stream_index = stream->index;
    CutLeadIn(packet);
    const bool isStrict = !(file.context->oformat->flags & (AVFMT_TS_NONSTRICT | AVFMT_NOTIMESTAMPS));
    // A picture can't be decoded after it is shown, so a DTS of 12 with a PTS of 10 becomes 10.
    // This comes before the check below, which may raise both again.
    if (packet.dts != AV_NOPTS_VALUE && packet.pts != AV_NOPTS_VALUE && packet.dts > packet.pts)
        packet.dts = packet.pts;
    if (packet.dts != AV_NOPTS_VALUE && lastDts != AV_NOPTS_VALUE && Type() != AVMEDIA_TYPE_SUBTITLE) {
        // Strict formats need a growing DTS, others accept equal ones. After 100 the bound is 101
        // or 100. A strict packet with 99 for both times gets 101 for both, which keeps the PTS
        // from falling below the DTS.
        const int64_t bound = lastDts + isStrict;
        if (packet.dts < bound) {
            Log(AV_LOG_WARNING, "st:%d PTS: %" PRId64 " DTS: %" PRId64 " < %" PRId64 " invalid, clipping\n",
                stream->index, packet.pts, packet.dts, bound);
            packet.dts = bound;
            if (packet.pts != AV_NOPTS_VALUE) packet.pts = std::max(packet.pts, bound);
        }
    }
    if (packet.dts != AV_NOPTS_VALUE) {
        lastDts = packet.dts;
        // A DTS of 90,000 and a duration of 3,000 in units of 1/90,000 s give 1,033,333
        // microseconds. The maximum keeps a shorter packet from moving the value back.
        writtenUntil = std::max(
            writtenUntil, av_rescale_q(packet.dts + packet.duration, stream->time_base, AV_TIME_BASE_Q));
    }
    if (file.settings.debugTs && IsReporting()) {
        const char* type = av_get_media_type_string(Type());
        Log(AV_LOG_INFO, "muxer <- type:%s %s size:%d\n", type ? type : "unknown",
            PacketTimesText(packet, stream->time_base).c_str(), packet.size);
    }
    // Must stay last, because the packet is blank after this call and its times and size can't be
    // read any more.
    file.Write(packet);
}
