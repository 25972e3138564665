// Produces a film with each entry of the catalogues, and compares it with the entry by means of ffprobe.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "common/files/fileaccess.h"
#include "common/text/strings.h"
#include "editor/effects/libraries.h"
#include "editor/production/advancedsettings.h"
#include "editor/project/mediaimport.h"
#include "editor/project/timelineproject.h"
#include "editor/render/export/exportwriter.h"
#include "editor/render/exportjob.h"
#include "media/engine/libraries.h"
#include "tests/editor/additems.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

using List = AdvancedSettings::ListIndex;
using Stream = std::map<CString, CString>;

// The productions are spread over this many test cases, which a test runner can run and report
// separately.
constexpr int Slices = 32;
// Kept tiny because it is encoded once for each production: 0.2 seconds at 20 pictures a second
// are 4 pictures.
const TestClip Film{.seconds = 0.2, .width = 160, .height = 120, .rate = "20", .sampleRate = 22050};

// The names that ffprobe uses for the codecs in the encoder lists.
const std::map<CString, CString> Codecs{{"H264", "h264"},        {"H263", "h263"},        {"MPEG4", "mpeg4"},
                                        {"MPEG2", "mpeg2video"}, {"MPEG1", "mpeg1video"}, {"WMV2", "wmv2"},
                                        {"WMV1", "wmv1"},        {"FLV1", "flv1"},        {"MJPEG", "mjpeg"},
                                        {"DV", "dvvideo"},       {"AAC", "aac"},          {"MP3", "mp3"},
                                        {"MP2", "mp2"},          {"AC3", "ac3"},          {"WMA", "wmav2"},
                                        {"AMR", "amr_nb"},       {"PCM", "pcm_s16le"}};

std::vector<FormatInfo> AllEntries()
{
    std::vector<FormatInfo> entries = LoadCatalogue(OutputKind::File);
    // Only entries of this mode are kept from the file catalogue. Those of the device catalogue
    // are all added.
    std::erase_if(entries, [](const FormatInfo& entry) { return entry.mode != FormatMode::Catalogue; });
    for (const FormatInfo& device : LoadCatalogue(OutputKind::Device)) entries.push_back(device);
    return entries;
}

// One file to produce: the entry and the items that are selected in its lists.
struct Trial
{
    FormatInfo entry;
    AdvancedSettings choice;
};

// Returns each entry with its default settings, and with further combinations until each item of its lists
// was used. Leaves out a combination if all of its items were already used with the same format and encoder.
std::vector<Trial> Productions()
{
    std::vector<Trial> productions;
    std::set<CString> met;
    for (const FormatInfo& entry : AllEntries()) {
        AdvancedSettings choice(entry);
        size_t rounds = 0;
        // All lists advance together and start again at their end, so the longest one determines
        // when each item was chosen once. With 3 and 2 items, the rounds choose 0/0, 1/1 and 2/0
        // if both start at 0.
        for (const AdvancedSettings::List& list : choice.lists) rounds = std::max(rounds, list.items.size());
        for (size_t round = 0; round < rounds; ++round) {
            const size_t known = met.size();
            for (int i = 0; i < List::ListCount; ++i) {
                // The lists before AudioEncoder in the enumeration belong to the pictures and the
                // others to the sound, so each item is counted with the encoder that it affects.
                const List encoder = i < List::AudioEncoder ? List::VideoEncoder : List::AudioEncoder;
                // A key is for example ".mp4", "H264" and "640*360" joined together. The set only
                // grows if at least one key of this round is new.
                met.insert(entry.Format + choice.lists[encoder].Chosen() + choice.lists[i].Chosen());
            }
            // The first round holds the defaults and is kept even if other entries have already
            // covered its items.
            if (round == 0 || met.size() > known) productions.push_back({entry, choice});
            // Advances the selection after the copy was stored, so the defaults come first.
            for (auto& [items, selected] : choice.lists)
                if (!items.empty()) selected = (selected + 1) % int(items.size());
        }
    }
    return productions;
}

