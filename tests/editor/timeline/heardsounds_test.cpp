// Edits sounds of different formats like a user, produces a film, and listens to its clicks and tones.
#include <gtest/gtest.h>

#include <cmath>

#include "common/files/fileaccess.h"
#include "editor/dialogs/audio/resource.h"
#include "editor/effects/frames/effectid.h"
#include "editor/project/files/sourcemark.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinecommands.h"
#include "framework/resources.h"
#include "recfile/editing/recordingedit.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/editor/testeditor.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

namespace {

// Tone() and Clicks() write the sources, Import() and DeletePart() edit them, and ClickTimes() or
// SamplesOf() read the produced film. A test sets isSpeech before an edit that may ask, and reads
// the texts in questions after it.
class HeardSounds : public testing::Test, protected TestEditor
{
protected:
    using enum ProjectFixture::TrackIndex;

    int DoMessageBox(const CString& text, UINT) override
    {
        questions.push_back(text);
        return isSpeech ? IDYES : IDNO;
    }

    // Writes a sound that is described by an expression of FFmpeg's tool for the time t. Returns its path.
    CString Tone(const char* name, const char* expression, double seconds, const char* options) const
    {
        const CString path = fixture.SourcePath(name);
        EXPECT_EQ(RunFFmpeg(Format("-f lavfi -i \"aevalsrc='%s':s=48000:d=%g\" %s \"%s\"", expression,
                                   seconds, options, path.c_str())),
                  0);
        return path;
    }
    // The sound clicks in every second.
    CString Clicks(const char* name, int firstMs, double seconds, const char* options) const
    {
        // A burst of 1000 Hz that lasts 5 ms. As firstMs is a whole number of periods, the cosine
        // starts at its peak and the click begins sharply. With 500 ms and 2 seconds, the clicks
        // are at 500 and 1500.
        const CString click = Format("0.8*between(mod(t,1),%g,%g)*cos(2*PI*1000*t)", firstMs / 1000.0,
                                     firstMs / 1000.0 + 0.005);
        return Tone(name, click.c_str(), seconds, options);
    }
    void Import(const CString& path, int track, int64_t ms = 0)
    {
        commands.Import(path, track, ms, BuildItemsFromMedia(path));
    }
    // Marks a part of the clip that is there, and deletes it.
    void DeletePart(int track, int64_t fromMs, int64_t toMs)
    {
        const int index = fixture.project.GetCurrentSequence().tracks[track].FindItemIndexAt(fromMs);
        fixture.project.Select({ElementKind::Item, index, track});
        EXPECT_TRUE(commands.MoveMarkIn(fromMs) && commands.MoveMarkOut(toMs));
        commands.Delete();
    }
    // Changes the speed of the first sound on the track with the dialog.
    void SetSpeed(int track, int percent)
    {
        fixture.project.Select({ElementKind::Item, 0, track});
        CWnd user;
        user.Create({.style = 0, .parent = HWND_MESSAGE});
        // EditItemProperties() doesn't return before the dialog is closed, so the input is posted
        // first and runs while the dialog is open. Until the active window has the OK button, the
        // function posts itself again.
        const std::function<void()> choose = [&] {
            const HWND ok = GetDlgItem(GetActiveWindow(), IDC_AUDIO_ITEM_OK);
            if (!ok) return user.Post(choose);
            PressKey(VK_TAB);
            PressKey(VK_HOME); // 50 percent
            // Each press adds one percent, so 80 needs 30 presses. A speed below 50 can't be
            // reached.
            for (int speed = 50; speed < percent; ++speed) PressKey(VK_RIGHT);
            Click(ok);
        };
        user.Post(choose);
        commands.EditItemProperties();
        EXPECT_EQ(fixture.project.GetCurrentItem()->audioLevels.speed, percent);
    }

    std::vector<int16_t> SamplesOf(const CString& path) const
    {
        // The channels stay interleaved as in the produced file: in stereo, even places are left
        // and odd ones right.
        const CString raw = fixture.OutputPath("samples.raw");
        EXPECT_EQ(RunFFmpeg("-i \"" + path + "\" -vn -f s16le \"" + raw + "\""), 0);
        const std::vector<uint8_t> bytes = LoadFileToBuffer(raw);
        std::vector<int16_t> samples(bytes.size() / 2);
        std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
        return samples;
    }

