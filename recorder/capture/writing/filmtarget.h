// Encodes the recording directly to a film. The cursor, clicks, keys and caption are drawn on its pictures.
#pragma once

#include <algorithm>

#include "recfile/overlays/recordingoverlays.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/capture/writing/recordingtarget.h"

class FilmTarget : public RecordingTarget
{
public:
    FilmTarget(const RecorderSettings& settings, CSize size) : settings(settings), size(size) {}

    bool Open(const CString& path) override;
    Result AddFrame(const CapturedFrame& frame) override;
    bool AddSound(std::span<const int16_t> samples) override { return film.AddSound(samples); }
    int64_t BytesWritten() const override { return film.BytesWritten(); }
    int64_t BytesToComplete() const override { return std::max(closedBytes, film.BytesWritten()); }
    [[nodiscard]] bool Close() override;
    [[nodiscard]] bool Complete(const ProgressCallback& progress) override;
    CString File() const override { return isJoined ? path : isEmpty ? "" : film.PicturesFile(); }

private:
    void Compose(const InputState& input);
    void DrawPointer(const InputState& input) const;

    const RecorderSettings& settings;
    const CSize size;
    CString path;
    bool isJoined = false, isEmpty = false;
    int64_t closedBytes = 0; // the size of the film when it was closed
    FilmWriter film;
    CHandle unfinished; // keeps other recorders from completing the closed film
    RecordingOverlays overlays;
    SharedCanvas screen;
    std::optional<DibCanvas> canvas;
    InputState shown;
    int frames = 0;
    int64_t composedAt = 0; // milliseconds since the film's start
};
