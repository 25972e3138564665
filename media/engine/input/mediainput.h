// An open media file and the decoder of one of its streams. The engine's frame access and the probes use it.
// Results are 0 or a negative code of the libraries.
#pragma once

#include <filesystem>
#include <optional>
#include <stop_token>

#include "media/engine/ffmpeg.h"
#include "media/engine/embeddedfile.h"
#include "media/engine/input/avitimes.h"
#include "media/engine/input/flashtimes.h"

class MediaInput
{
public:
    MediaInput();
    ~MediaInput();
    MediaInput(const MediaInput&) = delete;

    // When the token is stopped, nothing more is read from the file, and all waiting calls fail.
    int Open(const CString& path, std::stop_token stop = {});
    int Open(EmbeddedFile embedded, std::stop_token stop = {});
    void ReplaceStop(std::stop_token stop) { stopped = std::move(stop); }
    void Close();
    bool IsOpen() const { return file != nullptr; }

    const AVFormatContext& File() const { return *file; }
    const AVStream& Stream() const { return *file->streams[stream]; }
    // Returns the first time stamp of the file in microseconds. Other times count from it.
    int64_t Start() const { return file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time; }
    // Returns microseconds, or a negative code if it was stopped. If the file has no duration, it is read to
    // its end, so call this before anything else is read, or last.
    int64_t MeasureDuration();
    bool HasStream(int index, AVMediaType type) const;
    int BestStream(AVMediaType type) const;

    // Reads only this stream from now on.
    int ChooseStream(int index);
    int ChosenStream() const { return stream; }
    // Releases the decoder. Choosing the stream again starts at its beginning.
    void CloseDecoder() { decoder.reset(); }
    bool HasDecoder() const { return decoder != nullptr; }
    int64_t DecoderBytes() const; // approximately, for pictures

    // Returns the next frame in presentation order, skips damaged parts, and returns AVERROR_EOF after the
    // decoder's last frame. Its decode_error_flags are 0 unless damage shows in it.
    int ReadFrame(AVFrame& frame);
    // Seeks to a position where decoding can start, usually at or before the time, which is in the stream's
    // time base. A time before the stream's first one seeks to the very start.
    int SeekBefore(int64_t time);
    bool IsAtStart() const { return atStart; }
    // Returns whether the last packet was read. Many files end with an incomplete one.
    bool IsAtEnd() const { return readFailed; }
    // Returns whether the decoder has already received the packets up to this time since the last seek. It
    // reads ahead of the frames that it returns.
    bool HasRead(int64_t time) const { return sentUntil >= time; }
    // Reads up to this many packets and returns when they are shown, in chronological order and in the
    // stream's time base. Seek before you read frames.
    std::vector<int64_t> ReadTimes(int most);
    // Returns whether the file doesn't say where its packets are. The libraries then estimate the position,
    // as in MP3 files, or read everything before it, as in AAC files.
    bool HasNoIndex() const;
    // Skips the packets up to this time in such a file. What was read before, also by another object, isn't
    // read again.
    int SkipTo(int64_t time);
    // Returns whether the stream's data ended before this time (in microseconds from the file's start) and
    // well before the duration that the file claims, or because the disk failed.
    bool IsCutShortBefore(int64_t time) const;

private:
    class EmbeddedReader;

    int OpenFile(); // while it is closed
    int ReadPacket();
    void FollowTimes();
    void ListSoundNear(int64_t time);
    int SeekToPlace(int64_t time);
    CString Identity() const;
    int SendPacket();
    void NoteDamage(AVFrame& frame, bool isAfterLoss);
    bool IsFileCutShort(bool (*check)(const std::filesystem::path& path)) const;

    CString path;
    std::stop_token stopped;
    std::unique_ptr<EmbeddedReader> embedded; // null for a file of its own
    InputContextPtr file;
    FlashTimes flashTimes;
    AviTimes aviTimes; // of the chosen stream
    CodecContextPtr decoder;
    PacketPtr packet;
    int stream = -1;
    bool atStart = true;      // nothing has been skipped since the first packet
    bool awaitsKey = false;   // After a seek, some demuxers are between two key frames.
    bool awaitsWhole = false; // The first pictures may then lack their reference pictures.
    bool packetWaits = false;
    std::optional<bool> showsDamage;        // whether the last frame does; empty after a seek
    int64_t readUntil = INT64_MIN;          // the end of the latest packet so far, in the stream's time base
    int64_t sentUntil = INT64_MIN;          // the latest time of a packet since the last seek
    bool readFailed = false;                // the last read returned no packet
    mutable std::optional<bool> isCutShort; // the result of IsFileCutShort, once it was needed

    // Where some packets of a file without an index are, in the order of their times.
    struct Place
    {
        int64_t time, position;
    };
    std::vector<Place> places;
    bool countsTimes = false; // After a seek to a position, the library starts again with 0.
    int64_t nextTime = 0;     // of the next packet
};
