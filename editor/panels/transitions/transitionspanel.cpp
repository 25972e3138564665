/*
 * Connects the storyboard of a video track with a view of the selected transition and the commands
 * to choose, play and remove it. `track` and the storyboard's selection together name the clip
 * that everything here works on. Changes of the project, of its selection and of the marker lead
 * to ShowTrack, which brings the storyboard and the view up to date. The two pictures arrive later
 * and one after the other: ShowPictures requests the first, and OnStill requests the second and
 * then passes both to the view.
 */
#include "editor/panels/transitions/transitionspanel.h"

#include "common/drawing/fitting.h"
#include "editor/dialogs/pictures/clipscenes.h"
#include "editor/dialogs/transitions/transitionchooserdialog.h"
#include "editor/effects/libraries.h"
#include "editor/panels/transitions/resource.h"
#include "editor/project/liveedit.h"
#include "editor/timeline/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

constexpr int Gap = 10;
// How long before the end of a clip its last picture is taken.
constexpr int64_t BeforeEndMs = 80;
// Sent in place of a track type with UWM_SHOW_TRACK_PAGE when a transition is meant.
constexpr WPARAM TransitionIcon = WPARAM(-1);

// The request owns its own content, so later edits of the project don't change it. The picture is
// fitted into 960 x 540, which halves a frame of 1920 x 1080.
StillRequest StillOf(const Sequence& sequence, int track, int64_t ms)
{
    const CSize size = FitInto(FrameSizeOf(sequence), CRect(0, 0, 960, 540)).Size();
    return {std::make_shared<const ProjectContent>(ClipInFrameAt(sequence, track, ms)), ms, size};
}

// Compares the contents and not the pointers, because StillOf makes a new object each time.
// Requests that were never filled have no content and count as different.
bool SameStill(const StillRequest& one, const StillRequest& other)
{
    return one.content && other.content && *one.content == *other.content && one.ms == other.ms;
}

} // namespace

TransitionsPanel::TransitionsPanel(PageHost& host)
    : TaskPage(IDD_TRANSITIONS, host, "Transitions"), types(host.Libraries().transitions), storyboard(types),
      stills(host.Libraries(), [this, post = Poster()](StillRequest request, SharedImage still, auto) {
          // The lambda copies the request and the picture, so both still exist when the posted
          // call runs.
          post([=, this] { OnStill(request, still); });
      })
{
    MenuButton(IDR_TRANSITION_MENU, IDS_TIP_TRANSITION_MENU);
    Tool(ID_SET_TRANSITION, IDB_PROPERTIES, "Set transition", "Choose the transition of the selected arrow");
    Tool(ID_PREVIEW_TRANSITION, IDB_PREVIEW, "Preview", "Play the selected transition");
    Tool(ID_REMOVE_TRANSITION, IDB_REMOVE, "Remove", "Remove the selected transition");

    OnCommand(ID_SET_TRANSITION, &TransitionsPanel::SetTransition);
    OnCommand(ID_PREVIEW_TRANSITION, &TransitionsPanel::PreviewTransition);
    OnCommand(ID_REMOVE_TRANSITION, &TransitionsPanel::RemoveTransition);
    OnMessage(UWM_SELECTION_CHANGED, &TransitionsPanel::FollowSelection);
    OnMessage(UWM_SHOW_TRACK_PAGE, &TransitionsPanel::OnShowTrackPage);
    OnMessage(UWM_POSITION_CHANGED, &TransitionsPanel::ShowPictures); // also sent when the page is shown

    storyboard.onSelected = [this] { OnMarkerSelected(); };
    storyboard.onDoubleClick = [this] { SetTransition(); };
    storyboard.onMenu = [this](CPoint point) { ShowMenu(IDR_TRANSITION_MENU, point); };
    view.onPanel = true;
}

bool TransitionsPanel::OnInitDialog()
{
    TaskPage::OnInitDialog();
    view.Create({.parent = *this});
    storyboard.Create(*this, IDC_STORYBOARD);
    return false;
}

void TransitionsPanel::Arrange(const CRect& content)
{
    // The storyboard takes the lower 136 pixels at 100% scaling. In a content height of 500 it
    // begins at 364, and the view ends 10 above that. If there is less room, the storyboard gets
    // the whole height.
    const int parting = std::max<int>(content.top, content.bottom - Scale(Storyboard::Height));
    view.Move(CRect(content.left, content.top + Scale(Gap) / 2, content.right, parting - Scale(Gap)));
    storyboard.Move(CRect(content.left, parting, content.right, content.bottom));
}

