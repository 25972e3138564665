/*
 * Turns the timeline into files. Run refuses an empty timeline; then the wizard works in its own
 * dialog, while the other outputs ask for a target or settings and hand a start function to
 * Produce, which runs one ExportJob behind a progress window. If Produce returns nothing, its
 * callers add no message of their own. The settings of the last quick output stay in the object
 * and are merged with the project's current ones the next time.
 */
#include "editor/app/productioncommands.h"

#include "common/files/explorer.h"
#include "editor/app/resource.h"
#include "editor/production/outputpaths.h"
#include "editor/production/outputwizarddialog.h"
#include "editor/production/quickoutputdialog.h"
#include "editor/project/timelineproject.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/windows/askwithcancel.h"

static constexpr char DiskMessage[] = "Loading ..."; // shown while a disk doesn't respond

static void ShowInFolder(const CString& path)
{
    // The path is copied into the task, which therefore doesn't depend on the caller's string.
    AskWithCancel(DiskMessage,
                  [path](const std::stop_token& stop) { return OpenFolderSelectFile(path, stop); });
}

// The main window binds these ids to Run, so a new command needs an entry here as well as a case
// there.
std::vector<int> ProductionCommands::Ids()
{
    return {ID_PRODUCE_AND_SHARE, ID_QUICK_RECORDING_OUTPUT, ID_QUICK_EXE_OUTPUT,      ID_QUICK_SWF_OUTPUT,
            ID_EXPORT_AUDIO,      ID_EXPORT_FRAME,           ID_OPEN_PRODUCTION_FOLDER};
}

void ProductionCommands::Run(int command)
{
    // Comes before the check for an empty timeline, because earlier films can be looked at without
    // a clip.
    if (command == ID_OPEN_PRODUCTION_FOLDER) {
        AskWithCancel(DiskMessage, [folder = ProductionFolder()](const std::stop_token& stop) {
            return OpenFolderInExplorer(folder, stop);
        });
        return;
    }
    if (project.GetDuration() == 0) {
        AfxMessageBox("There is nothing to produce yet. Please add a clip to the timeline first.");
        return;
    }
    switch (command) {
    case ID_PRODUCE_AND_SHARE:
        return ProduceAndShare();
    case ID_QUICK_RECORDING_OUTPUT:
        return QuickOutput(FormatMode::Recording);
    case ID_QUICK_EXE_OUTPUT:
        return QuickOutput(FormatMode::SelfPlaying);
    case ID_QUICK_SWF_OUTPUT:
        return QuickOutput(FormatMode::Swf);
    case ID_EXPORT_AUDIO:
        return ExportAudio();
    case ID_EXPORT_FRAME:
        return ExportFrame();
    }
}

void ProductionCommands::ProduceAndShare()
{
    // The wizard starts with the play position at 0. The user's position is put back however the
    // dialog ends.
    const int64_t position = project.PlayPosition();
    project.SetPlayPosition(0);
    OutputWizardDialog(project, libraries, owner).DoModal();
    project.SetPlayPosition(position);
}

