/*
 * Shows either the chooser with the effect types or the settings of the selected effect, with its
 * clip's picture and a frame on it; showsSettings tells which. A new selection goes through
 * FollowSelection, which builds the rows, while Refill only updates them if the type is the same.
 * Changes by the user go the other way: the rows give a changed copy, PreviewEffect writes it into
 * the project, and CommitChange completes the step. The project owns the effects, and they are
 * found by track and index.
 */
#include "editor/panels/effects/effectspanel.h"

#include "editor/dialogs/effects/effectarea.h"
#include "editor/dialogs/effects/effectpropertiesdialog.h"
#include "editor/dialogs/pictures/clipscenes.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/libraries.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/resource.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/liveedit.h"
#include "editor/timeline/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

constexpr int HeadingHeight = 28, HeadingMargin = 6, PicturePercent = 55, LeastRowsWidth = 330;
constexpr int StackedRowsHeight = 152, LeastStackedHeight = 480;
constexpr int64_t NewZoomMs = 3000;

// Explains the frame that is shown over the picture of the clip.
const char* HintOf(int effectId)
{
    // The order matters: the general answers come first, so the switch only sees types that use
    // the frame and aren't placed by their settings.
    if (EffectLibrary::IsZoom(effectId)) return "Drag the frame around what you want to zoom in on.";
    if (!EffectLibrary::UsesRect(effectId)) return "This effect takes the whole picture.";
    if (EffectLibrary::IsPlacedBySettings(effectId) || effectId == EffectId::Line)
        return "The frame only sets the scale. Start and End place the shape.";
    switch (effectId) {
    case EffectId::Rotate:
        return "The picture turns about the middle of the frame.";
    case EffectId::Twirl:
    case EffectId::Window:
        return "The whole picture shows inside the frame.";
    case EffectId::PictureInBox:
    case EffectId::Peephole:
        return "What the frame holds moves to the place that Start and End give.";
    default:
        return "Drag the frame around the part that gets the effect.";
    }
}

bool HasPictures(const Track& track)
{
    return track.trackType == TrackType::Video && !track.items.empty();
}

} // namespace

// The rows and the picture view are built from libraries, so the class must declare that member
// before them.
EffectsPanel::EffectsPanel(PageHost& host)
    : TaskPage(IDD_EFFECTS, host, "Effects"), libraries(host.Libraries()), rows(libraries.effects),
      areaView(libraries)
{
    MenuButton(IDR_EFFECT_MENU, IDS_TIP_ITEM_MENU);
    Tool(ID_ADD_EFFECT, IDB_ZOOM_IN, "Add zoom", "Zoom in at the play-head");
    Tool(ID_ADD_TO_TIMELINE, IDB_ADD_TO_TIMELINE, "Add to timeline",
         "Add the chosen effect at the play-head");
    Tool(ID_PROPERTIES, IDB_PROPERTIES, "Properties",
         "Name, duration and frame of the effect on the timeline");
    Tool(ID_DELETE_EFFECT, IDB_REMOVE, "Remove", "Remove the selected effect from the timeline");

    OnCommand(ID_ADD_EFFECT, &EffectsPanel::AddEffect);
    OnCommand(ID_ADD_TO_TIMELINE, &EffectsPanel::AddChosenEffect);
    OnCommand(ID_PROPERTIES, &EffectsPanel::ShowProperties);
    OnCommand(ID_DELETE_EFFECT, &EffectsPanel::DeleteSelectedEffect);
    OnCommand(ID_REMOVE_ALL_ZOOM, &EffectsPanel::RemoveAllEffects);
    OnMessage(UWM_SELECTION_CHANGED, &EffectsPanel::FollowSelection);
    OnMessage(UWM_SHOW_TRACK_PAGE, &EffectsPanel::OnShowTrackPage);
    OnMessage(UWM_POSITION_CHANGED, &EffectsPanel::OnPositionChanged);
    OnMessage(UWM_CANVAS_RECT_CHANGED, &EffectsPanel::OnAreaDragged);

    chooser.onDoubleClick = [this] { AddChosenEffect(); };
    // A change that isn't final is only previewed, so a series of them ends in one commit.
    rows.onChange = [this](int, bool final) { OnRowChanged(final); };
    rows.onReturn = [this] { ShowSettings(false); };
    // Colors are picked from the frame that the view shows. There is none until ShowFrame has
    // supplied it.
    rows.pickImage = [this] { return areaView.Frame() ? ToBitmap(*areaView.Frame()) : nullptr; };
    areaView.onPanel = areaView.isForEffect = true;
}

