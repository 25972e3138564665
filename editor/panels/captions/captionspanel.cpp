/*
 * Lets the user write, style and time the captions of a film, and exchange them with files. The
 * commands work on the selected rows and change the content that the project hands to them, while
 * the panel's own list is a read-only reference to the same captions. A negative start time marks
 * a caption that has no time yet, and the code for overlaps, lengths and export treats it
 * separately. Much of the rest deals with durations: a caption that was cut short by the end of
 * the film gets its usual length back when it moves, and is then fitted to the clips again. That
 * requires the old state to be examined before a change and the limits to be applied after it.
 */
#include "editor/panels/captions/captionspanel.h"

#include <ranges>

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/text/time.h"
#include "editor/dialogs/captions/captiontimingdialog.h"
#include "editor/dialogs/captions/durationdialog.h"
#include "editor/dialogs/captions/texteffectpropertiesdialog.h"
#include "editor/panels/captions/captionfiles.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/mediafiles.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/writefault.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

namespace {

// AddCaptionInOrder moves the play-head on by this time before it adds a caption.
constexpr int64_t InOrderStepMs = 4000;
constexpr int LeastFontHeight = 16, FontsInFrame = 26; // so that a new caption has space for two lines

// Returns whether the caption is short and ends together with a clip. Then the end of the project or a cut
// has probably shortened it.
bool WasShortened(const CaptionItem& caption, const Sequence& sequence)
{
    // The default duration is the limit: whatever lasts at least as long doesn't count as
    // shortened.
    if (caption.durationMs >= CaptionItem().durationMs) return false;
    // Compares frames instead of milliseconds, so ends that differ slightly but lead to the same
    // frame are equal. Clips of all tracks count, not only those with video.
    const int64_t end = sequence.FirstFrameFrom(caption.startMs + caption.durationMs);
    return std::ranges::any_of(sequence.tracks, [&](const Track& track) {
        return std::ranges::any_of(track.items, [&](const TimelineItem& clip) {
            return sequence.FirstFrameFrom(clip.EndMs()) == end;
        });
    });
}

bool WasShortenedByEnd(const CaptionItem& caption, const Sequence& sequence)
{
    // Stricter than WasShortened, which also accepts a cut in the middle of the film. Only the end
    // of the whole sequence counts here.
    return caption.startMs + caption.durationMs == sequence.GetDuration() && WasShortened(caption, sequence);
}

// Returns whether the caption is short and ends when another one starts. Then CaptionTiming has probably
// shortened it.
bool WasShortenedByNext(const CaptionItem& caption, const std::vector<CaptionItem>& captions)
{
    // The times must match exactly. A gap of a single millisecond before the next caption means
    // that it wasn't the reason for the short duration.
    return caption.durationMs < CaptionItem().durationMs &&
           std::ranges::count(captions, caption.startMs + caption.durationMs, &CaptionItem::startMs);
}

// Returns whether other captions begin during this one, like the lines of a text below a title.
bool IsBesideOthers(const CaptionItem& caption, const std::vector<CaptionItem>& captions)
{
    return std::ranges::any_of(captions, [&](const CaptionItem& other) {
        // Both comparisons are strict. A title from 0 to 10000 ms with lines at 2000 and 4000 is
        // beside others, but a caption that starts together with it or exactly at its end doesn't
        // count.
        return other.startMs > caption.startMs && other.startMs < caption.startMs + caption.durationMs;
    });
}

// Gives a moved caption its usual duration back, but lets it end when the next one starts.
void Lengthen(CaptionItem& caption, int64_t usualMs, const std::vector<CaptionItem>& captions)
{
    // With a usual duration of 5000 ms, a caption at 10000 whose next one starts at 13000 gets
    // 3000. Captions that start at the same time set no limit.
    for (const CaptionItem& other : captions)
        if (other.startMs > caption.startMs) usualMs = std::min(usualMs, other.startMs - caption.startMs);
    // The caption is never made shorter here, even if the next one starts before its present end.
    caption.durationMs = std::max(caption.durationMs, usualMs);
}

// Returns whether the project already continues on black for this caption, which is probably intended.
bool OutlastsClips(const CaptionItem& caption, const Sequence& sequence)
{
    // A caption that ends exactly with the sequence is still within the clips, and one without a
    // start time can't outlast them.
    return caption.startMs >= 0 && caption.startMs + caption.durationMs > sequence.GetDuration();
}

// Returns whether another caption at the same place begins after the end of this one, but would begin before
// it with the new duration. Both texts would then be drawn on each other.
bool WouldReachNext(const CaptionItem& caption, int64_t durationMs, const std::vector<CaptionItem>& captions)
{
    // If a caption lasts until 2000 ms and the next starts at 3000, a duration up to 4000 from a
    // start at 0 reaches it, but 3000 doesn't. Captions that overlap already are left out, as the
    // new duration isn't the cause.
    return caption.startMs >= 0 && std::ranges::any_of(captions, [&](const CaptionItem& other) {
               return other.startMs >= caption.startMs + caption.durationMs &&
                      other.startMs < caption.startMs + durationMs &&
                      other.style.displayRect == caption.style.displayRect;
           });
}

// Returns whether both are shown at the same time and place, so that their texts are drawn on each other.
bool CoverEachOther(const CaptionItem& one, const CaptionItem& other)
{
    // Captions that merely follow each other don't overlap: 0 to 2000 and 2000 to 4000 ms is fine.
    // Only an identical rectangle counts as the same place, not a partial overlap.
    return one.startMs >= 0 && other.startMs >= 0 && one.startMs < other.startMs + other.durationMs &&
           other.startMs < one.startMs + one.durationMs && one.style.displayRect == other.style.displayRect;
}

// Gives a caption what has changed in the style of another one, except for the text.
void TakeChanges(CaptionItem& caption, const CaptionStyle& before, const CaptionStyle& now)
{
    // Copies each listed member only if it differs between the old and the chosen style. If the
    // user changes just the text color, the target keeps its own font and alignment. Both branches
    // are void so that the conditional operator accepts them.
    const auto take = [](auto& target, const auto& old, const auto& chosen, auto... members) {
        ((old.*members == chosen.*members ? void() : void(target.*members = chosen.*members)), ...);
    };
    // The display rectangle isn't listed, so every caption keeps its place. A new member of the
    // style must be added here to reach the other selected captions.
    take(caption.style, before, now, &CaptionStyle::align, &CaptionStyle::outlineWidth,
         &CaptionStyle::textColor, &CaptionStyle::backColor, &CaptionStyle::outlineColor,
         &CaptionStyle::transparency, &CaptionStyle::styleName, &CaptionStyle::motionName);
    take(caption.style.font, before.font, now.font, &TextFont::height, &TextFont::weight, &TextFont::italic,
         &TextFont::underline, &TextFont::strikeOut, &TextFont::charSet, &TextFont::face);
    // The former times belonged to another motion, so they aren't carried over to the new one.
    if (before.motionName != now.motionName) caption.motionBeforeMs = caption.motionAfterMs = 0;
}

} // namespace

