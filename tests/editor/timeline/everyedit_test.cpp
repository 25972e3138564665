// Makes many random edits with the timeline's commands, in projects and with clips of different frame rates.
// Some pictures have secrets, which the user has covered with a blur, a callout and a caption. After every
// edit, they must cover these pictures and no others, and each click of the sound must be played with its
// picture. In the end, this is also checked in still pictures and in produced films of two frame rates. Some
// projects have a background picture on a track below the clips, which is edited, too.
//
// To mix in something else, add a source to the constructor or an edit to EditAtRandom, and check it in
// FrameFault, CheckSounds and CheckProducedFilm.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <set>
#include <utility>

#include "common/files/fileaccess.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/libraries.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/mediaimport.h"
#include "editor/render/exportjob.h"
#include "editor/render/frames/stillframes.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinecommands.h"
#include "framework/resources.h"
#include "media/engine/libraries.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

// The sound of a film clicks at 500, 1500, 2500 and 3500 ms of its own time. CheckClicks computes
// from these constants where the clicks must be heard in the produced film.
constexpr int FilmSeconds = 4, ClickIntervalMs = 1000, FirstClickMs = 500;
constexpr int Side = 320, NumberHeight = 240; // of the sources; there is a white band below the number
// Above this length EditAtRandom adds and copies nothing more. Those cases then fall through to
// its final deletion, which keeps the project from growing during the many steps.
constexpr int64_t LongestMs = 45000;
// The number drawn in a picture is the index of its source times this, plus the number of the
// picture. So 20031 is picture 31 of the source with index 2. A source must have fewer pictures
// than this; four seconds at 30 per second are 120.
constexpr int NumbersPerSource = 10000;

// Each video track has its own half of the frame.
constexpr FloatRect Halves[]{{0, 0, 50, 100}, {50, 0, 50, 100}};

// Each kind of record changes its own third of the band.
enum Kind
{
    Effect,
    Callout,
    Caption
};
constexpr const char* KindNames[]{"effect", "callout", "caption"};
// The values are x, y, width and height in percent of the picture. The band begins at 75 percent,
// as 240 of 320 rows belong to the number, so the covers begin just below its edge. Small gaps
// keep neighbouring covers apart.
constexpr FloatRect Thirds[]{{0, 76, 33, 24}, {34, 76, 32, 24}, {67, 76, 33, 24}};
// These are values of typeIndex. RenderTransition is called with the index plus one.
constexpr int CrossFade = 42, SlideUp = 34; // followed by the other three directions

// Counts modulo 4, so that 4 less the turns of a clip undoes them even if there are none: 4
// quarters turn nothing, and 4 - 1 = 3 quarters complete one quarter to a full turn.
void Turn(PixelImage& picture, int quarters)
{
    for (; quarters & 3; --quarters) picture = picture.TurnedClockwise();
}

// Flips and turns a picture like the settings of its clip, which have two ways to do each of it.
PixelImage Turned(PixelImage picture, const TimelineItem& clip)
{
    const PictureStyle& style = clip.pictureSettings;
    picture.Flip(clip.pictureProps.flip == 1, clip.pictureProps.flip == 2);
    Turn(picture, clip.pictureProps.rotation / 90);
    picture.Flip(style.flipHorizontal != 0, style.flipVertical != 0);
    Turn(picture, style.quarterTurns);
    return picture;
}
// Undoes the steps of Turned in the opposite order. The order matters, because a flip followed by
// a quarter turn gives another picture than the turn followed by the flip. A flip is its own
// inverse. A new step in Turned needs its counterpart here.
PixelImage TurnedBack(PixelImage picture, const TimelineItem& clip)
{
    const PictureStyle& style = clip.pictureSettings;
    Turn(picture, 4 - style.quarterTurns);
    picture.Flip(style.flipHorizontal != 0, style.flipVertical != 0);
    Turn(picture, 4 - clip.pictureProps.rotation / 90);
    picture.Flip(clip.pictureProps.flip == 1, clip.pictureProps.flip == 2);
    return picture;
}

// A file that the test has made and can import repeatedly. The secret is the range from
// firstSecret up to, but not including, endOfSecret. Both are 0 if nothing is covered. A still
// picture has the rate 0, and a source without sound has the speed 0.
struct Source
{
    // The kinds are added in the order of the enum: 1 means an effect, 2 an effect and a callout,
    // and 3 also a caption.
    bool IsCovered(int kind) const { return kind < covers; }

    CString path;
    double rate;
    int speed;  // the speed of its sound in percent
    int covers; // how many kinds of records cover its secret
    std::vector<TimelineItem> items;
    int firstSecret = 0, endOfSecret = 0; // numbers of pictures
};

class EveryEdit : public testing::Test, protected TestEditor
{
protected:
    // These are indexes into sources, so the constructor must add the files in the same order.
    // Other must also follow Title directly, because EditAtRandom picks one of the two with Title
    // + random() % 2.
    enum SourceIndex
    {
        Covered,
        Slow,
        Fast,
        Silent15,
        Silent24,
        Silent30,
        Title,
        Other,
        Screenshot
    };

    EveryEdit()
    {
        InitFFmpegLibraries(Places().programFolder);
        libraries.Load(Places().programFolder);
        AddFilm("covered.mp4", "25", 100, 3);
        AddFilm("slow.mp4", "30", 50, 0);
        AddFilm("fast.mp4", "15", 200, 0);
        AddFilm("silent15.mp4", "15", 0, 1);
        AddFilm("silent24.mp4", "24", 0, 1);
        AddFilm("silent30.mp4", "30", 0, 2);
        AddPicture("title.png", 0);
        AddFilm("other.mp4", "12.5", 100, 0);
        AddPicture("screenshot.png", 2);
        EXPECT_EQ(
            RunFFmpeg("-f lavfi -i color=0x202020:s=320x240 -frames:v 1 -update 1 \"" + background + "\""),
            0);
    }

