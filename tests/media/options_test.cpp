// Tests the rules of the command line: to which file an option belongs, abbreviations, and options that set
// others.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "framework/file.h"
#include "framework/wide.h"
#include "media/engine/conversionjob.h"
#include "media/engine/log.h"
#include "media/engine/options/presets.h"
#include "spare/media/engine/copychapters.h"
#include "spare/media/engine/copymetadata.h"
#include "spare/media/engine/optionwalk.h"
#include "spare/media/engine/transcodewithkeyboard.h"
#include "tests/media/films.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

// GoogleTest builds the fixture anew for every test. The expected values rest on two inputs: the
// film has 50 h264 pictures of 320 x 240 in 2 seconds, the clip has 10 mjpeg pictures of 160 x 120
// per second and mono mp3 sound at 22050 Hz. Main returns 0 on success and a negative value on
// failure, and Message then tells the reason.
class Options : public FilmTest
{
};

TEST_F(Options, ApplyToTheirFile)
{
    const CString film = films->film, clip = films->clip, target = folder.path + "\\target.mkv";
    const CString other = folder.path + "\\other.mkv";
    // Options count for the next file on the line and end with it: -an before other leaves the
    // sound in target, and -vn after the last file changes nothing. Where two options touch the
    // same setting the later one holds, so -noan cancels -an, and -f matroska replaces the format
    // that -target chose. The picture counts follow from the inputs: -t 0.5 leaves 5 pictures of
    // the clip, and fps=5 makes 10 from two seconds of film. The clip's sound rises to 32000 Hz
    // because the AC-3 encoder has no rate of 22050.
    const struct
    {
        CStringArray arguments;
        const char* streams;
    } cases[] = {
        {{"-i", clip, target, "-y"}, "h264 160x120 10, ac3 32000 1"},
        {{"-t", "0.5", "-i", clip, "-an", target}, "h264 160x120 5"},
        {{"-i", clip, "-an", "-noan", target}, "h264 160x120 10, ac3 32000 1"},
        {{"-i", clip, "-an", other, target}, "h264 160x120 10, ac3 32000 1"},
        {{"-i", clip, "-an", target, "-vn"}, "h264 160x120 10"},
        {{"-i", clip, "-i", film, "-an", target}, "h264 320x240 50"}, // uses the larger film
        {{"-i", film, "-i", clip, "-map", "0", "-map", "1:a", "-map", "-0:a", "-acodec", "copy", target},
         "h264 320x240 50, mp3 22050 1"},
        {{"-i", film, "-filter:v", "fps=5", "-c:v", "mjpeg", "-c:a", "mp3", "-ar:a", "22050", "-ac", "1",
          target},
         "mjpeg 320x240 10, mp3 22050 1"},
        {{"-f", "lavfi", "-i", "testsrc=s=64x64:r=5", "-vframes", "3", target}, "h264 64x64 3"},
        {{"-filter_complex", "testsrc=s=64x64:r=5", "-t", "1", target}, "h264 64x64 5"},
        {{"-i", film, "-channel_layout", "mono", "-vn", target}, "ac3 44100 1"},
        {{"-i", film, "-target", "pal-svcd", "-f", "matroska", target}, "mpeg2video 480x576 50, mp2 44100 2"},
        {{"-i", film, "-vsync", "vfr", "-r", "10", "-an", target}, "h264 320x240 20"},
    };
    for (const auto& [arguments, streams] : cases) {
        // Each case writes the same target, so -y must let it replace the result of the case
        // before.
        CStringArray all{"-y"};
        all.insert(all.end(), arguments.begin(), arguments.end());
        EXPECT_EQ(0, engine.Main(all)) << engine.Message();
        EXPECT_EQ(streams, Describe(target));
    }
}

TEST_F(Options, ChangePacketsAndTheirDescriptionInTheHeader)
{
    const CString target = folder.path + "\\target.mp4";
    // The filter changes the packets from length prefixes to start codes. The codec description in
    // the MP4 header has to fit the packets that are finally stored, or a decoder would split them
    // at the wrong places.
    EXPECT_EQ(0, engine.Main({"-i", films->film, "-c", "copy", "-vbsf", "h264_mp4toannexb", target}))
        << engine.Message();
    // With -xerror the tool fails at the first decoding error. Without it, it could report broken
    // packets and still return 0.
    EXPECT_EQ(0, RunFFmpeg("-xerror -i " + target + " -f null -")) << "every packet can be decoded";
}

