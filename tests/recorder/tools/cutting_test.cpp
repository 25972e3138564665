/*
 * Plays a user who cuts parts out of films or joins several, and checks the results by the numbers
 * in the pictures and the times of the clicks. Use() runs a command together with a script for the
 * open dialog and returns the messages in their order. File dialogs take their answers from
 * `choices`, front first, so its entries must follow the order in which the dialogs open, with
 * sources before their target. A range includes its first picture and excludes the one at its end,
 * both in the editor and in CutSource::WriteRange().
 */
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "media/framegrabs.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/recordingdocument.h"
#include "recorder/app/afterrecording.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/cutting/cutsource.h"
#include "recorder/tools/flash/flashframegrabber.h"
#include "recorder/tools/filefacts.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

namespace {

using Cutting = ToolTest;

// Clicks the position bar at this part of its width. The bar's place is known in screen
// coordinates, while the click needs those of the editor's window. On a bar 400 wide, 30 percent
// is 120 to the right of its left edge.
void ClickBar(const UsedDialog& editor, int percent)
{
    CRect bar;
    GetWindowRect(GetDlgItem(editor.window, IDC_POSITION_BAR), &bar);
    CPoint point(bar.left + MulDiv(bar.Width(), percent, 100), bar.Center().y);
    ScreenToClient(editor.window, &point);
    editor.Click(point);
}

// Each button marks the current position, so the bar has to be clicked before it. In a film with
// 100 frames, the percentages are also frame numbers: 30 and 80 select the frames 30 to 79.
void Mark(const UsedDialog& editor, int first, int last)
{
    ClickBar(editor, first);
    editor.Press(IDC_MARK_FIRST);
    ClickBar(editor, last);
    editor.Press(IDC_MARK_LAST);
}

// Returns a user who cuts this part out of a film with 100 frames.
std::function<void()> Truncating(int first, int last)
{
    // Captures by value, since the script runs after this function has returned. The editor stays
    // open after these cuts, so the script also has to close it.
    return [=] {
        const UsedDialog editor(IDC_TRUNCATE);
        Mark(editor, first, last);
        editor.Press(IDC_TRUNCATE);
        editor.PressAndContinue(IDCANCEL);
    };
}

// Moves the end of an existing file without writing the bytes up to it, so a recording becomes
// huge at once. `bytes` is the new size, not the amount added.
void Enlarge(const CString& path, int64_t bytes)
{
    const CHandle file(
        CreateFileW(WidePath(path).c_str(), GENERIC_WRITE, 0, nullptr, OPEN_EXISTING, 0, nullptr));
    EXPECT_TRUE(SetFilePointerEx(file, {.QuadPart = bytes}, nullptr, FILE_BEGIN) && SetEndOfFile(file));
}

// Takes the next entry of `choices` as the files to add, then agrees. The target is asked for
// after that, so it is the following entry.
void AddAndAgree()
{
    const UsedDialog list(IDC_ADD_FILES);
    list.Press(IDC_ADD_FILES);
    list.Press(IDOK);
}

// Takes the first list by value, so that it can be extended and returned without a change to the
// caller's list.
std::vector<int> operator+(std::vector<int> one, const std::vector<int>& other)
{
    one.insert(one.end(), other.begin(), other.end());
    return one;
}

// The low quantizer of 2 asks for good pictures, whose numbers stay readable after they were
// encoded again.
const CString AviOptions = "-c:v mpeg4 -q:v 2 -c:a pcm_s16le", WmvOptions = "-c:v wmv2 -q:v 2 -b:a 128k";

// Their pictures are stored in another order. In a cut of the second one, the first pictures also need the
// key frame before the previous one.
const CString ReorderedAvi = "-c:v libx264 -pix_fmt yuv420p -bf 3 -c:a pcm_s16le",
              ReorderedOldAvi = "-c:v mpeg4 -q:v 2 -bf 2 -g 12 -c:a libmp3lame";

} // namespace

TEST_F(Cutting, TruncatesRecordingsAndFilmsBetweenTheMarks)
{
    ASSERT_TRUE(TestRecording{.codec = Mp3Sound}.Write(In("a.WQZ")) && TestClip().Write(In("b.mp4")));
    ASSERT_TRUE(TestClip{.options = AviOptions}.Write(In("c.avi")));
    ASSERT_TRUE(TestClip{.options = WmvOptions}.Write(In("d.wmv")));
    const std::tuple<int, const char*, const char*> cases[] = {{ID_TRUNCATE_SELECTED, "a.WQZ", "1.wqz"},
                                                               {ID_TRUNCATE_SELECTED, "b.mp4", "2.mp4"},
                                                               {ID_TRUNCATE_AVI, "c.avi", "3.avi"},
                                                               {ID_TRUNCATE_WMV, "d.wmv", "4.wmv"}};
    for (const auto& [command, source, target] : cases) {
        SCOPED_TRACE(source);
        // The WMV command is given a recording as the selected file and asks for a film of its
        // own, so the source has to lead the choices. The other commands cut the selected file.
        const bool isSelected = command != ID_TRUNCATE_WMV;
        choices = {{In(target)}};
        if (!isSelected) choices.push_front({In(source)});
        EXPECT_EQ(Said(IDS_TRUNCATED), Use(command, In(isSelected ? source : "a.WQZ"), Truncating(30, 80)));
        EXPECT_EQ(Counting(30, 79), NumbersIn(In(target)));
        // The cut begins at frame 30, which is 1200 ms at 25 a second, and ends at 3200 ms. Of the
        // clicks at 500, 1500, 2500 and 3500 ms, the middle two are left, now at 300 and 1300.
        EXPECT_TRUE(AreNear(ClicksIn(In(target)), {300, 1300}, command == ID_TRUNCATE_SELECTED ? 3 : 55));
        EXPECT_EQ(In(target), shownInExplorer);
    }
    EXPECT_EQ("1.wqz 2.mp4 3.avi 4.wmv a.WQZ b.mp4 c.avi d.wmv", NamesIn(files.path));
}

