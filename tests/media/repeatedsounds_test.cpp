/*
 * Makes films from seeded noise with FFmpeg and checks which of their sounds get marked as
 * repetitions of another one. FindAlternatives probes a film, lets the marking run over the
 * streams it found and returns the flags in stream order, so a test can compare them with a plain
 * list of 0 and 1. The fixed seeds keep the two noise sources different from each other and equal
 * in every run.
 */
#include "media/repeatedsounds.h"

#include "media/mediaprobes.h"
#include "tests/media/mediatest.h"

namespace {

// Returns which sounds of the film are marked.
std::vector<int> FindAlternatives(const CString& film)
{
    MediaInfo info;
    std::vector<AudioStreamInfo> found;
    std::vector<VideoStreamInfo> pictures;
    ProbeMediaInfo(film, info, found, pictures);
    // The marking works on the streams and the length that the probe has just filled in, so it has
    // to come second.
    MarkRepeatedSounds(film, info.lengthMs, found);
    std::vector<int> marked;
    for (const AudioStreamInfo& sound : found) marked.push_back(sound.isAlternative);
    return marked;
}

} // namespace

// The voice speaks in every second one, while the computer makes another noise.
TEST_F(MediaTest, FindsSoundsThatAFilmRepeatsInOtherFormatsAndMixtures)
{
    // The expression is 1 in the seconds 0 to 1, 2 to 3 and so on, and 0 between them. Without
    // eval=frame it would be computed only once, and the voice would never pause.
    const CString voice = "-f lavfi -i \"anoisesrc=c=pink:d=12:r=48000:seed=1:a=0.4,"
                          "volume='lt(mod(t,2),1)':eval=frame\" ",
                  computer = "-f lavfi -i anoisesrc=c=brown:d=12:r=48000:seed=2:a=0.3 ";
    Make(voice, "voice.wav");
    Make(voice + "-af volume=0.5", "quiet.wav");
    Make(computer, "computer.wav");
    // With normalize=0 the inputs are added at their full level. Otherwise amix would scale them
    // down.
    Make(voice + computer + "-filter_complex amix=normalize=0", "mixture.wav");
    // The microphone also hears the speakers.
    Make(voice + computer + "-filter_complex [1]adelay=8,volume=0.2[echo];[0][echo]amix=normalize=0",
         "microphone.wav");
    // The order of the names is the order of the sounds in the film, and each number is the flag
    // expected at the same place. The mixture contains the voice and the computer, so these two
    // are marked, whether they come before or after it.
    const struct
    {
        std::vector<const char*> sounds;
        std::vector<int> alternatives;
    } cases[]{{{"voice", "computer"}, {0, 0}},
              {{"microphone", "computer"}, {0, 0}},
              {{"voice", "quiet"}, {0, 1}},
              {{"mixture", "voice", "computer"}, {0, 1, 1}},
              {{"voice", "mixture"}, {1, 0}}};
    for (const auto& [sounds, alternatives] : cases) {
        CString inputs, maps;
        for (size_t i = 0; i < sounds.size(); ++i) {
            inputs += Format("-i \"%s\\%s.wav\" ", folder.path.c_str(), sounds[i]);
            maps += Format("-map %d ", int(i));
        }
        // The second codec option overrides the first one for the second sound only, so
        // repetitions have to be recognised across two lossy formats.
        const CString film = Make(inputs + maps + "-y -c:a aac -c:a:1 ac3", "film.mkv");
        EXPECT_EQ(FindAlternatives(film), alternatives) << testing::PrintToString(sounds);
    }
}

// The loudspeakers are heard in the microphone. Neither sound contains the other one, however loud the
// speaker is.
TEST_F(MediaTest, KeepsTheMicrophoneAtEveryLevelOfTheVoice)
{
    // The factor is 1.1 for 0.4 of every 0.7 seconds and 0.1 in the rest, so this voice never
    // becomes silent.
    const CString voice = "-f lavfi -i \"anoisesrc=c=pink:d=12:r=48000:seed=1:a=0.5,"
                          "volume='0.1+lt(mod(t,0.7),0.4)':eval=frame\" ",
                  computer = "-f lavfi -i anoisesrc=c=pink:d=12:r=48000:seed=2:a=0.5 ";
    for (const double level : {0.15, 0.3, 0.42, 0.44, 0.46, 0.6, 1.0})
        for (const char* order : {"-map [mic] -map 1", "-map 1 -map [mic]"}) {
            const CString film =
                Make(voice + computer +
                         Format("-filter_complex \"[0]volume=%g[voice];[1]adelay=8,volume=0.2[echo];"
                                "[voice][echo]amix=normalize=0[mic]\" %s -y -ar 8000 -c:a pcm_s16le",
                                level, order),
                     "film.mkv");
            EXPECT_EQ(FindAlternatives(film), (std::vector{0, 0})) << level << " " << order;
        }
}

// Somebody speaks for 70 seconds in half an hour of music.
TEST_F(MediaTest, KeepsAVoiceThatIsOnlyHeardInAShortPartOfALongFilm)
{
    // The voice fills 70 of 1800 seconds, about 4 percent. Everything in the first sound is also
    // in the second one, so the music alone is marked and the mixture stays.
    const CString film =
        Make("-f lavfi -i anoisesrc=c=brown:d=1800:r=48000:seed=2:a=0.3 -f lavfi -i "
             "\"anoisesrc=c=pink:d=1800:r=48000:seed=1:a=0.3,volume='between(t,800,870)':eval=frame\" "
             "-filter_complex [0][1]amix=normalize=0[both] -map 0 -map [both] -ar 8000 -c:a pcm_s16le",
             "film.mkv");
    EXPECT_EQ(FindAlternatives(film), (std::vector{1, 0}));
}

// The only thing that both tracks have in common is a little noise before somebody speaks.
TEST_F(MediaTest, KeepsTheMicrophoneBesideASilentComputer)
{
    for (const char* order : {"-map 0 -map 1", "-map 1 -map 0"}) {
        // Both tracks hold faint noise for the first two seconds. Then the computer is completely
        // silent, and the voice begins at 2.5 seconds. Neither the shared faint start nor the
        // silence may count as a repetition, in either order.
        const CString film = Make(
            Format("-f lavfi -i \"anoisesrc=c=pink:d=20:r=8000:seed=1:a=0.5,volume='if(lt(t,2.5),0.001,1)':"
                   "eval=frame\" -f lavfi -i \"anoisesrc=c=pink:d=20:r=8000:seed=2:a=0.5,"
                   "volume='if(lt(t,2),0.001,0)':eval=frame\" %s -y -c:a pcm_s16le",
                   order),
            "film.mkv");
        EXPECT_EQ(FindAlternatives(film), (std::vector{0, 0})) << order;
    }
}
