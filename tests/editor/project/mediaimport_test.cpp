/*
 * Real media files, made with FFmpeg, the test writers or a plain text, are turned into timeline
 * items, and the tests check what those items hold and show. Most tests write into the fixture's
 * folder, call BuildItemsFromMedia and then ask GetItemFrameAt or ItemThumbnails for a picture.
 * Test films carry a number in each picture, so FrameNumber tells which moment was really shown.
 * ItemThumbnails works in the background: Get returns null until a picture is ready, so the tests
 * poll it with WaitUntil.
 */
#include "editor/project/content/clipedits.h"
#include "editor/project/mediaimport.h"

#include <gtest/gtest.h>

#include <map>

#include "common/files/mediatypes.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "editor/project/itempictures.h"
#include "editor/project/timelineproject.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/media/mediatest.h"
#include "tests/support/heldfile.h"
#include "tests/support/input.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

using MediaImport = MediaTest;

TEST_F(MediaImport, RecognisesFilesByTheirExtensions)
{
    // Whatever isn't known as a sound or a picture counts as a film. A name without a dot has no
    // extension, and a dot in a folder's name doesn't count.
    for (const char* film : {"a.MP4", "a.txt", "wav", "C:\\x.wav\\a"})
        EXPECT_EQ(ClassifyMediaFile(film), ItemKind::Video);
    // Only the last extension decides, and case is ignored.
    EXPECT_EQ(ClassifyMediaFile("a.mp4.Wav"), ItemKind::Audio);
    EXPECT_EQ(ClassifyMediaFile("a.PNG"), ItemKind::Picture);
}

// Whoever chooses a file in the dialog expects that it can be used.
TEST_F(MediaImport, EveryTypeThatTheDialogOffersWorks)
{
    // FFmpeg's tool needs these options. It can't write WebP and Theora, so these are left out.
    const std::map<CString, CString> options{{"*.webp", ""},
                                             {"*.ogv", ""},
                                             {"*.webm", "-f matroska"},
                                             {"*.dv", "-target pal-dv"},
                                             {"*.3gp", "-c:a aac"},
                                             {"*.3g2", "-c:a aac"},
                                             {"*.mxf", "-ar 48000"},
                                             {"*.opus", "-c:a opus -strict -2"},
                                             {"*.amr", "-ar 8000 -ac 1"},
                                             {"*.jfif", "-f image2"}};
    // The film's inputs include those of the sound, so sound must be declared before film. At the
    // 25 pictures a second that testsrc makes by default, 0.04 seconds are exactly one picture.
    const CString sound = "-f lavfi -i sine=d=1 ", film = "-f lavfi -i testsrc=d=1:s=352x288 " + sound,
                  picture = "-f lavfi -i testsrc=d=0.04 ";
    for (const auto& [types, inputs] : {std::pair(FilmTypes, film),
                                        {SoundTypes, sound},
                                        {PictureTypes, picture},
                                        {FilmedPictureTypes, picture}}) {
        // A single run of FFmpeg writes a file of every type in the list. FFmpeg applies options
        // to the output that follows them, so each type's options must stand right before its
        // path.
        CString arguments = inputs;
        CStringArray paths;
        for (const CString& type : SplitString(types, ";")) {
            const auto own = options.find(type);
            // An entry with empty options means that the type is skipped, while a type without an
            // entry is written with FFmpeg's defaults.
            if (own != options.end() && own->second.empty()) continue;
            // Dropping the asterisk turns "*.dv" into "\file.dv".
            paths.push_back(folder.path + "\\file" + type.substr(1));
            arguments += (own == options.end() ? "" : own->second) + " \"" + paths.back() + "\" ";
        }
        ASSERT_EQ(RunFFmpeg(arguments), 0);
        for (const CString& path : paths) {
            const std::vector<TimelineItem> items = BuildItemsFromMedia(path);
            ASSERT_FALSE(items.empty()) << path;
            // The first item must be a sound exactly when the list is that of the sounds. A film
            // therefore has to start with its picture, although it has sound too.
            EXPECT_EQ(items[0].itemKind == ItemKind::Audio, types == SoundTypes) << path;
            EXPECT_TRUE(types == SoundTypes || GetItemFrameAt(items[0], 0)) << path;
        }
    }
}

