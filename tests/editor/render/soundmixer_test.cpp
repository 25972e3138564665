/*
 * Mixes the sound of small projects and measures the samples: their peaks, their zero crossings or
 * the times of clicks. The tests of loudness, speed and cuts build a project in a ProjectFixture
 * and let MixOf mix it with a new SoundMixer after each change. The two tests of a lost disk keep
 * one mixer over several calls of MixUntil, because it must go on after a read has failed. The
 * sources are tones and clicks of known place and loudness, from which the expected numbers
 * follow.
 */
#include "editor/render/sound/soundmixer.h"

#include "tests/editor/project/samplecontent.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/libraryimports.h"
#include "tests/support/lostdisk.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

namespace {

// One channel at 48000 Hz, so a millisecond has 48 samples, the factor for sizes and places in
// these tests.
constexpr PcmFormat mono{1, 16, 48000};

std::vector<int16_t> MixOf(const ProjectFixture& fixture, int64_t fromMs = 0)
{
    SourceFaults faults;
    const RenderItems items = PrepareRenderItems(fixture.project.Content(), fromMs);
    SoundMixer mixer(items, fromMs, mono, faults);
    std::vector<int16_t> all;
    for (int64_t ms = fromMs; ms < fixture.project.GetDuration();) {
        // MixUntil takes the time at which a piece ends, not its length. The last step goes beyond
        // the end of the project: 30 * 137 = 4110 for one of 4000 ms, where 4000 * 48 samples are
        // still expected.
        const std::vector<int16_t> piece = mixer.MixUntil(ms += 137);
        all.insert(all.end(), piece.begin(), piece.end());
    }
    EXPECT_EQ(faults.TakeNew(), CStringArray{});
    return all;
}

// Returns a tone of 1000 Hz with an amplitude of 8000.
std::vector<TimelineItem> Tone(const ProjectFixture& fixture)
{
    const CString path = fixture.SourcePath("tone.wav");
    EXPECT_EQ(RunFFmpeg(Format("-f lavfi -i aevalsrc=8000/32768*sin(2*PI*1000*t):s=44100:d=4 \"%s\"",
                               path.c_str())),
              0);
    return BuildItemsFromMedia(path);
}

int LoudnessAt(const std::vector<int16_t>& samples, int ms)
{
    // The peak of 95 samples around ms, almost two waves of 1000 Hz, so a crest is among them
    // wherever the wave stands. The calls of at throw if ms is 0 or too close to the end of the
    // mix.
    return *std::max_element(&samples.at(ms * 48 - 48), &samples.at(ms * 48 + 47));
}

} // namespace

TEST(RenderSound, VolumeAndFades)
{
    ProjectFixture fixture;
    fixture.Append(Tone(fixture), 500, 3500, 1000);
    fixture.EditItem(ProjectFixture::Sound, 0,
                     [](auto& item) { item.audioLevels = {.volume = 50, .fadeIn = 100, .fadeOut = 50}; });
    // The second start is inside the fade, which must go on from there. Full loudness is half of
    // 8000. At 1250 ms, 250 of the 1000 ms of the fade-in are over: 4000 * 0.25 = 1000. At 3990
    // ms, 10 of the 500 ms of the fade-out are left: 4000 * 0.02 = 80.
    for (const int from : {0, 1200}) {
        const std::vector<int16_t> mix = MixOf(fixture, from);
        EXPECT_EQ(mix.size(), (4000u - from) * 48);
        for (const auto& [ms, loudness] :
             {std::pair{1250, 1000}, {1500, 2000}, {2500, 4000}, {3750, 2000}, {3990, 80}})
            EXPECT_NEAR(LoudnessAt(mix, ms - from), loudness, 40) << ms << " from " << from;
    }
    fixture.EditItem(ProjectFixture::Sound, 0, [](auto& item) { item.audioLevels = {.volume = 0}; });
    EXPECT_EQ(std::ranges::max(MixOf(fixture)), 0);
    fixture.EditItem(ProjectFixture::Sound, 0, [](auto& item) { item.audioLevels = {.volume = 1000}; });
    // Ten times 8000 is beyond 16 bits and must stay at the limit instead of wrapping round to a
    // negative sample.
    EXPECT_EQ(LoudnessAt(MixOf(fixture), 2000), INT16_MAX);
}