void TransitionsPanel::OnPaint(const CDC& dc)
{
    TaskPage::OnPaint(dc);
    if (SelectedClip()) return;
    const SkinLook& look = SkinHost::Get().Look();
    SetTextColor(dc, Mix(look.staticTextColor, look.panelColor, 0.25));
    dc.DrawText("Put clips on the timeline. Here you then join them with transitions.", ContentRect(),
                DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
}

// Updates from the project.

// Returns the current track if it has pictures, and otherwise the first one that has some, or -1.
int TransitionsPanel::TrackToShow() const
{
    const auto hasPictures = [](const Track& row) {
        return row.trackType == TrackType::Video && !row.items.empty();
    };
    const Track* current = project.GetCurrentTrack();
    if (current && hasPictures(*current)) return project.CurrentTrackIndex();
    const std::vector<Track>& tracks = project.GetCurrentSequence().tracks;
    const auto first = std::ranges::find_if(tracks, hasPictures);
    return first == tracks.end() ? -1 : int(first - tracks.begin());
}

// Looks the clip up anew each time. The callers rely on null if `track` or the storyboard's
// selection is -1.
const TimelineItem* TransitionsPanel::SelectedClip() const
{
    return project.GetCurrentSequence().GetItem(track, storyboard.Selected());
}

void TransitionsPanel::Refill(unsigned parts, bool replaced)
{
    // Clearing the storyboard resets its selection, so that it isn't carried over to a clip of the
    // new project.
    if (replaced) storyboard.SetClips({});
    if (parts & PartStructure) ShowTrack();
}

void TransitionsPanel::ShowTrack()
{
    // The order matters: SelectedClip needs the new track, and SetClips may change the number of
    // the selected clip.
    track = TrackToShow();
    storyboard.SetClips(track < 0 ? std::vector<TimelineItem>()
                                  : project.GetCurrentSequence().tracks[track].items);
    const TimelineItem* clip = SelectedClip();
    storyboard.Show(clip);
    view.Show(clip);
    view.SetType(clip && clip->itemTransition ? clip->itemTransition->typeIndex : -1);
    ShowPictures();
}

void TransitionsPanel::FollowSelection()
{
    // The current track may have changed, and the selection below is compared with the track that
    // is shown.
    if (track != TrackToShow()) ShowTrack();
    const Element& selection = project.Selection();
    // A transition has the number of the clip it belongs to, so selecting either one selects the
    // same marker.
    const bool isClip = selection.kind == ElementKind::Transition || selection.kind == ElementKind::Item;
    const int clip = isClip && selection.track == track ? selection.index : -1;
    // Also stops here when the selection came from the storyboard itself.
    if (clip < 0 || clip == storyboard.Selected()) return;
    storyboard.Select(clip);
    ShowTrack();
}

void TransitionsPanel::OnMarkerSelected()
{
    project.Select({ElementKind::Transition, storyboard.Selected(), track}); // if it has one
    ShowTrack();
}

LRESULT TransitionsPanel::OnShowTrackPage(WPARAM trackType, LPARAM)
{
    // Returns 0 if the message is about something else or no transition is selected, and 1 if this
    // page has dealt with it.
    if (trackType != TransitionIcon || project.Selected(ElementKind::Transition) < 0) return 0;
    FollowSelection();
    ShowPictures();
    Post([this] { SetTransition(); }); // after all views have got the notice
    return 1;
}

void TransitionsPanel::ShowPictures()
{
    const TimelineItem* clip = SelectedClip();
    // A hidden page loads no pictures. It catches up through UWM_POSITION_CHANGED when it is
    // shown.
    if (!clip || !IsWindowVisible(*this)) return;
    const Sequence& sequence = project.GetCurrentSequence();
    const TimelineItem* following = sequence.GetItem(track, storyboard.Selected() + 1);
    // A clip from 1000 to 5000 ms gives 4920. One shorter than 80 ms gives its first frame
    // instead, and not a picture of the clip before. The second picture is the first frame of the
    // next clip, or what follows the end of the last clip.
    const int64_t fromMs = std::max(sequence.FirstFrameFrom(clip->startMs), clip->EndMs() - BeforeEndMs),
                  toMs = sequence.FirstFrameFrom(following ? following->startMs : clip->EndMs());
    StillRequest from = StillOf(sequence, track, fromMs), to = StillOf(sequence, track, toMs);
    // Moving the play position calls this too, and mostly the same pictures are still needed.
    if (SameStill(from, last) && SameStill(to, next)) return;
    last = std::move(from);
    next = std::move(to);
    stills.Request(last);
}

void TransitionsPanel::OnStill(const StillRequest& request, SharedImage still)
{
    // A picture that belongs to neither request is from an earlier selection and is dropped. The
    // first picture is kept back until the second is there, so the view changes both at once.
    if (request == last) {
        lastPicture = std::move(still);
        stills.Request(next);
    } else if (request == next) {
        view.SetPictures(std::move(lastPicture), std::move(still));
        stills.CloseSources();
    }
}

// Commands.

bool TransitionsPanel::RequireUnlockedClip() const
{
    // This has to come first, because `track` can be -1 without a clip and is used as an index
    // below.
    if (!SelectedClip()) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_CLIP_FIRST));
        return false;
    }
    if (const Track& shown = project.GetCurrentSequence().tracks[track]; shown.locked) {
        // The page may show another track than the current one, as TrackToShow does if the current
        // track has no pictures. The message then names it.
        AfxMessageBox(track == project.CurrentTrackIndex()
                          ? LoadText(IDS_TRACK_IS_LOCKED)
                          : LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + shown.trackName);
        return false;
    }
    return true;
}

