/*
 * Runs conversions through the engine with arguments as on a command line, and judges them by
 * probing the written file instead of comparing bytes. Convert puts one input before the options
 * and the target after them. Main returns 0 on success and a negative number on failure, when
 * Message holds the reason. The expected stream texts give codec, size and number of pictures, or
 * codec, sampling rate and channels. Sources are the prepared films or files made on the spot, and
 * results go to the folder of the fixture, so tests that count files depend on what they wrote
 * there before.
 */
#include <gtest/gtest.h>

#include <io.h>

#include <cerrno>
#include <filesystem>
#include <thread>

#include "framework/file.h"
#include "framework/handles.h"
#include "framework/wide.h"
#include "media/mediareader.h"
#include "tests/media/films.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

class Conversion : public FilmTest
{
protected:
    CString Path(const CString& name) const { return folder.path + "\\" + name; }
    // Lists the folder without the contents of its subfolders. The tests compare just the number
    // of names, so a leftover is noticed whatever it is called.
    CStringArray FileNames() const
    {
        CStringArray names;
        for (const auto& entry : std::filesystem::directory_iterator(WidePath(folder.path)))
            names.push_back(Narrow(entry.path().filename().wstring()));
        return names;
    }
    // Passes the options between the input and the output.
    int Convert(const CString& source, CStringArray options, const CString& target)
    {
        // The options follow the first input, so -ss and -t cut the output here, not the source.
        // Another -i at their start adds an input with the number 1, which -map 1:a can then
        // select. The list is a copy, so the table of the caller stays unchanged.
        options.insert(options.begin(), {"-y", "-i", source});
        options.push_back(target);
        return engine.Main(options);
    }
};

TEST_F(Conversion, WritesTheFormatsOfTheProduct)
{
    // The film has 25 pictures a second for 2 seconds, which gives the counts: 50 as a whole, 100
    // with -r 50, 20 with -r 10, and 15 between 1 and 1.6 seconds. The clip has 10 a second, so
    // half a second of it gives 5.
    const struct
    {
        const char* name;
        CStringArray options;
        const char* streams;
        // With 0, the length isn't checked, as for a single picture.
        double seconds;
    } cases[] = {
        {"film.mp4", {}, "h264 320x240 50, aac 44100 2", 2},
        {"film.flv", {}, "mp3 44100 2, flv1 320x240 50", 2},
        {"film.wmv", {}, "msmpeg4v3 320x240 50, wmav2 44100 2", 2},
        {"film.avi", {}, "mpeg4 320x240 50, mp3 44100 2", 2},
        {"film.mov", {}, "h264 320x240 50, aac 44100 2", 2},
        {"film.m4v", {}, "h264 320x240 50, aac 44100 2", 2},
        {"film.3gp", {"-s", "352x288", "-ac", "1", "-ar", "8000"}, "h263 352x288 50, amr_nb 8000 1", 2},
        {"film.mp3", {}, "mp3 44100 2", 2},
        {"film.wav", {"-ar", "22050", "-ac", "1"}, "pcm_s16le 22050 1", 2},
        {"film.gif", {"-r", "10"}, "gif 320x240 20", 2},
        {"film%.jpg", {"-vframes", "1"}, "mjpeg 320x240 1", 0},
        // size, rate, quality
        {"small.mp4", {"-s", "160x120", "-r", "50", "-q:v", "0"}, "h264 160x120 100, aac 44100 2", 2},
        // a part
        {"part.mp4", {"-ss", "0:0:0.50", "-t", "0:0:1.00"}, "h264 320x240 25, aac 44100 2", 1},
        {"until.mp4", {"-ss", "1", "-to", "1.6"}, "h264 320x240 15, aac 44100 2", 0.6},
        {"first.avi", {"-frames:v", "7", "-an"}, "mpeg4 320x240 7", 0.28},
        // some streams, unchanged or not
        {"video.mp4", {"-vcodec", "copy", "-an"}, "h264 320x240 50", 2},
        {"sound.m4a", {"-acodec", "copy", "-vn"}, "aac 44100 2", 2},
        {"copy.mkv",
         {"-i", films->clip, "-map", "1", "-c", "copy", "-t", "0.5"},
         "mjpeg 160x120 5, mp3 22050 1",
         0.5},
        // filters
        {"turned.mp4",
         {"-vf", "transpose,scale=120:-2", "-af", "volume=20.00"},
         "h264 120x160 50, aac 44100 2",
         2},
        // other inputs
        {"joined.mp4", {"-i", films->clip, "-map", "0:v", "-map", "1:a"}, "h264 320x240 50, aac 22050 1", 2},
        {"mixed.mp4",
         {"-i", films->clip, "-filter_complex", "[0:v][1:v]overlay[v];[0:a][1:a]amix[a]", "-map", "[v]",
          "-map", "[a]"},
         "h264 320x240 50, aac 44100 2",
         2},
    };
    for (const auto& [name, options, streams, seconds] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(0, Convert(films->film, options, Path(name))) << engine.Message();
        EXPECT_EQ(streams, Describe(Path(name)));
        const double length = ProbeNumber(Path(name), "", "format=duration");
        EXPECT_TRUE(!seconds || std::abs(seconds - length) < 0.1) << length;
    }
    // Each case writes one file under its own name, so a temporary file that stays behind makes
    // the numbers differ. A new case must not reuse a name.
    EXPECT_EQ(std::size(cases), FileNames().size()) << "no other file is left";
}

