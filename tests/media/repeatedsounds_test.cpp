#include "media/repeatedsounds.h"

#include "media/mediaprobes.h"
#include "tests/media/mediatest.h"

// The voice speaks in every second one, while the computer makes another noise.
TEST_F(MediaTest, FindsSoundsThatAFilmRepeatsInOtherFormatsAndMixtures)
{
    const CString voice = "-f lavfi -i \"anoisesrc=c=pink:d=12:r=48000:seed=1:a=0.4,"
                          "volume='lt(mod(t,2),1)':eval=frame\" ",
                  computer = "-f lavfi -i anoisesrc=c=brown:d=12:r=48000:seed=2:a=0.3 ";
    Make(voice, "voice.wav");
    Make(voice + "-af volume=0.5", "quiet.wav");
    Make(computer, "computer.wav");
    Make(voice + computer + "-filter_complex amix=normalize=0", "mixture.wav");
    // The microphone also hears the speakers.
    Make(voice + computer + "-filter_complex [1]adelay=8,volume=0.2[echo];[0][echo]amix=normalize=0",
         "microphone.wav");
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
        const CString film = Make(inputs + maps + "-y -c:a aac -c:a:1 ac3", "film.mkv");
        MediaInfo info;
        std::vector<AudioStreamInfo> found;
        std::vector<VideoStreamInfo> pictures;
        ProbeMediaInfo(film, info, found, pictures);
        MarkRepeatedSounds(film, info.lengthMs, found);
        std::vector<int> marked;
        for (const AudioStreamInfo& sound : found) marked.push_back(sound.isAlternative);
        EXPECT_EQ(marked, alternatives) << testing::PrintToString(sounds);
    }
}