TEST_F(Options, SetTextsAndIds)
{
    const CString target = folder.path + "\\target.ts";
    // The number before the colon in -streamid is the index of the output stream, so the sound,
    // which is stream 1, gets the id 300. That is 0x12c in the hexadecimal form the probe returns.
    EXPECT_EQ(0, engine.Main({"-i", films->film, "-metadata", "service_name=Film", "-metadata:s:a",
                              "language=ger", "-streamid", "1:300", target}))
        << engine.Message();
    // MPEG-TS stores this text in its service table, so it comes back as a tag of the program and
    // not of the file.
    EXPECT_EQ("Film", ProbeText(target, "", "program_tags=service_name"));
    EXPECT_EQ("ger", ProbeText(target, "a", "stream_tags=language"));
    EXPECT_EQ("0x12c", ProbeText(target, "a", "stream=id"));
}

TEST_F(Options, AttachOtherFiles)
{
    const CString text = folder.path + "\\text.txt", film = folder.path + "\\film.mkv";
    const CString deeper = folder.path + "\\deeper", target = folder.path + "\\target.mkv";
    ASSERT_TRUE(ReplaceWholeFile(text, "a font"));
    // The filename tag replaces the name that the attachment would get from its source, which
    // plants a path with a parent folder in the film. Matroska needs the mimetype for an
    // attachment.
    EXPECT_EQ(0, engine.Main({"-i", films->clip, "-attach", text, "-metadata:s:t", "mimetype=text/plain",
                              "-metadata:s:t", "filename=..\\own.txt", film}))
        << engine.Message();
    // The dump option stands before -i because it belongs to the input that holds the attachment.
    EXPECT_EQ(0, engine.Main({"-y", "-dump_attachment:t", text + "2", "-i", film, target}))
        << engine.Message();
    EXPECT_EQ("a font", ReadWholeFile(text + "2"));

    // The file name in the film must not lead to another folder.
    const auto before = std::filesystem::current_path();
    std::filesystem::create_directory(WidePath(deeper));
    // From here the stored name ..\own.txt would lead up into the test's folder. The test expects
    // the file in deeper instead, so just the last part of the name may be used.
    std::filesystem::current_path(WidePath(deeper));
    EXPECT_EQ(0, engine.Main({"-y", "-dump_attachment:t", "", "-i", film, target})) << engine.Message();
    // The working folder belongs to the whole process. It is restored before the check, so later
    // tests start where they expect, and Windows can delete the folder again.
    std::filesystem::current_path(before);
    EXPECT_EQ("a font", ReadWholeFile(deeper + "\\own.txt"));
}

TEST_F(Options, AreReadFromPresetFiles)
{
    const CString preset = folder.path + "\\small.ffpreset", target = folder.path + "\\target.mp4";
    // A preset holds one name=value per line without the leading dash, and the name may carry a
    // stream specifier. Lines with # are skipped, and Windows line ends must not become part of a
    // value.
    ASSERT_TRUE(ReplaceWholeFile(preset, "# for small films\r\nvcodec=mpeg4\r\nb:v=100k\r\n"));
    EXPECT_EQ(0, engine.Main({"-i", films->film, "-an", "-fpre", preset, target})) << engine.Message();
    EXPECT_EQ("mpeg4 320x240 50", Describe(target));
    // A line without an equals sign must end the job, with the preset's path in the message.
    ASSERT_TRUE(ReplaceWholeFile(preset, "nonsense\n"));
    EXPECT_GT(0, engine.Main({"-y", "-i", films->film, "-fpre", preset, target}));
    EXPECT_EQ(preset + ": Invalid syntax: 'nonsense'", engine.Message());

    // The codec's name and a dash may precede the preset's name, so tiny is found together with
    // mpeg4 but not alone. small.ffpreset is found without a codec in its name, although its
    // content is the faulty line by now.
    ASSERT_TRUE(ReplaceWholeFile(folder.path + "\\mpeg4-tiny.ffpreset", "b:v=50k\n"));
    _putenv_s("FFMPEG_DATADIR", folder.path.c_str());
    EXPECT_TRUE(FindPresetFile("small", "mpeg4") && FindPresetFile("tiny", "mpeg4"));
    EXPECT_FALSE(FindPresetFile("tiny"));
    _putenv_s("FFMPEG_DATADIR", "");
}

