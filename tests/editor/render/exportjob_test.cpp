#include <io.h>

#include "editor/effects/frames/effectid.h"
#include "spare/editor/render/otherexports.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/progress.h"
#include "common/system/waiting.h"
#include "editor/render/export/productions.h"
#include "framework/file.h"
#include "media/engine/conversionengine.h"
#include "media/engine/ffmpeg.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/writing/partfile.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

namespace {

constexpr const char* routes[]{"film.mp4", "film.wqn", "film.exe", "film.swf"};

// Starts a job that replaces an older file. Expects that no other files are left.
template<class Start>
ExportResult ResultOverOlderFile(ProjectFixture& fixture, const char* name, const Start& start)
{
    EmptyFolder(fixture.output.path);
    const CString path = fixture.OutputPath(name);
    EXPECT_TRUE(ReplaceWholeFile(path, "older"));
    const ExportResult result = fixture.Result(start(path));
    EXPECT_EQ(ReadWholeFile(path), "older") << name;
    EXPECT_EQ(ListFilesInFolder(fixture.output.path).size(), 1u) << name;
    EXPECT_TRUE(IsFolderEmpty(Places().TempFolder())) << name;
    EXPECT_LT(ProgressPercent, 100) << name;
    return result;
}

void ExpectFailure(const ExportResult& result, const CString& cause)
{
    EXPECT_EQ(result.outcome, ExportResult::Failed) << cause;
    EXPECT_NE(result.message.find(cause), CString::npos) << result.message << " lacks " << cause;
}

// While this object exists, FFmpeg can write only this number of bytes, as if the disk were full. It replaces
// the write function that the library calls.
class FullDiskForFFmpeg
{
public:
    explicit FullDiskForFFmpeg(int64_t bytes)
    {
        room = bytes;
        char* const base = reinterpret_cast<char*>(
            GetModuleHandleA(Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR).c_str()));
        const auto& headers =
            *reinterpret_cast<IMAGE_NT_HEADERS*>(base + reinterpret_cast<IMAGE_DOS_HEADER*>(base)->e_lfanew);
        const IMAGE_DATA_DIRECTORY table = headers.OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IAT];
        const std::span imports(reinterpret_cast<Write*>(base + table.VirtualAddress),
                                table.Size / sizeof(Write));
        DWORD before;
        VirtualProtect(imports.data(), table.Size, PAGE_READWRITE, &before);
        for (Write& entry : imports)
            if (entry == &_write) {
                entries.push_back(&entry);
                entry = FailingWrite;
            }
    }
    ~FullDiskForFFmpeg()
    {
        for (Write* entry : entries) *entry = &_write;
    }

private:
    using Write = decltype(&_write);
    static int FailingWrite(int file, const void* data, unsigned count)
    {
        if (_telli64(file) + count <= room) return _write(file, data, count);
        errno = ENOSPC;
        return -1;
    }

    static inline int64_t room = 0;
    std::vector<Write*> entries;
};

} // namespace