void TransitionsPanel::SetTransition()
{
    if (!RequireUnlockedClip()) return;
    // Each preview starts from this copy, so trying several choices doesn't add up their changes.
    const std::vector<TimelineItem> before = project.GetCurrentSequence().tracks[track].items;
    const int64_t position = project.PlayPosition();
    TransitionChooserDialog chooser(*this, types);
    if (const std::optional<TransitionItem>& old = SelectedClip()->itemTransition) {
        chooser.typeIndex = IndexOfKey(types, old->typeName);
        chooser.durationSeconds = Truncated(old->durationMs / 1000.0);
    }
    // After OK, the clip has a transition, which OnMarkerSelected can select in the project.
    // Otherwise the play position returns to where it was before the previews.
    if (RunWithPreview(project, chooser, [&] { PreviewChoice(chooser, before); }))
        OnMarkerSelected();
    else
        project.SetPlayPosition(position);
}

// Moves the preview to the middle of the transition.
void TransitionsPanel::PreviewChoice(const TransitionChooserDialog& choice,
                                     const std::vector<TimelineItem>& before)
{
    // No type has been chosen yet, so there is nothing to show.
    if (choice.typeIndex < 0) return;
    const TransitionItem chosen{types[choice.typeIndex].key, choice.typeIndex, choice.durationSeconds * 1000};
    std::vector<TimelineItem> clips = before;
    for (TimelineItem& clip : clips) {
        std::optional<TransitionItem>& own = clip.itemTransition;
        if (!choice.applyTypeToAll && !choice.applyDurationToAll) break;
        // A clip without a transition gets the whole choice, even if only the type or only the
        // duration applies to all. Others keep the rest: with 1000 ms of their own and a choice of
        // 2 seconds, applying only the type leaves 1000 ms.
        if (!own) own = chosen;
        if (choice.applyTypeToAll) own = {chosen.typeName, chosen.typeIndex, own->durationMs};
        if (choice.applyDurationToAll) own->durationMs = chosen.durationMs;
    }
    // The selected clip gets both type and duration, whatever applies to the others.
    TimelineItem& clip = clips[storyboard.Selected()];
    clip.itemTransition = chosen;
    project.Preview([&](ProjectContent& content) { content.sequence.tracks[track].items = clips; });
    project.SetPlayPosition((clip.TransitionStartMs() + clip.EndMs()) / 2);
}

void TransitionsPanel::PreviewTransition()
{
    // Playing changes nothing, so unlike the other commands it is also allowed on a locked track.
    if (SelectedClip())
        view.Play();
    else
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_CLIP_FIRST));
}

void TransitionsPanel::RemoveTransition()
{
    if (RequireUnlockedClip()) project.Remove({ElementKind::Transition, storyboard.Selected(), track});
}