TEST_F(Options, MeasureTheJob)
{
    const CString target = folder.path + "\\target.avi", values = folder.path + "\\values.txt";
    const CString pictures = folder.path + "\\pictures.txt";
    // Starts at 1, which neither outcome gives, so the 0 expected below proves that the callback
    // ran.
    int ended = 1;
    engine.endCallback = [&](int result) { ended = result; };
    // -bf 2 allows B pictures, which the search for their type in the statistics below depends on.
    EXPECT_EQ(0, engine.Main({"-psnr", "-qphist", "-benchmark", "-benchmark_all", "-vstats_file", pictures,
                              "-progress", values, "-i", films->film, "-an", "-vcodec", "mpeg4", "-q:v", "3",
                              "-bf", "2", target}))
        << engine.Message();
    EXPECT_EQ(0, ended);
    const CString block = *ReadWholeFile(values), lines = *ReadWholeFile(pictures);
    for (const char* name : {"psnr_y", "psnr_u", "psnr_v", "psnr_all"}) {
        // The progress file gets a new block with each report, so the search runs from the end to
        // find the final values.
        const size_t place = block.rfind(CString("stream_0_0_") + name + "=");
        ASSERT_NE(CString::npos, place) << block;
        // The number begins after the equals sign and atof stops at the line end. Anything from 30
        // to 54 dB passes, as the exact value depends on the encoder.
        EXPECT_NEAR(42, std::atof(block.c_str() + block.find('=', place) + 1), 12) << name;
    }
    EXPECT_NE(CString::npos, lines.find("PSNR= "));
    EXPECT_NE(CString::npos, lines.find("type= B"));

    EXPECT_GT(0, engine.Main({"-i", "missing film.mp4", "x.mp4"}));
    // The callback must also report a job that failed before it could open its input.
    EXPECT_GT(0, ended);
}

TEST_F(Options, CopyFromTheKeyFrameBeforeTheStart)
{
    const CString film = folder.path + "\\keys.mkv", cut = folder.path + "\\cut.mkv";
    // With 10 pictures per second and -g 10 there are key frames at 0, 1 and 2 seconds.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc=d=3:r=10:s=64x48 -c:v mpeg4 -g 10 \"" + film + "\""));
    // A copy can begin only at a key frame. With 0 it waits for the one at 2 s and keeps the 10
    // pictures from there. With 1 it goes back to the one at 1 s, which adds 5 pictures to the 15
    // after the start at 1.5 s.
    for (const auto& [option, pictures] : {std::pair{"0", 10}, {"1", 15 + 5}}) {
        EXPECT_EQ(0, engine.Main({"-y", "-i", film, "-ss", "1.5", "-c", "copy", "-copypriorss", option, cut}))
            << engine.Message();
        EXPECT_EQ(Format("mpeg4 64x48 %d", pictures), Describe(cut));
    }
}