// Several rows can be selected, which is why many handlers walk through them with
// list.Selected(row). It returns the next selected row, or a negative number after the last.
CaptionsPanel::CaptionsPanel(PageHost& host)
    : RecordListPage(IDD_CAPTIONS, host, "Captions",
                     {.kind = ElementKind::Caption,
                      .columns = {{LoadText(IDS_COLUMN_START_TIME), 100},
                                  {LoadText(IDS_DURATION), 100},
                                  {LoadText(IDS_COLUMN_CAPTION), 100}},
                      .menuId = IDR_CAPTION_MENU,
                      .openCommand = ID_EDIT_CAPTION,
                      .deleteCommand = ID_DELETE_CAPTION,
                      .selectsSeveral = true,
                      .hintPicture = IDB_CAPTIONS_TILE,
                      .hint = "Let your viewers read along.\n\n"
                              "Move the play-head to the moment and click \"Add\",\n"
                              "or import a SubRip, SUB, SAMI or text file."}),
      captions(project.Content().captions)
{
    MenuButton(IDR_CAPTION_MENU, IDS_TIP_CAPTIONS_MENU);
    Tool(ID_ADD_CAPTION, IDB_ADD, "Add", "Add a caption at the play-head");
    Tool(ID_EDIT_CAPTION, IDB_EDIT, "Edit", "Text, font, style and motion of the caption");
    Tool(ID_SET_START_TIME, IDB_SET_TIME, "Set start time", "Let the caption start at the play-head");
    Tool(ID_IMPORT_CAPTIONS, IDB_IMPORT, "Import", "Add the captions of a file");
    Tool(ID_EXPORT_CAPTIONS, IDB_EXPORT, "Export", "Write the captions to a file");
    Tool(ID_DELETE_CAPTION, IDB_REMOVE, "Delete", "Delete the caption");

    OnCommand(ID_ADD_CAPTION, &CaptionsPanel::AddCaption);
    OnCommand(ID_ADD_CAPTION_IN_ORDER, &CaptionsPanel::AddCaptionInOrder);
    OnCommand(ID_EDIT_CAPTION, &CaptionsPanel::EditSelected);
    OnCommand(ID_CAPTION_DISPLAY, &CaptionsPanel::EditSelected);
    OnCommand(ID_DELETE_CAPTION, &CaptionsPanel::DeleteSelected);
    OnCommand(ID_DELETE_ALL_CAPTIONS, &CaptionsPanel::DeleteAll);
    OnCommand(ID_REMOVE_START_TIME, &CaptionsPanel::RemoveStartTime);
    OnCommand(ID_REMOVE_ALL_START_TIMES, &CaptionsPanel::RemoveAllStartTimes);
    OnCommand(ID_SET_START_TIME, &CaptionsPanel::SetStartTime);
    OnCommand(ID_SET_CAPTION_DURATION, &CaptionsPanel::SetDuration);
    OnCommand(ID_BATCH_SET_TIME, &CaptionsPanel::BatchSetTime);
    OnCommand(ID_IMPORT_CAPTIONS, &CaptionsPanel::ImportCaptions);
    OnCommand(ID_EXPORT_CAPTIONS, &CaptionsPanel::ExportCaptions);
}