// Returns the properties of the streams by type, "video" and "audio". All frames are decoded.
std::map<CString, Stream> ProbeStreams(const CString& path)
{
    // The index is requested because its line marks the beginning of a stream below.
    const CString entries = "stream=index,codec_type,codec_name,width,height,r_frame_rate,avg_frame_rate,"
                            "nb_read_frames,sample_rate,channels,bit_rate";
    std::vector<Stream> streams;
    for (const CString& line : SplitStringToList(Probe(path, entries, "-count_frames"), "\n")) {
        if (line.starts_with("index=")) streams.emplace_back();
        const size_t equals = line.find('=');
        // A line without an equals sign, or one before the first stream, is reported as a failure.
        // It also can't be stored, as there may be no stream yet.
        if (equals == CString::npos || streams.empty())
            ADD_FAILURE() << line;
        else
            streams.back()[line.substr(0, equals)] = line.substr(equals + 1);
    }
    std::map<CString, Stream> byType;
    // If a file has several streams of a type, the last one remains.
    for (Stream& stream : streams) byType[stream["codec_type"]] = stream;
    return byType;
}

// Reads a number or a fraction and ignores text after it: "25 fps" is 25, and "30000/1001" is
// about 29.97. An empty text is 0. "0/0" and "N/A" give NaN, which fails the comparisons that use
// it.
double Number(const CString& text)
{
    const size_t slash = text.find('/');
    return atof(text.c_str()) / (slash == CString::npos ? 1 : atof(text.c_str() + slash + 1));
}

// Compares the video stream with the chosen items. The stream is passed by value because
// operator[] adds an empty text for a property that ffprobe didn't report, which then fails the
// comparison.
void JudgeVideo(const CString& path, Stream video, const FormatInfo& entry, const AdvancedSettings& choice)
{
    const auto chosen = [&](List list) { return choice.lists[list].Chosen(); };
    // "Original" stands for the rate of the test film, which is 20.
    const double rate = Number(chosen(List::FrameRate) == "Original" ? Film.rate : chosen(List::FrameRate));
    EXPECT_EQ(video["codec_name"], Codecs.at(chosen(List::VideoEncoder)));
    EXPECT_EQ(video["width"] + "*" + video["height"],
              chosen(List::Resolution) == "Original" ? "160*120" : chosen(List::Resolution));
    // Allows less than one picture of difference. At 25 pictures a second, exactly 5 are needed,
    // while at 29.97 the product is 5.994, so both 5 and 6 pass.
    EXPECT_NEAR(Number(video["nb_read_frames"]), Film.seconds * rate, 0.999);
    // Windows Media files don't contain the frame rate, so only the number of frames is checked.
    const double fault = std::fmin(std::abs(Number(video["r_frame_rate"]) - rate),
                                   std::abs(Number(video["avg_frame_rate"]) - rate));
    // One of the two rates is enough. std::fmin ignores a NaN if the other value is a number, so
    // an unknown rate such as "0/0" doesn't spoil the result.
    EXPECT_TRUE(fault < 0.01 || video["codec_name"].starts_with("wmv")) << video["r_frame_rate"];

    // The H.264 encoder writes its settings into the stream.
    if (video["codec_name"] != "h264" || path.ends_with(".ts")) return;
    const std::vector<uint8_t> bytes = LoadFileToBuffer(path);
    // An item that doesn't begin with a number gives 0, and then the encoder must work with
    // constant quality. The spaces around the setting keep 100 from matching 1000.
    const int kilobits = atoi(chosen(List::VideoBitrate).c_str());
    const CString setting = kilobits ? Format(" bitrate=%d ", kilobits) : " rc=crf ";
    // Built from the range of bytes, so the zeros in the file don't end the text early.
    const CString film(bytes.begin(), bytes.end());
    EXPECT_NE(film.find(setting), CString::npos) << setting;
    // A decoder that only promises a level may fail at higher bit rates.
    if (entry.Options.find("-level") != CString::npos) {
        EXPECT_NE(film.find(" vbv_maxrate="), CString::npos);
    }
}

// Compares the audio stream with the chosen items. A missing stream arrives here as an empty map
// and fails at the codec name.
void JudgeAudio(Stream audio, const AdvancedSettings& choice)
{
    const auto number = [&](List list) { return Number(choice.lists[list].Chosen()); };
    EXPECT_EQ(audio["codec_name"], Codecs.at(choice.lists[List::AudioEncoder].Chosen()));
    EXPECT_EQ(Number(audio["sample_rate"]), number(List::SampleRate));
    EXPECT_EQ(Number(audio["channels"]), number(List::Channels));
    EXPECT_GT(Number(audio["nb_read_frames"]), 0);
    // AAC may use fewer bits than allowed. In a short MPEG-4 file, the padding makes the rate too high.
    const double bits = number(List::AudioBitrate) * 1000;
    // No bit rate is compared if the chosen item contains no number. For the others, a seventh is
    // allowed: at 128 kbps, about 18 kbps in both directions.
    if (bits == 0 || audio["codec_name"] == "aac") return;
    EXPECT_NEAR(Number(audio["bit_rate"]), bits, bits / 7);
}