TEST_F(Conversion, TakesAnyFileName)
{
    // Both folder names, the separators and the file name have 251 characters together. A folder
    // path of nine or more in front takes the whole beyond MAX_PATH, which is 260 with the final
    // null.
    const CString deep = Path(CString(120, 'd')) + "\\" + CString(120, 'e');
    std::filesystem::create_directories(WidePath(deep));
    // A percent sign can start a number pattern for series of pictures, and quotes, brackets and
    // commas have a meaning in filter descriptions. In a file name, they must be taken literally.
    for (const CString& name :
         {Path("Grüße & 100% 你好.mp4"), Path("%d, 'a' [b].mkv"), deep + "\\film.mp4"}) {
        EXPECT_EQ(0, Convert(films->clip, {"-an"}, name)) << engine.Message();
        // The name has just been used as a target and is now the source. The other side has a
        // plain name both times, so a failure points to the unusual one.
        EXPECT_EQ(0, Convert(name, {}, Path("again.mp4"))) << engine.Message();
        EXPECT_EQ("h264 160x120 10", Describe(Path("again.mp4")));
    }
}

TEST_F(Conversion, RotatesFilmsOfPhones)
{
    const CString phone = Path("phone.mp4"), target = Path("target.avi");
    // Copying leaves the stored pictures at 320x240 and merely adds the note that they are to be
    // shown rotated. The conversion must turn the pictures themselves, so the sides are swapped in
    // the target.
    ASSERT_EQ(0, RunFFmpeg("-i " + films->film + " -metadata:s:v rotate=90 -c copy " + phone));
    EXPECT_EQ(0, Convert(phone, {"-an"}, target)) << engine.Message();
    EXPECT_EQ("mpeg4 240x320 50", Describe(target));
}

TEST_F(Conversion, FiltersRestartWithAnotherSizeByDefault)
{
    CString pictures;
    // Raw MJPEG is just one picture after another, without a header or an index for the file. Two
    // such files in a row therefore make one valid stream, whose size changes after the tenth of
    // 20 pictures.
    for (const char* size : {"320x240", "160x120"}) {
        const CString part = Path("part.mjpeg");
        ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=red:s=" + CString(size) + " -frames:v 10 " + part));
        pictures += *ReadWholeFile(part);
    }
    const CString source = Path("source.mjpeg"), target = Path("target.avi");
    ASSERT_TRUE(ReplaceWholeFile(source, pictures));
    // With 1, the change of size sets up the filter again and its counter n restarts, so five
    // pictures are dropped from each half and 10 remain. With 0, the counter goes on, five are
    // dropped once, and 15 remain. The option -vsync 0 keeps the engine from adding or dropping
    // pictures itself, which would blur the count.
    for (const auto& [reinit, expected] :
         {std::pair{"1", "mpeg4 320x240 10"}, std::pair{"0", "mpeg4 320x240 15"}}) {
        // This filter drops the first five pictures that it gets.
        EXPECT_EQ(0, engine.Main({"-y", "-reinit_filter", reinit, "-i", source, "-vf", "select=gte(n\\,5)",
                                  "-vsync", "0", target}))
            << engine.Message();
        // The target keeps the size of the first pictures in both cases, because an AVI stream has
        // one size.
        EXPECT_EQ(expected, Describe(target));
    }
}