bool EffectsPanel::OnInitDialog()
{
    TaskPage::OnInitDialog();
    chooser.Create(*this, IDC_EFFECT_CHOOSER);
    areaView.Create(*this);
    SetWindowLongPtrW(areaView, GWLP_ID, IDC_EFFECT_AREA);
    rows.Create(*this);
    // Needs all three child windows, because it shows or hides each of them.
    ShowSettings(false);
    return false;
}

CRect EffectsPanel::HeadingRect() const
{
    CRect rect = ContentRect().Shrunk(Scale(HeadingMargin), 0);
    rect.bottom = rect.top + Scale(HeadingHeight);
    return rect;
}

void EffectsPanel::Arrange(const CRect& content)
{
    chooser.Place(content.Shrunk(-Scale(4))); // the chooser has its own margin
    CRect picture(content.left, HeadingRect().bottom, content.right, content.bottom), settings = picture;
    // The picture is above the rows or, if the pane is low, beside them.
    if (picture.Height() >= Scale(LeastStackedHeight)) {
        // The rows get a fixed height at the bottom, and the picture gets all that is left.
        picture.bottom = settings.top = content.bottom - Scale(StackedRowsHeight);
    } else {
        // Without scaling, a content width of 800 gives the picture min(440, 470) = 440. At 600 it
        // gets min(330, 270) = 270, so the rows keep their 330. At 300 the result is -30, which
        // becomes 0 below.
        const int width =
            std::min(content.Width() * PicturePercent / 100, content.Width() - Scale(LeastRowsWidth));
        picture.right = settings.left = content.left + std::max(width, 0);
    }
    areaView.Move(picture);
    rows.Move(settings);
}

void EffectsPanel::OnPaint(const CDC& dc)
{
    TaskPage::OnPaint(dc);
    const EffectEntry* effect = SelectedEffect();
    if (!showsSettings || !effect) return;
    const SkinLook& look = SkinHost::Get().Look();
    const CRect rect = HeadingRect();
    constexpr UINT line = DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    SetTextColor(dc, look.accentColor);
    dc.DrawText(TitleOf(*effect), rect, line);
    SetTextColor(dc, look.staticTextColor);
    // Shares the line with the title, which is on the left. An effect that starts at 1500 ms and
    // lasts 3000 ms gives "1.50 s - 4.50 s".
    dc.DrawText(
        Format("%.2f s - %.2f s", effect->startMs / 1000.0, (effect->startMs + effect->durationMs) / 1000.0),
        rect, line | DT_RIGHT | DT_NOCLIP);
    dc.FillSolidRect(CRect(rect.left, rect.bottom - 2, rect.right, rect.bottom - 1),
                     Shade(look.panelColor, 30));
}

// Updates from the project.

const EffectEntry* EffectsPanel::SelectedEffect() const
{
    const int index = project.Selected(ElementKind::EffectEntry);
    if (index < 0) return nullptr;
    // The pointer leads into the project's own list, so don't keep it across a change that adds or
    // removes effects.
    return &project.GetCurrentSequence().tracks[project.Selection().track].effectSet.entries[index];
}

