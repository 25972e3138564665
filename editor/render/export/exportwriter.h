// The interface for writing the frames and the sound of an export. A writer that is destroyed before Finish
// deletes its file.
#pragma once

#include <span>

#include "common/files/paths.h"
#include "audio/audioblock.h"
#include "editor/project/content/projectcontent.h"
#include "editor/render/exportsettings.h"
#include "editor/project/content/frameclock.h"
#include "editor/render/frames/picture.h"
#include "framework/geometry.h"

// Thrown to end an export, and caught by its job. The message is for the user.
struct ExportFailure
{
    CString message;
    bool isFilmKept = false; // The film is complete, but has another name, which the message contains.
};
// Throws an ExportFailure that names the cause: a missing folder, a full disk, a locked file, or otherwise
// the given detail.
[[noreturn]] void FailToWrite(const CString& path, const CString& detail = {});

class ExportWriter
{
public:
    virtual ~ExportWriter() = default;

    // Converts a frame for AddFrame. It must not depend on previous frames, because any number of threads may
    // call it at the same time.
    virtual SharedPicture Prepare(SharedPicture frame) const { return frame; }
    // These functions throw an ExportFailure, and so do the functions below that create writers.
    virtual void AddFrame(const SharedPicture& frame) = 0;
    virtual void AddSound(std::span<const int16_t>) {}
    virtual void Finish() = 0;
    // Returns how large the file is so far, or 0 if its size is limited anyway.
    virtual int64_t WrittenBytes() const { return 0; }
    // Called by Finish when only the final name of the file is missing. It may throw to discard the file.
    std::function<void()> beforeKeep = [] {};
    // Called by Finish if that takes long, with the finished part of its work from 0 to 1. May throw, too.
    std::function<void(double part)> onFinishing = [](double) {};

    // What the writer needs. Without a size, it gets no frames, and without a valid format no sound.
    CSize size;
    double pixelShape = 1; // width divided by height, when it is played
    FrameClock clock;
    PcmFormat sound;
    double filmShare = 1; // of the whole work; the rest is done by Finish
};

// The settings must contain all sizes and rates. The content must exist longer than the writer.
std::unique_ptr<ExportWriter> OpenMediaWriter(const ExportSettings& settings, const ProjectContent& content);
std::unique_ptr<ExportWriter> OpenRecordingWriter(const ExportSettings& settings,
                                                  const ProjectContent& content);
std::unique_ptr<ExportWriter> OpenSwfWriter(const ExportSettings& settings);

// Returns whether the project has any visible content.
bool HasPictures(const ProjectContent& content);
// Returns which streams the file will have. There are none if it can't be written.
struct FilmStreams
{
    bool pictures = false, sound = false;
};
FilmStreams StreamsOf(const ExportSettings& settings, const ProjectContent& content);
