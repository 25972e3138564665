/*
 * Runs a production, shows its progress and then offers the result. Prepare must supply the
 * settings before OnStart uses them. The job answers through callbacks: OnFrameProgress while it
 * works, and OnEnd with the outcome. ShowState resets the shared state (paused, isStopping, done)
 * when the page is prepared and when a production starts or ends. Stopping is only a request:
 * isStopping stays set until OnEnd, so that late progress is ignored and the chosen action isn't
 * carried out.
 */
#include "editor/production/productionpage.h"

#include "common/drawing/fitting.h"
#include "common/files/explorer.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/system/process.h"
#include "common/system/system.h"
#include "common/text/time.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/panels/mediafiles.h"
#include "editor/places.h"
#include "editor/production/formatinfo.h"
#include "editor/production/resource.h"
#include "editor/project/timelineproject.h"
#include "editor/render/export/exportwriter.h"
#include "editor/render/frames/compositor.h"
#include "editor/render/sound/soundmixer.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "media/playerlimits.h"
#include "skin/itemrect.h"
#include "skin/painting/heading.h"
#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr char DiskMessage[] = "Loading ..."; // shown while a disk doesn't respond
constexpr int SoundTimer = 6, SoundPeriod = 200, PlaceholderSize = 64;

bool LosesQuizzes(const ExportSettings& settings, const ProjectContent& content)
{
    // Only recordings and self-playing files keep quizzes. The same test serves the summary before
    // the start and the question at the end.
    const bool keepsThem =
        settings.kind == OutputKind::File &&
        (settings.formatMode == FormatMode::Recording || settings.formatMode == FormatMode::SelfPlaying);
    return !keepsThem && !content.quizItems.empty();
}

// An upright film in the usual size of a phone would be tiny there.
bool IsMostlyBars(CSize film, CSize size)
{
    const CSize shown = PlaceInFrame(film, size).Size();
    // True if the picture covers less than half of the frame. A film of 1080*1920 in 1920*1080 is
    // shown at about 607*1080, nearly a third, so it counts. A film in 4:3 covers three quarters
    // and doesn't. The factor 2.0 also makes the products floating-point, so they can't overflow.
    return 2.0 * shown.cx * shown.cy < double(size.cx) * size.cy;
}

CString Summary(ExportSettings settings, const ProjectContent& content)
{
    const Sequence& sequence = content.sequence;
    if (settings.JoinsRecordings()) return "The recordings of the first track, joined as they are.";
    // Zero in the settings stands for the project's own value.
    const auto either = [](auto chosen, auto own) { return chosen ? chosen : own; };
    CString text = "Length: " + FormatClock(content.GetDuration() + 500);
    if (LosesQuizzes(settings, content)) text += ", no quizzes";
    // This changes only the function's own copy, because the settings are passed by value.
    if (settings.kind == OutputKind::Disk) settings.outputPath = "film.vob";
    const auto [pictures, sound] = StreamsOf(settings, content);
    const CSize size(either(settings.width, sequence.videoFormat.width),
                     either(settings.height, sequence.videoFormat.height));
    const double frameRate = either(settings.frameRate, sequence.FrameRate());
    if (pictures) text += Format("\nVideo: %ld*%ld, %.4g fps", size.cx, size.cy, frameRate);
    const PcmFormat format = SoundFormatOf(sequence, settings.sampleRate, settings.channels);
    if (sound)
        text += Format("\nAudio: %d Hz, %s", format.sampleRate, format.channels == 1 ? "mono" : "stereo");
    // At most one warning is added: black bars come first, then the size, then the frame rate. The
    // last two are only for formats of the catalogue.
    if (pictures && settings.keepShape && IsMostlyBars(FrameSizeOf(sequence), size))
        return text + "\nMostly black bars at this resolution";
    if (!pictures || settings.formatMode != FormatMode::Catalogue) return text;
    if (IsTooLargeForManyPlayers(size, settings.videoEncoder)) return text + "\nToo large for many players";
    if (IsTooFastForManyPlayers(size, frameRate)) text += "\nToo many fps for many players";
    return text;
}

} // namespace

