/*
 * Exports films that are too large for their disk, file system or format and checks that the job
 * reports this before the work or early in it, without needless questions. The expected sizes
 * follow from the length, frame rate and picture size of each project, or from a file exported
 * before. Handlers in job.onQuestion answer in place of a user and count the questions. Tests of
 * the disk swap imported Windows functions for their own, which read the shared variable `room`.
 * They have to put the system's functions back at their end, or later tests would see the wrong
 * disk.
 */
#include "editor/render/export/recordingsize.h"

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/libraryimports.h"
#include "tests/support/media.h"

namespace {

// Its pictures hardly compress.
std::vector<TimelineItem> Noise(const ProjectFixture& fixture)
{
    // Writes two seconds of random grey, 50 frames without sound. The low quantizer keeps the
    // noise instead of smoothing it away, so the file stays large.
    const CString path = fixture.SourcePath("noise.mp4");
    EXPECT_EQ(RunFFmpeg("-f lavfi -i \"nullsrc=s=640x480:r=25,geq=lum='random(1)*255':cb=128:cr=128\" -t 2 "
                        "-pix_fmt yuv420p -preset ultrafast -qp 10 \"" +
                        path + "\""),
              0);
    return BuildItemsFromMedia(path);
}

// Keeps the real function, so that a test can put it back.
decltype(&GetDiskFreeSpaceExW) systemRoom;
uint64_t room; // on all disks, while RoomOfSmallDisk replaces that function

// Fills in only the room available to the caller. The other values stay untouched, so code that
// needs the size of the disk would get nothing from here.
BOOL WINAPI RoomOfSmallDisk(LPCWSTR, PULARGE_INTEGER free, PULARGE_INTEGER, PULARGE_INTEGER)
{
    free->QuadPart = room;
    return TRUE;
}

// Counts the questions of the job and gives the same answer to all.
struct AnsweringUser
{
    // The handler keeps the address of this object, so the object has to stay in place and outlive
    // every export that may ask.
    AnsweringUser(ExportJob& job, bool agrees)
    {
        job.onQuestion = [=, this](const CString& question) {
            EXPECT_NE(question.find("MP4"), CString::npos) << question;
            ++questions;
            return agrees;
        };
    }
    int questions = 0;
};

} // namespace

TEST(RenderRecordingSize, IsEstimatedFromAFewFrames)
{
    ProjectFixture fixture(640, 480);
    fixture.Append(Noise(fixture), 0, 2000);
    // Noise and a recorded screen compress very differently, so an estimate from only one half of
    // the film would miss the real size.
    fixture.Append(fixture.Source("screen.wqz", TestRecording{.width = 640, .height = 480}), 0, 2000);
    const int64_t real = GetFileSizeByName(fixture.Produce("film.wqn"));
    int64_t estimate = 0;
    // The work writes to a local variable. So the job has to be waited for before the estimate is
    // read.
    ASSERT_TRUE(fixture.job.RunWork([&](const Production& production) {
        estimate =
            EstimateRecordingBytes(production, FrameClock(), {640, 480}, [](auto frame) { return frame; });
    }));
    fixture.job.Wait();
    // The estimate may differ from the exported file by 15 percent.
    EXPECT_NEAR(double(estimate) / double(real), 1, 0.15);
}

TEST(RenderRecordingSize, AFilmThatWontFitIsReportedBeforeTheWork)
{
    ProjectFixture fixture(640, 480);
    const auto noise = Noise(fixture);
    // Makes 300 * 2 = 600 seconds of noise.
    for (int i = 0; i < 300; ++i) fixture.Append(noise, 0, 2000);
    const CString path = fixture.OutputPath("film.exe");
    const AnsweringUser user(fixture.job, false);
    EXPECT_EQ(fixture.Result(fixture.job.Run({.outputPath = path})).outcome, ExportResult::Stopped);
    EXPECT_EQ(user.questions, 1);
    // At 1000 frames per second the film has 600000 frames. This is refused with a message instead
    // of a question, so the count stays at 1.
    const ExportResult result = fixture.Result(fixture.job.Run({.outputPath = path, .frameRate = 1000}));
    EXPECT_NE(result.message.find("lower frame rate"), CString::npos) << result.message;
    EXPECT_EQ(user.questions, 1);
    EXPECT_TRUE(IsFolderEmpty(fixture.output.path));
}