void ProductionCommands::QuickOutput(FormatMode mode)
{
    const ExportSettings own = SettingsOf(project.Content());
    const CString projectPath = project.Files().Path();
    // What was entered for one project would change another one without a word.
    ExportSettings settings = quickOutput && projectPath == projectAtQuickOutput ? *quickOutput : own;
    // The project may have changed since the last production. If it had to be created fully then, nobody has
    // chosen that.
    settings.createFully = own.createFully || (settings.createFully && !defaultsAtQuickOutput.createFully);
    // A value entered last time survives only while the project's own value is unchanged. If 1280
    // x 720 was entered for a project of 1920 x 1080, it stays until the project gets another
    // size. Width and height are replaced together, as a mixture would distort the picture's
    // proportions. At the first output, `settings` equals `own`, so nothing changes here.
    if (own.width != defaultsAtQuickOutput.width || own.height != defaultsAtQuickOutput.height) {
        settings.width = own.width;
        settings.height = own.height;
    }
    if (own.frameRate != defaultsAtQuickOutput.frameRate) settings.frameRate = own.frameRate;
    if (own.sampleRate != defaultsAtQuickOutput.sampleRate) settings.sampleRate = own.sampleRate;
    if (own.channels != defaultsAtQuickOutput.channels) settings.channels = own.channels;
    settings.formatMode = mode;
    if (QuickOutputDialog(settings, project.Content(), owner).DoModal() != IDOK) return;
    // Remembered before the production starts, so the entries are also there after a failure.
    // Canceling the dialog keeps the older ones.
    quickOutput = settings;
    defaultsAtQuickOutput = own;
    projectAtQuickOutput = projectPath;
    const char* const message = mode == FormatMode::SelfPlaying ? "Creating EXE file ..." : "Creating ...";
    const std::optional<CString> losses =
        Produce(message, [&](ExportJob& job) { return StartProduction(job, settings); });
    if (!losses) return;
    ShowInFolder(settings.outputPath);
    const bool losesQuizzes = mode == FormatMode::Swf && !project.Content().quizItems.empty();
    AfxMessageBox((losses->empty() ? CString() : *losses + "\n\n") +
                  (losesQuizzes ? LoadText(IDS_QUIZZES_ARE_LOST) + "\n" : CString()) +
                  LoadText(IDS_OPERATION_COMPLETED));
}

void ProductionCommands::ExportAudio()
{
    const CString path = ChooseTarget({"MP3 (*.mp3)", "*.mp3"});
    if (path.empty()) return;
    const std::optional<CString> losses =
        Produce(LoadText(IDS_WORKING_ON_AUDIO), [&](ExportJob& job) { return job.StartAudioExport(path); });
    if (!losses) return;
    ShowInFolder(path);
    if (!losses->empty()) AfxMessageBox(*losses);
}

// Shows neither the folder nor a final message, unlike the other outputs.
void ProductionCommands::ExportFrame()
{
    if (const CString path = ChooseTarget({"BMP (*.bmp)", "*.bmp"}); !path.empty())
        Produce(LoadText(IDS_CREATING), [&](ExportJob& job) { return job.SaveFrameAsBitmap(path); });
}

CString ProductionCommands::ChooseTarget(const FileFilter& filter) const
{
    const CString path = ChooseSaveFile(owner, {filter});
    return !path.empty() && CheckNotASource(project.Content(), path) ? path : CString();
}

std::optional<CString> ProductionCommands::Produce(const CString& message,
                                                   const std::function<bool(ExportJob&)>& start)
{
    ProgressDialog progress(owner);
    progress.message = message;
    progress.showCancel = true;
    ExportJob job(project, libraries);
    job.onEnd = [&](const ExportResult&) {
        // The job may end before the window has been created or after it has closed, hence the
        // check.
        if (progress.Exists()) progress.CloseProgress();
    };
    job.onQuestion = AskDuringProduction;
    // If the start fails, no window opens, and the job's result alone decides what is reported.
    if (start(job)) {
        progress.job = job.Progress();
        progress.DoModal();
    }
    // IsRunning must be tested first, because progress.job is set only after a successful start.
    if (job.IsRunning() && progress.job->isCancelled) return {}; // it ends without the editor
    if (job.IsRunning()) { // the window may close at 100% before the job has reported its end
        // The progress window is gone by now, so the owner is disabled to keep the user from
        // working in it during the wait.
        EnableWindow(owner, FALSE);
        job.Wait();
        EnableWindow(owner, TRUE);
    }
    // Only a failure is reported. A canceled job returns nothing without a message.
    if (job.Result().outcome == ExportResult::Failed) ReportFailure(job.Result());
    if (job.Result().outcome != ExportResult::Done) return {};
    return job.Result().message;
}