// The returned value only tells whether the job has started. How it ended comes later through
// onEnd.
bool StartProduction(ExportJob& job, const ExportSettings& settings)
{
    return settings.JoinsRecordings() ? job.JoinRecordings(settings.outputPath) : job.Run(settings);
}

bool AskDuringProduction(const CString& question)
{
    // No is the default button, so that a stray Enter agrees to nothing.
    return AfxMessageBox(question, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

void ReportFailure(const ExportResult& result)
{
    AfxMessageBox(result.message.empty() ? LoadText(IDS_OPERATION_FAILED) : result.message);
}

ProductionPage::ProductionPage(TimelineProject& project, const DrawingLibraries& libraries)
    : SkinDialog(IDD_PRODUCTION), project(project),
      action(ReadProfileInt(Places().LogConfigPath(), "AferCreation", "Action")), job(project, libraries)
{
    noCaption = true;
    // Any stored value except the sound becomes DoNothing, so a film never starts out with the
    // computer set to be turned off, even if that number is in the settings file.
    if (action != RemindBySound) action = DoNothing;
    Choice(IDC_ACTION_AFTER, action);
    OnControl(IDC_ACTION_AFTER, CBN_SELCHANGE, &ProductionPage::OnActionChanged);
    OnCommand(IDC_BROWSE_SOUND, &ProductionPage::OnBrowseSound);
    OnCommand(IDC_PLAY_SOUND, &ProductionPage::OnPlay);
    OnMessage(WM_TIMER, &ProductionPage::OnTimer);
    OnCommand(IDC_START_PRODUCTION, &ProductionPage::OnStart);
    OnCommand(IDC_PAUSE_PRODUCTION, &ProductionPage::OnPause);
    job.onProgress = [this](double part, SharedImage frame) { OnFrameProgress(part, std::move(frame)); };
    job.onEnd = [this](const ExportResult& result) { OnEnd(result); };
    job.onQuestion = AskDuringProduction;
}

bool ProductionPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    ShowSoundState();
    // The timer keeps running while the page is hidden, which lets OnTimer stop a sound that no
    // longer has a visible button.
    SetTimer(*this, SoundTimer, SoundPeriod, nullptr);
    return false;
}

void ProductionPage::Prepare(const ExportSettings& chosen)
{
    // The page works on its own copy. This runs each time the third step is entered, so the
    // summary follows changes made after going back.
    settings = chosen;
    const bool isDisc = settings.kind == OutputKind::Disk;
    placeholder = LoadFormatImage(isDisc ? "IconDisc" : settings.noVideo ? "IconSound" : "IconFilm");
    SetItemText(IDC_SUMMARY_FILE,
                isDisc ? "DVD " + settings.dvdLabel : GetFileNameOfPath(settings.outputPath));
    SetItemText(IDC_SUMMARY_TEXT, Summary(settings, project.Content()));
    ShowState(IDS_READY);
}

// Painting.

void ProductionPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawHeadings(*this, dc, {IDC_SUMMARY_HEADING});
    PaintPreview(dc);
    PaintBar(dc);
}

void ProductionPage::PaintPreview(const CDC& dc) const
{
    const CRect place = ItemRect(*this, IDC_PRODUCTION_PREVIEW);
    if (!RectVisible(dc, &place)) return;
    dc.FillSolidRect(place, RGB(0, 0, 0));
    const CPoint center = place.Center();
    // OnFrameProgress has already scaled the picture to fit, so it only needs centring here.
    if (preview.IsValid())
        ShowImage(dc, center.x - preview.Width() / 2, center.y - preview.Height() / 2, preview);
    else if (const int size = Scale(PlaceholderSize); placeholder)
        DrawPicture(dc, *placeholder, CRect(center - CPoint(size / 2, size / 2), CSize(size, size)));
}