CString EffectsPanel::TitleOf(const EffectEntry& effect) const
{
    const std::vector<LibraryEntry>& known = libraries.effects.entries;
    // A number outside the library, also a negative one, falls back to the name stored in the
    // effect. A label follows the type, as in "Zoom: Title".
    const CString type =
        size_t(effect.effectId) < known.size() ? known[effect.effectId].title : effect.effectName;
    return effect.label.empty() ? type : type + ": " + effect.label;
}

int64_t EffectsPanel::PictureTimeOf(const EffectEntry& effect) const
{
    const int64_t firstMs = project.GetCurrentSequence().FirstFrameFrom(effect.startMs);
    return TimeWithin({firstMs, effect.startMs + effect.durationMs}, project.PlayPosition());
}

void EffectsPanel::Refill(unsigned, bool replaced)
{
    if (replaced) chooser.Offer(libraries.effects);
    if (!showsSettings) return;
    const EffectEntry* effect = SelectedEffect();
    // Rows of another type don't fit the effect, so they are built again, or the chooser returns
    // if no effect is selected. For the same type the rows stay and only get new values.
    if (!effect || effect->effectId != rows.EffectId()) return FollowSelection();
    rows.Follow(*effect);
    ShowArea();
}

void EffectsPanel::FollowSelection()
{
    const EffectEntry* effect = SelectedEffect();
    // The rows must exist before ShowSettings shows them. Without an effect, the null pointer
    // below counts as false and brings back the chooser.
    if (effect) rows.BuildParameterRows(*effect, project.GetDuration());
    ShowSettings(effect);
}

LRESULT EffectsPanel::OnShowTrackPage(WPARAM trackType, LPARAM)
{
    if (trackType != WPARAM(TrackType::SpecialEffect)) return 0;
    FollowSelection();
    // Is posted so that this message is answered before a dialog opens. On a locked track the
    // pattern can't be changed, so it isn't asked for.
    if (showsSettings && !project.GetCurrentTrack()->locked) Post([this] { rows.AskForPattern(); });
    return 1;
}

void EffectsPanel::ShowSettings(bool show)
{
    showsSettings = show;
    // Must be found out before the windows are hidden, since that can move the focus. If the focus
    // was outside the page, for example on the timeline, it stays there.
    const bool hadFocus = IsChild(*this, GetFocus());
    if (!show) rows.ClearRows();
    chooser.Show(!show);
    rows.Show(show);
    areaView.Show(show);
    if (show) ShowArea();
    if (hadFocus) SetFocus(show ? HWND(areaView) : HWND(chooser));
    Invalidate();
}

void EffectsPanel::ShowArea()
{
    // Doesn't check for null, so call this only while an effect is selected.
    const EffectEntry& effect = *SelectedEffect();
    const bool isZoom = EffectLibrary::IsZoom(effect.effectId),
               hasArea = EffectLibrary::UsesRect(effect.effectId);
    areaView.keepShape = isZoom;
    const bool locked = project.GetCurrentSequence().tracks[project.Selection().track].locked;
    // On a locked track the settings stay visible, but neither the rows nor the frame accept
    // changes.
    rows.Enable(!locked);
    areaView.Enable(!locked);
    areaView.SetTitle(locked ? LoadText(IDS_TRACK_IS_LOCKED) : HintOf(effect.effectId));
    // If the effect has no area, the frame of the previous one must go.
    hasArea ? areaView.ShowRect(FloatRect::Of(AreaOf(effect))) : areaView.regions.clear();
    OnPositionChanged();
    Invalidate();
}

// The pane also sends this when it shows the page.
void EffectsPanel::OnPositionChanged()
{
    // The message can arrive while the chooser is shown or nothing is selected. Then no picture is
    // needed.
    if (!IsWindowVisible(areaView) || !SelectedEffect()) return;
    const int64_t ms = PictureTimeOf(*SelectedEffect());
    areaView.ShowFrame(ClipAloneAt(project.GetCurrentSequence(), project.Selection().track, ms), ms);
}