// The cut must not depend on how the times of the file are moved.
TEST_F(Options, CutAtTheSamePlaceWhenTimesAreMoved)
{
    const CString target = folder.path + "\\target.mkv";
    const CString clip = folder.path + "\\clip.mp4";
    ASSERT_TRUE(TestClip().Write(clip));
    for (const CStringArray& moved :
         {CStringArray{}, {"-itsoffset", "0.6"}, {"-copyts"}, {"-copyts", "-itsoffset", "0.6"}}) {
        SCOPED_TRACE(testing::PrintToString(moved));
        // Just the case with -itsoffset alone counts as later. With -copyts in front the duration
        // stays 1, even if an offset follows.
        const bool isLater = !moved.empty() && moved[0] == "-itsoffset";
        CStringArray arguments{"-y", "-ss", "1.2"};
        // The start and the moving options must come before -i to apply to the input, while -t
        // follows it and so limits the output. For the later film, 1.6 seconds less the offset of
        // 0.6 leave one second of pictures.
        arguments.insert(arguments.end(), moved.begin(), moved.end());
        // The duration includes the time before a film that begins later.
        for (const char* next :
             {"-i", clip.c_str(), "-t", isLater ? "1.6" : "1", "-vsync", "vfr", target.c_str()})
            arguments.push_back(next);
        ASSERT_EQ(0, engine.Main(arguments)) << engine.Message();
        const std::vector<int> numbers = FrameNumbers(target);
        ASSERT_FALSE(numbers.empty());
        // At 25 pictures per second the start at 1.2 s is picture 30, and one second ends with
        // picture 54.
        EXPECT_EQ(30, numbers.front());
        EXPECT_EQ(54, numbers.back());
        ASSERT_EQ(1u, ClickTimes(target).size());
        // Checks the sound apart from the pictures: the click must be at the same place in all
        // four cases, so both are cut alike.
        EXPECT_NEAR(300, ClickTimes(target)[0], 30);
    }
}

TEST_F(Options, SetTheRateOfACopy)
{
    const CString target = folder.path + "\\target.avi";
    // For a copy the rate changes only the description in the header. The 50 pictures keep their
    // times, so the film still lasts 2 seconds and isn't shortened to one.
    EXPECT_EQ(0, engine.Main({"-i", films->film, "-an", "-c", "copy", "-r", "50", target}))
        << engine.Message();
    EXPECT_EQ("1/50", ProbeText(target, "v", "stream=time_base"));
    EXPECT_NEAR(2, ProbeNumber(target, "", "format=duration"), 0.1);
    // A value that isn't a rate is an error even though nothing is encoded.
    EXPECT_GT(0, engine.Main({"-y", "-i", films->film, "-c", "copy", "-r", "fast", target}));
}

TEST_F(Options, ConvertThePixelFormatUnlessAPlusForbidsIt)
{
    const CString target = folder.path + "\\target.mkv";
    // The film is yuv420p. A plus forbids conversion, so another format after it must fail, which
    // nullptr stands for. A plus alone keeps the format of the film.
    const struct
    {
        const char *encoder, *format, *result;
    } cases[]{
        {"ffv1", "yuv444p", "yuv444p"}, {"ffv1", "+yuv420p", "yuv420p"}, {"ffv1", "+", "yuv420p"},
        {"ffv1", "+yuv444p", nullptr},  {"libx264", "+", "yuv420p"},     {"libx264", "+yuv444p", nullptr},
    };
    for (const auto& [encoder, format, result] : cases) {
        SCOPED_TRACE(CString(encoder) + " " + format);
        const int code =
            engine.Main({"-y", "-i", films->film, "-an", "-c:v", encoder, "-pix_fmt", format, target});
        // Compares two truths, so a job that succeeds where it should fail is reported as well.
        EXPECT_EQ(result != nullptr, code == 0) << engine.Message();
        if (result) {
            EXPECT_EQ(result, ProbeText(target, "v", "stream=pix_fmt"));
        }
    }
}