CString CaptionsPanel::CellText(int row, int column) const
{
    const CaptionItem& caption = captions[row];
    if (column == 2) return caption.style.text;
    const int64_t ms = column == 0 ? caption.startMs : caption.durationMs;
    // A caption without a start time gets an empty cell.
    return ms < 0 ? "" : FormatDuration(ms / 1000.0);
}

// The list of captions.

// Returns the duration of the last caption that didn't have to be short and isn't a title above others.
int64_t CaptionsPanel::UsualDuration() const
{
    // Searches from the end, so the most recent suitable caption wins. If the last one was cut off
    // by the end of the film, the one before it is tried next.
    const auto model = std::ranges::find_if_not(captions | std::views::reverse, [&](auto& caption) {
        return WasShortened(caption, project.GetCurrentSequence()) || WasShortenedByNext(caption, captions) ||
               IsBesideOthers(caption, captions);
    });
    // The end is reached if the list is empty or has no suitable caption. Then the default
    // duration is used.
    return model != captions.rend() ? model->durationMs : CaptionItem().durationMs;
}

// A new caption has the same style as the last one.
CaptionItem CaptionsPanel::NewCaption() const
{
    // A video height of 1080 gives 41, while 360 would give 13 and is raised to 16. The value
    // matters only for the first caption, since later ones take over a style.
    const int fontHeight =
        std::max(LeastFontHeight, project.GetCurrentSequence().videoFormat.height / FontsInFrame);
    CaptionItem caption{.style = {.font = {{.height = -fontHeight, .charSet = DEFAULT_CHARSET}, "Arial"}}};
    if (!captions.empty()) caption.style = captions.back().style;
    caption.durationMs = UsualDuration();
    // Must follow the copying of the style, which also contains the text of the last caption.
    caption.style.text = SkinHost::Get().Look().productName;
    return caption;
}

bool CaptionsPanel::MayAdd() const
{
    // Adding by hand needs an existing text track. The import doesn't call this, because it
    // creates a missing track itself.
    if (project.GetCurrentSequence().FindTrackOfType(TrackType::Text) >= 0) return MayChange();
    AfxMessageBox(IDS_NO_CAPTION_TRACK);
    return false;
}

void CaptionsPanel::AddCaption()
{
    if (MayAdd()) FocusRow(project.InsertCaptionItem(NewCaption()));
}

void CaptionsPanel::AddCaptionInOrder()
{
    const int64_t clipsEndMs = project.GetCurrentSequence().GetDuration();
    if (project.PlayPosition() >= clipsEndMs) {
        AfxMessageBox(IDS_END_REACHED);
        return;
    }
    if (!MayAdd()) return;
    // Moves only after all checks, so that a refusal leaves the play-head where it was. From 10000
    // it goes to 14000 ms, or to 12000 if the clips end there.
    project.SetPlayPosition(std::min(project.PlayPosition() + InOrderStepMs, clipsEndMs));
    AddCaption();
}