TEST_F(MediaImport, ACutShowsTheRightPicturesOnBothSides)
{
    // Both names have letters outside ASCII, so the paths must survive each conversion to and from
    // wide characters.
    const CString film = folder.path + "\\Film ü.mp4", recording = folder.path + "\\录像.WQZ";
    ASSERT_TRUE(TestClip{.rate = "10"}.Write(film));
    ASSERT_TRUE(TestRecording{.rate = 10}.Write(recording));
    for (const CString& path : {film, recording}) {
        TimelineProject project;
        ASSERT_TRUE(project.OpenMediaAsProject(BuildItemsFromMedia(path)));
        const Sequence& sequence = project.GetCurrentSequence();
        EXPECT_EQ(SpansOf(sequence.tracks[0]), (Spans{{0, 4000}}));
        EXPECT_EQ(SpansOf(sequence.tracks[1]), (Spans{{0, 4000}}));
        EXPECT_EQ(sequence.FrameRate(), 10);
        EXPECT_EQ(sequence.GetItem(1, 0)->StreamIndex(), 1);

        // The cuts leave pieces of 0 to 1000, 1000 to 2500 and 2500 to 4000 ms. Removing item 1 of
        // track 0 takes the middle one, and the last piece moves left by 1500 ms.
        project.SplitAt(0, {1000});
        project.SplitAt(0, {2500});
        project.Remove({ElementKind::Item, 1, 0});
        const Track& track = sequence.tracks[0];
        // At 10 pictures a second, 999 ms is still picture 9. The time 1000 now shows 2500 ms of
        // the film, which is picture 25, and 2499 shows 3999 ms, which is picture 39.
        for (const auto& [ms, number] : {std::pair(999, 9), {1000, 25}, {2499, 39}})
            EXPECT_EQ(FrameNumber(GetItemFrameAt(*track.FindItemAt(ms), ms).get()), number)
                << path << " at " << ms;
        // The end of an item is exclusive: 4000 - 1500 = 2500 is the first time without a picture.
        EXPECT_EQ(track.FindItemAt(2500), nullptr);
    }
}

TEST_F(MediaImport, ALongPathIsStoredWithShortNames)
{
    // Each folder adds 1 + 45 * 3 = 136 bytes but only 46 UTF-16 units. The path thus gets too
    // long for an item, which counts bytes, while Windows, which counts units, can still create
    // it.
    CString deep = folder.path;
    for (int i = 0; i < 2; ++i) {
        deep += "\\";
        for (int letter = 0; letter < 45; ++letter) deep += "ก"; // has three bytes
        ASSERT_TRUE(CreateDirectoryW(WidePath(deep).c_str(), nullptr));
    }
    const CString picture = deep + "\\ภาพ.png";
    // FFmpeg writes under a short name first, and the file is then moved into the deep folder.
    ASSERT_TRUE(MoveFileW(WidePath(Make("-f lavfi -i color=red:s=90x60 -frames:v 1", "red.png")).c_str(),
                          WidePath(picture).c_str()));
    // Without this the test would pass even if no path were ever shortened.
    ASSERT_GT(picture.size(), TimelineItem::LongestPath);
    const auto items = BuildItemsFromMedia(picture);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_LE(items[0].sourcePath.size(), TimelineItem::LongestPath);
    // Only the folders are shortened. The file keeps its own name, which still has its extension.
    EXPECT_TRUE(items[0].sourcePath.ends_with("\\ภาพ.png"));
    EXPECT_TRUE(IsSameFile(items[0].sourcePath, picture));
}

TEST_F(MediaImport, SoundsAndPicturesBecomeOneItemAndUnreadableFilesNone)
{
    const auto sound = BuildItemsFromMedia(Make("-f lavfi -i sine=d=2", "voice.wav"));
    ASSERT_EQ(sound.size(), 1u);
    EXPECT_EQ(std::pair(sound[0].itemKind, sound[0].lengthMs), std::pair(ItemKind::Audio, int64_t(2000)));

    const auto picture = BuildItemsFromMedia(Make("-f lavfi -i color=red:s=90x60 -frames:v 1", "red.png"));
    ASSERT_EQ(picture.size(), 1u);
    // A still picture has no length of its own and gets 5 seconds.
    EXPECT_EQ(picture[0].lengthMs, 5000);
    for (const char* name : {"red.tif", "red.jfif"}) {
        const auto other =
            BuildItemsFromMedia(Make("-f lavfi -i color=red:s=90x60 -frames:v 1 -f image2", name));
        ASSERT_EQ(other.size(), 1u) << name;
        EXPECT_EQ(other[0].lengthMs, 5000) << name;
        // 4990 ms is just before the end of the item, and (45, 30) is the middle of the picture.
        // The limit of 200 leaves room for the loss in JPEG.
        const ImagePtr last = GetItemFrameAt(other[0], 4990);
        Gdiplus::Color color;
        EXPECT_TRUE(last && last->GetPixel(45, 30, &color) == Gdiplus::Ok && color.GetR() > 200) << name;
        Sequence sequence = Sequence::WithTracks({TrackType::Video});
        AddItem(sequence, 0, other[0]);
        // The clip starts where the still ends, so the two don't overlap. The still is 90 wide, so
        // a width of 320 shows that it didn't decide the format.
        AddItem(sequence, 0, Clip(ItemKind::Video, 5000, 1000));
        EXPECT_EQ(sequence.videoFormat.width, 320) << "a title sets no size: " << name;
    }
    ItemThumbnails thumbnails([] {});
    ASSERT_TRUE(WaitUntil([&] { return thumbnails.Get(picture[0], 20) != nullptr; }));
    // The thumbnail is 20 high and keeps the proportions: 90 * 20 / 60 = 30.
    EXPECT_EQ(thumbnails.Get(picture[0], 20)->width, 30);
    // Red is in bits 16 to 23 of a pixel and blue in the lowest 8, so pure blue stays below 0x100.
    EXPECT_GT(thumbnails.Get(picture[0], 20)->pixels.back(), 0xF00000u);
    // Another file replaces it while the project is open.
    const auto other = BuildItemsFromMedia(Make("-f lavfi -i color=blue:s=90x60 -frames:v 1", "red.png"));
    // The path is the same as before. If Get still returned the red picture, the wait would end at
    // once and the next check would fail.
    ASSERT_TRUE(WaitUntil([&] { return thumbnails.Get(other.at(0), 20) != nullptr; }));
    EXPECT_LT(thumbnails.Get(other[0], 20)->pixels.back(), 0x100u);

    // The extensions lead to the different kinds of reader, and each has to give an empty result
    // for plain text.
    for (const char* name : {"\\text.mp4", "\\text.png", "\\text.mp3", "\\text.wqz"}) {
        EXPECT_TRUE(ReplaceWholeFile(folder.path + name, "Just some words"));
        EXPECT_TRUE(BuildItemsFromMedia(folder.path + name).empty()) << name;
    }
}