// Its pictures change every quarter of an hour, and its sound ends after a second.
TEST_F(Cutting, WritesNoSilenceForYears)
{
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=d=1:r=44100 -ac 2 \"" + In("a.mp3") + "\""));
    const CString mp3 = ReadWholeFile(In("a.mp3")).value();
    // At 0.001 pictures a second, each lasts 1000 seconds, so 300,000 of them last more than nine
    // years, against one second of sound. Silence for the rest would make the file enormous; the
    // check below allows 2 MiB more than the source has.
    for (const int frames : {100, 300'000}) {
        SCOPED_TRACE(frames);
        ASSERT_TRUE(ReplaceWholeFile(In("a.wqz"), BlankRecording(32, 32, frames, 0.001f, {}, mp3)));
        choices = {{In("b.wqz")}};
        EXPECT_EQ(Said(IDS_TRUNCATED), Use(ID_TRUNCATE_SELECTED, In("a.wqz"), Truncating(0, 80)));
        EXPECT_LT(GetFileSizeByName(In("b.wqz")), GetFileSizeByName(In("a.wqz")) + (2 << 20));
        EXPECT_FALSE(ReadFileFacts(In("b.wqz")).audio.empty());
    }
}

TEST_F(Cutting, KeepsThePicturesOfShortRangesAndStills)
{
    const CString mp4 = TestClip().options, flv = "-c:v flv -q:v 2 -b:a 128k",
                  still = mp4 + " -vf select=lt(n\\,40)+gte(n\\,80) -vsync vfr -r 25";
    // Empty options stand for a recording, and a sample rate of 0 for a film without sound.
    const std::tuple<const char*, CString, int> films[] = {
        {".wqz", "", 44100},           {".avi", AviOptions, 44100},
        {".avi", AviOptions, 0},       {".mp4", mp4, 44100},
        {".wmv", WmvOptions, 44100},   {".mkv", mp4, 44100},
        {".flv", flv, 44100},          {".mp4", still, 0},
        {".avi", ReorderedAvi, 44100}, {".avi", ReorderedOldAvi, 44100}};
    for (const auto& [extension, options, sampleRate] : films) {
        const CString path = In("a" + CString(extension)), target = In("b" + CString(extension));
        ASSERT_TRUE(options.empty() ? TestRecording{.codec = Mp3Sound}.Write(path)
                                    : TestClip({.sampleRate = sampleRate, .options = options}).Write(path));
        const auto source = CutSource::Open(path);
        const int last = source->frameCount;
        // The film `still` lacks the pictures 40 to 79, so number 39 is followed by number 80, 41
        // x 40 = 1640 ms later. A position there no longer equals a number, so the exact checks
        // apply only to the other films.
        const bool isEven = options != still;
        if (isEven) {
            EXPECT_EQ(100, last) << extension;
        }
        // The ranges touch both ends of the film and include single pictures. `last` is the count
        // of frames, so {last - 1, last} is the last picture alone.
        for (const auto& [first, end] :
             {std::pair(0, 1), {0, 2}, {1, 2}, {30, 33}, {30, 50}, {last - 2, last}, {last - 1, last}}) {
            SCOPED_TRACE(extension + options + Format(" %d to %d", first, end));
            EXPECT_TRUE(source->WriteRange(first, end, target, [](double) { return true; }));
            if (isEven) {
                EXPECT_EQ(Counting(first, end - 1), NumbersIn(target));
            }
            // A film with a variable rate gets an even one, so its pictures move a little.
            for (int frame = first; frame < end; ++frame) {
                const int shown = FrameNumber(source->Picture(frame).get());
                // The cut begins at time 0: frame 35 of a cut from 30 is looked for at the time
                // that frame 5 has in the source.
                const int64_t time = source->Milliseconds(frame - first);
                if (isEven) {
                    EXPECT_EQ(frame, shown);
                } else {
                    EXPECT_NEAR(shown, FrameNumber(GrabFrameAt(target, nullptr, 0, time).get()), 2) << frame;
                }
            }
            // For example, {30, 33} at 25 a second has to last 120 ms.
            EXPECT_NEAR(ReadFileFacts(target).milliseconds, source->Milliseconds(end - first), 100);
        }
    }
}