// Changes to the selected effect.

void EffectsPanel::OnRowChanged(bool final)
{
    PreviewEffect(project.Selection(), rows.Entry());
    if (final) CommitChange(rows.WasTapped());
}

void EffectsPanel::OnAreaDragged()
{
    // Starts from the values in the rows, so that only the area differs from what they show.
    EffectEntry effect = rows.Entry();
    SetArea(effect, areaView.TakeRect());
    PreviewEffect(project.Selection(), effect);
    CommitChange(areaView.WasTapped());
    ShowArea(); // in whole percent, even if nothing has changed
}

void EffectsPanel::CommitChange(bool wasTapped)
{
    // Must be read before the commit, because JoinTaps needs the step that came before this one.
    const uint64_t last = project.LastStep();
    project.Commit();
    if (wasTapped) project.JoinTaps(last);
}

// Moves the preview to the effect, so that the user sees the changes.
void EffectsPanel::PreviewEffect(Element element, const EffectEntry& effect)
{
    // For another kind of element, the index would not belong to the list of effects.
    if (element.kind != ElementKind::EffectEntry) return;
    project.Preview([&](ProjectContent& content) {
        content.sequence.tracks[element.track].effectSet.entries[element.index] = effect;
    });
    // If the effect runs from 2000 to 5000 ms and the play-head is at 8000, it jumps to the start.
    // Within the effect it stays where it is.
    if (!effect.Covers(project.ShownFrameMs())) project.GoToStartOf(element);
}

// Commands.

// Returns a track for an effect at the play position: if possible the current one, but it must show a picture
// there. Otherwise, the effect would be invisible. So the next choice is the picture in the middle of the
// frame. If there is no picture at all, tells the user and returns -1.
int EffectsPanel::TargetTrack()
{
    const Sequence& sequence = project.GetCurrentSequence();
    const int64_t ms = project.ShownPictureMs();
    const auto find = [&](const auto& fits) {
        // Tries the current track, then the one seen in the middle, and after the loop the first
        // track that fits. An index without a track gives null and is passed over.
        for (const int track : {project.CurrentTrackIndex(), VisibleTrackAt(sequence, ms, {50, 50})})
            if (const Track* const row = sequence.GetTrack(track); row && fits(*row)) return track;
        const auto found = std::ranges::find_if(sequence.tracks, fits);
        return found == sequence.tracks.end() ? -1 : int(found - sequence.tracks.begin());
    };
    // The first search wants a picture at this very moment. Only if no track has one does the
    // second accept any video track with items.
    int track = find([ms](const Track& row) { return HasPictures(row) && row.FindItemAt(ms); });
    if (track < 0) track = find(HasPictures);
    if (track < 0) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_TIMELINE_HAS_NO_PICTURES));
        return -1;
    }
    // A locked track ends the search with a message. The effect doesn't go to another track that
    // the user hasn't chosen.
    if (sequence.tracks[track].locked) {
        AfxMessageBox(LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + sequence.tracks[track].trackName);
        return -1;
    }
    return track;
}

// If the effect can't be changed, tells the user and returns false.
bool EffectsPanel::MayChangeSelectedEffect()
{
    if (!SelectedEffect()) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_EFFECT_FIRST));
        return false;
    }
    if (project.GetCurrentTrack()->locked) {
        AfxMessageBox(IDS_TRACK_IS_LOCKED);
        return false;
    }
    return true;
}

void EffectsPanel::AddChosenEffect()
{
    if (showsSettings) return ShowSettings(false); // there is no effect to select yet
    const int id = chooser.SelectedEffect();
    // The check against the size of the library makes the number a valid index for
    // AddEffectOfType, which reads the entry without a check of its own.
    if (RequireSelection(id, libraries.effects.entries.size())) AddEffectOfType(id);
}