TEST_F(Options, CopyChaptersOnDemand)
{
    const CString list = folder.path + "\\chapters.txt", film = folder.path + "\\film.mkv";
    const CString target = folder.path + "\\target.mkv";
    CString text = ";FFMETADATA1\n";
    // Makes four chapters of half a second, in units of a tenth: Part 1 runs from 0.5 to 1 s, Part
    // 2 from 1 to 1.5 s.
    for (int i = 0; i < 4; ++i)
        text += Format("[CHAPTER]\nTIMEBASE=1/10\nSTART=%d\nEND=%d\ntitle=Part %d\n", i * 5, i * 5 + 5, i);
    ASSERT_TRUE(ReplaceWholeFile(list, text));
    ASSERT_EQ(0, RunFFmpeg("-i \"" + films->film + "\" -i \"" + list + "\" -map_chapters 1 -c copy \"" +
                           film + "\""));
    // Each of these ways leaves out the first 0.7 seconds of the film.
    const std::array<const char*, 3> ways[]{
        {"-ss", "0", "0.7"}, {"-ss", "0.2", "0.5"}, {"-itsoffset", "0.2", "0.9"}};
    // The starts add up as 0 + 0.7 and 0.2 + 0.5. With the offset the film lies 0.2 s later, so
    // 0.9 - 0.2 gives the same place.
    for (const auto& [option, value, start] : ways) {
        // The high -g keeps regular key frames out of the 25 pictures, so those found below come
        // from the chapters.
        ConversionJob job({"-y", option, value, "-i", film, "-an", "-ss", start, "-t", "1", "-c:v", "mpeg4",
                           "-g", "1000", "-force_key_frames", "chapters", target},
                          {});
        // Must come after the constructor, which creates both files, and before Open, since the
        // forced key frames take their times from the chapters of the output.
        CopyChapters(*job.inputs[0], *job.outputs[0], true);
        job.Open();
        while (job.Step()) {
        }
        job.Finish(false);
        // The cut covers 0.7 to 1.7 s. Part 0 ends before it and is dropped, while Part 3 begins
        // at 1.5 s and is kept though it is cut short.
        EXPECT_EQ("TAG:title=Part 1\nTAG:title=Part 2\nTAG:title=Part 3\n",
                  Probe(target, "chapter_tags=title"))
            << option << value;
        // Part 1 would begin at 0.5 - 0.7 = -0.2 s, so its start is raised to 0.
        EXPECT_EQ(0, ProbeNumber(target, "", "chapter=start_time"));
        // There are key frames at 0, 0.3 and 0.8 s.
        EXPECT_EQ("pts_time=0.000000\npts_time=0.320000\npts_time=0.800000\n",
                  Probe(target, "frame=pts_time", "-skip_frame nokey -select_streams v"))
            << option << value;
    }
}

TEST_F(Options, CopyMetadataBetweenItsParts)
{
    const InputContextPtr from(avformat_alloc_context()), to(avformat_alloc_context());
    const auto addStream = [](AVFormatContext& file, AVMediaType type, const char* title) {
        AVStream* const stream = avformat_new_stream(&file, nullptr);
        stream->codecpar->codec_type = type;
        av_dict_set(&stream->metadata, "title", title, 0);
    };
    // Lists the title of the file and then those of its streams in order, so one comparison also
    // shows that nothing else was changed.
    const auto titles = [](const AVFormatContext& file) {
        CString titles;
        const auto add = [&](const AVDictionary* metadata) {
            const AVDictionaryEntry* const title = av_dict_get(metadata, "title", nullptr, 0);
            titles += CString(title ? title->value : "-") + " ";
        };
        add(file.metadata);
        for (unsigned i = 0; i < file.nb_streams; ++i) add(file.streams[i]->metadata);
        return titles;
    };
    av_dict_set(&from->metadata, "title", "film", 0);
    addStream(*from, AVMEDIA_TYPE_VIDEO, "pictures");
    addStream(*from, AVMEDIA_TYPE_AUDIO, "speech");
    addStream(*from, AVMEDIA_TYPE_AUDIO, "music");
    // The video stream lies between the two audio streams, so a specifier must be matched by type
    // and not by position.
    for (const AVMediaType type : {AVMEDIA_TYPE_AUDIO, AVMEDIA_TYPE_VIDEO, AVMEDIA_TYPE_AUDIO})
        addStream(*to, type, "old");
    // The index in s:a:1 counts audio streams only, so it means the second one, music, and not
    // stream 1 of the file.
    CopyMetadata(*to, "", *from, "s:a:1");
    EXPECT_EQ("music old old old ", titles(*to));
    // A target specifier reaches every stream that matches, here 0 and 2.
    CopyMetadata(*to, "s:a", *from, "g");
    EXPECT_EQ("music film old film ", titles(*to));
    // If several source streams match, the first one is used, so speech is copied and not music.
    CopyMetadata(*to, "s:v", *from, "s:a");
    EXPECT_EQ("music film speech film ", titles(*to));

    // The source has no chapters, programs or subtitles, so these indexes can't exist. The 0x10
    // shows that an index may be hexadecimal, and in sx the colon after the s is missing.
    const std::pair<const char*, const char*> faults[]{
        {"c:2", "Invalid chapter index 2 while processing metadata maps."},
        {"p:0x10", "Invalid program index 16 while processing metadata maps."},
        {"s:s", "Stream specifier s does not match any streams."},
        {"sx", "Invalid metadata specifier sx."},
        {"x", "Invalid metadata type x."}};
    for (const auto& [specifier, fault] : faults) {
        // Is new for each case, so a call that throws nothing fails the comparison instead of
        // passing with the message of the case before.
        CString message;
        try {
            CopyMetadata(*to, "g", *from, specifier);
        } catch (const JobError& error) {
            message = error.message;
        }
        EXPECT_EQ(fault, message);
    }
}