TEST(RenderExport, TheFileHasTheChosenSettings)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const struct
    {
        const char* name;
        ExportSettings settings;
        const char *video, *audio;
    } cases[]{{"a.avi",
               {.frameRate = 15,
                .width = 161,
                .height = 121,
                .sampleRate = 22050,
                .channels = 1,
                .videoEncoder = "mpeg4",
                .audioEncoder = "libmp3lame",
                .videoBitrate = 500,
                .audioBitrate = 64},
               "mpeg4 160 15/1",
               "mp3 22050 1"},
              {"a.wmv", {.videoEncoder = "wmv2", .audioEncoder = "wmav2"}, "wmv2 320 25/1", "wmav2 44100 2"},
              {"a.3GP", {.width = 640, .height = 480}, "h263 352 25/1", "amr_nb 8000 1"},
              {"a.flv", {.sampleRate = 48000}, "flv1 320 25/1", "mp3 44100 2"},
              {"a.vob", {.options = {"-target", "ntsc-dvd"}}, "mpeg2video 720 30000/1001", "ac3 48000 2"},
              {"a.mov", {.noAudio = true}, "h264 320 25/1", "  "},
              {"a.mp3", {}, "  ", "mp3 44100 2"},
              {"a.m4a", {}, "  ", "aac 44100 2"}};
    for (const auto& [name, settings, video, audio] : cases) {
        const CString path = fixture.Produce(name, settings);
        const auto described = [&](const char* stream, const char* second, const char* third) {
            const CString lines = Probe(path, Format("stream=codec_name,%s,%s", second, third),
                                        Format("-select_streams %s", stream));
            const auto value = [&](const CString& key) {
                const size_t at = lines.find(key + "="), from = at + key.size() + 1;
                return at == CString::npos ? CString()
                                           : lines.substr(from, lines.find_first_of("\r\n", from) - from);
            };
            return value("codec_name") + " " + value(second) + " " + value(third);
        };
        EXPECT_EQ(described("v", "width", "r_frame_rate"), video) << name;
        EXPECT_EQ(described("a", "sample_rate", "channels"), audio) << name;
    }
    EXPECT_EQ(ProbeNumber(fixture.OutputPath("a.avi"), "a", "stream=bit_rate"), 64000);
    EXPECT_EQ(ProgressPercent, 100);
}

TEST(RenderExport, AnotherAspectRatioGetsOptionalBars)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1, .firstNumber = 1, .sampleRate = 0}), 0,
                   40);
    EXPECT_EQ(FrameNumbers(fixture.Produce("stretched.mp4", {.width = 640, .height = 240})), std::vector{1});
    const CString barred = fixture.Produce("barred.mp4", {.width = 640, .height = 240, .keepShape = true});
    const CString middle = fixture.OutputPath("middle.mp4");
    ASSERT_EQ(RunFFmpeg(Format("-i \"%s\" -vf crop=320:240 \"%s\"", barred.c_str(), middle.c_str())), 0);
    EXPECT_EQ(FrameNumbers(middle), std::vector{1});
}

TEST(RenderExport, RecordingsRenderedOrJoined)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{});
    fixture.Append(recording, 2200, 3000);
    fixture.Append(recording, 0, 1000);
    fixture.project.Preview([](ProjectContent& content) {
        content.quizItems = {{.startMs = 900, .name = "Late"}, {.startMs = 100, .name = "Early"}};
    });
    for (const bool joined : {false, true})
        for (const char* name : {"film.WQN", "film.exe"}) {
            SCOPED_TRACE(Format("%s %d", name, joined));
            const CString path = fixture.OutputPath(name);
            const ExportResult result = fixture.Result(joined ? fixture.job.JoinRecordings(path)
                                                              : fixture.job.Run({.outputPath = path}));
            ASSERT_EQ(result.outcome, ExportResult::Done) << result.message;
            EXPECT_EQ(RecordedNumbers(path), Numbers({{55, 75}, {0, 25}}));
            ExpectClicks(RecordedClicks(path), {300, 1300});
            std::vector<QuizItem> quizzes;
            ASSERT_TRUE(ReadRecordingQuiz(path, quizzes));
            EXPECT_EQ(quizzes.front().name, "Early");
        }
    EXPECT_EQ(ListFilesInFolder(fixture.output.path).size(), 2u);
    EXPECT_TRUE(IsFolderEmpty(Places().TempFolder()));

    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    ExpectFailure(fixture.Result(fixture.job.JoinRecordings(fixture.OutputPath("no.wqn"))), "Create fully");
}

