// A media file opened for reading, and the decoder of one of its streams. The engine's frame access and the
// probes stand on it. Results are 0 or a negative code of the libraries.
#pragma once

#include <deque>
#include <stop_token>

#include "media/engine/ffmpeg.h"
#include "media/engine/input/flashtimes.h"

class MediaInput
{
public:
    MediaInput() = default;
    MediaInput(const MediaInput&) = delete;

    // From the token's stop on, nothing more is read from the file: all that asks for it fails soon.
    int Open(const CString& path, std::stop_token stop = {});
    void Close();
    bool IsOpen() const { return file != nullptr; }

    const AVFormatContext& File() const { return *file; }
    const AVStream& Stream() const { return *file->streams[stream]; }
    // The file's first time stamp, from which its users count, in microseconds.
    int64_t Start() const { return file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time; }
    // Microseconds, or a negative code when that was stopped. A file that does not say it is read to its end,
    // so ask before anything else is read, or last.
    int64_t MeasureDuration();
    bool HasStream(int index, AVMediaType type) const;
    int BestStream(AVMediaType type) const;

    // From here on only this stream is read.
    int ChooseStream(int index);
    int ChosenStream() const { return stream; }
    // Gives the decoder's memory back. Choosing the stream again begins at its start.
    void CloseDecoder() { decoder.reset(); }
    bool HasDecoder() const { return decoder != nullptr; }

    // The stream's next frame in the order of time. AVERROR_EOF comes after the last one that the decoder
    // held back. Damaged parts are passed over.
    int ReadFrame(AVFrame& frame);
    // Goes to a place from which the stream can be decoded, mostly at or before the time (in the stream's
    // time base). A time that is not after the stream's first one leads to the very start.
    int SeekBefore(int64_t time);
    bool IsAtStart() const { return atStart; }
    // The next packets go unseen up to this time.
    int SkipPackets(int64_t time);
    // The stream's data has ended before this time, in microseconds from the file's start, and well before
    // the end that the file announces.
    bool IsCutShortBefore(int64_t time) const;

private:
    int ReadPacket();
    int SendPacket();
    void TakeTime(AVFrame& frame);

    CString path;
    std::stop_token stopped;
    InputContextPtr file;
    FlashTimes flashTimes;
    CodecContextPtr decoder;
    PacketPtr packet;
    int stream = -1;
    bool atStart = true;      // nothing was left out since the file's first packet
    bool awaitsKey = false;   // after a seek some demuxers stand between two key frames
    bool awaitsWhole = false; // and the first pictures may lack those that they build on
    bool packetWaits = false;
    int64_t readUntil = INT64_MIN;     // the end of the latest packet so far, in the stream's time base
    bool readFailed = false;           // the last read gave no packet
    std::deque<int64_t> decodingTimes; // of the packets in the decoder, where the file tells no others
};