void ProductionPage::PaintBar(const CDC& dc) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect bar = ItemRect(*this, IDC_PRODUCTION_BAR), inside = bar.Shrunk(Scale(2));
    if (!RectVisible(dc, &bar)) return;
    {
        // The inner block ends the smooth graphics before the text is drawn on the same device
        // context.
        SmoothGraphics graphics(dc, bar);
        graphics.FillRoundRect(bar, Scale(4), {look.fieldColor, look.fieldColor});
        // At half of the work, an inner width of 300 gives 150 filled pixels. The radius is at
        // most half the width, so that the first narrow pieces can still be drawn.
        if (const int width = int(inside.Width() * done); width > 0)
            graphics.FillRoundRect(CRect(inside.TopLeft(), CSize(width, inside.Height())),
                                   std::min(width / 2, Scale(3)), look.progress);
    }
    // An idle page shows no percentage until a film is complete. Then done is 1, and 100.0 % stays
    // visible.
    if (!IsRunning() && done == 0) return;
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.titleColor);
    dc.DrawText(Format("%.1f %%", done * 100), bar, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

// Action after the production.

void ProductionPage::OnActionChanged()
{
    // Copies the selection of the list into action, so it must come before the tests below.
    UpdateData(true);
    // Turning off the computer is only for this film.
    if (action != ShutDown) WriteProfileInt(Places().LogConfigPath(), "AferCreation", "Action", action);
    ShowWindow(Item(IDC_SHUT_DOWN_NOTE), action == ShutDown ? SW_SHOW : SW_HIDE);
    // A sound that is being tried out must end here, because the next call may hide the button
    // that stops it.
    reminder.Stop();
    ShowSoundState();
}

void ProductionPage::OnBrowseSound()
{
    const CString path = ChooseOpenFile(GetAncestor(*this, GA_ROOT), {{"WAV (*.wav)", "*.wav"}});
    if (path.empty()) return;
    reminder.Stop();
    reminder.SetFile(path);
    ShowSoundState();
}

void ProductionPage::OnPlay()
{
    // One button plays and stops. If playing fails, the message depends on whether a file was
    // chosen at all.
    if (reminder.IsPlaying())
        reminder.Stop();
    else if (!reminder.Play())
        AfxMessageBox(reminder.File().empty() ? LoadText(IDS_SELECT_REMINDER_SOUND) : SoundFault());
    ShowSoundState();
}

CString ProductionPage::SoundFault() const
{
    return "This sound cannot be played. Please choose another one:\n" + reminder.File();
}

// Tests the page's own style bit, because IsWindowVisible is also false if only a parent is
// hidden, as an owned dialog is while its owner is minimised.
void ProductionPage::OnTimer()
{
    if (!reminder.IsPlaying()) return;
    // If the page was closed, its button for stopping the sound is gone. But while the editor is minimised,
    // the sound continues, because it is most useful then.
    if (!(GetWindowLongW(*this, GWL_STYLE) & WS_VISIBLE)) reminder.Stop();
    reminder.Repeat();
    // If the sound has ended or was stopped above, the button must read "Play" again.
    if (!reminder.IsPlaying()) ShowSoundState();
}

void ProductionPage::ShowSoundState()
{
    SetItemText(IDC_SOUND_FILE, GetFileNameOfPath(reminder.File()));
    SetItemText(IDC_PLAY_SOUND, reminder.IsPlaying() ? "Stop" : "Play");
    for (const int id : {IDC_SOUND_FILE_LABEL, IDC_SOUND_FILE, IDC_BROWSE_SOUND, IDC_PLAY_SOUND})
        ShowWindow(Item(id), action == RemindBySound ? SW_SHOW : SW_HIDE);
}

// Production.

void ProductionPage::OnStart()
{
    // One button starts and stops. During a production it asks whether to cancel, and once a stop
    // has been requested, further clicks do nothing.
    if (isStopping) return;
    if (IsRunning()) {
        Cancel();
        return;
    }
    // The sound has to be chosen now, because the user may be away when the film is ready.
    if (action == RemindBySound && reminder.File().empty()) {
        AfxMessageBox(IDS_SELECT_REMINDER_SOUND);
        return;
    }
    if (!Start()) return ReportFailure(job.Result());
    // This must follow Start, because ShowState asks whether the job is running to label and
    // enable the buttons.
    ShowState(IDS_PREPARING);
}

bool ProductionPage::Start()
{
    // The disc object outlives its production, because OnEnd asks it for the files. It is dropped
    // only when the next one starts.
    disc.reset();
    if (settings.kind != OutputKind::Disk) return StartProduction(job, settings);
    // The work gets its own copy of the step, while the one in disc stays with the page.
    return job.RunWork(
        [step = disc.emplace(settings)](const Production& production) { step.Run(production); });
}

// A slow disk may delay the end, and the file may just have been completed. OnEnd gets the truth.
void ProductionPage::Stop()
{
    job.Stop();
    isStopping = true;
    SetItemText(IDC_PRODUCTION_STATUS, "Stopping ...");
    // The focus moves before the button is disabled, because a disabled control that keeps it
    // would leave the keyboard without effect.
    if (GetFocus() == Item(IDC_PAUSE_PRODUCTION)) SetFocus(Item(IDC_START_PRODUCTION));
    EnableWindow(Item(IDC_PAUSE_PRODUCTION), FALSE);
}

void ProductionPage::OnPause()
{
    if (!IsRunning()) return;
    paused = !paused;
    paused ? job.Pause() : job.Resume();
    SetItemText(IDC_PAUSE_PRODUCTION, LoadText(paused ? IDS_CONTINUE : IDS_PAUSE));
    ShowRunningStatus();
}

void ProductionPage::ShowRunningStatus()
{
    const CString status = paused ? "Paused" : LoadText(RunsDiscTools() ? IDS_BURNING : IDS_CREATING);
    // This runs at each report of progress, so the text is set only when it differs, which avoids
    // flicker.
    if (status != ItemText(IDC_PRODUCTION_STATUS)) SetItemText(IDC_PRODUCTION_STATUS, status);
    if (!RunsDiscTools() || paused) return;
    // External tools can't be paused.
    if (GetFocus() == Item(IDC_PAUSE_PRODUCTION)) SetFocus(Item(IDC_START_PRODUCTION));
    EnableWindow(Item(IDC_PAUSE_PRODUCTION), FALSE);
}

void ProductionPage::OnFrameProgress(double part, SharedImage frame)
{
    // A report that arrives after the request to stop would replace "Stopping ..." and move the
    // bar on.
    if (isStopping) return;
    done = std::clamp(part, 0.0, 1.0);
    ShowRunningStatus();
    // A report may come without a picture; the last one then stays. Scaling here instead of in
    // OnPaint means that a repaint only copies it.
    if (frame) {
        const CRect fitted =
            FitInto(CSize(frame->Width(), frame->Height()), ItemRect(*this, IDC_PRODUCTION_PREVIEW));
        preview = Scaled(*frame, fitted.Width(), fitted.Height());
    }
    Invalidate();
}

// Used before and at the start of a production.
void ProductionPage::ShowState(int statusText)
{
    paused = isStopping = false;
    done = 0;
    // Without a running job, the placeholder returns. OnEnd therefore saves the last frame before
    // it calls this.
    if (!IsRunning()) preview = {};
    SetItemText(IDC_PRODUCTION_STATUS, LoadText(statusText));
    SetItemText(IDC_START_PRODUCTION, LoadText(IsRunning() ? IDS_STOP : IDS_START));
    SetItemText(IDC_PAUSE_PRODUCTION, LoadText(IDS_PAUSE));
    if (GetFocus() == Item(IDC_PAUSE_PRODUCTION)) SetFocus(Item(IDC_START_PRODUCTION));
    // Joining recordings can't be paused.
    EnableWindow(Item(IDC_PAUSE_PRODUCTION), IsRunning() && !settings.JoinsRecordings());
    Invalidate();
    // Comes last, because the wizard's buttons depend on whether the job is running now.
    onStartOrStop();
}

bool ProductionPage::MayLeave()
{
    if (!IsRunning()) return true;
    // Cancel also returns false if the job ended while the question was open. OnEnd has then
    // already handled the result, so the caller must not close the wizard as cancelled.
    if (!isStopping && !Cancel()) return false;
    // From here on, the end of the job must no longer reach a page that is about to close.
    job.onEnd = nullptr;
    return true;
}

bool ProductionPage::Cancel()
{
    // If the production ends while the question is open, the result is handled after the answer.
    const auto onEnd = std::exchange(job.onEnd, [](const ExportResult&) {});
    const CString warning = IsBurning() ? "\n" + LoadText(IDS_DISC_IS_LOST) : "";
    job.Progress()->isAsking = true; // so that it replaces no older film
    const bool isCancelled =
        AfxMessageBox(LoadText(IDS_CANCEL_PRODUCTION) + warning, MB_YESNO | MB_DEFBUTTON2) == IDYES;
    // Restored before the test below. If the job is still running, its end arrives through the
    // callback; if it ended during the question, OnEnd is called directly with the stored result.
    job.onEnd = onEnd;
    if (!IsRunning()) {
        isStopping = isCancelled; // the file is complete, but nothing more shall happen
        OnEnd(job.Result());
        return false;
    }
    if (isCancelled) Stop();
    // Cleared only after Stop, so that after a yes the job can't replace the older film before it
    // learns of the request.
    job.Progress()->isAsking = false;
    return isCancelled;
}

void ProductionPage::OnEnd(const ExportResult& result)
{
    // ShowState clears both the picture and isStopping, so they are saved first. The picture
    // returns only if the film is complete.
    PixelImage lastFrame = std::move(preview);
    const bool wasStopped = isStopping;
    ShowState(IDS_READY);
    if (result.outcome == ExportResult::Failed) ReportFailure(result);
    // A failure has been reported by now, and a stopped production needs no message. The page is
    // ready for another start.
    if (result.outcome != ExportResult::Done) return;
    preview = std::move(lastFrame);
    done = 1;
    // If the computer were shut down, nobody would learn that the film lacks something.
    if (!wasStopped && (action != ShutDown || result.message.empty())) CarryOutAction();
    // Asks first, because the folder would hide the question, and plays last, because it would hide the film.
    CString question = LoadText(IDS_PLAY_PRODUCTION);
    if (LosesQuizzes(settings, project.Content()))
        question = LoadText(IDS_QUIZZES_ARE_LOST) + "\n" + question;
    // Each notice is put in front of the text so far. In the end, a fault of the sound comes
    // first, then the job's message, the lost quizzes and the question.
    if (!result.message.empty()) question = result.message + "\n\n" + question;
    // CarryOutAction has already tried to play the sound, so silence at this point means that it
    // failed.
    if (!wasStopped && action == RemindBySound && !reminder.IsPlaying())
        question = SoundFault() + "\n" + question;
    const bool plays = AfxMessageBox(question, MB_OKCANCEL) == IDOK;
    AskWithCancel(DiskMessage, [path = disc ? disc->Result() : settings.outputPath](
                                   const std::stop_token& stop) { return OpenFolderSelectFile(path, stop); });
    // For a disc, the folder shows the result of the whole work, while its title file is what gets
    // played.
    if (plays) Play(disc ? disc->TitleFile() : settings.outputPath);
    reminder.Stop();
    // Must stay last, because it closes the wizard.
    onFinished();
}

// The computer is shut down only if there are no unsaved changes or saving them succeeds.
// ShutdownWindows returns zero on success; another person's session gets a message of its own, and
// other errors share a general one.
void ProductionPage::CarryOutAction()
{
    if (action == RemindBySound) reminder.Play();
    ShowSoundState();
    if (action != ShutDown) return;
    // While shutting down, Windows doesn't wait for a question about unsaved changes.
    if (project.HasUnsavedChanges() && !project.Save())
        AfxMessageBox("The computer is left on, because the project's last changes could not be saved:\n" +
                      project.Files().Path() + TakeWriteFault());
    else if (const DWORD error = ShutdownWindows())
        AfxMessageBox(error == OthersAreLoggedOn
                          ? "The computer is left on, because another person is logged on."
                          : "Windows has refused to shut down the computer.");
}

// A self-playing file is opened by Windows itself. Other films go to the player in the program
// folder, or to the editor's own preview if the player is missing or doesn't start.
void ProductionPage::Play(const CString& film)
{
    const CString player = Places().programFolder + "\\tolvex\\Tolvex.exe";
    if (settings.formatMode == FormatMode::SelfPlaying) {
        // The comparison with false leaves out a missing answer, so a user who gave up waiting
        // gets no error message.
        if (AskWithCancel(DiskMessage, [=] { return OpenWithWindows(film); }) == false)
            AfxMessageBox("This file could not be started:\n" + film);
    } else if (!FileExists(player) || !LaunchProgram(player, {film})) {
        PreviewMediaFile(film);
    }
}