// The drive of a clip may be connected after the project was opened.
TEST_F(MediaImport, ThumbnailsFollowTheFilmAndItsDrive)
{
    const CString path = folder.path + "\\film.mp4", away = path + ".away";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(path));
    // The items are built while the film is in place, because it has to be read for that. Both
    // clips have the same path.
    std::vector<TimelineItem> clips(2, BuildItemsFromMedia(path).at(0));
    // A cut has left its first 400 ms in another clip.
    clips[1].hiddenStartMs = 400;
    ASSERT_TRUE(MoveFileW(WidePath(path).c_str(), WidePath(away).c_str()));
    ItemThumbnails thumbnails([] {});
    const auto numberOf = [&](const TimelineItem& clip) {
        const auto picture = thumbnails.Get(clip, 60);
        // -1 stands for a thumbnail that isn't ready and for one without pixels. The wait below
        // rules out the first, so -1 then means that the film couldn't be read.
        if (!picture || !picture->width) return -1;
        return FrameNumber(picture->pixels.data(), picture->width, picture->height);
    };
    for (const TimelineItem& clip : clips)
        ASSERT_TRUE(WaitUntil([&] { return thumbnails.Get(clip, 60) != nullptr; }));
    EXPECT_EQ(numberOf(clips[0]), -1);
    ASSERT_TRUE(MoveFileW(WidePath(away).c_str(), WidePath(path).c_str()));
    // An empty thumbnail must not be kept for good: repeated calls of Get have to find the film
    // once it is back.
    EXPECT_TRUE(WaitUntil([&] { return numberOf(clips[0]) == 0; }));
    // Picture 10 at 400 ms fits 25 pictures a second. The clips differ only in their hidden start,
    // so a thumbnail can't be stored by path and height alone.
    EXPECT_TRUE(WaitUntil([&] { return numberOf(clips[1]) == 10; }));
}

// The user scrolls while the thumbnail of a film on a slow disk is being made.
TEST_F(MediaImport, ThumbnailsThatAreNoLongerVisibleAreNotMade)
{
    const CString film = folder.path + "\\film.mp4";
    ASSERT_TRUE(TestClip{.seconds = 0.2}.Write(film));
    const auto picture = [this](const char* name) {
        return BuildItemsFromMedia(Make("-f lavfi -i color=red:s=90x60 -frames:v 1", name)).at(0);
    };
    const TimelineItem slow = BuildItemsFromMedia(film).at(0), scrolledAway = picture("a.png"),
                       visible = picture("b.png");
    // The counter is atomic because the callback may run on another thread, and it is declared
    // before the thumbnails so that it outlives them.
    std::atomic<int> made = 0;
    ItemThumbnails thumbnails([&] { ++made; });
    HeldFile disk(film);
    thumbnails.Get(slow, 20);
    // The film's thumbnail must have been started before the requests are forgotten. Otherwise it
    // could be dropped too, and the count would differ.
    disk.AwaitReader();
    thumbnails.Get(scrolledAway, 20);
    thumbnails.ForgetRequests();
    thumbnails.Get(visible, 20);
    disk.Release();
    // Two are made: the film, which was already being read, and the visible picture. The order
    // matters, as Get is called only once both are counted.
    EXPECT_TRUE(WaitUntil([&] { return made == 2 && thumbnails.Get(visible, 20); }));
    // This gives a third, unwanted thumbnail time to show up.
    PumpMessages(300);
    EXPECT_EQ(made, 2);
    // A forgotten request isn't refused for ever: asking again makes the thumbnail.
    EXPECT_TRUE(WaitUntil([&] { return thumbnails.Get(scrolledAway, 20) != nullptr; }));
}

} // namespace