TEST_F(Conversion, KeepsTheShapeOfPicturesThatChangeMidway)
{
    CString pictures;
    for (const char* size : {"320x240", "120x240"}) {
        const CString part = Path("part.mjpeg");
        ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=red:s=" + CString(size) + " -frames:v 10 " + part));
        pictures += *ReadWholeFile(part);
    }
    const CString source = Path("source.mjpeg"), target = Path("target.avi");
    ASSERT_TRUE(ReplaceWholeFile(source, pictures));
    // This must be set before the conversion starts. The second half is narrower than the first
    // but equally high, so it has to get bars at the sides instead of being stretched.
    engine.repairsPictures = true;
    ASSERT_EQ(0, Convert(source, {}, target)) << engine.Message();
    MediaReader film;
    // The reader answers 1 for this film, unlike the engine, where 0 means success.
    ASSERT_EQ(1, film.Open(target));
    // Raw MJPEG is read with 25 pictures a second by default, so the 20 pictures last 0.8 seconds
    // and the narrow ones begin at 0.4. The time 700 lies well inside them.
    const ImagePtr last = film.GetFrameAtTime(0, 700);
    ASSERT_TRUE(last);
    Gdiplus::Color edge, middle;
    // A picture 120 wide in the middle of 320 covers the columns 100 to 219. Column 20 is thus in
    // the dark bar and column 160 in the red. If the picture were stretched, both would be red.
    last->GetPixel(20, 120, &edge);
    last->GetPixel(160, 120, &middle);
    // The limits leave room for the losses of two lossy encodings.
    EXPECT_LT(edge.GetR(), 60);
    EXPECT_GT(middle.GetR(), 200);
}

TEST_F(Conversion, KeepsSlowPicturesInSync)
{
    const CString slow = Path("slow.avi");
    EXPECT_EQ(0, Convert(films->film, {"-r", "2"}, slow)) << engine.Message();
    // Two pictures a second for 2 seconds make four packets, half a second apart. The text
    // comparison also fails if the first one doesn't start at zero or if there is one more at the
    // end.
    EXPECT_EQ("pts_time=0.000000\npts_time=0.500000\npts_time=1.000000\npts_time=1.500000\n",
              Probe(slow, "packet=pts_time", "-select_streams v"));
}

// In a broadcast, the sound may start later than the pictures.
TEST_F(Conversion, KeepsSoundInItsPlaceInFilesWithoutTimes)
{
    const CString film = Path("film.mkv"), late = Path("late.mkv"), gap = Path("gap.mkv"),
                  target = Path("target.avi");
    ASSERT_TRUE(TestClip({.seconds = 6, .options = "-c:v mpeg4 -c:a pcm_s16le"}).Write(film));
    // The same file is opened twice because -itsoffset moves a whole input. The pictures come from
    // the unmoved one and the sound from the one that is 1.5 seconds late.
    ASSERT_EQ(0, RunFFmpeg(Format("-i \"%s\" -itsoffset 1.5 -i \"%s\" -map 0:v -map 1:a -c copy \"%s\"",
                                  film.c_str(), film.c_str(), late.c_str())));
    // The filter removes sound but keeps the times of the rest, so the file has a hole from about
    // 1 to 2.9 seconds, and the clicks at 1.5 and 2.5 are missing.
    ASSERT_EQ(
        0, RunFFmpeg(Format("-i \"%s\" -c:v copy -af aselect='not(between(t,1,2.9))' -c:a pcm_s16le \"%s\"",
                            film.c_str(), gap.c_str())));
    using Clicks = std::vector<double>;
    // AVI stores no times for its sound, so silence must fill a late start or a hole, or later
    // clicks would come too early. In the late film, the click at 500 moves to 2000. With -ss 0.8
    // it is heard at 1200, and -t 5 ends the part at 5.8 seconds, before the click at 6000.
    const struct
    {
        CString source;
        CStringArray options;
        // In milliseconds from the start of the target.
        Clicks expected;
    } cases[]{{film, {}, {500, 1500, 2500, 3500, 4500, 5500}},
              {late, {"-t", "6"}, {2000, 3000, 4000, 5000}},
              {late, {"-ar", "22050", "-ac", "1", "-ss", "0.8", "-t", "5"}, {1200, 2200, 3200, 4200}},
              {gap, {}, {500, 3500, 4500, 5500}},
              {gap, {"-ss", "2", "-c:a", "pcm_s16le"}, {1500, 2500, 3500}}};
    for (const auto& [source, options, expected] : cases) {
        SCOPED_TRACE(source + testing::PrintToString(options));
        EXPECT_EQ(0, Convert(source, options, target)) << engine.Message();
        const Clicks heard = ClickTimes(target);
        // Stops here if the numbers differ, because the loop below uses one index for both lists.
        ASSERT_EQ(heard.size(), expected.size()) << testing::PrintToString(heard);
        for (size_t i = 0; i < heard.size(); ++i) EXPECT_NEAR(heard[i], expected[i], 5);
    }
}

