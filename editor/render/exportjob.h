// Makes one file of a project at a time, on a worker and from a copy of the content. The job belongs to the
// window's thread. Its file takes its name when it is complete, sound and all: whatever else happens, nothing
// of it is left and an older file stays.
#pragma once

#include <functional>
#include <memory>

#include "editor/effects/pixels/pixelimage.h"
#include "editor/render/exportsettings.h"

class TimelineProject;
struct DrawingLibraries;
struct Production;

struct ExportResult
{
    enum Outcome
    {
        Done,
        Failed,
        Stopped
    };

    Outcome outcome = Failed;
    CString message; // of a failure: a sentence for the user that names the cause
};

class ExportJob
{
public:
    ExportJob(const TimelineProject& project, const DrawingLibraries& libraries);
    ~ExportJob(); // as Finish

    // Each of these returns at once. False when nothing was started: Result says why, and onEnd is not
    // called. They clear ProgressCancelled and stop when it is set; ProgressPercent follows them, and is 100
    // only after Done.
    //
    // The whole film, from 0.
    bool Run(const ExportSettings& settings);
    // Work of the caller's own around the film, on the job's worker.
    bool RunWork(std::function<void(const Production&)> work);
    // The film by two other ways, for which the editor has no command: as Motion JPEG without sound, and
    // frame by frame to the companion program, which encodes it. Our own formats go as with Run.
    bool RunToAvi(const ExportSettings& settings);
    bool RunWithCompanion(const ExportSettings& settings);
    // The sound of all audio tracks, in the format of the extension.
    bool StartAudioExport(const CString& path);
    // A recording or self-playing file of the first track's clips, copied as they are packed. False when
    // not all of them are recordings.
    bool JoinRecordings(const CString& path);
    // The frame at the play position, in the sequence's size.
    bool SaveFrameAsBitmap(const CString& path);

    bool IsRunning() const; // until onEnd, Wait or Finish
    void Pause();
    void Resume();
    // Stops the work and waits for its end. onEnd is not called.
    void Finish();
    // Waits for the end while the windows stay alive. onEnd is called before it returns.
    const ExportResult& Wait();
    // Of the last job that has ended or was refused.
    const ExportResult& Result() const;

    // Both are called on the window's thread. The first a few times a second, with the part that is done,
    // from 0 to 1, and a small copy of the current frame, which may be null.
    std::function<void(double done, SharedImage frame)> onProgress;
    std::function<void(const ExportResult& result)> onEnd; // the job's last act: it may be destroyed then

private:
    class State;
    const std::unique_ptr<State> state;
};
