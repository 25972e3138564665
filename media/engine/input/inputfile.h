// A file or device that a job reads.
#pragma once

#include "media/engine/input/flashtimes.h"
#include "media/engine/input/inputstream.h"

class InputFile
{
public:
    InputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings);

    // Reads one packet and gives it to its stream. At the end of the file all decoders are emptied. While a
    // device has nothing to give, isWaiting is set.
    void Step();
    // Empties the decoders before the end of the file, when the job stops.
    void End();
    // Reads what there is and forgets it, and the time with it.
    void Skip();
    bool IsDevice() const;
    void Close();

    const int index;
    const CString name;
    const EngineOptions& settings;

private:
    std::shared_ptr<void> soundDevice; // the context may read from it

public:
    InputContextPtr context;
    std::vector<std::unique_ptr<InputStream>> streams;
    int64_t seekedTo = 0; // the wanted start from "-ss"; the file itself begins at the key frame before it
    int64_t position = 0; // of the last packet, microseconds
    bool isWaiting = false;
    bool hasEnded = false;
    bool isDamaged = false; // complete after Close

private:
    void Open(FileOptions& options);
    int OpenContext(const AVInputFormat* format, AVIOContext* stream, Dictionary& options);
    void SeekToStart(const FileOptions& options);
    bool EndsEarly() const;
    void CorrectTimes(InputStream& stream, AVPacket& packet);
    void AbsorbJump(InputStream& stream, AVPacket& packet);
    void WaitForClock(const InputStream& stream);
    void ReportNewStream();

    PacketPtr packet = NewPacket();
    FlashTimes flashTimes;
    bool rateEmulation;
    int64_t startedAt = AV_NOPTS_VALUE; // wall clock
    int64_t tsOffset = 0;               // microseconds
    int64_t skippedFrom = AV_NOPTS_VALUE;
    size_t reportedStreams = 0;
};

// Writes what a stream carries beside its packets, such as a font of an attachment.
void DumpAttachment(const InputStream& stream, CString name, const EngineOptions& settings);