void CaptionsPanel::DeleteAll()
{
    if (MayChange()) project.Change([](ProjectContent& content) { content.captions.clear(); });
}

void CaptionsPanel::EditSelected()
{
    const int row = RowToChange();
    if (row < 0) return;
    BringIntoView(row);
    // A caption that moves in is still invisible at its start, so show a later time.
    const CaptionItem& caption = captions[row];
    // Remembered so that the play-head can return after the dialog, whatever the user has chosen
    // there.
    const int64_t ms = project.PlayPosition();
    // For a caption of 4000 ms at 10000, a play-head at its start goes to 12000, the middle. If it
    // is already further inside the caption, it stays.
    if (caption.startMs >= 0 && ms - caption.startMs < ProjectContent::ShortestRecordMs)
        project.SetPlayPosition(ms + caption.durationMs / 2);
    EditStyle(row);
    project.SetPlayPosition(ms);
}

// The other selected captions get the same look.
void CaptionsPanel::EditStyle(int row)
{
    std::vector<int> others;
    // Collects the selected rows after this one.
    for (int other = list.Selected(row); other >= 0; other = list.Selected(other)) others.push_back(other);
    // A real copy, not a reference, because the previews below change the project's captions while
    // the dialog still needs the original state.
    const std::vector<CaptionItem> before = captions;
    TextEffectPropertiesDialog dialog(*this, before[row], host.Libraries());
    RunWithPreview(project, dialog, [&] {
        project.Preview([&](ProjectContent& content) {
            content.captions[row] = dialog.record;
            for (const int other : others) {
                // Starts from the original each time. Otherwise a color that the user tries and
                // then takes back in the dialog would remain in the other captions.
                content.captions[other] = before[other];
                TakeChanges(content.captions[other], before[row].style, dialog.record.style);
            }
        });
    });
}

// Times.

void CaptionsPanel::SetStartTime()
{
    const int row = RowToChange();
    if (row < 0) return;
    // Determined while the caption still has its old times, as it may itself be the model for the
    // duration.
    const int64_t usualMs = UsualDuration();
    project.Change([&](ProjectContent& content) {
        CaptionItem& caption = content.captions[row];
        // Must be asked before the start time changes, since it depends on where the caption has
        // ended so far.
        const bool wasShortened = WasShortenedByEnd(caption, content.sequence);
        caption.startMs = project.ShownFrameMs();
        if (wasShortened) Lengthen(caption, usualMs, content.captions);
        // The last step, because lengthening may go beyond the clips. If they end at 20000 ms, a
        // caption moved to 18000 with 5000 is cut to 2000.
        caption.durationMs = project.DurationWithinClips(caption.startMs, caption.durationMs);
    });
}

void CaptionsPanel::RemoveStartTime()
{
    const int first = RowToChange();
    if (first < 0) return;
    project.Change([&](ProjectContent& content) {
        // The value -1 stands for no start time. Text, style and duration are kept, so the caption
        // can be timed again later.
        for (int row = first; row >= 0; row = list.Selected(row)) content.captions[row].startMs = -1;
    });
}

void CaptionsPanel::RemoveAllStartTimes()
{
    if (!MayChange()) return;
    project.Change([](ProjectContent& content) {
        for (CaptionItem& caption : content.captions) caption.startMs = -1;
    });
}

void CaptionsPanel::SetDuration()
{
    const int first = RowToChange();
    if (first < 0) return;
    DurationDialog dialog(*this, captions[first].durationMs);
    if (dialog.DoModal() != IDOK) return;
    // A number that is entered for a single caption may be meant to lengthen the project.
    const bool isForSeveral = list.Selected(first) >= 0;
    // If the clips end at 60000 ms and 5000 is entered for a caption at 58000, it gets 2000 as one
    // of several but the full 5000 on its own. Captions that already go on after the clips aren't
    // cut either.
    const auto newDuration = [&](const CaptionItem& caption) {
        const int64_t entered = dialog.DurationMs();
        return isForSeveral && !OutlastsClips(caption, project.GetCurrentSequence())
                   ? project.DurationWithinClips(caption.startMs, entered)
                   : entered;
    };
    bool reachesNext = false;
    // Has to run before the change, because WouldReachNext compares the old end with the new one.
    for (int row = first; row >= 0; row = list.Selected(row))
        reachesNext |= WouldReachNext(captions[row], newDuration(captions[row]), captions);
    project.Change([&](ProjectContent& content) {
        for (int row = first; row >= 0; row = list.Selected(row))
            content.captions[row].durationMs = newDuration(content.captions[row]);
    });
    if (reachesNext)
        AfxMessageBox(
            "Some texts now cover each other, because their captions last longer than the time until "
            "the next one. \"Undo\" restores the durations.");
}