TEST_F(Cutting, SuggestsNoFormatThatReducesThePictures)
{
    const CString path = In("phone.3gp");
    // At 320 x 240 the source's own extension is suggested first. At 640 x 480 it is .mp4 instead,
    // since .3gp would mean smaller pictures.
    for (const auto& [width, height, extension] : {std::tuple(320, 240, ".3gp"), {640, 480, ".mp4"}}) {
        ASSERT_TRUE((TestClip{.seconds = 1,
                              .width = width,
                              .height = height,
                              .sampleRate = 0,
                              .options = "-c:v libx264 -pix_fmt yuv420p"}
                         .Write(path)));
        EXPECT_EQ(extension, CutSource::Open(path)->extensions.front());
    }
}

// Their pictures don't begin at whole milliseconds.
TEST_F(Cutting, EndsBeforeTheMarkAtEveryRate)
{
    const struct
    {
        CString rate, extension, options;
    } films[] = {{"15", ".mp4", TestClip().options},
                 {"24", ".avi", AviOptions},
                 {"30", ".mkv", TestClip().options},
                 {"60", ".wmv", WmvOptions},
                 {"30000/1001", ".mp4", TestClip().options}};
    for (const auto& [rate, extension, options] : films) {
        const CString path = In("a" + extension), target = In("b" + extension);
        ASSERT_TRUE(TestClip({.seconds = 1, .rate = rate, .options = options}).Write(path));
        const auto source = CutSource::Open(path);
        // At 15 a second, {4, 5} lasts from 266.67 to 333.33 ms; an end rounded the wrong way
        // could add a picture or lose one. No range goes beyond 14, as the slowest film has only
        // 15 pictures.
        for (const auto& [first, end] : {std::pair(0, 1), {4, 5}, {4, 12}, {7, 14}}) {
            SCOPED_TRACE(extension + " " + rate + " " + std::to_string(first));
            EXPECT_TRUE(source->WriteRange(first, end, target, [](double) { return true; }));
            EXPECT_EQ(Counting(first, end - 1), NumbersIn(target));
        }
    }
}

// Every other picture starts early, so that it is nearer to the frame before than to its own.
TEST_F(Cutting, EndsBeforeTheMarkInUnevenFilms)
{
    for (const CString extension : {".mp4", ".mkv"}) {
        const CString path = In("a" + extension), target = In("b" + extension);
        // The expression gives the times 0, 12, 80, 92, 160, 172 ms and so on: even pictures lie
        // on a grid of 40 ms, odd ones 28 ms before it. The mode and the time base keep the
        // encoder from evening them out.
        ASSERT_TRUE(TestClip({.seconds = 1,
                              .options = "-vf settb=1/1000,setpts=40*N-28*mod(N\\,2) -fps_mode passthrough "
                                         "-enc_time_base:v 1:1000 " +
                                         TestClip().options})
                        .Write(path));
        const auto source = CutSource::Open(path);
        // With {0, 5}, picture 4 comes at 160 ms and picture 5 only 12 ms later, so an end that is
        // slightly late already lets it in.
        for (const auto& [first, end] : {std::pair(0, 5), {0, 9}, {3, 10}, {4, 11}, {4, 15}}) {
            SCOPED_TRACE(extension + Format(" %d to %d", first, end));
            EXPECT_TRUE(source->WriteRange(first, end, target, [](double) { return true; }));
            const std::vector<int> numbers = NumbersIn(target);
            ASSERT_FALSE(numbers.empty());
            // The last number is compared with the picture that the source shows at the same
            // position, instead of one calculated from the range.
            EXPECT_EQ(FrameNumber(source->Picture(end - 1).get()), numbers.back());
            EXPECT_NEAR(ReadFileFacts(target).milliseconds, source->Milliseconds(end - first), 50);
        }
    }
}

TEST_F(Cutting, RequiresTwoDifferentMarksAndAnotherTarget)
{
    ASSERT_TRUE(TestRecording().Write(In("a.wqz")));
    // "A.wqz" is the source in another case, so it is refused, and the same attempt asks for a
    // target again. "b" then gets the extension of the source.
    choices = {{In("A.wqz")}, {In("b")}};
    EXPECT_EQ(Said(IDS_SET_END_POSITION) + Said(IDS_POSITIONS_EQUAL) + Said(IDS_SAME_FILE) +
                  Said(IDS_TRUNCATED),
              Use(ID_TRUNCATE_SELECTED, In("a.wqz"), [] {
                  const UsedDialog editor(IDC_TRUNCATE);
                  // No mark is set yet, which gives the first message. Two marks at the same place
                  // give the second.
                  editor.Press(IDC_TRUNCATE);
                  Mark(editor, 10, 10);
                  editor.Press(IDC_TRUNCATE);
                  // The marks are set in reverse, and the cut still has the frames 75 to 99. The
                  // click at 50 afterwards moves only the position, not a mark.
                  Mark(editor, 100, 75);
                  ClickBar(editor, 50);
                  editor.Look("recorder-truncate");
                  editor.Press(IDC_TRUNCATE);
                  editor.PressAndContinue(IDCANCEL);
              }));
    EXPECT_EQ(Counting(75, 99), NumbersIn(In("b.wqz")));
    EXPECT_EQ(Counting(0, 99), NumbersIn(In("a.wqz")));
}

