// One stream of an output file. The derived classes differ in where their packets come from.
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

    // Sets the parameters of the stream before the header of the file is written.
    virtual void Open() = 0;
    // Opens the bitstream filters, which may change what the header contains.
    void OpenBitstreamFilters();
    // Writes the last packets of the file.
    void EmptyBitstreamFilters();
    // Returns the file that must be read before this stream can continue. Returns null if it has made
    // progress, or if it has to wait.
    virtual InputFile* MissingInput() = 0;
    // Takes the finished frames of a filter graph.
    virtual void TakeFrames() {}
    // Writes the remaining data. Nothing may follow.
    virtual void End() { Close(); }
    // Accepts no more data. With "-shortest", this ends the whole file.
    void Close();
    bool IsFull() const { return frameNumber >= maxFrames; }
    // Describe for the report where the stream comes from and how it is made.
    virtual CString Origin() const = 0;
    virtual CString Conversion() const { return {}; }

    AVMediaType Type() const { return stream->codecpar->codec_type; }
    CString Name() const;

    OutputFile& file;
    AVStream* const stream;
    bool hasEnded = false;
    bool isWaiting = false;       // for an input that has no data at the moment
    int64_t position = INT64_MIN; // how far it has been fed, in microseconds
    int64_t frameNumber = 0;      // frames or packets
    int64_t bytes = 0;
    int64_t writtenUntil = INT64_MIN; // microseconds

protected:
    // Sends a packet to the file. Its times are in this time base.
    void Write(AVPacket& packet, AVRational timeBase);
    // Returns false if the file must not exceed this time, in microseconds. The stream has then ended.
    bool IsWithinLimits(int64_t time);

    const int64_t maxFrames;

private:
    // Null flushes the filters.
    void Filter(AVPacket* packet);
    void CutLeadIn(AVPacket& packet) const;
    void Mux(AVPacket& packet);

    CString bitstreamFilters;
    BitstreamFilterPtr bitstream;
    int64_t lastDts = AV_NOPTS_VALUE;
};