void CaptionsPanel::BatchSetTime()
{
    CaptionTimingDialog dialog(*this, captions);
    if (!MayChange() || dialog.DoModal() != IDOK) return;
    CaptionTiming timing = dialog.Timing(list.Selected(), project.PlayPosition());
    timing.usualMs = UsualDuration();
    // The start caption can be the selected one, and there may be no selection. The row must be
    // valid before the captions are accessed with it.
    if (!RequireSelection(timing.first, captions.size())) return;
    // Becomes the first row that had to keep its times, or stays negative if all could be changed.
    int refused = -1;
    const bool hasChanged = project.Change(
        [&](ProjectContent& content) { refused = ApplyWithinClips(timing, content.captions); });
    if (refused < 0) {
        bool isAnySkipped = false;
        // Reads the captions after the change, so those that have just received a start time no
        // longer count as skipped.
        for (int row = timing.first; row <= timing.last; ++row) isAnySkipped |= captions[row].startMs < 0;
        CString message = hasChanged ? "" : "Nothing has changed.\n";
        if (isAnySkipped)
            message += "Captions without a start time were skipped. First give them one with \"Increase in "
                       "order from the start time\".";
        if (!message.empty()) AfxMessageBox(message);
        return;
    }
    FocusRow(refused);
    // Rows count from 0 but the message from 1, so row 4 is called caption 5.
    CString message = Format("Caption %d and those after it keep their times, because it would start before "
                             "the film or last no time.",
                             refused + 1);
    if (timing.mode != CaptionTiming::InOrder)
        message += "\nTo move captions without making them shorter, choose \"Increase in order from the "
                   "start time\". There, -2 means 2 seconds earlier.";
    AfxMessageBox(message);
}

// Calls CaptionTiming::Apply and lets the captions end with the last clip, except for those that already
// lasted longer.
int CaptionsPanel::ApplyWithinClips(const CaptionTiming& timing, std::vector<CaptionItem>& changed) const
{
    const Sequence& sequence = project.GetCurrentSequence();
    // These pointers lead into the vector, so Apply may change captions but must not add or remove
    // any.
    std::vector<CaptionItem*> withinClips, shortened;
    for (int row = timing.first; row <= timing.last; ++row) {
        // Sorted out before Apply, which changes the very times that these questions depend on.
        if (OutlastsClips(changed[row], sequence)) continue;
        withinClips.push_back(&changed[row]);
        // Only this mode moves captions with their length, so only here does a caption that leaves
        // the end of the film get its usual duration back.
        if (timing.mode == CaptionTiming::InOrder && WasShortenedByEnd(changed[row], sequence))
            shortened.push_back(&changed[row]);
    }
    const int refused = timing.Apply(changed);
    // Lengthening waits until all captions have moved, because it needs the new start of the next
    // one. Fitting to the clips comes last, as it has to limit the lengthened ones too.
    for (CaptionItem* caption : shortened) Lengthen(*caption, timing.usualMs, changed);
    for (CaptionItem* caption : withinClips)
        caption->durationMs = project.DurationWithinClips(caption->startMs, caption->durationMs);
    return refused;
}

// Files.

void CaptionsPanel::ImportCaptions()
{
    if (!MayChange()) return;
    const CString path = ChooseOpenFile(
        *this, {{"All caption files (*.txt, *.cap, *.srt, *.smi, *.sub)", "*.txt;*.cap;*.srt;*.smi;*.sub"},
                {"Text (*.txt)", "*.txt"},
                {"CAP (*.cap)", "*.cap"},
                {"SRT (*.srt)", "*.srt"},
                {"SUB (*.sub)", "*.sub"},
                {"SMI (*.smi)", "*.smi"}});
    if (path.empty()) return;
    // Path, model and frame rate are captured as values, so the reading doesn't access the project
    // while it runs. Imported captions take their style and duration from the model, the same that
    // a new caption would have.
    std::optional<Captions> read = AskWithCancel(
        "Loading ...", [path, model = NewCaption(), rate = project.GetCurrentSequence().FrameRate()] {
            return ReadCaptionFile(path, model, rate);
        });
    // No value means that the user has cancelled, which needs no message. An empty list means that
    // the file had nothing usable.
    if (!read) return;
    if (read->empty()) {
        AfxMessageBox("No captions could be read from this file:\n" + path);
        return;
    }
    AddRead(std::move(*read));
}