TEST(RenderRecordingSize, JoinedRecordingsThatWontFitAreReportedToo)
{
    ProjectFixture fixture;
    std::vector<TimelineItem> recording = fixture.Source("own.wqz", TestRecording{});
    // Makes sure that the import fills in this field, before the test sets it by hand.
    EXPECT_GT(recording.front().videoInfo.dataBytes, 1000u);
    // Pretends that the small file has 1.5 GB. One clip is joined without a question, but two add
    // up to 3 GB, which needs the user's consent.
    recording.front().videoInfo.dataBytes = 1'500'000'000;
    const auto join = [&] {
        return fixture.Result(fixture.job.JoinRecordings(fixture.OutputPath("film.wqn")));
    };
    for (const auto& [clips, agrees, questions, outcome] : {std::tuple{1, false, 0, ExportResult::Done},
                                                            {2, false, 1, ExportResult::Stopped},
                                                            {2, true, 1, ExportResult::Done}}) {
        fixture.project.Revert();
        for (int i = 0; i < clips; ++i) fixture.Append(recording, 0, 4000);
        // Each round has a new user, so its questions are counted from zero.
        const AnsweringUser user(fixture.job, agrees);
        EXPECT_EQ(join().outcome, outcome);
        EXPECT_EQ(user.questions, questions);
    }
}

// The last frames show a title after the last clip.
TEST(RenderRecordingSize, AFlashMovieWithTooManyFramesIsReportedBeforeTheWork)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{.seconds = 4});
    for (int i = 0; i < 65; ++i) fixture.Append(film, 0, 4000);
    // The caption starts at 250 seconds and lasts 30, so it ends at 280, while the clips end at 65
    // * 4 = 260. At 250 frames per second this makes 70000 frames. Counting only the clips would
    // give 65000.
    fixture.project.Preview([](ProjectContent& content) { content.captions = {{250'000, 30'000}}; });
    const ExportResult result =
        fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("film.swf"), .frameRate = 250}));
    EXPECT_EQ(result.message,
              "This film has 70000 frames, but Flash movies can have at most 16000. Please choose "
              "a lower frame rate, or MP4.");
}