    // The rate is passed on as text for the clip and as a number for the calculations. A speed of
    // 0 makes a film without sound.
    void AddFilm(const char* name, const char* rate, int speed, int covers)
    {
        AddSource(name, atof(rate), speed, covers,
                  {.seconds = FilmSeconds,
                   .rate = rate,
                   .sampleRate = speed ? 44100 : 0,
                   .options = Band + " -pix_fmt yuv420p -preset ultrafast"});
    }
    void AddPicture(const char* name, int covers)
    {
        AddSource(name, 0, 0, covers,
                  {.seconds = 1, .sampleRate = 0, .options = Band + " -frames:v 1 -update 1"});
    }
    // Writes the file, then reads it back as the items that an import puts on the timeline. The
    // number of sources before the new one is added gives its first number, so this must be
    // computed before push_back.
    void AddSource(const char* name, double rate, int speed, int covers, TestClip clip)
    {
        clip.width = Side;
        clip.height = NumberHeight;
        clip.firstNumber = int(sources.size()) * NumbersPerSource;
        const CString path = folder.path + "\\" + name;
        EXPECT_TRUE(clip.Write(path));
        sources.push_back({path, rate, speed, covers, BuildItemsFromMedia(path)});
        // Some secrets begin with the clip, others begin and end with a picture that a slower project skips.
        if (covers && rate > 0) {
            // For the rates 25, 15, 24 and 30 the secrets are the pictures 25 to 53, 15 to 31, 0
            // to 51 and 31 to 65. Apart from the 0, the first and last numbers are odd, so a
            // project with half the rate may skip them.
            sources.back().firstSecret = int(rate) % 2 || rate > 25 ? int(rate) | 1 : 0;
            sources.back().endOfSecret = int(rate * 2.2) & ~1;
        } else if (covers) {
            // A still picture has the single number 0, which is its whole secret.
            sources.back().endOfSecret = 1;
        }
    }

    // Answers the messages of the commands without a window. The warning about locked tracks is
    // counted for EditWithLockedCallouts, the one about removed blurs is accepted, and any other
    // text fails the test.
    int DoMessageBox(const CString& text, UINT) override
    {
        if (text.starts_with(LoadText(IDS_LOCKED_TRACKS_STAY)))
            ++lockWarnings;
        else if (text != LoadText(IDS_BLURS_REMOVED))
            ADD_FAILURE() << text;
        return IDOK;
    }

    // Returns the number of the picture that a reader returns for a time in the source, in microseconds.
    static int PictureAt(const Source& source, int64_t sourceTime)
    {
        // The 999 microseconds make up for times that were cut to whole milliseconds. At 30
        // pictures per second, picture 1 begins at 33333; a time of 33000 gives 33999 * 30 / 1e6 =
        // 1.02 and still means picture 1. The tiny last summand absorbs errors of the
        // floating-point product.
        return int(std::floor(double(sourceTime + 999) * source.rate / 1e6 + 1e-9));
    }
    // The item must come from one of the sources, as the result of the search is used unchecked.
    // The background picture isn't among them, so its items must not be passed here.
    const Source& SourceOf(const TimelineItem& item) const
    {
        return *std::ranges::find(sources, item.sourcePath, &Source::path);
    }
    const Track& MainClips() const { return project.GetCurrentSequence().tracks[mainTrack]; }
    FrameClock ProjectClock() const { return FrameClock::OfRate(project.GetCurrentSequence().FrameRate()); }
    // Returns the video track above the main one.
    int Overlays() const
    {
        // Finds the track by the name that Begin gives it, so it can't be used before that. Any
        // code that renames the track must change this, too.
        const std::vector<Track>& tracks = project.GetCurrentSequence().tracks;
        return int(std::ranges::find(tracks, CString("Overlays"), &Track::trackName) - tracks.begin());
    }

    // Moves all clips to their half of the frame.
    void PlaceClips()
    {
        // Gives the main track the left half and the overlays the right one, where CheckPicture
        // looks for them. It goes over all clips of both tracks, so it can be repeated after any
        // edit that brings new clips or old placements.
        project.Change([&](ProjectContent& content) {
            for (const int track : {mainTrack, Overlays()})
                for (int i = 0; i < content.sequence.tracks[track].ItemCount(); ++i) {
                    TimelineItem item = content.sequence.tracks[track].items[i];
                    item.pictureProps.placement = Halves[track != mainTrack];
                    ChangePicture(content, {ElementKind::Item, i, track}, item);
                }
        });
    }

    // Changes the sound but not the picture: at 50 percent, the sound at 1500 ms of the source is
    // heard with the picture at 3000 ms. CheckSounds and CheckClicks calculate with the same
    // factor.
    void SetSpeeds()
    {
        project.Change([&](ProjectContent& content) {
            for (Track& track : content.sequence.tracks)
                for (TimelineItem& item : track.items)
                    if (item.itemKind == ItemKind::Audio) item.audioLevels.speed = SourceOf(item).speed;
        });
    }

    // Returns the settings of a rectangle that fills its third of the band.
    static EffectParams BlackBox()
    {
        EffectParams params = DefaultEffectParams(EffectId::Rectangle);
        ShapeSettings box = params.As<ShapeSettings>();
        const FloatRect& place = Thirds[Effect];
        box.startX = place.x;
        box.startY = place.y;
        box.endX = place.width;
        box.endY = place.height;
        // Black, the red of the callout and the green of the caption all have no blue, while the
        // band is white. So one test of the blue channel recognizes all three covers. Another
        // colour must keep its blue below 128.
        box.color = box.fillColor = RGB(0, 0, 0);
        // The box is a copy of the settings, so its changes must be stored back.
        params.Store(box);
        return params;
    }