void CaptionsPanel::AddRead(std::vector<CaptionItem> added)
{
    const int64_t clipsEndMs = project.GetCurrentSequence().GetDuration();
    // A caption is late if it starts with the last frame of the clips or after it. In a project
    // without clips, none is late.
    const auto late = std::ranges::count_if(added, [&](const CaptionItem& caption) {
        return clipsEndMs > 0 && caption.startMs >= project.FrameTimeAt(clipsEndMs - 1);
    });
    if (!late) // otherwise, the project continues after the last clip anyway
        for (CaptionItem& caption : added)
            caption.durationMs = project.DurationWithinClips(caption.startMs, caption.durationMs);

    // Tests a caption of the project against all captions of the file. Those without a start time
    // are never covered, so replacing doesn't delete them.
    const auto isCovered = [&](const CaptionItem& caption) {
        return std::ranges::any_of(added, [&](auto& other) { return CoverEachOther(caption, other); });
    };
    const auto covered = std::ranges::count_if(captions, isCovered);
    const int answer =
        covered ? AfxMessageBox(Format("The film already has captions at the same times and the same place "
                                       "as those of this file: %d.\nReplace them? Otherwise, the texts will "
                                       "cover each other.",
                                       int(covered)),
                                MB_YESNOCANCEL)
                : IDNO;
    // Without a conflict, the answer is "No" and the captions are simply added. Cancelling leaves
    // before the project is touched.
    if (answer == IDCANCEL) return;
    int first = 0;
    project.Change([&](ProjectContent& content) {
        // Must happen before the position is determined: if 3 of 10 captions are replaced, the
        // first new one is in row 7.
        if (answer == IDYES) std::erase_if(content.captions, isCovered);
        first = int(content.captions.size());
        content.captions.insert(content.captions.end(), added.begin(), added.end());
        Sequence& sequence = content.sequence;
        // A missing text track is added within the same change as the captions that need it.
        if (sequence.FindTrackOfType(TrackType::Text) < 0)
            sequence.AddTrack(sequence.TrackCount(), TrackType::Text);
    });
    FocusRow(first);
    // The caller has made sure that the list isn't empty; for an empty one this would be true as
    // well.
    if (std::ranges::all_of(added, [](const CaptionItem& caption) { return caption.startMs < 0; }))
        AfxMessageBox(
            "These captions have no times yet, so the film doesn't show them. Choose \"Set "
            "times in a batch\" in the menu, \"The selected caption\" as the start caption, and enter "
            "the seconds from one to the next as \"Change by\".");
    if (late)
        AfxMessageBox(Format("Captions of this file that begin after the last clip: %d.\nThe film continues "
                             "on black for them. Delete them if the file was made for a longer film.",
                             int(late)));
}

void CaptionsPanel::ExportCaptions()
{
    if (captions.empty()) {
        AfxMessageBox("There are no captions to export.");
        return;
    }
    const CString path =
        ChooseSaveFile(*this, {{"Text file", "*.txt"}, {"Captions file", "*.cap"}, {"SRT file", "*.srt"}});
    if (path.empty()) return;
    const CString bytes = CaptionFileBytes(path, captions);
    // Leaves before anything is written, so an existing file isn't replaced by an empty one.
    if (bytes.empty()) {
        AfxMessageBox("Nothing was written: a caption needs a text, and for a SubRip file a start time.");
        return;
    }
    // There are three results: true for written, false for failed and no value for cancelled.
    // Hence the explicit comparisons below, as a plain negation would also report a cancelled
    // export as an error.
    const std::optional<bool> isWritten = WriteUnlessCancelled(path, bytes);
    if (isWritten == false) AfxMessageBox("This file cannot be written:\n" + path + TakeWriteFault());
    const auto untimed = std::ranges::count_if(captions, [](auto& caption) { return caption.startMs < 0; });
    if (isWritten == true && untimed > 0 && HasExtension(path, ".srt"))
        AfxMessageBox(Format("The SubRip file lacks the captions without a start time: %d.", int(untimed)));
    // The hint is given only if at least one caption has a time that the text file loses.
    if (isWritten == true && untimed < std::ssize(captions) && HasExtension(path, ".txt"))
        AfxMessageBox("The text file contains no times. To keep them, choose the file type \"SRT file\".");
}
