// The last step of the wizard. It starts, pauses and stops the production, shows its progress, and runs the
// action that the user has selected for the end.
#pragma once

#include "common/drawing/images.h"
#include "editor/production/disc/dvdstep.h"
#include "editor/production/soundreminder.h"
#include "editor/render/exportjob.h"
#include "skin/skindialog.h"

// Joins or renders, depending on the settings. Returns false if nothing was started.
bool StartProduction(ExportJob& job, const ExportSettings& settings);
void ReportFailure(const ExportResult& result);
bool AskDuringProduction(const CString& question); // for ExportJob::onQuestion

class ProductionPage : public SkinDialog
{
public:
    ProductionPage(TimelineProject& project, const DrawingLibraries& libraries);

    // Sets what Start will produce.
    void Prepare(const ExportSettings& settings);
    bool IsRunning() const { return job.IsRunning(); }
    // Returns whether the user may leave this page. If a production is running, asks whether to stop it.
    // After "Yes", the production ends in the background and no longer reports to this page.
    bool MayLeave();

    std::function<void()> onStartOrStop;
    std::function<void()> onFinished; // called when the user has seen that the file is complete

private:
    enum Action
    {
        RemindBySound,
        ShutDown,
        DoNothing
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void PaintPreview(const CDC& dc) const;
    void PaintBar(const CDC& dc) const;

    void OnActionChanged();
    void OnBrowseSound();
    void OnPlay();
    void OnTimer();
    void ShowSoundState();
    CString SoundFault() const; // for a message

    void OnStart();
    bool Start();
    void OnPause();
    // Asks the user, and stops the production after "Yes". Returns false if it continues or is complete.
    bool Cancel();
    void Stop();
    bool RunsDiscTools() const { return disc && done > DvdStep::VideoPart; }
    // Returns true as soon as the disc tools run, because burning can start at any moment.
    bool IsBurning() const { return RunsDiscTools() && settings.dvdBurn; }
    void OnFrameProgress(double part, SharedImage frame);
    void OnEnd(const ExportResult& result);
    void ShowState(int statusText);
    void ShowRunningStatus();
    void CarryOutAction();
    void Play(const CString& film);

    TimelineProject& project;
    ExportSettings settings;
    std::optional<DvdStep> disc; // set if the last production was for a disc
    int action = DoNothing;
    SoundReminder reminder;

    bool paused = false, isStopping = false;
    double done = 0;
    PixelImage preview; // scaled to its visible size
    ImagePtr placeholder;
    ExportJob job;
};