    // Covers the secret of a clip while it is visible, like a user who looks for it frame by frame. The edges
    // may be dragged to any time since the previous frame.
    void Cover(const TimelineItem& clip, bool isDragged = true)
    {
        const Source& source = SourceOf(clip);
        const FrameClock clock = ProjectClock();
        // Both are numbers of project frames: the first one that shows the clip, and the first one
        // after it.
        int64_t first = clock.FirstFrom(clip.startMs);
        const int64_t end = clock.FirstFrom(clip.EndMs());
        // Takes the time since the start of the clip as the time in its source. That holds only
        // for a clip that isn't trimmed, so a clip must be covered right after its import.
        const auto numberOf = [&](int64_t frame) {
            return clip.itemKind == ItemKind::Picture
                       ? 0
                       : PictureAt(source, clock.TimeOf(frame) - clip.startMs * 1000);
        };
        while (numberOf(first) < source.firstSecret) ++first;
        // For example, the secret of the covered film is 25 to 53. If the clip starts on a frame
        // of a project with 15 frames per second, its frame 14 shows picture 23 and frame 15
        // picture 25, so the cover begins there. Frame 32 shows picture 53 and frame 33 picture
        // 55, so it ends there. A still picture stays at 0 and is covered up to its end.
        int64_t last = first;
        while (last < end && numberOf(last) < source.endOfSecret) ++last;
        // The result lies after the previous frame and not after the given one, so the same frames
        // are covered wherever the edge is. With 25 frames per second, frame 10 is at 400 ms and
        // frame 9 at 360, which gives 362 to 400. Frame 0 has no previous one and keeps its exact
        // time.
        const auto anyTimeBefore = [&](int64_t frame) {
            const int64_t ms = clock.MsOf(frame);
            return isDragged && frame && random() % 2 ? ms - random() % (ms - clock.MsOf(frame - 1) - 1) : ms;
        };
        // Draws the edges anew for each record, so the covers of one secret usually begin and end
        // at slightly different times.
        const auto put = [&](auto record) {
            record.startMs = anyTimeBefore(first);
            record.durationMs = anyTimeBefore(last) - record.startMs;
            return record;
        };
        // Callouts and captions are placed in the whole frame, but the effect in the picture of
        // the clip. So their thirds must be converted with the current placement of the clip.
        const auto inFrame = [&](Kind kind) {
            return PlacementOf(project.GetCurrentSequence(), mainTrack, clip).Part(Thirds[kind]);
        };
        project.Change([&](ProjectContent& content) {
            if (source.IsCovered(Effect))
                content.InsertEffectEntry(
                    mainTrack, put(::EffectEntry{.effectId = EffectId::Rectangle, .params = BlackBox()}));
            if (source.IsCovered(Callout)) {
                content.callouts.push_back(put(CalloutItem{.shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                                                           .style{.noBorder = 1, .fillColor = RGB(255, 0, 0)},
                                                           .rect = inFrame(Callout)}));
                // Ties the callout to the picture below it. This isn't done for the caption, so a
                // clip with a caption must have its place before it is covered, and EditAtRandom
                // doesn't turn it.
                PutOnPicture(content.sequence, content.callouts.back());
            }
            if (source.IsCovered(Caption))
                content.captions.push_back(put(CaptionItem{
                    .style{.text = " ", .displayRect = inFrame(Caption), .backColor = RGB(0, 128, 0)}}));
        });
    }

    // Placing the clips is a change of its own after the import. So an undo may take back only the
    // placement, which EditAtRandom repairs.
    void Import(int source, int64_t ms)
    {
        commands.Import(sources[source].path, mainTrack, ms, sources[source].items);
        PlaceClips();
    }

    // Works on track 0, so it is meant for projects whose main track is above it. The drop
    // stretches the picture that the import has left selected, so that it lies below many clips.
    void AddBackground(int64_t ms)
    {
        commands.Import(background, 0, ms, BuildItemsFromMedia(background));
        commands.Drop({.kind = TimelineDrag::MoveEnd, .element = project.Selection(), .timeMs = 35000});
    }

    // Adds the screenshot and all films one after the other. The first film changes the frame's shape and
    // rate.
    void Begin(float rate, bool withBackground)
    {
        project.New({});
        // The background takes track 0 and moves the films to track 1. This must be set first,
        // because the helpers find the main clips with it.
        mainTrack = withBackground;
        project.Change([&](ProjectContent& content) {
            if (withBackground) content.sequence.AddTrack(mainTrack, TrackType::Video, "Films");
            content.sequence.AddTrack(mainTrack + 1, TrackType::Video, "Overlays");
            content.sequence.AddTrack(mainTrack + 2, TrackType::Callout, "Callouts");
        });
        if (withBackground) AddBackground(0);
        commands.Import(sources[Screenshot].path, mainTrack, 0, sources[Screenshot].items);
        Cover(MainClips().items[0], false); // the test changes the frame rate below
        commands.Import(sources[Covered].path, mainTrack, MainClips().GetTrackLength(),
                        sources[Covered].items);
        // A frame of 640 by 320 gives each half the square shape of the sources, so that a clip
        // fills its half and the thirds of its band are where CheckPicture expects them. The rate
        // must be set before the film is covered, since the edges of its covers depend on the
        // frames of the project.
        project.Change([&](ProjectContent& content) {
            ChooseFrameSize(content, 2 * Side, Side);
            content.sequence.videoFormat.frameRate = rate;
        });
        PlaceClips();
        // The clip is now in its half. Its caption would not follow if it were covered first and
        // moved afterwards.
        Cover(MainClips().items[1]);
        for (const int source : {Title, Slow, Fast, Silent24, Screenshot, Silent15, Silent30, Other}) {
            // Appends each clip at the present end of the track. The title is then set to 1175 ms,
            // which isn't a whole number of frames at any rate of the test: at 25 per second it is
            // 29.375 frames.
            Import(source, MainClips().GetTrackLength());
            // After this title, all clips start between two frames of the project.
            if (source == Title)
                commands.Drop({.kind = TimelineDrag::MoveEnd,
                               .element = project.Selection(),
                               .timeMs = 1175 - MainClips().items.back().lengthMs});
            if (sources[source].covers) Cover(MainClips().items.back());
        }
        // Once is enough for the edits that follow, as they import only Title and Other, which are
        // silent or played at 100 percent.
        SetSpeeds();
    }