// Gives each slice its own editor, folder, test film and project, so the slices share no files.
// The members are destroyed in reverse order, so the project goes before the editor that holds the
// folder.
class Catalogues : public testing::TestWithParam<int>
{
protected:
    void SetUp() override
    {
        // Comes before the film is written and imported. If writing fails, the assertion ends the
        // test before its body runs.
        InitFFmpegLibraries(Places().programFolder);
        const CString film = editor.folder.path + "\\film.mov";
        ASSERT_TRUE(Film.Write(film));
        AddItemsAt(project, 0, 0, BuildItemsFromMedia(film));
    }

    // Exports the project with one choice and examines the file. A failed assertion only leaves
    // this method, so the loop of the test continues with the next production.
    void ProduceAndJudge(const FormatInfo& entry, const AdvancedSettings& choice)
    {
        CString name = entry.name;
        for (const AdvancedSettings::List& list : choice.lists) name += ", " + list.Chosen();
        SCOPED_TRACE(name);
        ExportSettings settings{.outputPath = editor.folder.path + "\\out" + entry.Format};
        choice.Fill(settings);
        ExportJob job(project, libraries);
        // Wait is only called if Run has accepted the settings. In both cases, Result has the
        // message for the report.
        ASSERT_TRUE(job.Run(settings) && job.Wait().outcome == ExportResult::Done) << job.Result().message;
        std::map<CString, Stream> streams = ProbeStreams(settings.outputPath);
        // An entry without video encoders must produce a file without pictures. Sound is expected
        // from each entry.
        EXPECT_EQ(streams.contains("video"), !entry.VideoEnclist.empty());
        if (!entry.VideoEnclist.empty()) JudgeVideo(settings.outputPath, streams["video"], entry, choice);
        JudgeAudio(streams["audio"], choice);
    }

    const TestEditor editor;
    const DrawingLibraries libraries{};
    TimelineProject project;
};

} // namespace

TEST_P(Catalogues, EveryEntryAndChoiceProducesTheRightFile)
{
    const std::vector<Trial> productions = Productions();
    // Without this check, an empty catalogue would pass, because the loop would have nothing to
    // do.
    ASSERT_GT(productions.size(), 100u);
    // Slice 3 takes the productions 3, 35, 67 and so on, so each production belongs to exactly one
    // slice.
    for (size_t i = GetParam(); i < productions.size(); i += Slices)
        ProduceAndJudge(productions[i].entry, productions[i].choice);
}

INSTANTIATE_TEST_SUITE_P(Slice, Catalogues, testing::Range(0, Slices));

// The project has only pictures or only sound. StreamsOf, whose result is shown on the last page, must be
// right.
TEST_P(Catalogues, EveryEntryWorksOrFailsProperlyWithoutSoundOrPictures)
{
    // Unlike AllEntries, this keeps the file entries of the other modes too.
    std::vector<FormatInfo> entries = LoadCatalogue(OutputKind::File);
    for (const FormatInfo& device : LoadCatalogue(OutputKind::Device)) entries.push_back(device);
    const ProjectContent whole = project.Content();
    // Each entry has two numbers: the even one tests it without sound, the odd one without
    // pictures. Number 37 is entry 18 without pictures.
    for (size_t i = GetParam(); i < 2 * entries.size(); i += Slices) {
        const FormatInfo& entry = entries[i / 2];
        const TrackType missing = i % 2 ? TrackType::Video : TrackType::Audio;
        SCOPED_TRACE(entry.name + entry.Format + (i % 2 ? " without pictures" : " without sound"));
        project.Preview([&](ProjectContent& content) {
            // Starts from the whole content each time. Otherwise the second removal would leave
            // neither pictures nor sound.
            content = whole;
            for (Track& track : content.sequence.tracks)
                if (track.trackType == missing) track.items.clear();
        });
        ExportSettings settings{.outputPath = editor.folder.path + "\\out" + entry.Format};
        // The other modes have no lists to choose from, so they run with nothing but the path.
        if (entry.mode == FormatMode::Catalogue) AdvancedSettings(entry).Fill(settings);
        // Asked before the export, so that the prediction can be compared with the file or with
        // the failure.
        const auto [pictures, sound] = StreamsOf(settings, project.Content());
        ExportJob job(project, libraries);
        // If Run refuses the project, there is nothing to wait for, and Result already contains
        // the reason.
        const ExportResult result = job.Run(settings) ? job.Wait() : job.Result();
        if (result.outcome != ExportResult::Done) {
            EXPECT_TRUE(result.message == "The project has no sound." ||
                        result.message == "The project has no pictures." ||
                        result.message == "This format needs pictures, and the project has none.")
                << result.message;
            // An export that fails must have been predicted to contain no streams at all.
            EXPECT_FALSE(pictures || sound) << "The last page would promise streams.";
        } else if (entry.mode == FormatMode::Catalogue) {
            const std::map<CString, Stream> streams = ProbeStreams(settings.outputPath);
            EXPECT_EQ(streams.contains("video"), pictures);
            EXPECT_EQ(streams.contains("audio"), sound);
        }
    }
}

