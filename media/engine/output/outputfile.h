// A file that a job writes.
#pragma once

#include "media/engine/output/localfile.h"
#include "media/engine/output/outputio.h"
#include "media/engine/output/outputstream.h"

class OutputFile
{
public:
    OutputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings);

    AVStream* NewStream(AVMediaType type);
    // Applies "-metadata". Call it when all streams exist.
    void SetMetadata(const StreamValues<CString>& entries);
    // Call it when all streams are open.
    void WriteHeader();
    // Takes over the packet.
    void Write(AVPacket& packet);
    void WriteTrailer();
    // Gives the finished file its final name. Close all inputs first, because one may have that name.
    void Keep() { target.Keep(); }
    // Completes the file after a failure.
    void FinishAfterFailure();

    int64_t Size() const;
    // Without timestamps, the position in the file determines when something is played.
    bool HasTimeStamps() const { return std::string_view(context->oformat->name) != "avi"; }
    bool IsFull() const { return limitFileSize != INT64_MAX && Size() >= limitFileSize; }

    const int index;
    const CString name;
    const EngineOptions& settings;
    const int64_t startTime; // of the job, in microseconds
    int64_t recordingTime;   // from the start time on
    const bool shortest;     // ends with its shortest stream

private:
    void Tag(const CString& specifier, const char* key, const char* value);

    // Destroyed in reverse order: first the context, then the output, then an unfinished file.
    PendingFile target;
    OutputPtr output;
    const int64_t limitFileSize;
    int64_t finalSize = 0;
    Dictionary formatOptions;

public:
    OutputContextPtr context;
    std::vector<std::unique_ptr<OutputStream>> streams;
};

using OutputFiles = std::vector<std::unique_ptr<OutputFile>>;