    // Edits.

    int64_t AnyTime() { return random() % (project.GetDuration() + 1); }
    // Also selects the clip, since the commands work on the selection. The returned copy keeps the
    // times from before the edit. The track must not be empty, or the remainder would be taken by
    // zero.
    TimelineItem SelectAnyClip(int track)
    {
        const int index = random() % project.GetCurrentSequence().tracks[track].ItemCount();
        project.Select({ElementKind::Item, index, track});
        return *project.GetCurrentItem();
    }
    // The mark in falls into the first half of the clip and the mark out into the second, before
    // both are moved to frames. A clip from 1000 to 5000 gets marks at 1000 to 2999 and at 3001 to
    // 5000. At least 1 is used as the divisor, for clips of a single millisecond.
    void MarkAnyPart(const TimelineItem& clip)
    {
        const int64_t longest = std::max<int64_t>(clip.lengthMs / 2, 1);
        commands.MoveMarkIn(project.FrameTimeAt(clip.startMs + random() % longest));
        commands.MoveMarkOut(project.FrameTimeAt(clip.EndMs() - random() % longest));
    }
    // None of these edits may change what belongs to the films above. The checks don't look at the
    // background itself, but at the clips, covers and sounds of the other tracks after it was
    // edited.
    CString EditBackground()
    {
        if (project.GetCurrentSequence().tracks[0].items.empty() || random() % 4 == 0) {
            AddBackground(AnyTime());
            return "add a background";
        }
        const TimelineItem clip = SelectAnyClip(0);
        if (random() % 2) {
            commands.Drop({.element = project.Selection(), .grabTimeMs = clip.startMs, .timeMs = AnyTime()});
            return "move the background";
        }
        if (random() % 2) MarkAnyPart(clip);
        commands.Delete();
        return "delete the background";
    }
    // Changes one of the four settings that Turned applies, by way of ChangePicture, so that the
    // covers get the chance to follow. An item changed directly would leave its callout behind.
    void TurnAtRandom(const Element& clip)
    {
        project.Change([&](ProjectContent& content) {
            TimelineItem item = content.sequence.tracks[clip.track].items[clip.index];
            switch (random() % 5) {
            case 0:
                item.pictureProps.flip = int(random() % 3);
                break;
            case 1:
                item.pictureProps.rotation = int(random() % 4) * 90;
                break;
            case 2:
                item.pictureSettings.flipHorizontal ^= 1;
                break;
            case 3:
                item.pictureSettings.flipVertical ^= 1;
                break;
            default:
                item.pictureSettings.quarterTurns = int(random() % 4);
            }
            ChangePicture(content, clip, item);
        });
    }
    // Callouts on a locked track don't follow, but the user must be told if they should.
    CString EditWithLockedCallouts()
    {
        // Keeps the whole content, because callouts that stay behind would be faults in all later
        // steps.
        const ProjectContent unlocked = project.Content();
        project.Change([](ProjectContent& content) {
            // This also unlocks all other tracks.
            for (Track& track : content.sequence.tracks) track.locked = track.trackType == TrackType::Callout;
        });
        lockWarnings = 0;
        // Passing false prevents a second lock inside this one. It also prevents an undo, which
        // would take back the locking instead of an edit.
        const CString edit = EditAtRandom(false);
        // A fault is accepted here if the user was warned. A warning without a fault is accepted,
        // too.
        if (const CString fault = FrameFault(ProjectClock().frames / double(ProjectClock().seconds));
            !fault.empty() && lockWarnings == 0)
            ADD_FAILURE() << edit << " with locked callouts, without a warning: " << fault;
        project.Change([&](ProjectContent& content) { content = unlocked; });
        // The states with locked callouts are still among the steps to undo. Counting from zero
        // keeps a later undo from returning to them.
        stepsToUndo = 0;
        return edit + " with locked callouts";
    }
    // Makes one edit and returns its name for the trace. A case that doesn't suit the chosen clip
    // or a long project breaks out of the switch and ends in the deletion at the bottom, as does
    // the number 13, which has no case.
    CString EditAtRandom(bool mayLock = true)
    {
        if (mayLock && random() % 10 == 0) return EditWithLockedCallouts();
        // Counts edits, not changes. As an edit may consist of several changes, an undo of one
        // change stays within the counted ones.
        ++stepsToUndo;
        if (mainTrack > 0 && random() % 8 == 0) return EditBackground();
        const bool isLong = project.GetDuration() > LongestMs;
        // Three of four edits concern the main track. The overlays are chosen only if they have a
        // clip, as SelectAnyClip needs one.
        const int track = random() % 4 || !project.GetCurrentSequence().tracks[Overlays()].ItemCount()
                              ? mainTrack
                              : Overlays();
        project.SetPlayPosition(project.FrameTimeAt(AnyTime()));
        const TimelineItem clip = SelectAnyClip(track);
        // By default, the clip is grabbed at its start, so the time of the drop is where it is to
        // begin. Some cases below change a copy of this.
        const TimelineDrag drag{.kind = TimelineDrag::Move,
                                .element = project.Selection(),
                                .grabTimeMs = clip.startMs,
                                .timeMs = AnyTime(),
                                .track = track};
        switch (random() % 14) {
        case 0:
        case 1:
            if (isLong || track != mainTrack) break;
            Import(Title + random() % 2, project.PlayPosition());
            return "add";
        case 2:
            // The time of the frame may lie before the start of the clip, if that is between two
            // frames. Then there is nothing to split here. In half of the cases on the main track,
            // a title is added at the same position.
            project.SetPlayPosition(project.FrameTimeAt(clip.startMs + random() % clip.lengthMs));
            if (clip.Covers(project.PlayPosition())) commands.SplitAtPlayHead();
            if (!isLong && random() % 2 && track == mainTrack) Import(Title, project.PlayPosition());
            return "split";
        case 3:
            commands.Drop(drag);
            return "move";
        case 4:
        case 5:
            MarkAnyPart(clip);
            commands.Cut();
            // This may be any millisecond and not just the time of a frame, unlike the position
            // set above.
            project.SetPlayPosition(AnyTime());
            commands.Paste();
            return "cut and paste";
        case 6:
            if (isLong) break;
            MarkAnyPart(clip);
            commands.Copy();
            project.SetPlayPosition(AnyTime());
            commands.Paste();
            return "copy and paste";
        case 7: {
            if (isLong) break;
            TimelineDrag copy = drag;
            copy.kind = TimelineDrag::Copy;
            commands.Drop(copy);
            return "copy";
        }
        // Title, Silent15 and Silent24 remain for this. Films with sound are left out because
        // CheckSounds and CheckClicks expect sounds for the clips of the main track only. The copy
        // must then be placed in the right half.
        case 8: {
            // Callouts and captions would appear over pictures of the first track.
            if (isLong || track != mainTrack || SourceOf(clip).speed || SourceOf(clip).covers > 1) break;
            TimelineDrag copy = drag;
            copy.kind = TimelineDrag::Copy;
            copy.track = Overlays();
            commands.Drop(copy);
            PlaceClips();
            return "copy to the second track";
        }
        case 9:
            // Chooses a cross-fade or one of the four slides, with 200 to 1699 ms. These are the
            // types that CheckPicture and CheckTransition are prepared for.
            project.Change([&](ProjectContent& content) {
                content.sequence.GetItem(track, project.Selection().index)->itemTransition =
                    TransitionItem{"", random() % 2 ? CrossFade : int(SlideUp + random() % 4),
                                   200 + int64_t(random() % 1500)};
            });
            return "transition";
        // Gives a still picture a new length of 1000 to 2999 ms, measured from its start.
        case 10: {
            if (clip.itemKind != ItemKind::Picture) break;
            TimelineDrag end = drag;
            end.kind = TimelineDrag::MoveEnd;
            end.grabTimeMs = clip.EndMs();
            end.timeMs = clip.startMs + 1000 + random() % 2000;
            commands.Drop(end);
            return "resize";
        }
        case 12:
            if (SourceOf(clip).IsCovered(Caption)) break; // a caption doesn't follow
            TurnAtRandom(project.Selection());
            return "turn";
        // The count already includes this edit, so 2 means that there is one earlier edit to undo.
        case 11:
            if (stepsToUndo < 2 || !mayLock) break;
            stepsToUndo -= 2; // this one and the undone one
            project.Undo();
            PlaceClips(); // The last step may have been one of these.
            SetSpeeds();
            return "undo";
        }
        MarkAnyPart(clip);
        commands.Delete();
        return "delete";
    }