TEST_F(Conversion, BeginsABroadcastWithTheFirstStreamInUse)
{
    const CString late = Path("late.ts"), target = Path("target.mp4");
    // The offset makes the sound start 1.5 seconds after the pictures. The streams are copied, so
    // the gap is in the times of the packets and not filled with silence.
    ASSERT_EQ(0, RunFFmpeg("-i \"" + films->film + "\" -itsoffset 1.5 -i \"" + films->film +
                           "\" -map 0:v -map 1:a -c copy \"" + late + "\""));
    // The earliest stream that is used becomes the zero of the target. Sound alone starts at 0,
    // but together with the pictures it must keep its distance of 1.5 seconds, whether it is
    // encoded, copied or filtered.
    const struct
    {
        CStringArray options;
        double pictures, sound; // their start in the target, -1 if there are none
    } cases[] = {
        {{"-vn"}, -1, 0},
        {{"-vn", "-c", "copy"}, -1, 0},
        {{"-an"}, 0, -1},
        {{}, 0, 1.5},
        {{"-c", "copy"}, 0, 1.5},
        {{"-filter_complex", "[0:v]null[v];[0:a]anull[a]", "-map", "[v]", "-map", "[a]"}, 0, 1.5},
    };
    for (const auto& [options, pictures, sound] : cases) {
        SCOPED_TRACE(testing::PrintToString(options));
        EXPECT_EQ(0, Convert(late, options, target)) << engine.Message();
        EXPECT_NEAR(pictures, ProbeNumber(target, "v", "stream=start_time"), 0.05);
        EXPECT_NEAR(sound, ProbeNumber(target, "a", "stream=start_time"), 0.05);
    }

    // The first of two outputs has only the sound, but the second one has the pictures.
    const CString soundOnly = Path("sound.m4a");
    // Options apply to the output that follows them, so -vn belongs to the sound file and -an to
    // the target. Both outputs share one zero, so the sound file begins at 1.5 and not at 0 as it
    // did with -vn alone.
    EXPECT_EQ(0, Convert(late, {"-vn", soundOnly, "-an"}, target)) << engine.Message();
    EXPECT_NEAR(1.5, ProbeNumber(soundOnly, "a", "stream=start_time"), 0.05);
}