TEST_F(Cutting, HiddenCommandsStepPlayAndSaveFrames)
{
    // 15 seconds make 375 frames, enough to play for a while and to test the end separately.
    ASSERT_TRUE(TestRecording{.seconds = 15}.Write(In("a.wqz")) && TestClip().Write(In("b.mp4")));
    choices = {{In("a.wqz")}, {In("frame.bmp")}, {In("b.mp4")}, {In("frame2.bmp")}};
    EXPECT_EQ("", Use(ID_TRUNCATE_ANY, "", [&] {
                  const UsedDialog editor(IDC_TRUNCATE);
                  const auto current = [&] { return std::atoi(editor.Text(IDC_CURRENT_FRAME).c_str()); };
                  editor.Type(IDC_CURRENT_FRAME, "40");
                  // From 40, two steps forward and one back lead to 41, the number expected in the
                  // saved picture. Playing then goes on from there.
                  for (const int id : {IDC_LOCATE, IDC_NEXT_FRAME, IDC_NEXT_FRAME, IDC_PREVIOUS_FRAME,
                                       IDC_SAVE_FRAME, IDC_PLAY_FRAMES})
                      editor.Press(id);
                  WaitUntil("the film", [&] { return current() > 45; });
                  editor.Press(IDC_PAUSE_FRAMES);
                  const int paused = current();
                  Sleep(200);
                  // The position must not move during the 200 ms, in which a playing film would
                  // advance by about five frames.
                  EXPECT_EQ(paused, current());
                  editor.Type(IDC_CURRENT_FRAME, "360");
                  editor.Press(IDC_LOCATE);
                  // Pause is pressed a second time and lets the film go on from 360. The remaining
                  // 15 frames take 0.6 seconds, and the play button is enabled again when they are
                  // over.
                  editor.Press(IDC_PAUSE_FRAMES);
                  WaitUntil("the end",
                            [&] { return IsWindowEnabled(GetDlgItem(editor.window, IDC_PLAY_FRAMES)); });
                  // After the end, the position equals the count of frames, one more than the
                  // number of the last picture, 374.
                  EXPECT_EQ(375, current());
                  // Another film starts at its first frame, so one step leads to the picture with
                  // number 1.
                  editor.Press(IDC_OPEN_SOURCE);
                  EXPECT_EQ(0, current());
                  editor.Press(IDC_NEXT_FRAME);
                  editor.Press(IDC_SAVE_FRAME);
                  editor.PressAndContinue(IDCANCEL);
              }));
    EXPECT_EQ(41, FrameNumber(LoadImageFromFile(In("frame.bmp")).get()));
    EXPECT_EQ(1, FrameNumber(LoadImageFromFile(In("frame2.bmp")).get()));
}

TEST_F(Cutting, KeepsTheFilmAndItsMarksIfAnotherCantBeOpened)
{
    // b.avi consists of the four letters with which an AVI file begins, so it has the right
    // extension but can't be opened.
    ASSERT_TRUE(TestRecording().Write(In("a.wqz")) && ReplaceWholeFile(In("b.avi"), "RIFF"));
    choices = {{In("b.avi")}, {In("c.wqz")}};
    EXPECT_EQ(Said(IDS_FILE_UNREADABLE) + Said(IDS_TRUNCATED), Use(ID_TRUNCATE_SELECTED, In("a.wqz"), [] {
                  const UsedDialog editor(IDC_TRUNCATE);
                  Mark(editor, 30, 80);
                  // The failed opening uses up the first choice, and the cut takes the second as
                  // its target. The marks at 30 and 80 were set before the failure and still apply
                  // to a.wqz.
                  for (const int id : {IDC_OPEN_SOURCE, IDC_TRUNCATE}) editor.Press(id);
                  editor.PressAndContinue(IDCANCEL);
              }));
    EXPECT_EQ(Counting(30, 79), NumbersIn(In("c.wqz")));
}

TEST_F(Cutting, TruncatesAFlashMovie)
{
    ASSERT_TRUE(TestRecording{.sampleRate = 0}.Write(In("a.wqz")));
    choices = {{In("a.swf")}, {In("b.swf")}};
    // The movie to cut is first made from a recording; this command takes the first choice as its
    // target.
    EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_CONVERT_TO_SWF, In("a.wqz")));
    EXPECT_EQ(Said(IDS_TRUNCATED), Use(ID_TRUNCATE_SELECTED, In("a.swf"), Truncating(30, 40)));
    FlashFrameGrabber movie;
    ASSERT_TRUE(movie.Open(In("b.swf")));
    EXPECT_EQ(10, movie.TotalFrames());
    EXPECT_EQ(30, FrameNumber(movie.RenderFrame(0).get()));
    const CString bitmap = movie.GetBitmapFile(0);
    // A bitmap file has headers of 14 and 40 bytes, then 320 x 240 pixels of 4 bytes: 307,254 in
    // all.
    EXPECT_EQ(54u + 320 * 240 * 4, bitmap.size());
    EXPECT_EQ(30, FrameNumber(LoadImageFromBytes(std::as_bytes(std::span(bitmap))).get()));
    // The ten frames have the indexes 0 to 9, and an index beyond them gives an empty result.
    EXPECT_EQ("", movie.GetBitmapFile(10));
}