    // Checks.

    // A project with fewer frames than the source skips pictures. A record may also be on those beside the
    // secret.
    int SkippedPictures(const Source& source) const
    {
        // For a film of 30 in a project of 15, the result is ceil(2 - 0.01) - 1 = 1, and for equal
        // rates 0. The small tolerance keeps nearly equal rates from counting as a skip. A still
        // picture would give -1, hence the lower limit.
        return std::max(int(std::ceil(source.rate / project.GetCurrentSequence().FrameRate() - 0.01)) - 1, 0);
    }
    bool MustBeCovered(const Source& source, int number, int kind) const
    {
        return source.IsCovered(kind) && number >= source.firstSecret && number < source.endOfSecret;
    }
    // Widens the secret on both sides. The covered film skips up to 1 picture in a project of 15,
    // so 25 to 53 must be covered while 24 and 54 may be.
    bool MayBeCovered(const Source& source, int number, int kind) const
    {
        const int skipped = SkippedPictures(source);
        return source.IsCovered(kind) && number >= source.firstSecret - skipped &&
               number < source.endOfSecret + skipped;
    }

    // Checks the records of all frames without drawing them. Returns the first fault, or an empty text.
    CString FrameFault(double rate) const
    {
        // The rate may differ from that of the project, as for a film produced at another rate.
        // Each frame of that film is first mapped to the time the project shows for it, and the
        // picture and its records are looked up from there.
        const ProjectContent& content = project.Content();
        const Sequence& sequence = content.sequence;
        const FrameClock clock = FrameClock::OfRate(rate);
        for (int64_t frame = 0; frame < clock.CountIn(project.GetDuration()); ++frame)
            for (const int track : {mainTrack, Overlays()}) {
                const int64_t time = sequence.FrameTimeAt(clock.TimeOf(frame));
                const TimelineItem* clip = sequence.tracks[track].FindItemAt(time / 1000);
                if (!clip) continue;
                const Source& source = SourceOf(*clip);
                const int number = NumberAt(*clip, time);
                const int64_t ms = RecordMsAt(sequence, track, time);
                const auto count = [&](const auto& records, const auto& concerns) {
                    return std::ranges::count_if(
                        records, [&](auto& record) { return concerns(record) && record.Covers(ms); });
                };
                // Ignores the record itself. Callouts and captions were put over main clips only,
                // so a clip of the second track counts as having none. Its effects are counted
                // from its own track.
                const auto isHere = [&](auto&) { return track == mainTrack; };
                // The order must be that of Kind, which is used as the index.
                const int64_t found[]{
                    count(sequence.tracks[track].effectSet.entries, [](auto&) { return true; }),
                    count(content.callouts, isHere), count(content.captions, isHere)};
                // A secret needs exactly one record of its kind, so a duplicate is a fault as well
                // as a gap. Beside the secret, where a record is merely allowed, their number
                // doesn't matter.
                for (int kind = Effect; kind <= Caption; ++kind)
                    if (found[kind] != 1 && MustBeCovered(source, number, kind))
                        return Format("picture %d of %s has %d %ss at %lld", number, source.path.c_str(),
                                      int(found[kind]), KindNames[kind], (long long)(time));
                    else if (found[kind] && !MayBeCovered(source, number, kind))
                        return Format("picture %d of %s has the %s at %lld", number, source.path.c_str(),
                                      KindNames[kind], (long long)(time));
            }
        return {};
    }