// Uses noise, because encoding it needs all available bits.
TEST(Catalogue, EachVideoEncoderUsesTheChosenBitRate)
{
    const TestEditor editor;
    InitFFmpegLibraries(Places().programFolder);
    const CString film = editor.folder.path + "\\noise.mov";
    RunFFmpeg("-f lavfi -i testsrc2=s=352x288:r=30:d=6,noise=alls=12:allf=t -c:v mjpeg -q:v 4 \"" + film +
              "\"");
    TimelineProject project;
    AddItemsAt(project, 0, 0, BuildItemsFromMedia(film));
    const DrawingLibraries libraries{};
    std::set<CString> encoders;
    for (const auto& [entry, choice] : Productions()) {
        ExportSettings settings{.outputPath = editor.folder.path + "\\out" + entry.Format};
        choice.Fill(settings);
        const bool hasChoice = choice.lists[List::VideoBitrate].items.size() > 1;
        // The encoder is only remembered if the entry offers several bit rates. An entry without a
        // choice thus doesn't use up the turn of its encoder.
        if (!hasChoice || !encoders.insert(settings.videoEncoder).second) continue;
        // Zero keeps the rate and size of the noisy film, so a small picture or a low rate can't
        // make 1000 kbps easy to reach.
        settings.frameRate = settings.width = settings.height = 0;
        settings.videoBitrate = 1000;
        ExportJob job(project, libraries);
        ASSERT_TRUE(job.Run(settings) && job.Wait().outcome == ExportResult::Done) << job.Result().message;
        // The film lasts 6000 ms, and bits per millisecond are kbps: 750000 bytes * 8 / 6000 =
        // 1000. The film has no sound, so nearly the whole file is video.
        EXPECT_NEAR(GetFileSizeByName(settings.outputPath) * 8 / 6000.0, 1000, 300) << settings.videoEncoder;
    }
    // Makes sure that the loop didn't skip nearly everything.
    EXPECT_GE(encoders.size(), 8u);
}

// Most of them play 720*480 with up to 30 pictures a second, or 720*576 with up to 25.
TEST(Catalogue, TheUsualXvidFilmSuitsDiscPlayers)
{
    const TestEditor editor;
    const std::vector<FormatInfo> entries = LoadCatalogue(OutputKind::File);
    const auto xvid = std::ranges::find(entries, "Xvid", &FormatInfo::name);
    ASSERT_NE(xvid, entries.end());
    ExportSettings settings;
    // Nothing is selected before Fill, so these are the settings that a user gets without changing
    // any list.
    AdvancedSettings(*xvid).Fill(settings);
    EXPECT_LE(settings.width, 720);
    EXPECT_LE(settings.height, 576);
    EXPECT_GT(settings.frameRate, 0) << "a film may have any rate";
    // The limit depends on the height: above 480 lines it is 25 pictures a second, otherwise 30.
    EXPECT_LE(settings.frameRate, settings.height > 480 ? 25 : 30);
    EXPECT_GT(settings.videoBitrate, 0) << "a noisy film would need more than a disc can deliver";
    EXPECT_LE(settings.videoBitrate, 4000);
}