// As a logo at both ends of a film.
TEST_F(Cutting, MergesTheSameRecordingTwice)
{
    for (const int first : {0, 100})
        ASSERT_TRUE(TestRecording({.seconds = 1, .firstNumber = first}).Write(In(Format("%d.wqz", first))));
    // 0.wqz is in the list already when it is chosen on its own again, and it is added a second
    // time: three rows of 25 pictures each.
    choices = {{In("0.wqz")}, {In("100.wqz")}, {In("0.wqz")}, {In("all.wqz")}};
    EXPECT_EQ(Said(IDS_MERGED), Use(ID_MERGE_RECORDINGS, "", [] {
                  const UsedDialog list(IDC_ADD_FILES);
                  for (const int id : {IDC_ADD_FILES, IDC_ADD_FILES, IDC_ADD_FILES, IDOK}) list.Press(id);
              }));
    EXPECT_EQ(Counting(0, 24) + Counting(100, 124) + Counting(0, 24), NumbersIn(result));
}

// The sound of a mono recording is stored in the same frames, so that it isn't decoded.
TEST_F(Cutting, MergesMonoAndStereoToStereo)
{
    for (const int channels : {1, 2})
        ASSERT_TRUE(TestRecording({.seconds = 1, .channels = channels, .codec = Mp3Sound})
                        .Write(In(Format("%d.wqz", channels))));
    // The mono recording comes first, so the result can't just take over the format of its first
    // source.
    choices = {{In("1.wqz"), In("2.wqz")}, {In("all.wqz")}};
    EXPECT_EQ(Said(IDS_MERGED), Use(ID_MERGE_RECORDINGS, "", AddAndAgree));
    RecordingDocument document;
    ASSERT_TRUE(document.Open(result));
    EXPECT_EQ(document.Streams().front().channels, 2);
}

TEST_F(Cutting, NamesWhatBelongsToTheSourcesButIsLeftOut)
{
    // By their names, "_2" is a further part of this recording, and the webcam film belongs to
    // both parts. other.wqz has nothing that belongs to it.
    const CString title = In("2026-12-28_120000"), other = In("other.wqz");
    for (const CString& path : {title + ".wqz", title + "_2.wqz", other})
        ASSERT_TRUE(TestRecording({.seconds = 4, .sampleRate = 0}).Write(path));
    ASSERT_TRUE(ReplaceWholeFile(title + "_webcam.mp4", "any film"));
    const CString webcam = Said(IDS_WEBCAM_FILM_IS_LOST),
                  firstPart = Said(IDS_PARTS_ARE_LOST) + title + ".wqz\n";
    choices = {{In("cut.wqz")},
               {title + "_2.wqz", other},
               {In("a.wqz")},
               {title + ".wqz", title + "_2.wqz"},
               {In("b.wqz")}};
    // A cut of the second part contains neither the first part nor the webcam film. Both are
    // named, after the message of success.
    EXPECT_EQ(Said(IDS_TRUNCATED) + webcam + firstPart,
              Use(ID_TRUNCATE_SELECTED, title + "_2.wqz", Truncating(10, 20)));
    // The second part is merged with a foreign recording, so its first part is missing again.
    EXPECT_EQ(Said(IDS_MERGED) + webcam + firstPart, Use(ID_MERGE_RECORDINGS, "", AddAndAgree));
    // Now both parts are among the sources, so only the webcam film is left to name.
    EXPECT_EQ(Said(IDS_MERGED) + webcam, Use(ID_MERGE_RECORDINGS, "", AddAndAgree));
}

// The editor would play them together with the new recording.
TEST_F(Cutting, SetsAsideWhatBelongedToAReplacedRecording)
{
    for (const char* name : {"a.wqz", "b.wqz"}) ASSERT_TRUE(TestRecording().Write(In(name)));
    for (const int command : {ID_TRUNCATE_SELECTED, ID_MERGE_RECORDINGS}) {
        const bool isMerge = command == ID_MERGE_RECORDINGS;
        SCOPED_TRACE(isMerge);
        const CString title = In(isMerge ? "2026-12-28_120000" : "2026-12-28_130000"),
                      target = title + ".wqz";
        // These files hold no recording or film; their names alone make them belong to the target.
        for (const char* ending : {".wqz", "_2.wqz", "_webcam.mp4"})
            ASSERT_TRUE(ReplaceWholeFile(title + ending, "older"));
        choices = {{target}};
        // A merge asks for its sources before the target, while the cut gets a.wqz from the
        // command.
        if (isMerge) choices.push_front({In("a.wqz"), In("b.wqz")});
        EXPECT_EQ(Said(isMerge ? IDS_MERGED : IDS_TRUNCATED) +
                      SaidAside(title + "_2.wqz", title + "_2 (2).wqz") +
                      SaidAside(title + "_webcam.mp4", title + "_webcam (2).mp4"),
                  Use(command, In("a.wqz"), isMerge ? AddAndAgree : Truncating(10, 20)));
        // The new names with " (2)" no longer count as parts of the recording, so the target
        // stands alone.
        EXPECT_EQ(FilesOfRecording(target), CStringArray{target});
    }
}