// A tone is on the left, then in the centre, then on the left side, and then on all channels.
TEST(RenderSound, SurroundSoundIsAsLoudAsInAPlayer)
{
    ProjectFixture fixture;
    const CString path = fixture.SourcePath("surround.wav");
    const auto channel = [](int second) {
        // Sounds during the given second and again from second 3 on. A channel with 9 is therefore
        // silent until all of them sound together.
        return Format("0.5*sin(2*PI*1000*t)*(between(t,%d,%d)+gte(t,3))", second, second + 1);
    };
    const CString channels[]{channel(0), channel(9), channel(1), channel(9), channel(2), channel(9)};
    CString expression = channels[0];
    for (const CString& next : std::span(channels).subspan(1)) expression += "|" + next;
    ASSERT_EQ(RunFFmpeg(Format("-f lavfi -i \"aevalsrc='%s':c=5.1:s=48000:d=4\" \"%s\"", expression.c_str(),
                               path.c_str())),
              0);
    fixture.Append(BuildItemsFromMedia(path), 0, 4000);
    // Each channel has a peak of 0.5 * 32768 = 16384. Left alone has a mean of 8192. The centre
    // goes to both sides with a factor of 0.7071, which gives 11585, and a side channel goes to
    // one of them, which gives half of that, 5793.
    const std::vector<int16_t> mix = MixOf(fixture);
    // The mean of left and right.
    for (const auto& [ms, loudness] : {std::pair{500, 8192}, {1500, 11585}, {2500, 5793}})
        EXPECT_NEAR(LoudnessAt(mix, ms), loudness, 60) << ms;
    // It is limited and not cut off: a cut wave stays at its peak.
    const std::span all(&mix.at(3500 * 48), 48);
    // Without a limit, each side would reach 0.5 * (1 + 0.7071 + 0.7071), about 1.2 times the full
    // scale.
    EXPECT_GT(std::ranges::max(all), 30000);
    EXPECT_LE(std::ranges::count(all, std::ranges::max(all)), 2);
}

TEST(RenderSound, SpeedChangesTheTempoAndKeepsPitchAndPlace)
{
    ProjectFixture fixture;
    fixture.Append(Tone(fixture), 0, 2000);
    fixture.EditItem(ProjectFixture::Sound, 0, [](auto& item) { item.audioLevels.speed = 200; });
    const std::vector<int16_t> mix = MixOf(fixture);
    ASSERT_EQ(mix.size(), 2000u * 48);
    int waves = 0;
    // Counts the rising zero crossings within 500 ms, which are 500 at 1000 Hz. If the pitch rose
    // with the speed, there would be about 1000.
    for (int i = 200 * 48; i < 700 * 48; ++i) waves += mix[i - 1] < 0 && mix[i] >= 0;
    EXPECT_NEAR(waves, 500, 3);
    EXPECT_GT(LoudnessAt(mix, 940), 7000);
    // At double speed, the 2000 ms of the clip's source are over after 1000 ms. The file goes on
    // until 4000 ms, so reading too far would be heard here.
    EXPECT_EQ(LoudnessAt(mix, 1060), 0) << "what was cut off";
}

TEST(RenderSound, EveryClickIsHeardAtItsTimeAtAnySpeed)
{
    ProjectFixture fixture;
    const CString path = fixture.SourcePath("clicks.wav");
    ASSERT_EQ(RunFFmpeg(Format("-f lavfi -i \"aevalsrc='0.8*between(mod(t,0.37),0.01,0.015)*cos(2*PI*1000*t)"
                               "':s=44100:d=4\" \"%s\"",
                               path.c_str())),
              0);
    fixture.Append(BuildItemsFromMedia(path), 0, 4000);
    for (const int speed : {50, 75, 150, 200})
        for (const int from : {0, 1100}) {
            SCOPED_TRACE(Format("speed %d from %d", speed, from));
            fixture.EditItem(ProjectFixture::Sound, 0, [=](auto& item) { item.audioLevels.speed = speed; });
            // The file has its clicks at 10, 380, 750 ms and so on. At speed 200, the one at 380
            // is due at 190 ms. Times count from the start of the mix, so earlier clicks are left
            // out.
            std::vector<double> clicks;
            for (int ms = 10; ms < 4000; ms += 370)
                if (const double place = ms * 100.0 / speed; place > from && place < 4000)
                    clicks.push_back(place - from);
            ExpectClicks(ClickTimes(MixOf(fixture, from), 48000, 1), clicks, 3);
        }
}

TEST(RenderSound, ASplitIsNotHeardEvenInsideAFade)
{
    ProjectFixture fixture;
    auto tone = Tone(fixture);
    for (AudioItemSettings levels :
         {AudioItemSettings(), SampleContent().sequence.tracks[1].items[1].audioLevels}) {
        levels.speed = 100;
        tone.front().audioLevels = levels;
        fixture.Append(tone, 0, 4000);
        const std::vector<int16_t> whole = MixOf(fixture);
        fixture.project.Revert();
        // At 44100 Hz, 333 ms are 14685.3 samples, so this cut falls between two samples of the
        // source, and the mix must still be equal in every sample.
        for (const auto& [from, to] :
             {std::pair{0, 333}, {333, 1001}, {1001, 3000}, {3000, 3500}, {3500, 4000}})
            fixture.Append(tone, from, to);
        EXPECT_TRUE(MixOf(fixture) == whole)
            << "TimelineItem::Part must consider what changes during a sound, like the fades";
        fixture.project.Revert();
    }
}

