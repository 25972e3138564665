// Exports a copy of the project's content on a worker thread, one file at a time. Use it on the window's
// thread. The file gets its final name when it is complete. After a failure it is deleted, and an existing
// file is unchanged.
#pragma once

#include <functional>
#include <memory>

#include "common/system/progress.h"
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
    CString message; // names the cause of a failure, or the damaged sources of which a film lacks something
};

class ExportJob
{
public:
    ExportJob(const TimelineProject& project, const DrawingLibraries& libraries);
    ~ExportJob(); // Stops without waiting, and onEnd isn't called.

    // These functions return at once. They return false if nothing was started; Result then has the reason,
    // and onEnd isn't called.
    //
    // Exports the whole film.
    bool Run(const ExportSettings& settings);
    // Runs a function on the worker thread. It can do more than render the film.
    using Work = std::function<void(const Production&)>;
    bool RunWork(Work work);
    // Exports the sound of all audio tracks. The extension sets the format.
    bool StartAudioExport(const CString& path);
    // Joins the clips of the first track to a recording or a self-playing file without encoding them. Returns
    // false if not all of them are recordings.
    bool JoinRecordings(const CString& path);
    // Saves the frame at the play position in the size of the sequence.
    bool SaveFrameAsBitmap(const CString& path);

    bool IsRunning() const; // until onEnd
    void Pause();
    void Resume();
    // Returns at once. The result is Done if the file was already complete, and otherwise Stopped.
    void Stop();
    // Waits for the end while the windows keep working. onEnd is called before it returns.
    const ExportResult& Wait();
    // Returns the result of the last job that has ended or could not start.
    const ExportResult& Result() const;
    // Returns the progress of the last job that was started. Cancelling it there has the same effect as Stop.
    // It reaches 100 only after Done.
    std::shared_ptr<JobProgress> Progress() const;

    // They are called on the window's thread. This one is called a few times per second with the progress
    // from 0 to 1, and a small copy of the current frame or null.
    std::function<void(double done, SharedImage frame)> onProgress;
    std::function<void(const ExportResult& result)> onEnd; // called last, so the job may be destroyed in it
    // Also called on the window's thread, at any time of the work. Returns the user's answer to a question
    // with "Yes" and "No". Without it, the answer is "No".
    std::function<bool(const CString& question)> onQuestion;

private:
    class State;
    const std::unique_ptr<State> state;
};