TEST(RenderRecordingSize, AFilmThatIsTooLargeForItsDiskIsReportedEarly)
{
    static decltype(&GetVolumeInformationW) system;
    system = &GetVolumeInformationW;
    // Reports FAT32 as the file system of every disk. wcscpy returns its target, which is never
    // null, so the result is TRUE.
    decltype(system) ofStick = [](LPCWSTR, LPWSTR, DWORD, LPDWORD, LPDWORD, LPDWORD, LPWSTR name, DWORD) {
        return BOOL(wcscpy(name, L"FAT32") != nullptr);
    };
    ReplaceImports(nullptr, system, ofStick);
    // With 1.5 bytes per pixel, 80 seconds at 25 frames per second need 1920 * 1080 * 1.5 * 2000 =
    // 6220800000 bytes. That's too much both for a file on FAT32 and for the 1 GB of room set
    // below.
    ProjectFixture fixture(1920, 1080);
    const auto film = fixture.Source("film.mp4", TestClip{.seconds = 4});
    for (int i = 0; i < 20; ++i) fixture.Append(film, 0, 4000);
    // Ends the export if no question does, so a failing test doesn't write the whole film.
    fixture.job.onProgress = [&](double done, const SharedImage&) {
        if (done > 0.2) fixture.job.Stop(); // The whole film has several gigabytes.
    };
    room = 1 << 30;
    systemRoom = &GetDiskFreeSpaceExW;
    ReplaceImports(nullptr, systemRoom, &RoomOfSmallDisk);
    // Who goes on in spite of the one risk doesn't know about the other one.
    for (const size_t count : {1, 2}) {
        CStringArray questions;
        fixture.job.onQuestion = [&](const CString& question) {
            questions.push_back(question);
            // Here true stops the export, unlike the answer of AnsweringUser, where false does.
            // With a count of 2, the first question gets false, the work goes on, and the second
            // question ends it.
            return questions.size() == count;
        };
        EXPECT_EQ(fixture
                      .Result(fixture.job.Run(
                          {.outputPath = fixture.OutputPath("film.avi"), .videoEncoder = "rawvideo"}))
                      .outcome,
                  ExportResult::Stopped);
        ASSERT_EQ(questions.size(), count);
        EXPECT_NE(questions[0].find("a file on this disk can have at most 4 GB"), CString::npos)
            << questions[0];
        EXPECT_NE(questions.back().find(count == 1 ? "at most 4 GB" : "are free on this disk"), CString::npos)
            << questions.back();
    }
    // The arguments are swapped to undo the replacements, as the function to be replaced comes
    // first.
    ReplaceImports(nullptr, &RoomOfSmallDisk, systemRoom);
    ReplaceImports(nullptr, ofStick, system);
    EXPECT_TRUE(IsFolderEmpty(fixture.output.path));
}

TEST(RenderRecordingSize, AFilmForWhichTheDiskHasNoRoomIsReportedEarly)
{
    systemRoom = &GetDiskFreeSpaceExW;
    ReplaceImports(nullptr, systemRoom, &RoomOfSmallDisk);
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 12}), 0, 12000);
    // On a busy computer, a second of the film may not be written yet.
    constexpr uint64_t size = 12 * 25 * 320 * 240 * 3 / 2; // without the sound
    for (const auto& [free, stops, questions, outcome] : {std::tuple{2 * size, false, 0, ExportResult::Done},
                                                          {size / 2, true, 1, ExportResult::Stopped},
                                                          {size / 2, false, 1, ExportResult::Done}}) {
        // The reported room stays the same while the film grows, so each round has a fixed limit.
        room = free;
        int asked = 0;
        fixture.job.onQuestion = [&, stops = stops](const CString& question) {
            EXPECT_NE(question.find("are free on this disk"), CString::npos) << question;
            ++asked;
            return stops;
        };
        EXPECT_EQ(fixture
                      .Result(fixture.job.Run(
                          {.outputPath = fixture.OutputPath("film.avi"), .videoEncoder = "rawvideo"}))
                      .outcome,
                  outcome);
        EXPECT_EQ(asked, questions);
    }

    // Nobody may be there to answer. So a lively beginning is no reason to ask.
    fixture.project.Revert();
    const std::vector<TimelineItem> noise = Noise(fixture);
    // The noise fills the first 800 ms of a film of 8 seconds, and nearly all the rest is black.
    // Judged by its beginning alone, the film would seem almost ten times as large as it gets.
    fixture.Append(noise, 0, 800);
    fixture.Append(noise, 0, 40, 7960); // after black frames
    const auto produce = [&] { return fixture.Produce("film.avi", {.videoEncoder = "mjpeg"}); };
    // The first export has plenty of room and only measures the film. Six times its size is then
    // enough for the film, but not for a guess from its beginning, so the second export shows
    // whether such a guess leads to a question.
    room = UINT32_MAX;
    room = 6 * GetFileSizeByName(produce());
    fixture.job.onQuestion = [](const CString& question) {
        ADD_FAILURE() << question;
        return false;
    };
    produce();
    ReplaceImports(nullptr, &RoomOfSmallDisk, systemRoom);
}
