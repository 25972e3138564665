// A file or device that a job reads.
#pragma once

#include "media/engine/input/flashtimes.h"
#include "media/engine/input/inputstream.h"

class InputFile
{
public:
    InputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings);

    // Reads one packet and passes it to its stream. At the end of the file, flushes all decoders. Sets
    // isWaiting while a device has no data.
    void Step();
    // Flushes the decoders before the end of the file, because the job stops.
    void End();
    // Drops the available data, and the time that has passed.
    void Skip();
    bool IsDevice() const;
    void Close();

    const int index;
    const CString name;
    const EngineOptions& settings;

private:
    std::shared_ptr<void> soundDevice; // The context may read from it.

public:
    InputContextPtr context;
    std::vector<std::unique_ptr<InputStream>> streams;
    int64_t seekedTo = 0;     // from "-ss"; reading starts at the key frame before it
    int64_t startsAt = 0;     // the same place in the times of the job
    int firstStreamIndex = 0; // among the streams of all inputs
    int64_t position = 0;     // of the last packet, in microseconds
    bool isWaiting = false;
    bool hasEnded = false;
    bool isDamaged = false; // complete after Close

private:
    void Open(FileOptions& options);
    int OpenContext(const AVInputFormat* format, AVIOContext* stream, Dictionary& options);
    void SeekToStart(const FileOptions& options);
    bool EndsEarly() const;
    void RepeatLastPictures();
    void CorrectStart();
    void CorrectTimes(InputStream& stream, AVPacket& packet);
    void AbsorbJump(InputStream& stream, AVPacket& packet);
    void ReportTimes(const char* place, const InputStream& stream, const AVPacket& packet) const;
    void WaitForClock(const InputStream& stream);
    void ReportNewStream();

    PacketPtr packet = NewPacket();
    FlashTimes flashTimes;
    bool rateEmulation;
    int64_t startedAt = AV_NOPTS_VALUE; // system time
    int64_t tsOffset = 0;               // microseconds
    int64_t skippedFrom = AV_NOPTS_VALUE;
    size_t reportedStreams = 0;
};

// Writes additional data of a stream to a file, such as an attached font.
void DumpAttachment(const InputStream& stream, CString name, const EngineOptions& settings);