TEST_F(Options, CanBeAppliedInTheirOrder)
{
    EngineOptions settings;
    FileOptions options;
    const InputFiles none;
    // Joins the settings of the whole engine with those of one file, so a single pass can fill
    // both: -nostdin goes to the first, -r and -an to the second.
    OptionScope scope{settings, none, &options};
    CString files;
    // The callback runs as soon as a file name is met and sees just the options before it. A
    // single dash counts as a name, and after -- everything does, so the last -an is a file.
    ApplyOptionsInOrder(scope, {"-r", "5", "one", "-r:v", "10", "-an", "-nostdin", "-", "--", "-an"},
                        [&](const CString& name) {
                            files +=
                                Format("%s after %d rates\n", name.c_str(), int(options.frameRates.size()));
                        });
    EXPECT_EQ("one after 1 rates\n- after 2 rates\n-an after 2 rates\n", files);
    EXPECT_TRUE(options.audioDisable);
    EXPECT_FALSE(settings.stdinInteraction);
    // Repeated options are collected in their order together with their specifiers, so the later
    // -r:v comes last.
    EXPECT_EQ("v", options.frameRates.back().specifier);
    // Fails because the value is missing.
    EXPECT_THROW(ApplyOptionsInOrder(scope, {"-r"}, [](const CString&) {}), JobError);
    EXPECT_THROW(ApplyOptionsInOrder(scope, {"-unknown", "1"}, [](const CString&) {}), JobError);
}

