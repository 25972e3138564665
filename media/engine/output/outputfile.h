// A file that a job writes.
#pragma once

#include "media/engine/output/localfile.h"
#include "media/engine/output/outputstream.h"

class OutputFile
{
public:
    OutputFile(int index, const CString& name, FileOptions& options, const EngineOptions& settings);

    AVStream* NewStream(AVMediaType type);
    // "-metadata", when all streams are there.
    void SetMetadata(const StreamValues<CString>& entries);
    // When all streams are open.
    void WriteHeader();
    // Takes the packet over.
    void Write(AVPacket& packet);
    void WriteTrailer();
    // Gives the finished file its name. No input may be open any more: one may have that name.
    void Keep() { target.Keep(); }
    // Gives it to what there is after a failure.
    void FinishAfterFailure();

    int64_t Size() const;
    // Without them everything lies at the place where the player gets it.
    bool HasTimeStamps() const { return std::string_view(context->oformat->name) != "avi"; }
    bool IsFull() const { return limitFileSize != INT64_MAX && Size() >= limitFileSize; }

    const int index;
    const CString name;
    const EngineOptions& settings;
    const int64_t startTime; // of the job's time, microseconds
    int64_t recordingTime;   // from there on
    const bool shortest;     // ends with the first of its streams

private:
    void Tag(const CString& specifier, const char* key, const char* value);

    // The context goes before its output closes, and that before the unfinished file is removed.
    PendingFile target;
    std::unique_ptr<AVIOContext, ReleaseByValue<avio_close>> output;
    const int64_t limitFileSize;
    int64_t finalSize = 0;
    Dictionary formatOptions;

public:
    OutputContextPtr context;
    std::vector<std::unique_ptr<OutputStream>> streams;
};

using OutputFiles = std::vector<std::unique_ptr<OutputFile>>;
