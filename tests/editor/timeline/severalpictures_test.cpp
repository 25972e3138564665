// A film that contains the pictures of the screen and of the camera. It also has a cover, which gets no clip.
#include <gtest/gtest.h>

#include "editor/project/files/sourcemark.h"
#include "editor/project/itempictures.h"
#include "editor/timeline/timelinecommands.h"
#include "spare/editor/project/sequencequeries.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"

namespace {

constexpr int CameraNumber = 1000; // of the first picture

class SeveralPictures : public testing::TestWithParam<const char*>, protected TestEditor
{
protected:
    using enum ProjectFixture::TrackIndex;

    // The screen has 25 pictures in each second, and the camera 10.
    CString WriteFilm(double seconds) const
    {
        const CString screen = fixture.SourcePath("screen.mp4"), camera = fixture.SourcePath("camera.mp4"),
                      cover = fixture.SourcePath("cover.png"), film = fixture.SourcePath("film.mp4");
        EXPECT_TRUE(TestClip{.seconds = seconds}.Write(screen));
        EXPECT_TRUE((TestClip{.seconds = seconds,
                              .width = 160,
                              .height = 120,
                              .rate = "10",
                              .firstNumber = CameraNumber,
                              .sampleRate = 0}
                         .Write(camera)));
        EXPECT_EQ(RunFFmpeg("-f lavfi -i color=red:s=90x60 -frames:v 1 \"" + cover + "\""), 0);
        EXPECT_EQ(
            RunFFmpeg("-i \"" + screen + "\" -i \"" + camera + "\" -i \"" + cover +
                      "\" -map 0:v -map 1:v -map 0:a -map 2:v -c copy -disposition:v:2 attached_pic \"" +
                      film + "\""),
            0);
        if (GetParam() == CString("film.mp4")) return film;
        // Here, the cover becomes a stream like those of films. Another one is attached to the file.
        const CString copy = fixture.SourcePath(GetParam());
        EXPECT_EQ(RunFFmpeg("-i \"" + film + "\" -map 0 -c copy -attach \"" + cover +
                            "\" -metadata:s:t mimetype=image/png \"" + copy + "\""),
                  0);
        return copy;
    }
    // Shows the screen on the left and the camera on the right.
    void PutSideBySide()
    {
        fixture.project.Change([](ProjectContent& content) {
            for (TimelineItem& clip : content.sequence.tracks[Main].items)
                clip.pictureProps.placement = {0, 0, 50, 100};
            for (TimelineItem& clip : content.sequence.tracks[Overlay].items)
                clip.pictureProps.placement = {50, 0, 50, 100};
        });
    }
    // Produces a film, and checks which pictures of the screen it shows, and those of the camera beside them.
    void ExpectPictures(const std::vector<int>& screen)
    {
        const DecodedClip film(fixture.Produce("produced.mp4"), {320, 240});
        ASSERT_EQ(film.FrameCount(), int(screen.size()));
        // In Matroska, the pictures start half a frame later.
        const int tolerance = GetParam() == CString("film.mkv");
        for (int frame = 0; frame < film.FrameCount(); ++frame) {
            EXPECT_NEAR(film.NumberAt(frame, {0, 0, 160, 240}), screen[frame], tolerance) << frame;
            EXPECT_NEAR(film.NumberAt(frame, {160, 0, 320, 240}), CameraNumber + screen[frame] * 10 / 25,
                        tolerance)
                << frame;
        }
    }

    ProjectFixture fixture;
    TimelineCommands commands{fixture.project, ProjectFixture::Libraries()};
};

TEST_P(SeveralPictures, AreOnTwoTracksAndStayInSync)
{
    TimelineProject& project = fixture.project;
    const CString path = WriteFilm(4);
    commands.Import(path, Main, 0, BuildItemsFromMedia(path));
    const Sequence& sequence = project.GetCurrentSequence();
    EXPECT_EQ(CountTracksOfType(sequence, TrackType::Video), 2);
    for (const int track : {Main, Sound, Overlay}) {
        EXPECT_EQ(sequence.tracks[track].ItemCount(), 1);
        EXPECT_EQ(GetItemSourcePath(sequence, track, 0), path);
    }
    PutSideBySide();

    // The sound is a little longer than the pictures.
    project.Select({ElementKind::Item, 0, Main});
    EXPECT_TRUE(commands.MoveMarkIn(3800));
    commands.Delete();
    // The second part is copied to the end, and a part of the first one is deleted.
    project.SplitAt(Main, {2000});
    project.Select({ElementKind::Item, 1, Main});
    commands.Copy();
    project.SetPlayPosition(3800);
    commands.Paste();
    project.Select({ElementKind::Item, 0, Main});
    EXPECT_TRUE(commands.MoveMarkIn(520) && commands.MoveMarkOut(1000));
    commands.Delete();
    const std::vector<int> edited = Numbers({{0, 13}, {25, 95}, {50, 95}});
    ExpectPictures(edited);
    EXPECT_TRUE(project.Undo() && project.Redo());

    const CString saved = fixture.SourcePath("Lesson.umproj");
    EXPECT_TRUE(project.SaveAs(saved));
    project.New({});
    EXPECT_TRUE(project.Open(saved).opened);
    ExpectPictures(edited);
    const TimelineItem& camera = sequence.tracks[Overlay].items.back();
    EXPECT_EQ(FrameNumber(GetItemFrameAt(camera, camera.EndMs() - 60).get()), CameraNumber + 37);

    // A longer version replaces the film.
    WriteFilm(6);
    project.TakeReplaced({{path, {ReadSourceMark(path), BuildItemsFromMedia(path)}}});
    EXPECT_EQ(sequence.tracks[Main].items[0].videoInfo.width, 320);
    EXPECT_EQ(sequence.tracks[Overlay].items[0].videoInfo.width, 160);
    EXPECT_GE(sequence.tracks[Overlay].items[0].videoInfo.endMs, 6000);
    ExpectPictures(edited);
}

INSTANTIATE_TEST_SUITE_P(Films, SeveralPictures, testing::Values("film.mp4", "film.mkv"),
                         [](const auto& film) { return CString(film.param).substr(5); });

} // namespace