TEST_F(Cutting, NamesTheLostQuizOfASourceThatIsSetAside)
{
    const CString other = In("other.wqz"), quizzes = In("a.sqz");
    ASSERT_TRUE(TestRecording().Write(other) && WriteQuizItems(quizzes, {{.startMs = 500, .name = "First"}}));
    for (const int command : {ID_TRUNCATE_SELECTED, ID_MERGE_RECORDINGS}) {
        const bool isMerge = command == ID_MERGE_RECORDINGS;
        SCOPED_TRACE(isMerge);
        // The source has the name of a second part of the target. Beside the new recording it
        // would pass for its continuation, so it is set aside after it was read.
        const CString title = In(isMerge ? "2026-12-28_120000" : "2026-12-28_130000"),
                      target = title + ".wqz", source = title + "_2.wqz";
        ASSERT_TRUE(ReplaceWholeFile(target, "older") && TestRecording().Write(source));
        ASSERT_TRUE(AppendQuizTrailer(source, quizzes));
        choices = {{target}};
        if (isMerge) choices.push_front({other, source});
        const auto truncate = [] {
            const UsedDialog editor(IDC_TRUNCATE);
            Mark(editor, 10, 20);
            editor.Press(IDC_TRUNCATE);
            // The source has got another name by now, so the editor closes by itself instead of
            // waiting for further cuts.
            EXPECT_TRUE(WaitUntil([&] { return !IsWindow(editor.window); })) << "It could cut nothing more.";
            editor.PressAndContinue(IDCANCEL);
        };
        EXPECT_EQ(Said(isMerge ? IDS_MERGED : IDS_TRUNCATED) + SaidAside(source, title + "_2 (2).wqz") +
                      Said(IDS_QUIZ_IS_LOST),
                  Use(command, source, isMerge ? std::function<void()>(AddAndAgree) : truncate));
    }
}

TEST_F(Cutting, MergesRecordingsInTheOrderOfTheList)
{
    for (const int first : {0, 100, 200})
        ASSERT_TRUE(TestRecording({.seconds = 1, .firstNumber = first, .codec = Mp3Sound})
                        .Write(In(Format("%d.wqz", first))));
    // The files of another folder are added, but none gets into the film twice.
    choices = {{In("0.wqz")}, {In("100.wqz"), In("200.wqz")}, {In("200.wqz"), In("0.wqz")}, {In("all.wqz")}};
    EXPECT_EQ(Said(IDS_SELECT_AN_ITEM) + Said(IDS_TWO_FILES_NEEDED) + Said(IDS_MERGED),
              Use(ID_MERGE_RECORDINGS, "", [] {
                  const UsedDialog list(IDC_ADD_FILES);
                  // Remove finds nothing selected in the empty list, and the first OK finds a
                  // single file: these are the first two messages. The last choice names only
                  // files that are listed already, so three rows remain.
                  for (const int id : {IDC_REMOVE_FILE, IDC_ADD_FILES, IDOK, IDC_ADD_FILES, IDC_ADD_FILES})
                      list.Press(id);
                  list.Look("recorder-merge");
                  const HWND rows = GetDlgItem(list.window, IDC_FILE_LIST);
                  EXPECT_EQ(3, ListView_GetItemCount(rows));
                  EXPECT_EQ(1, ListView_GetNextItem(rows, -1, LVNI_SELECTED)) << "the first new file";
                  // The selected 100.wqz is removed. The moves must then leave 200.wqz before
                  // 0.wqz, the order in which the pictures are expected below.
                  for (const int id : {IDC_REMOVE_FILE, IDC_FILE_UP, IDC_FILE_DOWN, IDC_FILE_DOWN, IDOK})
                      list.Press(id);
              }));
    EXPECT_EQ(Counting(200, 224) + Counting(0, 24), NumbersIn(result));
    EXPECT_TRUE(AreNear(ClicksIn(result), {500, 1500}, 15));

    // The list opens again with the same files, so that the user can change it.
    const auto addAndLeave = [] {
        // The merge fails or is given up after OK, and a new list opens, in which the script finds
        // both files again.
        AddAndAgree();
        const UsedDialog again(IDC_ADD_FILES);
        EXPECT_EQ(2, ListView_GetItemCount(GetDlgItem(again.window, IDC_FILE_LIST)));
        again.PressAndContinue(IDCANCEL);
    };
    // The empty entry is a dialog for the target that the user cancels, so there is neither a film
    // nor a message.
    choices = {{In("100.wqz"), In("0.wqz")}, {}};
    EXPECT_EQ("", Use(ID_MERGE_RECORDINGS, "", addAndLeave));

    // One encrypted recording prevents the whole merge, and the message names that one, not the
    // first in the list.
    ASSERT_TRUE(ProtectRecording(In("0.wqz"), "pw"));
    choices = {{In("100.wqz"), In("0.wqz")}};
    EXPECT_EQ(Said(IDS_MERGE_FAILED) + Said(IDS_RECORDING_IS_ENCRYPTED) + In("0.wqz") + "\n",
              Use(ID_MERGE_RECORDINGS, "", addAndLeave));

    ASSERT_TRUE(TestRecording({.seconds = 0.01, .rate = 1000, .sampleRate = 0}).Write(In("fast.wqz")));
    // These are five pictures of 100 seconds, while the other recording has ten of 1 ms. At 1000 a
    // second, the long ones need 500,000 frames, so the sum is 500,010 and exceeds the limit of
    // 262,144.
    ASSERT_TRUE(TestRecording({.seconds = 500, .rate = 0.01f, .sampleRate = 0}).Write(In("long.wqz")));
    choices = {{In("fast.wqz"), In("long.wqz")}};
    EXPECT_EQ(Said(IDS_MERGE_FAILED) + Format(LoadText(IDS_MERGED_TOO_LONG).c_str(), 500'010, 262'144) + "\n",
              Use(ID_MERGE_RECORDINGS, "", addAndLeave));

    // 1200 << 20 is 1200 MiB in bytes, which still fits into an int. Together the files have 2400
    // MiB, or 2.34 GiB, which the message shows as 2.3.
    for (const char* name : {"100.wqz", "200.wqz"}) Enlarge(In(name), 1200 << 20);
    choices = {{In("100.wqz"), In("200.wqz")}};
    EXPECT_EQ(Format(LoadText(IDS_MERGED_TOO_LARGE).c_str(), 2.3) + "\n",
              Use(ID_MERGE_RECORDINGS, "", addAndLeave));
}

