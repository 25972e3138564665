// Where the frames and the sound of an export go. A writer that is destroyed before it has finished leaves
// nothing behind.
#pragma once

#include <functional>
#include <span>

#include "common/files/paths.h"
#include "audio/audioblock.h"
#include "editor/project/content/projectcontent.h"
#include "editor/render/exportsettings.h"
#include "editor/project/content/frameclock.h"
#include "editor/render/frames/picture.h"
#include "framework/geometry.h"

// Ends an export, and is caught by its job. The text is for the user.
struct ExportFailure
{
    CString message;
};
// Names what the disk and the file itself tell of the cause, else the detail.
[[noreturn]] void FailToWrite(const CString& path, const CString& detail = {});

class ExportWriter
{
public:
    virtual ~ExportWriter() = default;

    // The part of the work on a frame that need not wait for the frames before it. Any number of threads may
    // call it at once. AddFrame gets what it returns.
    virtual SharedPicture Prepare(SharedPicture frame) const { return frame; }
    // Each throws an ExportFailure, as the makers below do.
    virtual void AddFrame(const SharedPicture& frame) = 0;
    virtual void AddSound(std::span<const int16_t>) {}
    virtual void Finish() = 0;

    // What it wants. Without a size no frames, without a valid format no sound.
    CSize size;
    double pixelShape = 1; // width over height, as a player shows them
    FrameClock clock;
    PcmFormat sound;
};

// The settings have all their sizes and rates. The content outlives the writer.
std::unique_ptr<ExportWriter> OpenMediaWriter(const ExportSettings& settings, const ProjectContent& content);
std::unique_ptr<ExportWriter> OpenRecordingWriter(const ExportSettings& settings,
                                                  const ProjectContent& content);
std::unique_ptr<ExportWriter> OpenSwfWriter(const ExportSettings& settings);
std::unique_ptr<ExportWriter> OpenAviWriter(const ExportSettings& settings);
// The function is called during every wait for the companion program, and may throw.
std::unique_ptr<ExportWriter> OpenCompanionWriter(const ExportSettings& settings,
                                                  const ProjectContent& content,
                                                  std::function<void()> whileWaiting);

// Whether a film of it would show anything.
bool HasPictures(const ProjectContent& content);
// What the file will have. Nothing when FFmpeg does not know its format.
struct FilmStreams
{
    bool pictures = false, sound = false;
};
FilmStreams StreamsOf(const ExportSettings& settings, const ProjectContent& content);