TEST_F(Options, WriteAReport)
{
    EXPECT_EQ("-q:a", QuoteArgument("-q:a"));
    // Inside quotes a dollar sign gets a backslash and a line break becomes its code, so an
    // argument stays on one line of the report.
    EXPECT_EQ("\"Line \\$1\\x0a\"", QuoteArgument("Line $1\n"));
    const CString report = folder.path + "\\report.log";
    // A colon separates the entries of this variable and a backslash escapes, so a Windows path
    // needs the single quotes.
    _putenv_s("FFREPORT", ("file='" + report + "'").c_str());
    EXPECT_GT(0, engine.Main({"-i", "missing film.mp4", "x.mp4"}));
    _putenv_s("FFREPORT", "");
    CString text = ReadWholeFile(report).value_or("");
    // The texts below span several lines with plain line feeds.
    std::erase(text, '\r');
    EXPECT_NE(CString::npos, text.find("Command line:\n-i \"missing film.mp4\" x.mp4\n"
                                       "Splitting the command line.\n"
                                       "Reading option 'missing film.mp4' ... matched as input file.\n"
                                       "Reading option 'x.mp4' ... matched as output file.\n"
                                       "Finished splitting the command line.\n"
                                       "Opening an input file: missing film.mp4.\n"))
        << text;
    EXPECT_NE(CString::npos, text.find("missing film.mp4: No such file or directory\n"
                                       "Error opening input files: No such file or directory\n"))
        << text;

    // All later jobs of the process use the same report.
    EXPECT_EQ(0, engine.Main({"-i", films->clip, "-i", films->film, "-map", "1:v", "-vcodec", "mpeg4",
                              folder.path + "\\target.avi"}))
        << engine.Message();
    // Keeps the carriage returns, because the length of this text marks the place in the file
    // where the next job begins.
    text = ReadWholeFile(report).value_or("");
    for (const char* line :
         {"  Stream #1:0 -> #0:0 (h264 -> mpeg4)",
          "demuxer -> ist_index:2 type:video next_dts:40000 next_dts_time:0.04 next_pts:",
          "demuxer+ffmpeg -> ist_index:2 type:video pkt_pts:",
          "decoder -> ist_index:2 type:video frame_pts:512 frame_pts_time:0.04 best_effort_ts:512 ",
          "encoder -> type:video pkt_pts:1 pkt_pts_time:0.04",
          "muxer <- type:video pkt_pts:1 pkt_pts_time:0.04 pkt_dts:1 pkt_dts_time:0.04 size:", " Lsize=",
          "kB audio:0kB subtitle:0 global headers:0kB muxing overhead "})
        EXPECT_NE(CString::npos, text.find(line)) << line << "\n" << text.substr(text.size() - 3000);

    const CString attached = folder.path + "\\font.txt";
    ASSERT_TRUE(ReplaceWholeFile(attached, "a font"));
    // The part after the comma in -map names the stream to synchronize with. The first sound
    // follows the film's video, which the mapping shows as sync #1:0, while the second names
    // itself and shows nothing.
    EXPECT_EQ(0, engine.Main({"-i",
                              films->clip,
                              "-i",
                              films->film,
                              "-filter_complex",
                              "[0:v][1:v]overlay[o]",
                              "-map",
                              "[o]",
                              "-map",
                              "0:a,1:v",
                              "-map",
                              "1:a,1:a",
                              "-c:v",
                              "mpeg4",
                              "-c:a:0",
                              "aac",
                              "-c:a:1",
                              "copy",
                              "-attach",
                              attached,
                              "-metadata:s:t",
                              "mimetype=text/plain",
                              folder.path + "\\target.mkv"}))
        << engine.Message();
    // The right side still uses the old length, so text becomes just the part that this job added.
    text = ReadWholeFile(report).value_or("").substr(text.size());
    std::erase(text, '\r');
    EXPECT_NE(CString::npos, text.find("Stream mapping:\n"
                                       "  Stream #0:0 (mjpeg) -> overlay:main (graph 0)\n"
                                       "  Stream #1:0 (h264) -> overlay:overlay (graph 0)\n"
                                       "  overlay (graph 0) -> Stream #0:0 (mpeg4)\n"
                                       "  Stream #0:1 -> #0:1 [sync #1:0] (mp3float -> aac)\n"
                                       "  Stream #1:1 -> #0:2 (copy)\n"
                                       "  File " +
                                       attached + " -> Stream #0:3\n"))
        << text;
    // Reads the whole report again, since the shortened text no longer tells its length.
    text = ReadWholeFile(report).value_or("");

    const auto convert = [&](const char* rate) {
        EXPECT_EQ(0, engine.Main({"-y", "-i", films->film, "-vcodec", "mpeg4", "-r", rate,
                                  "-force_key_frames", "0.5", "-vol", "128", folder.path + "\\target.avi"}))
            << engine.Message();
        // text stays the same between the calls, so the second result holds the reports of both
        // jobs.
        return ReadWholeFile(report).value_or("").substr(text.size());
    };
    // The film has 25 pictures per second, so 12.5 drops every other one and 50 repeats each once.
    const CString slow = convert("12.5"), fast = convert("50");
    EXPECT_NE(CString::npos, slow.find("*** drop!"));
    EXPECT_NE(CString::npos, fast.find("*** 1 dup!"));
    // At 12.5 pictures per second they are 0.08 s apart, so the first one not before 0.5 s is at
    // 0.56 s. A -vol of 256 means unchanged, so 128 is a volume of 0.5.
    for (const char* line : {"Forced keyframe at time 0.56", "-vol has been deprecated.",
                             "-vol is forwarded to lavfi similarly to -af volume=0.500000.",
                             "No more output streams to write to, finishing."})
        EXPECT_NE(CString::npos, slow.find(line)) << line;

    EXPECT_EQ(CString::npos, fast.find("Press [q]")) << "no keys are read";
    ConversionJob job({"-y", "-i", films->clip, folder.path + "\\target.avi"}, {});
    // The key is the same at each call and asks for help, which doesn't stop the job, so it runs
    // to its end.
    TranscodeWithKeyboard(job, {.readKey = [] { return '?'; }});
    text = ReadWholeFile(report).value_or("");
    for (const char* line : {"Press [q] to stop, [?] for help", "q: stop and complete the files"})
        EXPECT_NE(CString::npos, text.find(line)) << line;
}

} // namespace