TEST_F(Cutting, MergesFilms)
{
    // The last number is the width of the second film; the first one has the default width of the
    // clips.
    const std::tuple<int, CString, CString, int> cases[] = {{ID_MERGE_AVI, ".avi", AviOptions, 400},
                                                            {ID_MERGE_AVI, ".avi", ReorderedAvi, 400},
                                                            {ID_MERGE_WMV, ".wmv", WmvOptions, 320}};
    for (int number = 0; const auto& [command, extension, options, secondWidth] : cases) {
        SCOPED_TRACE(options);
        const CString one = In("a" + extension), other = In("b" + extension),
                      all = In(Format("%d", ++number));
        ASSERT_TRUE(TestClip({.seconds = 1, .options = options}).Write(one));
        ASSERT_TRUE(TestClip({.seconds = 1, .width = secondWidth, .firstNumber = 100, .options = options})
                        .Write(other));
        // The target is named without an extension, "1" in the first case, and the film has to
        // become "1.avi".
        choices = {{one, other}, {all}};
        EXPECT_EQ(Said(IDS_MERGED), Use(command, "", AddAndAgree));
        EXPECT_EQ(Counting(0, 24) + Counting(100, 124), NumbersIn(all + extension));
        EXPECT_TRUE(AreNear(ClicksIn(all + extension), {500, 1500}, 60));
    }
}

TEST_F(Cutting, MergedFilmsKeepAllSoundsAsLoudAsTheyWere)
{
    // Gives both channels the same sine wave at half of the full amplitude, for one second.
    const auto tone = [](int hertz) {
        return Format("-f lavfi -i \"aevalsrc=0.5*sin(2*PI*%d*t)|0.5*sin(2*PI*%d*t):s=44100:d=1\" ", hertz,
                      hertz);
    };
    const CString pictures = "-f lavfi -i testsrc2=s=320x180:r=25:d=1 ";
    // The first film has one mono sound, the second has two stereo sounds of different pitch. The
    // merged film has to change the one and mix the others.
    ASSERT_EQ(0, RunFFmpeg(pictures + tone(500) + "-ac 1 " + AviOptions + " \"" + In("a.avi") + "\""));
    ASSERT_EQ(0, RunFFmpeg(pictures + tone(500) + tone(2000) + "-map 0 -map 1 -map 2 -ac 2 " + AviOptions +
                           " \"" + In("b.avi") + "\""));
    choices = {{In("a.avi"), In("b.avi")}, {In("all")}};
    EXPECT_EQ(Said(IDS_MERGED), Use(ID_MERGE_AVI, "", AddAndAgree));
    ASSERT_EQ(0, RunFFmpeg("-i \"" + In("all.avi") + "\" -vn -ar 44100 -f s16le \"" + In("raw") + "\""));
    const CString raw = *ReadWholeFile(In("raw"));
    // Returns the highest sample within a fifth of a second, as a part of the full scale. A stereo
    // frame has 4 bytes, and 44.1 of them make a millisecond: 300 ms begin at frame 13,230, which
    // is byte 52,920.
    const auto loudest = [&](int fromMs) {
        std::vector<int16_t> part(44100 / 5 * 2);
        std::memcpy(part.data(), &raw[size_t(fromMs) * 441 / 10 * 4], part.size() * 2);
        return std::ranges::max(part) / 32768.0;
    };
    // The mono sound must keep its 0.5 when it is spread over two channels.
    EXPECT_NEAR(0.5, loudest(300), 0.05);
    // 1300 ms lies in the second film, where two waves of 0.5 add up to nearly the full scale.
    // Their average would reach only about half of it.
    EXPECT_NEAR(1, loudest(1300), 0.1);
}