TEST_F(Conversion, CopiesPicturesThatAreStoredOutOfOrder)
{
    // Compares the times and key picture flags of the packets as one text, so a lost, added or
    // reordered packet shows as well.
    const auto packets = [](const CString& path) {
        return Probe(path, "packet=pts_time,dts_time,flags", "-select_streams v");
    };
    // Matroska files don't contain decoding times.
    const CString matroska = Path("film.mkv"), copy = Path("copy.mp4"), filtered = Path("filtered.mp4");
    ASSERT_EQ(0, Convert(films->film, {"-c", "copy", "-an"}, matroska)) << engine.Message();
    EXPECT_EQ(0, Convert(matroska, {"-c", "copy"}, copy)) << engine.Message();
    // The decoding times were lost on the way through Matroska and have to be worked out again
    // from the order of the packets. They must equal those of the film.
    EXPECT_EQ(packets(films->film), packets(copy));
    // The first filter changes the codec parameters, and the second one holds a packet back.
    EXPECT_EQ(0, Convert(matroska, {"-c", "copy", "-bsf", "h264_mp4toannexb,setts=pts=PTS"}, filtered))
        << engine.Message();
    // The packet that is held back has to be fetched when the source ends, or this list would be
    // shorter by one.
    EXPECT_EQ(packets(films->film), packets(filtered));
}

TEST_F(Conversion, ReportsErrorsAndLeavesNoFile)
{
    const CString text = Path("text.mp4"), empty = Path("empty.avi"), cut = Path("cut.mp4");
    const CString whole = ReadWholeFile(films->film).value();
    ASSERT_TRUE(ReplaceWholeFile(text, "This is no film."));
    ASSERT_TRUE(ReplaceWholeFile(empty, ""));
    ASSERT_TRUE(ReplaceWholeFile(cut, whole.substr(0, whole.size() / 2)));
    const CString source = films->film, target = Path("target.mp4");
    // Counted after the three bad sources are written, so that a higher number later means a
    // leftover.
    const size_t files = FileNames().size();
    const struct
    {
        // There is no -y here. If one case left its target behind, the next ones would fail with
        // the message that the file exists, and not with their own.
        CStringArray arguments;
        // A part of the message is enough, so an entry may name just the file.
        const char* message;
    } cases[] = {
        {{}, "usage: "},
        {{"-i", source}, "At least one output file must be specified"},
        {{"-i"}, "Missing argument for option 'i'."},
        {{"-i", Path("missing.mp4"), target}, "missing.mp4: No such file or directory"},
        {{"-i", text, target}, "text.mp4: Invalid data found when processing input"},
        {{"-i", empty, target}, "empty.avi: "},
        {{"-i", cut, target}, "cut.mp4: "},
        {{"-i", folder.path, target}, "Permission denied"},
        {{"-i", source, Path("target.unknown")}, "target.unknown: "},
        {{"-i", source, Path("missing\\target.mp4")}, "target.mp4: No such file or directory"},
        {{"-i", source, "-vn", "-an", target}, "Output file #0 does not contain any stream"},
        {{"-i", source, "-ss", "100", target}, "Output file is empty, nothing was encoded"},
        {{"-i", source, "-wrong", "1", target}, "Unrecognized option 'wrong'."},
        {{"-i", source, "-r", "fast", target}, "Invalid frame rate value: fast"},
        {{"-i", source, "-s", "100000x100000", target}, "Error configuring filters"},
        {{"-i", source, "-t", "soon", target}, "Invalid duration specification for t: soon"},
        {{"-i", source, "-ac", "many", target}, "Expected number for ac but found: many"},
        {{"-i", source, "-vcodec", "none", target}, "Unknown encoder 'none'"},
        {{"-i", source, "-vcodec", "aac", target}, "Invalid encoder type 'aac'"},
        {{"-i", source, "-vf", "nonsense", target}, "nonsense: "},
        {{"-i", source, "-vf", "split", target}, "does not have exactly one input and output"},
        {{"-i", source, "-map", "1:0", target}, "Invalid input file index: 1."},
        {{"-i", source, "-map", "0:9", target}, "Stream map '0:9' matches no streams."},
        {{"-i", source, "-map", "0:0,1:0", target}, "Invalid sync file index: 1."},
        {{"-i", source, "-profile:v", "none", target}, "Error while opening encoder for output stream #0:0"},
    };
    for (const auto& [arguments, message] : cases) {
        SCOPED_TRACE(message);
        EXPECT_GT(0, engine.Main(arguments));
        EXPECT_NE(CString::npos, engine.Message().find(message)) << engine.Message();
        EXPECT_EQ(files, FileNames().size());
    }
}