    ProjectFixture fixture;
    TimelineCommands commands{fixture.project, ProjectFixture::Libraries()};
    CStringArray questions;
    bool isSpeech = true;
};

TEST_F(HeardSounds, OnlyTheMarkedPartOfANarrationIsLost)
{
    Import(Clicks("memo.wav", 500, 8, "-ac 1 -ar 8000"), Sound);
    // A part that is deleted from the sound itself leaves a gap, so the clicks behind it keep
    // their times. This gap of 1 ms contains none.
    DeletePart(Sound, 3001, 3002);
    ExpectClicks(ClickTimes(fixture.Produce("one.wav")), {500, 1500, 2500, 3500, 4500, 5500, 6500, 7500});
    // Contains the click at 4500, which is missing afterwards.
    DeletePart(Sound, 4400, 4601);
    ExpectClicks(ClickTimes(fixture.Produce("two.wav")), {500, 1500, 2500, 3500, 5500, 6500, 7500});
    EXPECT_EQ(questions, CStringArray{});
}

TEST_F(HeardSounds, ASlowerNarrationKeepsItsLastWords)
{
    Import(Clicks("memo.wav", 500, 4, "-ac 1 -ar 22050"), Sound);
    SetSpeed(Sound, 80);
    // The times are divided by 0.8, so 500 becomes 625 and 3500 becomes 4375. The last is behind
    // the old end at 4000, so the clip must have become longer.
    ExpectClicks(ClickTimes(fixture.Produce("slow.wav")), {625, 1875, 3125, 4375});
    SetSpeed(Sound, 100);
    EXPECT_EQ(fixture.project.GetDuration(), 4000);

    // Slowed down, the memo needs 5000 ms, but this sound starts at 4500. The question names the
    // missing 0.5 seconds. After the user's yes, this sound still starts there, as its click at
    // 4500 + 250 = 4750 shows.
    Import(Clicks("next.mp3", 250, 1, "-ac 2"), Sound, 4500);
    SetSpeed(Sound, 80);
    EXPECT_EQ(questions, CStringArray{Format(LoadText(IDS_SOUND_NEEDS_ROOM).c_str(), 0.5)});
    ExpectClicks(ClickTimes(fixture.Produce("full.wav")), {625, 1875, 3125, 4375, 4750});
}

TEST_F(HeardSounds, AllSoundsOfAFilmAreHeardExceptOtherLanguages)
{
    const CString voice = Clicks("voice.wav", 250, 2, "-ac 1 -ar 22050"),
                  computer = Clicks("computer.wav", 750, 2, "-ac 2");
    const std::vector<double> both{250, 750, 1250, 1750}, first{250, 1250}, second{750, 1750};
    const struct
    {
        const char *name, *languages;
        // The first sound clicks at 250 and the second at 750, so the times tell which of them are
        // heard. Two sounds in one language are mixed. Another language, a comment or a sound for
        // the visually impaired is left out.
        std::vector<double> expected;
    } cases[]{{"both.mp4", "", both},
              {"english.mkv", "-metadata:s:a:0 language=eng -metadata:s:a:1 language=eng", both},
              {"dubbed.mkv", "-metadata:s:a:0 language=eng -metadata:s:a:1 language=ger", first},
              {"comment.mkv", "-disposition:a:1 comment", first},
              {"described.mkv", "-disposition:a:0 visual_impaired -disposition:a:1 default", second}};
    for (const auto& [name, languages, expected] : cases)
        for (const int track : {Main, Sound}) {
            SCOPED_TRACE(Format("%s on track %d", name, track));
            const CString path = fixture.SourcePath(name);
            ASSERT_EQ(RunFFmpeg(Format("-f lavfi -i color=blue:s=320x240:r=25:d=2 -i \"%s\" -i \"%s\" -map 0 "
                                       "-map 1 -map 2 %s \"%s\"",
                                       voice.c_str(), computer.c_str(), languages, path.c_str())),
                      0);
            Import(path, track);
            ExpectClicks(ClickTimes(fixture.Produce("film.wav")), expected, 15);
            fixture.project.Undo();
        }
}

TEST_F(HeardSounds, AVoiceIsHeardOnceAlthoughTheWebcamsFilmContainsItToo)
{
    // The webcam has the voice 50 ms later, so a film with both would also click at 300 and 1300.
    const CString voice = Clicks("voice.wav", 250, 2, "-ac 1"),
                  webcamVoice = Clicks("webcam.wav", 300, 2, "");
    const auto write = [&](const char* name, const CString& sound) {
        const CString path = fixture.SourcePath(name);
        EXPECT_EQ(
            RunFFmpeg("-f lavfi -i color=blue:s=320x240:r=25:d=2 -i \"" + sound + "\" \"" + path + "\""), 0);
        return path;
    };
    const CString screen = write("lesson.mp4", voice), webcam = write("lesson_webcam.mp4", webcamVoice);
    Import(screen, Main);
    Import(webcam, Overlay);
    ExpectClicks(ClickTimes(fixture.Produce("first.wav")), {250, 1250}, 15);
    while (fixture.project.GetDuration() > 0) fixture.project.Undo();
    // The result must not depend on which of the two films is imported first.
    Import(webcam, Overlay);
    Import(screen, Main);
    ExpectClicks(ClickTimes(fixture.Produce("second.wav")), {250, 1250}, 15);
    // Here the webcam's film has no recording beside it, so its own voice is needed, at 2000 + 300
    // = 2300.
    Import(webcam, Main, 2000);
    ExpectClicks(ClickTimes(fixture.Produce("later.wav")), {250, 1250, 2300, 3300}, 15);
}

TEST_F(HeardSounds, ARecordingKeepsItsVoiceWhenItGetsMusic)
{
    const CString path = fixture.SourcePath("lesson.wqz");
    for (const int codec : {PcmSound, Mp3Sound}) {
        const auto source = fixture.Source("lesson.wqz", TestRecording{.seconds = 3, .codec = codec});
        ASSERT_EQ(source.size(), 2u);
        fixture.Append(source, 0, 3000);
        fixture.project.Commit();
        // The music goes into the recording's file when its clips are already in the film. Its
        // clicks at 200, 1200 and 2200 must not be heard, neither before nor after the project
        // takes over the changed file.
        ASSERT_TRUE(SetBackgroundMusic(path, Clicks("music.mp3", 200, 3, "")));
        const std::vector<double> voice{500, 1500, 2500};
        ExpectClicks(ClickTimes(fixture.Produce("lesson.wav")), voice);
        const ReplacedSources replaced{{path, {ReadSourceMark(path), BuildItemsFromMedia(path)}}};
        EXPECT_EQ(SourcesWithNewSound(fixture.project.Content().sequence, replaced), CStringArray{path});
        EXPECT_EQ(SourcesToCheck(fixture.project.Content().sequence, replaced), CStringArray());
        fixture.project.TakeReplaced(replaced);
        ExpectClicks(ClickTimes(fixture.Produce("lesson.wav")), voice);
        fixture.project.Undo();
    }
}

TEST_F(HeardSounds, TellsThatANewVoiceHasTheOldCuts)
{
    const CString path = fixture.SourcePath("lesson.wqz"), voice = Clicks("voice.mp3", 300, 4, "-ac 1"),
                  music = Clicks("music.mp3", 200, 4, "");
    // The cases refer to these objects, and the failure message below compares addresses to tell
    // which one was used. A lambda in the table would become a temporary with an address of its
    // own.
    const std::function<bool()> speak = [&] { return ReplaceAudioSegment(path, voice); },
                                addMusic = [&] { return SetBackgroundMusic(path, music); };
    const struct
    {
        int codec;
        bool isCut;
        const std::function<bool()>& change;
        // A new voice is reported if the clip was cut, as the cuts were made for the old words.
        // Without a cut, or if music was added, nothing is reported.
        CStringArray expected;
    } cases[]{{PcmSound, true, speak, {path}},
              {Mp3Sound, true, speak, {path}},
              {Mp3Sound, false, speak, {}},
              {PcmSound, true, addMusic, {}},
              {Mp3Sound, true, addMusic, {}}};
    for (const auto& [codec, isCut, change, expected] : cases) {
        // Writes the recording again, since the last case has changed its sound.
        fixture.Source("lesson.wqz", TestRecording{.seconds = 4, .codec = codec});
        commands.Import(path, Main, 0, BuildItemsFromMedia(path));
        if (isCut) DeletePart(Main, 1000, 2000);
        ASSERT_TRUE(change());
        const ReplacedSources replaced{{path, {ReadSourceMark(path), BuildItemsFromMedia(path)}}};
        EXPECT_EQ(SourcesWithCutVoice(fixture.project.GetCurrentSequence(), replaced), expected)
            << codec << isCut << (&change == &speak);
        while (fixture.project.GetDuration() > 0) fixture.project.Undo();
    }
}

// The clips keep their sounds and their lengths.
TEST_F(HeardSounds, TellsThatARecordingHasGotSoundThatTheFilmLacks)
{
    const CString path = fixture.SourcePath("lesson.wqz"),
                  wav = Clicks("take.wav", 200, 4, "-ac 1 -ar 22050"),
                  start = Clicks("start.wav", 200, 1, "-ac 1 -ar 22050");
    const struct
    {
        int sampleRate;
        CString first, second;
        // The recording is reported if it was silent when it was imported, or had just the 1
        // second of start.wav before it got the 4 of take.wav. It is not reported if its original
        // sound is replaced, or if the new sound is shorter.
        CStringArray expected;
    } cases[]{
        {0, "", wav, {path}}, {44100, start, wav, {path}}, {44100, "", wav, {}}, {44100, wav, start, {}}};
    for (const auto& [sampleRate, first, second, expected] : cases) {
        fixture.Source("lesson.wqz", TestRecording{.sampleRate = sampleRate});
        ASSERT_TRUE(first.empty() || ReplaceAudioSegment(path, first));
        // The import stands between the two changes, so the film knows the recording with its
        // first sound.
        commands.Import(path, Main, 0, BuildItemsFromMedia(path));
        ASSERT_TRUE(ReplaceAudioSegment(path, second));
        const ReplacedSources replaced{{path, {ReadSourceMark(path), BuildItemsFromMedia(path)}}};
        EXPECT_EQ(SourcesWithNewSound(fixture.project.GetCurrentSequence(), replaced), expected);
        EXPECT_EQ(SourcesToCheck(fixture.project.GetCurrentSequence(), replaced), CStringArray());
        fixture.project.Undo();
    }
}

TEST_F(HeardSounds, SpeechIsCutWithItsPicturesAndMusicIsNot)
{
    // The cuts take 3600 to 5400 and then 8800 to 9800 of the source, as 7000 and 8000 are times
    // after the first cut. The words at 4250, 5250 and 9250 are lost, and later ones move: 6250 -
    // 1800 = 4450.
    const std::vector<double> words{250, 1250, 2250, 3250, 4450, 5450, 6450},
        music{250, 1250, 2250, 3250, 4250, 5250, 6250, 7250, 8250, 9250};
    const struct
    {
        const char *name, *options;
        // The user's answer. In the last case it would be wrong, but the file's genre already says
        // that it is speech, so nobody is asked.
        bool isSpeech;
        int questions; // about the use of the sound
        // At 25 frames per second, the remaining 7200 ms are 180 frames. Music that isn't cut
        // makes the film last 10 seconds, which are 250.
        double frames;
        std::vector<double> expected;
    } cases[]{{"Narration.wav", "", true, 1, 180, words},
              {"20260131_090503.mp3", "", false, 1, 250, music}, // has the name of a recording
              {"Voice.mp3", "-metadata genre=Speech", false, 0, 180, words}};
    const auto pictures = fixture.Source("film.mp4", TestClip{.seconds = 10, .sampleRate = 0});
    for (const auto& [name, options, speaks, asked, frames, expected] : cases) {
        SCOPED_TRACE(name);
        isSpeech = speaks;
        questions.clear();
        commands.Reset();
        commands.Import(fixture.SourcePath("film.mp4"), Main, 0, pictures);
        Import(Clicks(name, 250, 10, CString("-ac 1 -ar 22050 ").append(options).c_str()), Sound);
        DeletePart(Main, 3600, 5400);
        fixture.project.Undo(); // doesn't take back the answer
        DeletePart(Main, 3600, 5400);
        DeletePart(Main, 7000, 8000);
        EXPECT_EQ(std::ranges::count_if(questions, [&](auto& text) { return text.find(name) != text.npos; }),
                  asked);
        const CString made = fixture.Produce("film.mkv");
        EXPECT_NEAR(FrameNumbers(made).size(), frames, 3);
        ExpectClicks(ClickTimes(made), expected, 8);
        while (fixture.project.GetDuration() > 0) fixture.project.Undo();
    }
}

// Thirty coughs are cut out, parts change places, and titles are put between them.
TEST_F(HeardSounds, ALessonStaysTogetherThroughAllItsEdits)
{
    // The webcam's frame numbers start at 5000, so they can't be taken for the lesson's, which end
    // at 1499.
    const TestClip camera{.seconds = 60, .firstNumber = 5000, .sampleRate = 0};
    ASSERT_TRUE(TestClip{.seconds = 60}.Write(fixture.SourcePath("lesson.mp4")));
    ASSERT_TRUE(camera.Write(fixture.SourcePath("lesson_webcam.mp4")));
    ASSERT_TRUE((TestClip{.sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(
        fixture.SourcePath("title.png"))));
    Import(fixture.SourcePath("lesson.mp4"), Main);
    Import(fixture.SourcePath("lesson_webcam.mp4"), Overlay);
    Import(Clicks("narration.mp3", 250, 60, "-ac 1 -metadata genre=Speech"), Music);
    Import(Tone("music.mp3", "0", 60, "-ac 1"), Music);
    TimelineProject& project = fixture.project;
    project.Change([](ProjectContent& content) {
        // The webcam and the caption stay in the produced film, so their tiny rectangles must
        // leave the frame numbers readable. The blur and the caption cover 20000 to 22000 ms,
        // which are the frames 500 to 549.
        content.sequence.tracks[Overlay].items[0].pictureProps.placement = {98, 98, 2, 2};
        content.InsertEffectEntry(Main, {.startMs = 20000, .durationMs = 2000, .effectId = EffectId::Blur});
        content.captions = {{20000, 2000, {.displayRect = {99, 0, 1, 1}}}};
        content.quizItems = {{.startMs = 30400}};
    });
    const auto films = [&]() -> const std::vector<TimelineItem>& {
        return project.GetCurrentSequence().tracks[Main].items;
    };
    // Finds the place of a source time in the film. After the first cut, from 1400 to 1600, the
    // second clip starts at 1400 with trimInMs 1600, so 2000 is found at 1400 + 2000 - 1600 =
    // 1800.
    const auto timeOf = [&](int64_t sourceMs) { // -1 if it was cut out
        for (const TimelineItem& clip : films())
            if (clip.itemKind == ItemKind::Video && clip.trimInMs <= sourceMs &&
                sourceMs < clip.trimInMs + clip.lengthMs)
                return clip.startMs + sourceMs - clip.trimInMs;
        return int64_t(-1);
    };

    questions.clear();
    isSpeech = false;
    // Takes 200 ms out of each odd second, and the lesson's click at 500 with them. The times are
    // looked up before each deletion, as the earlier ones have moved the rest.
    for (int second = 1; second < 60; second += 2)
        DeletePart(Main, timeOf(second * 1000 + 400), timeOf(second * 1000 + 600));
    for (const int index : {3, 12, 20})
        commands.Drop({.element = {ElementKind::Item, index, Main},
                       .grabTimeMs = films()[index].startMs,
                       .timeMs = films()[index + 5].startMs + 100});
    // The title at clip 8 goes in first, since the one at the beginning would shift that index.
    for (const int index : {8, 0}) Import(fixture.SourcePath("title.png"), Main, films()[index].startMs);
    EXPECT_EQ(questions, CStringArray{Format(LoadText(IDS_IS_SPEECH).c_str(), "music.mp3")});

    // Each picture has its face and its records.
    std::vector<int> numbers;
    const Track& faces = project.GetCurrentSequence().tracks[Overlay];
    for (int64_t ms = 0; ms < films().back().EndMs(); ms += 40) {
        const TimelineItem& clip = *project.GetCurrentSequence().tracks[Main].FindItemAt(ms);
        const bool isTitle = clip.itemKind == ItemKind::Picture;
        // A frame lasts 40 ms, so the source time 20000 gives the number 500. The title's picture
        // has the number 0.
        numbers.push_back(isTitle ? 0 : int(clip.SourceTimeAt(ms) / 40));
        const TimelineItem* const face = faces.FindItemAt(ms);
        ASSERT_EQ(face ? face->SourceTimeAt(ms) : -1, isTitle ? -1 : clip.SourceTimeAt(ms)) << ms;
        const bool isSecret = numbers.back() >= 500 && numbers.back() < 550;
        const auto covers = [ms](const auto& record) { return record.Covers(ms); };
        // One record must cover a secret picture and none the others, so a record that was doubled
        // or left behind by a move is noticed.
        ASSERT_EQ(std::ranges::count_if(project.GetCurrentSequence().tracks[Main].effectSet.entries, covers),
                  isSecret)
            << ms;
        ASSERT_EQ(std::ranges::count_if(project.Content().captions, covers), isSecret) << ms;
    }
    EXPECT_EQ(project.Content().quizItems.at(0).startMs, timeOf(30400));
    std::vector<double> clicks;
    // The narration clicks at 250 and the lesson at 500. Clicks that were cut out have the time -1
    // and are skipped. The others must be sorted, because parts have changed places.
    for (int second = 0; second < 60; ++second)
        for (const int64_t ms : {250, 500})
            if (const int64_t heardMs = timeOf(second * 1000 + ms); heardMs >= 0)
                clicks.push_back(double(heardMs));
    std::ranges::sort(clicks);

    project.Change([](ProjectContent& content) {
        content.sequence.tracks[Main].effectSet.entries.clear(); // so that the numbers can be read
    });
    const CString made = fixture.Produce("lesson.mkv");
    const std::vector<int> shown = FrameNumbers(made);
    ASSERT_GE(shown.size(), numbers.size()); // The music is longer.
    for (size_t frame = 0; frame < numbers.size(); ++frame) ASSERT_EQ(shown[frame], numbers[frame]) << frame;
    ExpectClicks(ClickTimes(made), clicks, 8);
}

TEST_F(HeardSounds, ATrimmedSoundStillFadesOut)
{
    const CString tone = Tone("tone.wav", "0.5*sin(2*PI*1000*t)", 4, "-ac 1 -ar 44100");
    const auto pictures = fixture.Source("film.mp4", TestClip{.sampleRate = 0});
    // Returns the peak within 10 ms, which are 441 pairs of samples. The factor 2 comes last, so
    // that the range starts with a left sample: 900 ms are 39690 pairs, or place 79380.
    const auto loudnessAt = [](const std::vector<int16_t>& samples, int ms) {
        const auto from = samples.begin() + ms * 441 / 10 * 2;
        return *std::max_element(from, from + 441 * 2);
    };
    // Three ways to end the sound at 3000 ms: deleting its end, deleting two split pieces from the
    // back, and cutting the pictures, which speech follows.
    const std::function<void()> trims[]{[&] { DeletePart(Sound, 3000, 4000); },
                                        [&] {
                                            fixture.project.SplitAt(Sound, {3400});
                                            fixture.project.SplitAt(Sound, {3000});
                                            DeletePart(Sound, 3400, 4000);
                                            DeletePart(Sound, 3000, 3400);
                                        },
                                        [&] { DeletePart(Main, 3000, 4000); }};
    for (const auto& trim : trims) {
        commands.Import(fixture.SourcePath("film.mp4"), Main, 0, pictures);
        Import(tone, Sound);
        // The fade is set while the sound still ends at 4000, so it has to move to the new end.
        // The expected values lie on a straight line from 1000 to 3000 ms: half of 16384 at 2000,
        // and a tenth at 2800.
        fixture.project.Change([](ProjectContent& content) {
            content.sequence.tracks[Sound].items[0].audioLevels.fadeOut = 200;
        });
        trim();
        const std::vector<int16_t> samples = SamplesOf(fixture.Produce("tone.wav"));
        EXPECT_NEAR(loudnessAt(samples, 900), 16384, 300);
        EXPECT_NEAR(loudnessAt(samples, 2000), 8192, 300);
        EXPECT_NEAR(loudnessAt(samples, 2800), 1638, 200);
        while (fixture.project.GetDuration() > 0) fixture.project.Undo();
    }
}

TEST_F(HeardSounds, TwoLoudSoundsDontCrackle)
{
    constexpr int lowHertz = 441, highHertz = 587;
    Import(Tone("one.wav", "0.9*sin(2*PI*441*t)", 2, "-ac 2 -ar 44100"), Sound);
    Import(Tone("two.wav", "0.9*sin(2*PI*587*t)", 2, "-ac 1 -ar 48000"), Music);
    const std::vector<int16_t> samples = SamplesOf(fixture.Produce("loud.wav"));
    int steepest = 0, loudest = 0, cutOff = 0;
    for (size_t i = 2; i < samples.size(); ++i) {
        // Two places back is the previous sample of the same channel.
        steepest = std::max(steepest, std::abs(samples[i] - samples[i - 2]));
        loudest = std::max<int>(loudest, std::abs(samples[i]));
        cutOff += std::abs(samples[i]) >= 32760;
    }
    constexpr double pi = 3.14159;
    // The steepest step of both waves together, about 4319. A sum that overflows and wraps around
    // would jump much farther.
    EXPECT_LT(steepest, 0.9 * 32768 * 2 * pi * (lowHertz + highHertz) / 44100);
    // The sum of the tones reaches up to 1.8 times the range. Halving it would give 29491 at most,
    // which is too quiet for this.
    EXPECT_GT(loudest, 32000);
    // At most 1 of 500 samples may be at the limit, so plainly cutting off the peaks is not
    // enough.
    EXPECT_LT(cutOff, int(samples.size() / 500));
}

TEST_F(HeardSounds, MusicAfterAVoiceMemoKeepsItsQuality)
{
    Import(Clicks("memo.wav", 500, 1, "-ac 1 -ar 8000"), Sound);
    const CString music = fixture.SourcePath("music.wav");
    // The left channel is silent and the right one has 10000 Hz. In the memo's format the tone
    // would be lost: mono can't keep the sides apart, and 8000 samples per second end at 4000 Hz.
    ASSERT_EQ(RunFFmpeg("-f lavfi -i \"aevalsrc='0|0.5*sin(2*PI*10000*t)':s=44100:d=1\" \"" + music + "\""),
              0);
    Import(music, Sound, 1000);
    for (const char* name : {"film.wav", "film.mp3"}) {
        SCOPED_TRACE(name);
        const std::vector<int16_t> samples = SamplesOf(fixture.Produce(name));
        ASSERT_NEAR(samples.size(), 2 * 2 * 44100, 10000);
        int left = 0, right = 0;
        // Starts at 1.5 seconds, in the middle of the music. The index is even, so i is left and i
        // + 1 is right.
        for (size_t i = 3 * 44100; i < 3 * 44100 + 20000; i += 2) {
            left = std::max<int>(left, samples[i]);
            right = std::max<int>(right, samples[i + 1]);
        }
        EXPECT_LT(left, 1500);
        EXPECT_GT(right, 14000);
    }
}

} // namespace