void EffectsPanel::AddEffectOfType(int effectId)
{
    const int track = TargetTrack();
    if (track < 0) return;
    if (track != project.CurrentTrackIndex()) project.SelectTrack(track); // drops the marked part
    project.AddEffectAtPosition(effectId, libraries.effects.entries[effectId].key);
    FollowSelection(); // It may have the number of the effect that was selected.
    // Works on the rows that FollowSelection has just built, so it must come after it. Does
    // nothing if the new effect has no pattern.
    rows.AskForPattern();
}

void EffectsPanel::AddEffect()
{
    const int track = TargetTrack();
    if (track < 0) return;
    const EffectEntry zoom{.startMs = project.ShownPictureMs(),
                           .durationMs = NewZoomMs,
                           .label = "Zoom",
                           .effectId = EffectId::Zoom,
                           .effectName = libraries.effects.TypeKeyOf(EffectId::Zoom),
                           .params = DefaultEffectParams(EffectId::Zoom)};
    // The index is unknown until InsertEffectEntry returns it. The function below writes it into
    // this variable, and EditEffectProperties then uses it to find the effect.
    Element added{ElementKind::EffectEntry, -1, track};
    project.Preview(
        [&](ProjectContent& content) { added.index = content.InsertEffectEntry(added.track, zoom); });
    // The zoom is already in the preview while the dialog is open. If the dialog isn't confirmed,
    // the selection stays as it was.
    if (!EditEffectProperties(added)) return;
    project.Select(added);
    FollowSelection();
}

void EffectsPanel::ShowProperties()
{
    if (MayChangeSelectedEffect()) EditEffectProperties(project.Selection());
}

bool EffectsPanel::EditEffectProperties(Element element)
{
    const Sequence& sequence = project.GetCurrentSequence();
    const EffectEntry& effect = sequence.tracks[element.track].effectSet.entries[element.index];
    const int64_t ms = PictureTimeOf(effect);
    EffectPropertiesDialog dialog(*this, libraries, effect, ClipAloneAt(sequence, element.track, ms), ms);
    // Each preview writes the dialog's copy to the given element and not to the selection, because
    // a zoom that AddEffect has just inserted isn't selected yet.
    return RunWithPreview(project, dialog, [&] { PreviewEffect(element, dialog.entry); });
}

void EffectsPanel::DeleteSelectedEffect()
{
    if (MayChangeSelectedEffect()) project.Remove(project.Selection());
}

void EffectsPanel::RemoveAllEffects()
{
    // Only effects of this one type are removed. All others stay on their tracks.
    const auto isZoom = [](const EffectEntry& effect) { return effect.effectId == EffectId::Zoom; };
    const std::vector<Track>& tracks = project.GetCurrentSequence().tracks;
    std::vector<int> zoomed;
    for (int track = 0; track < std::ssize(tracks); ++track)
        if (std::ranges::any_of(tracks[track].effectSet.entries, isZoom)) zoomed.push_back(track);
    if (zoomed.empty()) return void(AfxMessageBox("The film has no zoom."));
    // If the current track has none, the user means those of the others.
    if (const int current = project.CurrentTrackIndex(); std::ranges::count(zoomed, current))
        zoomed = {current};
    // Is taken before the locked tracks are dropped, because the list may be empty afterwards and
    // the message still needs a name.
    const CString& first = tracks[zoomed.front()].trackName;
    // If some of the tracks are locked, the others are still cleared, without a message.
    std::erase_if(zoomed, [&](int track) { return tracks[track].locked; });
    if (zoomed.empty()) return void(AfxMessageBox(LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + first));
    // Erasing entries moves the later ones of the track to lower indexes, and the selection refers
    // to an effect by its index.
    project.ChangeAroundSelection([&](ProjectContent& content) {
        for (const int track : zoomed)
            std::erase_if(content.sequence.tracks[track].effectSet.entries, isZoom);
    });
}