TEST_F(Conversion, KeepsAnOlderFileUntilTheNewOneIsComplete)
{
    const CString target = Path("target.mp4");
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    // Without -y, an existing file is refused.
    EXPECT_EQ(-EEXIST, engine.Main({"-i", films->clip, target}));
    EXPECT_EQ("File '" + target + "' already exists. Exiting.", engine.Message());
    // Convert passes -y, but the clip is over long before 100 seconds, so the conversion fails.
    // Permission to overwrite must not cost the old file when nothing replaces it.
    EXPECT_GT(0, Convert(films->clip, {"-ss", "100"}, target));
    EXPECT_EQ("old", ReadWholeFile(target));
    EXPECT_EQ(0, Convert(films->clip, {}, target));
    EXPECT_EQ("h264 160x120 10, aac 22050 1", Describe(target));
    {
        // If another program has opened the file, this is detected before the conversion.
        const CHandle player(CreateFileW(WidePath(target).c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr,
                                         OPEN_EXISTING, 0, nullptr));
        // Counts the calls that report progress. Zero of them shows that the refusal came before
        // the work.
        int steps = 0;
        engine.progressCallback = [&](int64_t, int64_t) { ++steps; };
        EXPECT_EQ(-EACCES, Convert(films->clip, {}, target));
        EXPECT_EQ(target + ": Permission denied", engine.Message());
        EXPECT_EQ(0, steps);
        // The callback refers to a local variable of this block, and the engine is used again
        // below, so it has to be removed before the block ends.
        engine.progressCallback = nullptr;
    }
    // The target may be the source file itself.
    EXPECT_EQ(0, Convert(target, {"-an"}, target)) << engine.Message();
    // The source must stay readable until its last packet, so the new file can't take its place
    // earlier. The missing sound shows that it was replaced.
    EXPECT_EQ("h264 160x120 10", Describe(target));
}

TEST_F(Conversion, ReportsAtOnceThatTheTargetIsInUse)
{
    const CString target = Path("target.mp4");
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    // This reader lets others write but not delete or rename, so the file could be opened for
    // writing and still not be replaced.
    const CHandle reader =
        OpenFileHandle(target, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
    // The source is missing too, but the message is about the target. So the target is checked
    // before the inputs are opened.
    EXPECT_GT(0, engine.Main({"-y", "-i", "missing.mp4", target}));
    EXPECT_EQ(target + ": Permission denied", engine.Message());
    EXPECT_EQ("old", ReadWholeFile(target));
}

// The encoder for WMV refuses more than two channels and 48,000 Hz, and doesn't say so before.
TEST_F(Conversion, FitsStudioSoundIntoWmv)
{
    const CString studio = Path("studio.mkv");
    // Six channels at 96,000 Hz exceed both limits, and no option asks for other values. The
    // engine itself must choose 48,000 Hz and two channels.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=1:r=96000 -ac 6 -c:a pcm_s16le " + studio));
    ASSERT_EQ(0, Convert(studio, {}, Path("film.wmv"))) << engine.Message();
    EXPECT_EQ("wmav2 48000 2", Describe(Path("film.wmv")));
}

TEST_F(Conversion, ReadsTheStandardInput)
{
    const CString source = Path("source.mkv"); // a format that can be read without seeking
    ASSERT_EQ(0, Convert(films->clip, {}, source));
    // Keeps the real standard input, because descriptor 0 belongs to the whole process and later
    // tests need it back.
    const int before = _dup(0);
    FILE* film = _wfopen(WidePath(source).c_str(), L"rb");
    ASSERT_TRUE(film);
    // Descriptor 0 now reads the film. It is opened as binary, since text mode would change line
    // ends and stop at a Ctrl+Z byte.
    _dup2(_fileno(film), 0);
    EXPECT_EQ(0, Convert("-", {"-an"}, Path("target.mp4"))) << engine.Message();
    std::fclose(film);
    // Closing the film left descriptor 0 open, as it is a duplicate. This call closes it and
    // restores the old input, after which the saved copy is no longer needed.
    _dup2(before, 0);
    _close(before);
    EXPECT_EQ("h264 160x120 10", Describe(Path("target.mp4")));
}

} // namespace
