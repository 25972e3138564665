// Writes a recording in our own format. The cursor, clicks, keys and caption are stored separately from the
// pictures, so that the editor can change them.
#pragma once

#include <map>

#include "audio/captureparams.h"
#include "recfile/recordingwriter.h"
#include "recorder/capture/writing/recordingtarget.h"

CaptureParams MakeCaptureParams(const RecorderSettings& settings, const CString& path, const CRect& area);

class OwnFormatTarget : public RecordingTarget
{
public:
    OwnFormatTarget(const RecorderSettings& settings, const CRect& area) : settings(settings), area(area) {}

    bool Open(const CString& path) override;
    Result AddFrame(const CapturedFrame& frame) override;
    bool AddSound(std::span<const int16_t> samples) override;
    int64_t BytesWritten() const override { return writer.BytesWritten(); }
    int64_t BytesToComplete() const override;
    [[nodiscard]] bool Close() override;
    CString File() const override { return file; }

    RecordingWriter writer;

private:
    bool BeginSound();
    CursorState CursorOf(const InputState& input);
    int KeysOf(const InputState& input);

    const RecorderSettings& settings;
    const CRect area;
    CString path, file;
    CPoint arrowSpot; // the hot spot of the first shape
    std::map<const CursorShape*, int> shapes;
    std::map<CString, int> keys;
};
