// One stream of an output file. What kind of stream it is decides how it gets its packets.
#pragma once

#include "media/engine/options/options.h"

class InputFile;
class OutputFile;

class OutputStream
{
public:
    OutputStream(OutputFile& file, AVStream* stream, const FileOptions& options);
    OutputStream(const OutputStream&) = delete;
    virtual ~OutputStream() = default;

    // Settles the stream's parameters, before the file's header is written.
    virtual void Open() = 0;
    // Then they settle what the header says of the stream.
    void OpenBitstreamFilters();
    // Writes the last packets of the file.
    void EmptyBitstreamFilters();
    // The file that must be read before this stream can go on. Null when it came a step further without, or
    // when it has to wait.
    virtual InputFile* MissingInput() = 0;
    // Takes what has come out of a filter graph.
    virtual void TakeFrames() {}
    // Writes what is still under way. Nothing comes after it.
    virtual void End() { Close(); }
    // Takes nothing more. With "-shortest" the whole file ends here.
    void Close();
    bool IsFull() const { return frameNumber >= maxFrames; }
    // For the report: how the stream came about.
    virtual CString Origin() const = 0;

    AVMediaType Type() const { return stream->codecpar->codec_type; }
    CString Name() const;

    OutputFile& file;
    AVStream* const stream;
    bool hasEnded = false;
    bool isWaiting = false;       // for an input that has nothing to give now
    int64_t position = INT64_MIN; // up to where it has been fed, microseconds
    int64_t frameNumber = 0;      // frames or packets
    int64_t bytes = 0;
    int64_t writtenUntil = INT64_MIN; // microseconds

protected:
    // Sends a packet on its way into the file. Its times are in this base.
    void Write(AVPacket& packet, AVRational timeBase);
    // False when the file may not grow beyond this time (microseconds); the stream has then ended.
    bool IsWithinLimits(int64_t time);

    const int64_t maxFrames;

private:
    // Null for the end.
    void Filter(AVPacket* packet);
    void CutLeadIn(AVPacket& packet) const;
    void Mux(AVPacket& packet);

    CString bitstreamFilters;
    BitstreamFilterPtr bitstream;
    int64_t lastDts = AV_NOPTS_VALUE;
};