    // Compares the time in the source that is heard with the time that is seen.
    void CheckSounds()
    {
        constexpr int64_t toleranceMs = 10; // cuts are rounded if the sound is played more slowly
        const Sequence& sequence = project.GetCurrentSequence();
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& sound : track.items)
                EXPECT_FALSE(IsOutOfSync(sequence, sound)) << "the sound at " << sound.startMs;
        for (const TimelineItem& clip : MainClips().items) {
            const int speed = SourceOf(clip).speed;
            if (!speed) continue;
            // The first, middle and last millisecond show a sound that is shifted as well as one
            // that is too short.
            for (const int64_t ms : {clip.startMs, clip.startMs + clip.lengthMs / 2, clip.EndMs() - 1}) {
                // The clip is trimmed in the time of the picture, but the sound in its own. At 50
                // percent, 500 ms after the start of a clip trimmed by 1000 ms, the sound must be
                // at (1000 + 500) * 50 / 100 = 750 ms.
                const int64_t expected = (clip.trimInMs + ms - clip.startMs) * speed / 100;
                std::vector<int64_t> heard;
                for (const Track& track : sequence.tracks)
                    for (const TimelineItem& sound : track.items)
                        if (sound.itemKind == ItemKind::Audio && sound.Covers(ms) &&
                            sound.sourcePath == clip.sourcePath)
                            heard.push_back(sound.trimInMs + (ms - sound.startMs) * speed / 100);
                ASSERT_EQ(heard.size(), 1u) << "sounds at " << ms;
                // The fast sound reaches its end before its picture does: at 200 percent, 2000 ms
                // of the film use up all 4000 ms. After that, only the presence of one sound is
                // checked.
                if (expected < FilmSeconds * 1000) {
                    EXPECT_NEAR(heard[0], expected, toleranceMs) << "at " << ms;
                }
            }
        }
    }

    // The time is that of the project in microseconds. Still pictures have the rate 0 and get
    // their only number.
    int NumberAt(const TimelineItem& clip, int64_t time) const
    {
        const Source& source = SourceOf(clip);
        return source.rate ? PictureAt(source, ShownPictures(ProjectClock(), clip).SourceTime(time)) : 0;
    }

    // A quarter of the frame of 640 by 320 in each direction, so that each half is a square of 80
    // pixels, which can be turned without changing its shape.
    static constexpr int SmallWidth = 160, SmallHeight = 80, SmallHalf = SmallWidth / 2;
    PixelImage ExpectedCovers(const TimelineItem& clip, int64_t time) const;
    void CheckTransition(const std::vector<uint32_t>& picture, int track, int64_t time, const CString& where);
    void CheckPicture(const uint32_t* pixels, int64_t time, const CString& where);
    void CheckPreview();
    void CheckProducedFilm(double rate);
    void CheckClicks(const CString& path);

    // Pads the picture of 320 by 240 to 320 by 320 with the picture at the top, which leaves 80
    // white rows below.
    inline static const CString Band = Format("-vf pad=%d:%d:0:0:white", Side, Side);
    const CString background = folder.path + "\\background.png";
    std::vector<Source> sources;
    int mainTrack = 0;
    DrawingLibraries libraries;
    TimelineProject project;
    // The commands and the job are built with the project and the libraries, so they must be
    // declared after them.
    TimelineCommands commands{project, libraries};
    ExportJob job{project, libraries};
    // The fixed seed repeats the same numbers in each run, so a failing step can be reproduced. An
    // added call of random() changes all edits that follow it.
    std::mt19937 random{1};
    int lockWarnings = 0;
    int stepsToUndo = 0; // since the last edit with locked callouts, which has left some of them behind
};

// Returns how a clip must look: black where an effect or a callout covers its secret, and white elsewhere.
PixelImage EveryEdit::ExpectedCovers(const TimelineItem& clip, int64_t time) const
{
    // Captions are left out, as they don't belong to the picture that the transition moves. The
    // covers are drawn upright and then turned together with the picture.
    PixelImage expected = PixelImage::Filled(SmallHalf, SmallHeight, opaqueWhite);
    for (const Kind kind : {Effect, Callout})
        if (MustBeCovered(SourceOf(clip), NumberAt(clip, time), kind))
            expected.Fill(FloatRect::Of(expected.Bounds()).Part(Thirds[kind]).Pixels(), opaqueBlack);
    return Turned(std::move(expected), clip);
}

// The covers must move with both pictures.
void EveryEdit::CheckTransition(const std::vector<uint32_t>& picture, int track, int64_t time,
                                const CString& where)
{
    const Sequence& sequence = project.GetCurrentSequence();
    const int index = sequence.tracks[track].FindItemIndexAt(time / 1000);
    const TimelineItem& clip = sequence.tracks[track].items[index];
    // Without a next clip, there is no second picture to compare with.
    const std::optional<int64_t> next = FirstTimeOfNext(sequence, track, index);
    // With new captions, the transition changes the whole frame.
    if (!next || SourceOf(sequence.tracks[track].items[index + 1]).IsCovered(Caption)) return;
    constexpr int steps = 100;
    const int64_t start = clip.TransitionStartMs();
    // Applies the transition itself to the two expected pictures, the next one as it is at its
    // first time. In a transition from 4000 to 5000 ms, the time 4250 gives step 25 of 100. The
    // caller ensures that its length isn't zero.
    PixelImage expected = ExpectedCovers(clip, time);
    RenderTransition(expected, expected.Bounds(),
                     ExpectedCovers(sequence.tracks[track].items[index + 1], *next),
                     clip.itemTransition->typeIndex + 1,
                     int((time / 1000 - start) * steps / (clip.EndMs() - start)), steps);
    const auto isBlack = [&](int x, int y) { return (expected.At(x, y) & 0xFFFFFF) == 0; };
    // The margin of 2 pixels keeps the neighbours read below inside the picture.
    for (int y = 2; y < SmallHeight - 2; ++y)
        for (int x = 2; x < SmallHalf - 2; ++x) {
            bool isInside = true; // edges are blurred
            for (const int way : {-2, -1, 1, 2}) isInside &= isBlack(x + way, y) && isBlack(x, y + way);
            // Black is expected only where a cover is shown at full strength. In a cross-fade with
            // a white part of the other picture, the mixture is grey and isn't checked. This finds
            // uncovered secrets, not covers in wrong places.
            if (isInside && isBlack(x, y) && (picture[size_t(y) * SmallHalf + x] & 255) >= 128) {
                ADD_FAILURE() << where << " shows a part of a secret at " << time << ", in transition "
                              << clip.itemTransition->typeIndex << " at " << x << ", " << y;
                return;
            }
        }
}