// Its file was replaced by one without this sound, which the user has then added again.
TEST(RenderSound, ASilentClipDoesntSilenceTheNextOne)
{
    ProjectFixture fixture;
    const auto tone = Tone(fixture);
    for (int i = 0; i < 3; ++i) fixture.Append(tone, 0, 1000);
    // Only the clip from 1000 to 2000 ms becomes silent. MixOf also expects that no fault is
    // reported for it.
    fixture.EditItem(ProjectFixture::Sound, 1, [](auto& item) { item.audioInfo.isAlternative = 1; });
    const std::vector<int16_t> mix = MixOf(fixture);
    for (const auto& [ms, loudness] : {std::pair{500, 8000}, {1500, 0}, {2500, 8000}})
        EXPECT_NEAR(LoudnessAt(mix, ms), loudness, 40) << ms;
}

TEST(RenderSound, IsReadOnAfterItsDiskWasDisconnected)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 4000);
    SourceFaults faults;
    const RenderItems items = PrepareRenderItems(fixture.project.Content(), 0);

    // A file that was open meanwhile can't be read any more.
    static HANDLE latest, lost;
    static decltype(&ReadFile) system;
    latest = lost = nullptr;
    system = &ReadFile;
    // Only a lambda without captures converts to a function pointer, so what it needs is in static
    // variables, which are set anew above if the test is repeated.
    decltype(system) reading = [](HANDLE file, LPVOID data, DWORD count, LPDWORD read, LPOVERLAPPED place) {
        latest = file;
        if (file != lost) return system(file, data, count, read, place);
        SetLastError(ERROR_DEVICE_NOT_CONNECTED);
        return FALSE;
    };
    ReplaceImports(nullptr, system, reading);
    SoundMixer mixer(items, 0, mono, faults);
    std::vector<int16_t> all = mixer.MixUntil(1000);
    // From now on, reading with the latest handle fails, while a handle from opening the file
    // again works. The first second had to be mixed before, so that this handle is known.
    lost = latest;
    const std::vector<int16_t> rest = mixer.MixUntil(4000);
    ReplaceImports(nullptr, reading, system);
    all.insert(all.end(), rest.begin(), rest.end());
    ExpectClicks(ClickTimes(all, mono.sampleRate, 1), {500, 1500, 2500, 3500});
    EXPECT_EQ(faults.TakeNew(), CStringArray{});
}

TEST(RenderSound, IsHeardAgainSoonAfterItsDiskHasReturned)
{
    constexpr int seconds = 40; // on a busy computer, the next attempt to read it may come late
    ProjectFixture fixture;
    const TestClip film{.seconds = seconds, .options = "-c:a pcm_s16le"};
    for (const auto& source :
         {fixture.Source("film.mkv", film), fixture.Source("own.wqz", TestRecording{.seconds = seconds})}) {
        SCOPED_TRACE(source.front().sourcePath);
        fixture.Append(source, 0, seconds * 1000);
        SourceFaults faults;
        const RenderItems items = PrepareRenderItems(fixture.project.Content(), 0);
        SoundMixer mixer(items, 0, mono, faults);
        std::vector<int16_t> all;
        const auto mixUntil = [&](int64_t ms) {
            const std::vector<int16_t> piece = mixer.MixUntil(ms);
            all.insert(all.end(), piece.begin(), piece.end());
            // True if the piece has a click in it. The samples are kept in all, since the times
            // are checked over the whole mix.
            return std::ranges::any_of(piece, [](int sample) { return std::abs(sample) > 1000; });
        };
        EXPECT_TRUE(mixUntil(1000));
        LostDisk disk(fixture.writable.path);
        mixUntil(1400); // was read in advance
        EXPECT_FALSE(mixUntil(3000));
        // The loss is reported once, although 1600 ms were mixed without the source.
        EXPECT_EQ(faults.TakeNew().size(), 1u);
        disk.Connect();
        int64_t ms = 3000;
        // Mixing goes on in steps of 10 ms during the wait. It ends at second 38 at the latest,
        // which leaves the click at 39500 ms for the check of the last one.
        WaitUntil([&] { return mixUntil(ms += 10) || ms >= (seconds - 2) * 1000; });
        mixUntil(seconds * 1000);
        const std::vector<double> heard = ClickTimes(all, mono.sampleRate, 1);
        ASSERT_GT(heard.size(), 2u);
        // The last click at its proper time shows that the sound continues at the place of the mix
        // and not where it was interrupted.
        ExpectClicks({heard[0], heard.back()}, {500, seconds * 1000 - 500});
        fixture.project.Revert();
    }
}