TEST(RenderExport, FlashSoundAloneAndOneFrame)
{
    ProjectFixture fixture;
    ExpectFailure(fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("empty.mp4")})),
                  "nothing");
    fixture.Append(fixture.Source("film.mp4", TestClip{}), 1200, 2000, 400);

    const CString flash = fixture.Produce("film.swf", {.frameRate = 12.5});
    const CString bytes = ReadWholeFile(flash).value_or("");
    const size_t rateAt = 8 + (5 + 4 * (uint8_t(bytes.at(8)) >> 3) + 7) / 8;
    EXPECT_EQ(bytes.substr(rateAt, 4), CString("\0\x0C\x0F\0", 4)) << "12 a second, 15 frames";
    // The movie stores the picture of the five black frames only once.
    EXPECT_EQ(FrameNumbers(flash), (std::vector{-1, 30, 32, 34, 36, 38, 40, 42, 45, 47, 49}));

    EXPECT_EQ(fixture.Result(fixture.job.StartAudioExport(fixture.OutputPath("sound.mp3"))).outcome,
              ExportResult::Done);
    ExpectClicks(ClickTimes(fixture.OutputPath("sound.mp3")), {700});

    fixture.project.playPositionMs = 600;
    EXPECT_EQ(fixture.Result(fixture.job.SaveFrameAsBitmap(fixture.OutputPath("frame.bmp"))).outcome,
              ExportResult::Done);
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("frame.bmp")), std::vector{35});
}

TEST(RenderExport, AFlashMovieOfAStillPictureKeepsItsLength)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{.rate = "2", .sampleRate = 0});
    fixture.Append(film, 0, 2000, 400);
    const CString flash = fixture.Produce("film.swf", {.frameRate = 10});
    const std::vector<int> numbers = FrameNumbers(fixture.Produce("direct.mp4", {.frameRate = 10}));
    const std::vector<TimelineItem> items = BuildItemsFromMedia(flash);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].lengthMs, 2400);
    EXPECT_EQ(items[0].videoInfo.frameRate, 10);
    ASSERT_EQ(ConversionEngine().Main({"-i", flash, fixture.OutputPath("converted.mp4")}), 0);
    // The conversion ends with the first frame of the last picture.
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("converted.mp4")),
              std::vector(numbers.begin(), numbers.begin() + 20));

    fixture.project.Revert();
    fixture.Append(items, 1500, 2400);
    fixture.Append(items, 0, 2400);
    std::vector<int> expected(numbers.begin() + 15, numbers.end());
    expected.insert(expected.end(), numbers.begin(), numbers.end());
    EXPECT_EQ(FrameNumbers(fixture.Produce("again.mp4", {.frameRate = 10})), expected);
}