// Reads the numbers in both halves of a small copy of a frame, and checks what covers them.
void EveryEdit::CheckPicture(const uint32_t* pixels, int64_t time, const CString& where)
{
    // The number takes 80 * 240 / 320 = 60 rows of the small copy, and the band the other 20.
    constexpr int half = SmallHalf, numberHeight = SmallHeight * NumberHeight / Side;
    for (const int track : {mainTrack, Overlays()}) {
        // A separate copy of the half, as it is turned back in place below.
        std::vector<uint32_t> picture;
        for (int y = 0; y < SmallHeight; ++y)
            picture.insert(picture.end(), pixels + y * SmallWidth + (track != mainTrack) * half,
                           pixels + y * SmallWidth + (track != mainTrack) * half + half);
        const Sequence& sequence = project.GetCurrentSequence();
        const int index = sequence.tracks[track].FindItemIndexAt(time / 1000);
        const TimelineItem* const clip = sequence.GetItem(track, index);
        const int64_t start = clip ? clip->TransitionStartMs() : 0;
        // The second comparison rules out a transition without length, which would be a division
        // by zero below.
        const bool isLeaving = clip && time / 1000 >= start && start < clip->EndMs();
        // This must see the picture as it is shown, since its expectation is turned like the clip.
        // So it comes before the picture is turned back. Slides end here, because their pictures
        // are displaced.
        if (isLeaving) CheckTransition(picture, track, time, where);
        if (isLeaving && clip->itemTransition->typeIndex != CrossFade) continue;
        const double leaving = isLeaving ? double(time / 1000 - start) / double(clip->EndMs() - start) : 0;
        // The second half of a cross-fade mainly shows the next clip, if there is one.
        if (const TimelineItem* const seen = leaving > 0.5 ? sequence.GetItem(track, index + 1) : clip) {
            // The target uses the memory of the vector, so drawing changes the vector itself. The
            // copy is needed because the same pixels are read and overwritten.
            PixelImage target(picture.data(), half, SmallHeight, half * 4);
            DrawScaled(target, target.Bounds(), TurnedBack(target.Copy(), *seen));
        }
        // The number drawn in the frame decides which picture is checked, not the timeline. So a
        // wrong picture with the wrong cover is found even if the records agree with each other.
        // Frames without a readable number are skipped.
        const int shown = FrameNumber(picture.data(), half, numberHeight);
        if (shown < 0 || shown / NumbersPerSource >= int(sources.size())) continue;
        const Source& source = sources[shown / NumbersPerSource];
        const int number = shown % NumbersPerSource;
        // A transition shows two pictures, and in the middle none of them clearly.
        if (isLeaving && std::abs(leaving - 0.5) < 0.2) continue;
        // During a cross-fade, a cover may come from the other picture, so one that isn't expected
        // counts only outside of transitions.
        for (int kind = Effect; kind <= Caption; ++kind) {
            // Takes one pixel in the middle of each third: row (60 + 80) / 2 = 70, and the columns
            // 13, 40 and 66.
            const uint32_t inBand =
                picture[(numberHeight + SmallHeight) / 2 * half + (2 * kind + 1) * half / 6];
            const bool isCovered = (inBand & 255) < 128; // checks the blue channel; the band is white
            if (!isCovered && MustBeCovered(source, number, kind))
                ADD_FAILURE() << where << " shows picture " << number << " of " << source.path << " at "
                              << time << " without the " << KindNames[kind];
            else if (isCovered && !isLeaving && !MayBeCovered(source, number, kind))
                ADD_FAILURE() << where << " shows picture " << number << " of " << source.path << " at "
                              << time << " with the " << KindNames[kind];
        }
    }
}

// Checks the first and last pictures of all clips.
void EveryEdit::CheckPreview()
{
    SourceFaults faults;
    LayerReader reader(faults);
    const auto content = std::make_shared<const ProjectContent>(project.Content());
    const FrameClock clock = ProjectClock();
    // A set draws a frame once, even if several clips begin or end there, and goes through them in
    // order of time.
    std::set<int64_t> frames;
    for (const int track : {mainTrack, Overlays()})
        for (const TimelineItem& clip : project.GetCurrentSequence().tracks[track].items)
            frames.insert({clock.FirstFrom(clip.startMs), clock.FirstFrom(clip.EndMs()) - 1});
    for (const int64_t frame : frames) {
        // Drawn at twice the size and then reduced, so that the still picture has the same size as
        // the frames of the produced film in CheckPicture.
        const SharedImage still = MakeStillFrame(
            {content, clock.TimeOf(frame) / 1000, {2 * SmallWidth, 2 * SmallHeight}}, libraries, reader);
        const PixelImage small = Scaled(*still, SmallWidth, SmallHeight);
        std::vector<uint32_t> pixels;
        for (int y = 0; y < SmallHeight; ++y)
            pixels.insert(pixels.end(), small.Row(y), small.Row(y) + SmallWidth);
        CheckPicture(pixels.data(), clock.TimeOf(frame), "the preview");
        // One bad frame is enough, as the following ones would mostly repeat the message.
        if (HasFailure()) return;
    }
}