TEST_F(Cutting, ReportsADamagedSource)
{
    // The damage is in the sound, or in the pictures if there is no sound.
    const std::tuple<CString, int, int> cases[] = {{".wqz", ID_MERGE_RECORDINGS, 44100},
                                                   {".wqz", ID_MERGE_RECORDINGS, 0},
                                                   {".avi", ID_MERGE_AVI, 44100},
                                                   {".wmv", ID_MERGE_WMV, 44100}};
    for (const auto& [extension, merge, sampleRate] : cases) {
        SCOPED_TRACE(extension + Format(" %d", sampleRate));
        const CString whole = In("a" + extension), damaged = In("b" + extension),
                      target = In("c" + extension);
        const CString& options = extension == ".avi" ? AviOptions : WmvOptions;
        ASSERT_TRUE(extension == ".wqz"
                        ? TestRecording({.sampleRate = sampleRate, .codec = Mp3Sound}).Write(whole)
                        : TestClip{.options = options}.Write(whole));
        CString bytes = *ReadWholeFile(whole);
        // In a recording, the index is followed by the pictures and the sound.
        const size_t start = extension == ".wqz" ? 1 << 20 : 0, size = bytes.size() - start;
        // Fills an eighth of the data with zeros from the middle on and keeps the length. The
        // damage covers 50 to 62.5 percent, so it lies inside the cut from 10 to 90 and outside
        // the one from 2 to 6.
        ASSERT_TRUE(ReplaceWholeFile(damaged, bytes.replace(start + size / 2, size / 8, size / 8, '\0')));
        choices = {{target}};
        EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_TRUNCATE_SELECTED, damaged, Truncating(10, 90)));
        choices = {{target}};
        EXPECT_EQ(Said(IDS_TRUNCATED), Use(ID_TRUNCATE_SELECTED, damaged, Truncating(2, 6)))
            << "that part is whole";
        // The whole film comes first, so damage in a later source has to be noticed, too.
        choices = {{whole, damaged}, {target}};
        EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(merge, "", AddAndAgree));
    }
}

TEST_F(Cutting, ReportsDamageInsidePictures)
{
    const CString whole = In("a.wmv"), damaged = In("b.wmv");
    // The noise makes the pictures hard to compress, so they fill most of the file and the damage
    // in its middle hits them. A key frame comes at least every 25 pictures.
    ASSERT_TRUE(TestClip{.options = "-c:v wmv2 -q:v 2 -g 25 -vf noise=alls=20 -b:a 128k"}.Write(whole));
    CString bytes = *ReadWholeFile(whole);
    // Alters bytes in a fixed pattern, so each run tests the same damage, and keeps the length of
    // the file.
    for (int i = 0; i < 300; ++i) bytes[bytes.size() / 2 + i] ^= char(i * 89 + 77);
    ASSERT_TRUE(ReplaceWholeFile(damaged, bytes));
    choices = {{In("c.wmv")}};
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_TRUNCATE_SELECTED, damaged, Truncating(10, 90)));
    choices = {{In("c.wmv")}};
    EXPECT_EQ(Said(IDS_TRUNCATED), Use(ID_TRUNCATE_SELECTED, damaged, Truncating(2, 6)))
        << "that part is whole";
    choices = {{whole, damaged}, {In("c.wmv")}};
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_MERGE_WMV, "", AddAndAgree));
    // The whole film is merged with itself and gives no report, so the noise alone doesn't count
    // as damage.
    choices = {{whole, whole}, {In("c.wmv")}};
    EXPECT_EQ(Said(IDS_MERGED), Use(ID_MERGE_WMV, "", AddAndAgree));
}

TEST_F(Cutting, ReportsATruncatedSource)
{
    const CString one = In("a.avi"), other = In("b.avi");
    ASSERT_TRUE(TestClip({.seconds = 3, .options = AviOptions}).Write(one));
    // The second film is the first half of the other's bytes, so its header promises more than the
    // file holds.
    ASSERT_TRUE(ReplaceWholeFile(other, ReadWholeFile(one)->substr(0, GetFileSizeByName(one) / 2)));
    choices = {{one, other}, {In("all")}};
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_MERGE_AVI, "", AddAndAgree));
}
