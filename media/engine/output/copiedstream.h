// A stream whose packets are copied without encoding.
#pragma once

#include "media/engine/input/inputstream.h"
#include "media/engine/output/outputstream.h"

class CopiedStream : public OutputStream
{
public:
    CopiedStream(OutputFile& file, AVStream* stream, const FileOptions& options, InputStream& source);

    void Open() override;
    CString Origin() const override { return "Stream " + source.Name(); }
    CString Conversion() const override { return " (copy)"; }
    InputFile* MissingInput() override;
    void Copy(const AVPacket& packet);

private:
    void KeepForStart(const AVPacket& packet);
    void WriteCopy(const AVPacket& packet);
    void SetTimes(AVPacket& packet);

    InputStream& source;
    AVRational frameRate{}; // from "-r"; the packets keep their times, but are rounded to it
    const bool copyInitialNonKeyframes;
    const bool copyPriorStart;               // starts at the key frame before the start time
    std::vector<PacketPtr> sinceKeyFrame;    // collected until the start time
    int64_t lastSampleTime = AV_NOPTS_VALUE; // the state of av_rescale_delta
};
