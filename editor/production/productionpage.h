// The wizard's last step: it starts, pauses and stops the production, shows how far it is, and does what the
// user has chosen for its end.
#pragma once

#include "common/drawing/images.h"
#include "editor/production/disc/dvdstep.h"
#include "editor/production/soundreminder.h"
#include "editor/render/exportjob.h"
#include "skin/skindialog.h"

// Joins or renders, as the settings say. False when nothing was started.
bool StartProduction(ExportJob& job, const ExportSettings& settings);
void ReportFailure(const ExportResult& result);

class ProductionPage : public SkinDialog
{
public:
    ProductionPage(TimelineProject& project, const DrawingLibraries& libraries);

    // What Start will produce.
    void Prepare(const ExportSettings& settings);
    bool IsRunning() const { return job.IsRunning(); }
    // A running production is stopped when the user agrees.
    bool MayLeave();

    std::function<void()> onStartOrStop;
    std::function<void()> onFinished; // the file is there, and the user has seen that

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

    void OnStart();
    bool Start();
    void OnPause();
    // Asks the user, and stops the production after "Yes".
    bool Cancel();
    bool RunsDiscTools() const { return disc && done > DvdStep::VideoPart; }
    // From the disc's tools on: the burner itself follows them at any moment.
    bool IsBurning() const { return RunsDiscTools() && settings.dvdBurn; }
    void OnFrameProgress(double part, SharedImage frame);
    void OnEnd(const ExportResult& result);
    void ShowState(int statusText);
    void ShowRunningStatus();
    void CarryOutAction();
    void OfferToPlay(const CString& film);

    TimelineProject& project;
    ExportSettings settings;
    std::optional<DvdStep> disc; // of the last start, when that was for one
    int action = DoNothing;
    SoundReminder reminder;

    bool paused = false;
    double done = 0;
    PixelImage preview; // in the size that it is shown in
    ImagePtr placeholder;
    ExportJob job;
};