void EveryEdit::CheckProducedFilm(double rate)
{
    const CString path = folder.path + "\\produced.mp4", raw = folder.path + "\\produced.raw";
    ASSERT_TRUE(job.Run({.outputPath = path, .frameRate = rate}));
    ASSERT_EQ(job.Wait().outcome, ExportResult::Done) << job.Result().message;
    // Passing the frames through keeps FFmpeg from dropping or repeating any, so the index of a
    // frame in the raw file is its index in the film. Each frame has 160 * 80 pixels of 4 bytes,
    // with blue in the lowest byte of the number.
    ASSERT_EQ(
        RunFFmpeg(Format("-y -i \"%s\" -an -fps_mode passthrough -vf scale=%d:%d:flags=area -pix_fmt bgra "
                         "-f rawvideo \"%s\"",
                         path.c_str(), SmallWidth, SmallHeight, raw.c_str())),
        0);
    const std::vector<uint8_t> bytes = LoadFileToBuffer(raw);
    const auto* pixels = reinterpret_cast<const uint32_t*>(bytes.data());
    const FrameClock clock = FrameClock::OfRate(rate);
    const int64_t count = int64_t(bytes.size() / 4 / SmallWidth / SmallHeight);
    EXPECT_EQ(count, clock.CountIn(project.GetDuration()));
    // The film may have another rate than the project, so the time of its frame is mapped to the
    // time that the project shows, as in FrameFault.
    for (int64_t frame = 0; frame < count && !HasFailure(); ++frame)
        CheckPicture(pixels + frame * SmallWidth * SmallHeight,
                     project.GetCurrentSequence().FrameTimeAt(clock.TimeOf(frame)),
                     Format("the film with %g frames per second", rate));
    CheckClicks(path);
}

void EveryEdit::CheckClicks(const CString& path)
{
    struct Click
    {
        double ms, toleranceMs;
    };
    std::vector<Click> expected;
    for (const TimelineItem& clip : MainClips().items) {
        const int speed = SourceOf(clip).speed;
        // At another speed, the sound is composed of short pieces, and a click may be anywhere in its piece.
        for (int64_t heardMs = FirstClickMs; speed && heardMs < FilmSeconds * 1000;
             heardMs += ClickIntervalMs) {
            // At 50 percent, the click at 1500 ms of the sound belongs to the picture at 3000 ms.
            // In a clip trimmed by 1000 ms, it is expected 2000 ms after the start. The condition
            // of the loop excludes silent sources before this division.
            const int64_t shownMs = heardMs * 100 / speed - clip.trimInMs;
            if (shownMs >= 0 && shownMs < clip.lengthMs)
                expected.push_back({double(clip.startMs + shownMs), speed == 100 ? 10.0 : 50.0});
        }
    }
    // A click may have been cut in two.
    const auto isAtCut = [&](double ms) {
        // Close to an edge of a main clip, a missing or an additional click is accepted in both
        // comparisons below.
        return std::ranges::any_of(MainClips().items, [&](const TimelineItem& clip) {
            return std::abs(double(clip.startMs) - ms) < 60 || std::abs(double(clip.EndMs()) - ms) < 60;
        });
    };
    // A click beside a cut may be expected a little farther from it than it is heard, or nearer. So both
    // lists are compared with all clicks of the other one.
    const std::vector<double> heard = ClickTimes(path);
    for (const Click& click : expected)
        EXPECT_TRUE(isAtCut(click.ms) ||
                    std::ranges::any_of(
                        heard, [&](double ms) { return std::abs(ms - click.ms) <= click.toleranceMs; }))
            << "no click at " << click.ms << " but at " << testing::PrintToString(heard);
    // At a lower speed, a click may be heard twice.
    double lastMs = -1000;
    // A click counts as a repetition if it comes at most 100 ms after the one heard before it,
    // whether or not that one was expected. The start value lies far enough before the film that
    // its first click can't be a repetition.
    for (const double ms : heard) {
        const bool isRepeated = ms - std::exchange(lastMs, ms) <= 100;
        EXPECT_TRUE(
            isRepeated || isAtCut(ms) ||
            std::ranges::any_of(
                expected, [&](const Click& click) { return std::abs(ms - click.ms) <= click.toleranceMs; }))
            << "an unexpected click at " << ms;
    }
}

// The rate of the project, and another one at which a film of it is produced as well. Cases that
// leave out the last value have no background.
struct RateCase
{
    float rate, producedRate;
    bool withBackground;
};

class EveryEditAtARate : public EveryEdit, public testing::WithParamInterface<RateCase>
{
};

TEST_P(EveryEditAtARate, KeepsEverythingWithItsPicture)
{
    const auto [rate, other, withBackground] = GetParam();
    Begin(rate, withBackground);
    CheckProducedFilm(other);
    // Step 0 checks the project before any edit. The loop ends at the first step with a failure,
    // so the trace names the edit that caused it.
    for (int step = 0; step < 100 && !HasFailure(); ++step) {
        const CString edit = step ? EditAtRandom() : "nothing";
        SCOPED_TRACE(Format("step %d: %s", step, edit.c_str()));
        ASSERT_EQ(FaultOf(project.Content()), "");
        // The records are checked at both rates after each step, which is cheap because nothing is
        // drawn. The preview is drawn only every fifth time, and films are produced before the
        // first step and after the last.
        for (const double shown : {rate, other}) EXPECT_EQ(FrameFault(shown), "") << "at " << shown;
        CheckSounds();
        if (step % 5 == 0) CheckPreview();
    }
    if (HasFailure()) return;
    CheckProducedFilm(rate);
    CheckProducedFilm(other);
}

// The rates of the films are both above and below those of the projects, so that frames are
// skipped in some cases and repeated in others.
INSTANTIATE_TEST_SUITE_P(Timeline, EveryEditAtARate,
                         testing::Values(RateCase{25, 30}, RateCase{30, 24}, RateCase{15, 30},
                                         RateCase{24, 25}, RateCase{25, 30, true}, RateCase{30, 25, true}));

} // namespace
