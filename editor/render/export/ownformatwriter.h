// Writes a recording or a self-playing file.
#pragma once

#include "editor/render/export/exportedrecording.h"
#include "editor/render/export/exportwriter.h"
#include "framework/progresscallback.h"
#include "recfile/recordingwriter.h"

class RangeCopy;

// Successive frames of the film that show a recording.
struct RecordedFrames
{
    const TimelineItem* clip;
    std::vector<int> frames; // of the recording; -1 in gaps, which are black
};

class OwnFormatWriter : public ExportWriter
{
public:
    OwnFormatWriter(const ExportSettings& settings, const ProjectContent& content);
    ~OwnFormatWriter();

    // Call it first, with all frames if they come from CopyFrames instead of AddFrame.
    void Open(const std::vector<RecordedFrames>& joined = {});

    void AddFrame(const SharedPicture& frame) override;
    void AddSound(std::span<const int16_t> samples) override;
    // After an error, the file is closed but incomplete.
    void Finish() override;
    int64_t WrittenBytes() const override { return writer.BytesWritten(); }

    // Copies frames of a recording with their cursor and keys, as far as possible without decoding them. -1
    // stands for a black frame. Returns false if the recording is damaged or `progress` has returned false.
    bool CopyFrames(const CString& recording, std::span<const int> frames, const ProgressCallback& progress);

private:
    void Check(bool done) const;

    const ProjectContent& content;
    const ExportedRecording target;
    RecordingWriter writer;
    SharedPicture last;

    bool drawsCaptions = false; // because the player would show them elsewhere or on other pictures
    bool marksClicks = false;   // of any recording
    CString copiedPath;
    std::unique_ptr<RangeCopy> copied; // stays open, because the next clip often shows the same recording
};
