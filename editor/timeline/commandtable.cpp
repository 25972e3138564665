/*
 * Connects command ids and keys to functions that act on a timeline window. Small adapters give
 * the window's, its commands' and its project's members the plain function type that a table row
 * holds. The two searches return the first matching row and don't look at `isPossible`, so testing
 * that is left to the caller.
 */
#include "editor/timeline/commandtable.h"

#include <algorithm>

#include "editor/resource.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinewindow.h"

namespace {

using Commands = TimelineCommands;
using Timeline = TimelineWindow;

// The member is a template argument because a plain function pointer can't carry data.
// Edit<&Commands::Cut> is thus a function of its own, which fits into a row.
template<void (Commands::*edit)()>
void Edit(Timeline& timeline)
{
    (timeline.commands.*edit)();
}

template<int by>
void MoveTrack(Timeline& timeline)
{
    timeline.commands.MoveTrack(by);
}

// A row must use the same number here as in MoveTrack, or the menu item would be enabled for the
// wrong direction: -1 goes with ID_TRACK_UP, 1 with ID_TRACK_DOWN.
template<int by>
bool CanMoveTrack(const Timeline& timeline)
{
    return timeline.commands.CanMoveTrack(by);
}

template<int levels>
void Zoom(Timeline& timeline)
{
    timeline.ZoomBy(levels);
}

template<int levels>
bool CanZoom(const Timeline& timeline)
{
    return timeline.CanZoomBy(levels);
}

// Goes through the window, as CanUndo does, whereas Redo and CanRedo ask the project directly.
// Keep both halves of a pair on the same object, so that the button's state matches what it does.
void Undo(Timeline& timeline)
{
    timeline.Undo();
}

void Redo(Timeline& timeline)
{
    timeline.project.Redo();
}

bool CanUndo(const Timeline& timeline)
{
    return timeline.CanUndo();
}

bool CanRedo(const Timeline& timeline)
{
    return timeline.project.CanRedo();
}

bool CanPaste(const Timeline& timeline)
{
    return timeline.commands.CanPaste();
}

bool HasTrack(const Timeline& timeline)
{
    return timeline.project.GetCurrentTrack();
}

// False without a current track too, so a command with this test can rely on having one.
bool HasUnlockedTrack(const Timeline& timeline)
{
    const Track* track = timeline.project.GetCurrentTrack();
    return track && !track->locked;
}

bool HasClip(const Timeline& timeline)
{
    return timeline.project.GetCurrentItem();
}

// Looks at the lock of the current track, while HasUnlockedSelection asks for the lock of the
// selected element itself.
bool HasUnlockedClip(const Timeline& timeline)
{
    return HasClip(timeline) && HasUnlockedTrack(timeline);
}

bool HasUnlockedSelection(const Timeline& timeline)
{
    const Element& selection = timeline.project.Selection();
    // An empty selection ends the test here, so LockOf is not asked about it.
    return selection && !timeline.project.Content().LockOf(selection);
}

bool CanAddTrack(const Timeline& timeline)
{
    // At MostTracks the answer is already no; with one track fewer, a last one can be added.
    return timeline.project.GetCurrentSequence().TrackCount() < Sequence::MostTracks;
}

// An edit that has both a button and a menu item has a row for each, with different ids. The key
// stands in one of them only, because the search for a key stops at the first match.
constexpr TimelineCommand Table[]{
    // Toolbar. Most buttons are always enabled, and tell the user if something is missing.
    {.id = IDC_TOOL_CUT, .run = Edit<&Commands::Cut>, .picture = IDB_CUT},
    {.id = IDC_TOOL_DELETE, .run = Edit<&Commands::Delete>, .picture = IDB_DELETE},
    {.id = IDC_TOOL_COPY, .run = Edit<&Commands::Copy>, .picture = IDB_COPY},
    {.id = IDC_TOOL_PASTE, .run = Edit<&Commands::Paste>, .isPossible = CanPaste, .picture = IDB_PASTE},
    {.id = IDC_TOOL_SPLIT, .run = Edit<&Commands::SplitAtPlayHead>, .picture = IDB_SPLIT},
    {.id = IDC_TOOL_MARK_IN, .run = Edit<&Commands::SetMarkIn>, .picture = IDB_MARK_IN, .startsGroup = true},
    {.id = IDC_TOOL_MARK_OUT, .run = Edit<&Commands::SetMarkOut>, .picture = IDB_MARK_OUT},
    {.id = IDC_TOOL_UNDO,
     .run = Undo,
     .isPossible = CanUndo,
     .picture = IDB_UNDO,
     .startsGroup = true,
     .steps = true},
    {.id = IDC_TOOL_REDO, .run = Redo, .isPossible = CanRedo, .picture = IDB_REDO, .steps = true},
    {.id = IDC_TOOL_ADD_MARKER,
     .run = Edit<&Commands::AddMarker>,
     .picture = IDB_ADD_MARKER,
     .startsGroup = true},
    {.id = IDC_TOOL_PROPERTIES, .run = Edit<&Commands::EditItemProperties>, .picture = IDB_PROPERTIES},
    {.id = IDC_TOOL_ZOOM_OUT,
     .run = Zoom<-1>,
     .isPossible = CanZoom<-1>,
     .picture = IDB_ZOOM_OUT,
     .steps = true},
    {.id = IDC_TOOL_ZOOM_IN, .run = Zoom<1>, .isPossible = CanZoom<1>, .picture = IDB_ZOOM_IN, .steps = true},

    // Menu of a clip.
    {.id = ID_CLIP_CUT, .run = Edit<&Commands::Cut>, .isPossible = HasUnlockedClip, .key = 'X'},
    {.id = ID_CLIP_COPY, .run = Edit<&Commands::Copy>, .isPossible = HasClip, .key = 'C'},
    {.id = ID_CLIP_PASTE, .run = Edit<&Commands::Paste>, .isPossible = CanPaste, .key = 'V'},
    {.id = ID_CLIP_REMOVE,
     .run = Edit<&Commands::RemoveFromTimeline>,
     .isPossible = HasUnlockedSelection,
     .key = VK_DELETE},
    {.id = ID_CLIP_SPLIT, .run = Edit<&Commands::SplitAtPlayHead>, .isPossible = HasUnlockedClip},
    {.id = ID_CLIP_EDIT, .run = Edit<&Commands::EditItemProperties>, .isPossible = HasUnlockedSelection},

    // Menu of the tracks.
    {.id = IDC_TOOL_TRACKS, .run = [](Timeline& timeline) { timeline.ShowTrackMenu(); }},
    {.id = ID_TRACK_ADD, .run = Edit<&Commands::AddTrackWithDialog>, .isPossible = CanAddTrack},
    {.id = ID_TRACK_DELETE, .run = Edit<&Commands::DeleteCurrentTrack>, .isPossible = HasUnlockedTrack},
    {.id = ID_TRACK_LOCK, .run = Edit<&Commands::LockCurrentTrack>, .isPossible = HasTrack},
    {.id = ID_TRACK_UP, .run = MoveTrack<-1>, .isPossible = CanMoveTrack<-1>},
    {.id = ID_TRACK_DOWN, .run = MoveTrack<1>, .isPossible = CanMoveTrack<1>},
};

} // namespace

std::span<const TimelineCommand> TimelineCommandTable()
{
    // The table is constant and lasts as long as the program, so the span and the pointers from
    // the searches stay valid.
    return Table;
}

const TimelineCommand* FindTimelineCommand(int id)
{
    const auto found = std::ranges::find(Table, id, &TimelineCommand::id);
    return found == std::end(Table) ? nullptr : found;
}

const TimelineCommand* FindTimelineCommandOfKey(int key)
{
    // On some keyboards, AltGr types characters. Windows reports it as Ctrl and Alt.
    const bool isControlHeld = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    // Key 0 must be refused, because rows without a key contain 0 and the search would return the
    // first of them, IDC_TOOL_CUT. Delete works with or without Ctrl, but 'X' is ignored unless
    // Ctrl is held without Alt.
    if (!key || (key != VK_DELETE && !isControlHeld)) return nullptr;
    const auto found = std::ranges::find(Table, key, &TimelineCommand::key);
    return found == std::end(Table) ? nullptr : found;
}