// Otherwise, a pan would jerk.
TEST(Catalogue, TheUsualFrameRateSuitsTheProject)
{
    const TestEditor editor;
    std::vector<FormatInfo> entries = LoadCatalogue(OutputKind::File);
    for (const FormatInfo& device : LoadCatalogue(OutputKind::Device)) entries.push_back(device);
    const struct
    {
        const char* name;
        // A rate suits if each picture is shown equally long: a project with 50 becomes 25 by
        // using every second picture, and one with 15 becomes 30 by showing each twice. 20 fits
        // neither 25 nor 30 and gets 30. The float 59.94f isn't exactly 59.94, so the match must
        // tolerate a small difference. An expected 0 means that the entry sets no rate.
        double project, expected;
    } cases[]{{"iPad", 25, 25},       {"iPad", 50, 25},     {"iPad", 30, 30}, {"iPad", 60, 30},
              {"iPad", 15, 30},       {"iPad", 23.976, 24}, {"iPad", 20, 30}, {"iPhone 6s", 50, 25},
              {"MPG", 59.94f, 29.97}, {"Xvid", 25, 29.97},  {"3GP", 25, 15},  {"MP4", 25, 0}};
    for (const auto& [name, project, expected] : cases) {
        const auto entry = std::ranges::find(entries, name, &FormatInfo::name);
        ASSERT_NE(entry, entries.end()) << name;
        ExportSettings settings;
        AdvancedSettings(*entry, project).Fill(settings);
        EXPECT_EQ(settings.frameRate, expected) << name << " for " << project;
    }
}

// Covers all modes of both catalogues, so an entry that AllEntries leaves out is checked here too.
TEST(Catalogue, EveryEntryHasItsPictureAndText)
{
    const TestEditor editor;
    for (const OutputKind kind : {OutputKind::File, OutputKind::Device})
        for (const FormatInfo& entry : LoadCatalogue(kind))
            EXPECT_TRUE(LoadFormatImage(entry.icon) && !entry.description.empty()) << entry.name;
}

TEST(Catalogue, SkipsInvalidEntriesAndFindsTheDefaults)
{
    // Only the last two entries are kept. The three before them name no encoders, and two of these
    // also lack a format or a name. The MP4 entry has stray spaces and a different case in its
    // encoder name, which must not matter.
    const std::vector<FormatInfo> entries = ParseCatalogue(R"(<Product>
        <FormatInfo name="trp" Format=".trp"/> <FormatInfo name="No extension"/> <FormatInfo Format=".x"/>
        <FormatInfo name="MP4" icon="BigIconHD2" Format=".mp4" VideoEnclist="MPEG4 , H264"
          FrameRate="25 fps, 29.97 fps" Resolution=" 640 * 360 ,1*1" VideoBitrate="100 kbps,1000 kbps"
          AudioEnclist="AAC" SampleRate="8000 Hz,48000 Hz" Channel="1,6 channels" AudioBitrate="64 kbps,96 kbps">
          <EncParam VideoEncoder=" h264" FrameRate="29970" VideoBitrate="1000000" SampleRate="48000"
            Channels="6" AudioBitrate="7"/>
        </FormatInfo>
        <FormatInfo name="Sound" Format=".mp3" Resolution="640*480" AudioEnclist="MP3"/></Product>)");
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].name, "HD MP4");
    ExportSettings settings;
    AdvancedSettings(entries[0]).Fill(settings);
    // The defaults come from EncParam if the lists contain them: 29970 is 29.97 and 1000000 is
    // 1000 kbps. The audio bit rate 7 isn't in the list, so the first item, 64, is used. The
    // resolution has no default and is the first item too.
    EXPECT_EQ(settings, (ExportSettings{.frameRate = 29.97,
                                        .width = 640,
                                        .height = 360,
                                        .keepShape = true,
                                        .sampleRate = 48000,
                                        .channels = 2,
                                        .videoEncoder = "libx264",
                                        .audioEncoder = "aac",
                                        .videoBitrate = 1000,
                                        .audioBitrate = 64}));
    // The settings still contain the values of the MP4 entry, so this also checks that Fill resets
    // what the entry doesn't set. The resolution is ignored because there is no video encoder.
    AdvancedSettings(entries[1]).Fill(settings);
    EXPECT_EQ(settings, (ExportSettings{.keepShape = true, .audioEncoder = "libmp3lame", .noVideo = true}));
    // The end tag of Product is missing, and such a text gives an empty list.
    EXPECT_TRUE(ParseCatalogue("<Product><FormatInfo name='a' Format='.a'/>").empty());
}
