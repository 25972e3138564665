// Checks that edits consider every value that SampleContent sets.
#include <gtest/gtest.h>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/followers.h"
#include "editor/project/content/shownpictures.h"
#include "editor/render/frames/compositor.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/editor/render/projectfixture.h"

namespace {

// Edits copies of the sample film and compares their pictures with those of the unedited film, so
// that a value an edit overlooks shows up as differing pixels. FrameAt gives each video track with
// an item at that time the same numbered 64 x 48 picture, so the comparison does not depend on any
// media. One test divides the film and joins it again, the other doubles its frame size.
SharedImage FrameAt(const ProjectContent& content, int64_t ms)
{
    std::vector<Layer> layers;
    for (int track = 0; track < content.sequence.TrackCount(); ++track)
        if (const Track& row = content.sequence.tracks[track];
            row.trackType == TrackType::Video && row.FindItemAt(ms))
            layers.push_back({track, row.FindItemIndexAt(ms), PictureOf(Numbered(64, 48))});
    return ComposeFrame(content, ProjectFixture::Libraries(), ms * 1000, {640, 480}, layers)->Pixels();
}

ProjectContent UnlockedContent()
{
    ProjectContent content = SampleContent();
    for (Track& track : content.sequence.tracks) track.locked = false;
    return content;
}

} // namespace

TEST(EveryValue, ContinuesAfterATitleThatDividesIt)
{
    const ProjectContent whole = UnlockedContent();
    for (const int64_t cutMs : {11000, 25000, 40000}) {
        ProjectContent content = whole;
        Sequence before = content.sequence;
        const int title = SplitBetweenPictures(content.sequence, 0, cutMs);
        PasteItem(content.sequence, Clip(ItemKind::Picture, 0, 1000), 0, title);
        FollowPictures(content, before);
        // The pasted picture lasts 1000 ms, so what began at the cut is now 1000 ms later. For a
        // cut at 11000, the time 10600 is compared with 10600, but 11000 with 12000.
        for (int64_t ms = 200; ms < 50000; ms += 400)
            EXPECT_EQ(Differences(*FrameAt(content, ms < cutMs ? ms : ms + 1000), *FrameAt(whole, ms)).count,
                      0)
                << ms << ", divided at " << cutMs
                << ": a value that changes in time must be considered by PartOf in recordparts.h, or by "
                   "TimelineItem::Part";

        // Taken again while the title is still there, because FollowPictures needs the sequence
        // from just before each edit.
        before = content.sequence;
        content.Remove({ElementKind::Item, title, 0});
        FollowPictures(content, before);
        // An element that stays in two parts after the title is gone makes this sum larger than in
        // the whole film.
        const auto count = [](const ProjectContent& film) {
            return film.captions.size() + film.callouts.size() +
                   film.sequence.tracks[0].effectSet.entries.size();
        };
        EXPECT_EQ(count(content), count(whole)) << cutMs << ": WholeOf in recordparts.h must join the parts";
    }
}

TEST(EveryValue, KeepsItsShareOfALargerFrame)
{
    ProjectContent small = UnlockedContent();
    // The distances between letters are rounded to whole pixels.
    for (CaptionItem& caption : small.captions) caption.style.text = "H";
    for (CalloutItem& callout : small.callouts) callout.text = "H";
    ProjectContent large = small;
    // FrameAt composes both films at 640 x 480, so the one of 1280 x 960 must look the same at
    // half its size.
    ChooseFrameSize(large, 2 * 640, 2 * 480);
    for (int64_t ms = 200; ms < 50000; ms += 1000)
        EXPECT_EQ(Differences(*FrameAt(large, ms), *FrameAt(small, ms), 150).count, 0)
            << ms << ": FollowFrame in effectplaces.cpp must scale what is measured in pixels";
}