TEST(RenderExport, AMissingOrDamagedSourceIsReported)
{
    const std::pair<const char*, std::function<void(const CString&)>> harms[]{
        {"missing", [](const CString& path) { ForceDeleteFile(path); }},
        {"damaged", [](const CString& path) { EXPECT_TRUE(ReplaceWholeFile(path, CString(5000, 'x'))); }},
        {"damaged", [](const CString& path) {
             EXPECT_TRUE(ReplaceWholeFile(path, ReadWholeFile(path)->substr(0, GetFileSizeByName(path) / 3)));
         }}};
    for (const auto& [cause, harm] : harms) {
        ProjectFixture fixture;
        const TestClip film{.options = "-pix_fmt yuv420p -preset ultrafast -movflags faststart"};
        for (const auto& source :
             {fixture.Source("film.mp4", film), fixture.Source("own.wqz", TestRecording{})}) {
            const CString path = source.front().sourcePath, named = path + "\" is " + cause;
            fixture.Append(source, 0, 4000);
            harm(path);
            for (const char* name : {"film.mp4", "film.wqn"})
                ExpectFailure(
                    ResultOverOlderFile(fixture, name,
                                        [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                    named);
            ExpectFailure(ResultOverOlderFile(fixture, "sound.mp3",
                                              [&](auto& path) { return fixture.job.StartAudioExport(path); }),
                          named);
            if (source.front().fromRecording)
                ExpectFailure(
                    ResultOverOlderFile(fixture, "film.wqn",
                                        [&](auto& path) { return fixture.job.JoinRecordings(path); }),
                    named);
            fixture.project.Revert();
        }
    }
}

TEST(RenderExport, AMissingDrawingIsReported)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const CString picture = fixture.SourcePath("snow.png");
    const std::function<void(ProjectContent&)> uses[]{
        [&](ProjectContent& content) { content.callouts = {{.startMs = 400, .imagePath = picture}}; },
        [&](ProjectContent& content) {
            content.callouts.clear();
            EffectEntry snow{.startMs = 400,
                             .effectId = EffectId::PictureParticles,
                             .params = DefaultEffectParams(EffectId::PictureParticles)};
            snow.params.picturePath = picture;
            content.InsertEffectEntry(0, snow);
        }};
    for (const auto& use : uses) {
        fixture.project.Preview(use);
        for (const char* content : {"", "no picture"}) {
            if (*content) {
                EXPECT_TRUE(ReplaceWholeFile(picture, content));
            }
            const CString named = picture + (*content ? "\" is damaged" : "\" is missing");
            ExpectFailure(
                ResultOverOlderFile(fixture, "film.mp4",
                                    [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                named);
            fixture.project.playPositionMs = 500;
            ExpectFailure(
                ResultOverOlderFile(fixture, "frame.bmp",
                                    [&](auto& path) { return fixture.job.SaveFrameAsBitmap(path); }),
                named);
        }
        // The picture is not used yet at this time.
        fixture.project.playPositionMs = 300;
        EXPECT_EQ(fixture.Result(fixture.job.SaveFrameAsBitmap(fixture.OutputPath("frame.bmp"))).outcome,
                  ExportResult::Done);
        ForceDeleteFile(picture);
    }
}

TEST(RenderExport, FormatsWithoutSoundNeedPictures)
{
    ProjectFixture fixture;
    fixture.Append({fixture.Source("film.mp4", TestClip{.seconds = 1}).back()}, 0, 1000);
    ExpectFailure(ResultOverOlderFile(fixture, "film.swf",
                                      [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                  "no pictures");
    ExpectFailure(
        ResultOverOlderFile(fixture, "film.avi",
                            [&](auto& path) { return RunToAvi(fixture.job, {.outputPath = path}); }),
        "no pictures");
}

TEST(RenderExport, ATargetThatCannotBeWritten)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 4000);
    const auto run = [&](const CString& path) { return fixture.job.Run({.outputPath = path}); };
    for (const char* name : routes) {
        CHandle locked;
        ExpectFailure(ResultOverOlderFile(fixture, name,
                                          [&](const CString& path) {
                                              locked = OpenFileHandle(path, GENERIC_READ, FILE_SHARE_READ,
                                                                      OPEN_EXISTING);
                                              return run(path);
                                          }),
                      "in use");
        ExpectFailure(fixture.Result(run(fixture.OutputPath("nowhere\\") + name)), "folder does not exist");
    }
    ExpectFailure(fixture.Result(fixture.job.Run(
                      {.outputPath = fixture.OutputPath("a.mp4"), .videoEncoder = "unheard"})),
                  "unheard");

    PartFile::WriteCall = [](HANDLE file, LPCVOID data, DWORD count, LPDWORD written, LPOVERLAPPED place) {
        if (place->Offset + count < 20000) return WriteFile(file, data, count, written, place);
        SetLastError(ERROR_DISK_FULL);
        return FALSE;
    };
    for (const char* name : {"film.wqn", "film.exe", "film.swf"})
        ExpectFailure(ResultOverOlderFile(fixture, name, run), "disk is full");
    ExpectFailure(ResultOverOlderFile(fixture, "film.wqn",
                                      [&](auto& path) { return fixture.job.JoinRecordings(path); }),
                  "disk is full");
    PartFile::WriteCall = &WriteFile;
}

TEST(RenderExport, TheDiskFillsUpWhileFFmpegWrites)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 2000);
    const auto run = [&](const CString& path) { return fixture.job.Run({.outputPath = path}); };
    for (const char* name : {"film.mp4", "film.avi", "film.mkv", "film.wmv", "film.mpg", "sound.mp3"}) {
        const int64_t whole = GetFileSizeByName(fixture.Produce(name));
        // The same film is sometimes a byte shorter, although its pictures are the same.
        constexpr int64_t difference = 100;
        for (const int64_t room : {int64_t(0), whole / 2, whole - difference}) {
            SCOPED_TRACE(Format("%s %d", name, int(room)));
            const FullDiskForFFmpeg disk(room);
            ExpectFailure(ResultOverOlderFile(fixture, name, run), "disk is full");
        }
    }
}

TEST(RenderExport, TooLittleMemoryForAFrameIsReported)
{
    struct GreedyWriter : ExportWriter
    {
        GreedyWriter()
        {
            size = {320, 240};
            clock = {25, 1};
        }
        SharedPicture Prepare(SharedPicture frame) const override
        {
            if (++prepared == 5) throw std::bad_alloc();
            return frame;
        }
        void AddFrame(const SharedPicture&) override {}
        void Finish() override { ADD_FAILURE() << "The film lacks a frame."; }

        mutable std::atomic<int> prepared = 0;
    };
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const auto produce = [&](const Production& production) {
        production.RenderFilm({.outputPath = fixture.OutputPath("film.mp4")},
                              [](const ExportSettings&) { return std::make_unique<GreedyWriter>(); });
    };
    ExpectFailure(fixture.Result(fixture.job.RunWork(produce)), "not enough memory");
}

TEST(RenderExport, ARecordingThatCannotBePackedIsKept)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 1000);
    Places().programFolder = fixture.writable.path; // the folder contains no player
    const ExportResult result =
        fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("film.exe")}));
    EXPECT_TRUE(IsFolderEmpty(fixture.output.path));
    const CStringArray left = ListFilesInFolder(Places().TempFolder());
    ASSERT_EQ(left.size(), 1u);
    const CString kept = Places().TempFolder() + "\\" + left.front();
    ExpectFailure(result, "is missing");
    ExpectFailure(result, kept);
    EXPECT_EQ(RecordedNumbers(kept), Numbers({{0, 25}}));
}

TEST(RenderExport, StopPauseAndEditsAtAnyMoment)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{});
    for (int i = 0; i < 500; ++i) fixture.Append(recording, 0, 4000);
    double done = 0;
    int ends = 0;
    SharedImage shown;
    fixture.job.onProgress = [&](double part, SharedImage frame) {
        done = part;
        shown = frame ? frame : shown;
    };
    fixture.job.onEnd = [&](const ExportResult&) { ++ends; };
    for (const char* name : routes)
        for (const bool cancels : {false, true}) {
            done = ends = 0;
            const ExportResult result = ResultOverOlderFile(fixture, name, [&](const CString& path) {
                EXPECT_TRUE(fixture.job.Run({.outputPath = path}));
                if (cancels) WaitWithMessages([&] { return done > 0; }, INFINITE);
                fixture.job.Pause();
                if (cancels) {
                    ProgressCancelled = 1;
                } else {
                    fixture.job.Finish();
                }
                return true;
            });
            EXPECT_EQ(result.outcome, ExportResult::Stopped) << name;
            EXPECT_EQ(ends, cancels);
        }
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Width(), 320);

    fixture.project.Revert();
    fixture.Append(recording, 0, 1000);
    ASSERT_TRUE(fixture.job.Run({.outputPath = fixture.OutputPath("whole.mp4")}));
    fixture.job.Pause();
    fixture.project.Revert();
    fixture.job.Resume();
    EXPECT_EQ(fixture.job.Wait().outcome, ExportResult::Done);
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("whole.mp4")), Numbers({{0, 25}}));
}
