/*
 * Checks what happens to a recording once it is finished. CompleteRecording turns the recorded
 * files into the chosen format, and ObeyPreviewer then carries out an answer whose first line is a
 * number and whose second line may be a target: 1 passes the files to the editor, 2 saves them
 * under the target, and 3 deletes them. It returns the files that remain in use, joined into one
 * text, or an empty text after a deletion. The tests compare this text, the names left in the
 * folder and the collected messages. Several of them slow down, block or fill the disk meanwhile.
 */
#include "recorder/app/afterrecording.h"

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/sharedblock.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "recfile/recordingwriter.h"
#include "recorder/settings/outputformat.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/fulldisk.h"
#include "tests/support/heldfolder.h"
#include "tests/support/otherprogram.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

TEST(AfterRecording, TheAnswerOfThePreviewerIsApplied)
{
    // The first five cases leave the recording as it is: no answer, the editor, an unknown answer,
    // no target, and the recording itself as target in other letters.
    const struct
    {
        const char *answer, *target, *handedBack, *files, *message;
    } cases[] = {{"", "", "take.wqz", "old.avi take.wqz", ""},
                 {"1", "", "take.wqz", "old.avi take.wqz", ""},
                 {"\x7F 33 three", "new.wqz", "take.wqz", "old.avi take.wqz", ""},
                 {"2", "", "take.wqz", "old.avi take.wqz", ""},
                 {"2", "TAKE.wqz", "take.wqz", "old.avi take.wqz", ""},
                 {"2", "Grüße.mp4", "Grüße.mp4", "Grüße.mp4 old.avi take.wqz", ""},
                 {"2", "old.avi", "old.avi", "old.avi take.wqz", ""},
                 {"2", "new.doc", "take.wqz", "old.avi take.wqz", "The conversion failed"},
                 {"3", "", "", "old.avi", ""}};
    CaptureFixture fixture;
    fixture.Start();
    fixture.Pass(4);
    // Recorded once. Each case writes these bytes again, because the answers may delete or replace
    // files.
    const CString recording = fixture.Finish().files.at(0), bytes = *ReadWholeFile(recording);
    const CString folder = fixture.settings.outputFolder + "\\";
    for (const auto& one : cases) {
        SCOPED_TRACE(CString(one.answer) + " " + one.target);
        EmptyFolder(fixture.settings.outputFolder);
        EXPECT_TRUE(ReplaceWholeFile(recording, bytes));
        EXPECT_TRUE(WriteTextToFile(folder + "old.avi", "old"));
        fixture.recorder.messages.clear();

        // The slow disk lasts just for the call. It is optional so that it can end before the
        // folder is inspected.
        std::optional<SlowFolder> disk(folder);
        // With a target the answer has two lines, such as "2", then the full path, each ended by a
        // line break.
        const CString result = ObeyPreviewer(
            nullptr, {recording}, one.answer + (*one.target ? "\r\n" + folder + one.target + "\r\n" : ""));
        disk.reset();
        EXPECT_EQ(GetFileNameOfPath(result), one.handedBack);
        EXPECT_EQ(NamesIn(fixture.settings.outputFolder), one.files);
        // A wanted message is compared only by its beginning. Without one, up to 99 characters are
        // taken, so any message at all makes the test fail.
        EXPECT_EQ(fixture.recorder.messages.substr(0, *one.message ? strlen(one.message) : 99), one.message);
        // The older film may change only if it was itself the target.
        EXPECT_EQ(ReadTextFile(folder + "old.avi") == "old", result != folder + "old.avi");
        if (!result.empty()) {
            EXPECT_EQ(NumbersIn(result), Counting(0, 4));
        }
    }
}

TEST(AfterRecording, DeletingASplitRecordingLeavesNothing)
{
    CaptureFixture fixture;
    fixture.settings.splitBySize = true;
    // With 0 the recorder begins a new file after each frame, so two frames are enough for three
    // parts.
    fixture.settings.splitValue = 0; // after every frame
    fixture.Start();
    fixture.Pass(2);
    const CString folder = fixture.settings.outputFolder;
    const CStringArray files = CompleteRecording(nullptr, fixture.Finish(), OutputFormat::Wqz);
    ASSERT_EQ(NamesIn(folder), "take.wqz take_2.wqz take_3.wqz");
    for (const char* name :
         {"\\take_webcam.mp4", "\\take_webcam_2.mp4", "\\take.wqz.marks.txt", "\\take_4.wqz"})
        ASSERT_TRUE(WriteTextToFile(folder + name, "film"));
    // The webcam films and the marks go together with the parts. take_4.wqz fits the series by its
    // name but isn't among the files, so it has to stay.
    EXPECT_EQ(ObeyPreviewer(nullptr, files, "3"), "");
    EXPECT_EQ(NamesIn(folder), "take_4.wqz") << "another recording";
}

TEST(AfterRecording, ADeletionThatIsCancelledKeepsTheRecording)
{
    const QuietRecorder recorder;
    const TestFolder folder;
    for (const char* name : {"take.wqz", "take.wqz.marks.txt", "take_webcam.mp4"})
        ASSERT_TRUE(WriteTextToFile(folder.path + "\\" + name, "film"));
    // Holds up the deletion, so that it takes long enough for the progress window to come up.
    HeldFolder disk(folder.path);
    // Cancels as soon as the window would be shown, as a user does.
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    const CString recording = folder.path + "\\take.wqz";
    // After cancelling, the recording is handed back as if nothing had been asked.
    EXPECT_EQ(ObeyPreviewer(nullptr, {recording}, "3"), recording);
    disk.Release();
    // The cancelled work may still run on its thread when ObeyPreviewer returns. Waiting for it
    // makes sure that it doesn't delete anything afterwards.
    CThread::JoinReleased(INFINITE);
    EXPECT_EQ(NamesIn(folder.path), "take.wqz take.wqz.marks.txt take_webcam.mp4");
    EXPECT_EQ(recorder.messages, "");
}

TEST(AfterRecording, DeletingARecordingWaitsForAVirusScanner)
{
    const QuietRecorder recorder;
    const TestFolder folder;
    const CString recording = folder.path + "\\take.wqz", film = folder.path + "\\take_webcam.mp4";
    for (const CString& file : {recording, film}) ASSERT_TRUE(WriteTextToFile(file, "film"));
    // The film is held only for a time. The deletion has to try again instead of giving up or
    // reporting an error.
    const OtherProgram scanner = OtherProgram::Holding(film, Sharing::Player, 300);
    EXPECT_EQ(ObeyPreviewer(nullptr, {recording}, "3"), "");
    // Both texts have to be empty: no file is left and no message was shown.
    EXPECT_EQ(NamesIn(folder.path) + recorder.messages, "");
}

TEST(AfterRecording, AllPartsOfASplitRecordingAreUsed)
{
    CaptureFixture fixture;
    // The name ends in an underscore and digits, like the name of a part, which must not be
    // confused with a part number.
    fixture.name = "2026-12-28_120000";
    fixture.settings.splitBySize = true;
    fixture.settings.splitValue = 0; // after every frame
    fixture.Start();
    fixture.Pass(14);
    const CStringArray files = CompleteRecording(nullptr, fixture.Finish(), OutputFormat::Wqz);
    ASSERT_EQ(files.size(), 15u);
    const CString folder = fixture.settings.outputFolder + "\\";
    EXPECT_EQ(PartsOf(files.front()), files);
    // Parts are searched from the given file onwards, so the last one yields only itself.
    EXPECT_EQ(PartsOf(files.back()), CStringArray{files.back()});
    EXPECT_EQ(ObeyPreviewer(nullptr, files, "1"), FilesForEditor(files));
    ASSERT_TRUE(WriteTextToFile(folder + "2026-12-28_120000_webcam.mp4", "face"));
    // The one additional file is the webcam film.
    EXPECT_EQ(FilesOfRecording(files.front()).size(), files.size() + 1);

    const CString film = folder + "lesson.mp4";
    // A film joins all parts into one file, so the numbers have to run on without a gap from part
    // to part.
    EXPECT_EQ(ObeyPreviewer(nullptr, files, "2\r\n" + film), film);
    EXPECT_EQ(NumbersIn(film), Counting(0, 14));
    EXPECT_TRUE(AreNear(ClicksIn(film), {500}, 15));
    // Flash movies aren't joined: each part gives a movie, and the second gets a number. The
    // numbering starts anew, although parts 4 and 5 were given.
    const CString movies = ObeyPreviewer(nullptr, {files[3], files[4]}, "2\r\n" + folder + "lesson.swf");
    EXPECT_EQ(movies, folder + "lesson.swf | " + folder + "lesson_2.swf");
}

TEST(AfterRecording, PartsBelongTogetherAfterTheyWereRenamed)
{
    const TestFolder folder;
    CStringArray files;
    // Only a part with MaxFrames can have been split because it was full. Tour_2 has one frame, so
    // the recording ends there, and Tour_3 must be something else.
    for (const auto& [name, frames] :
         {std::pair("Tour.wqz", RecordingWriter::MaxFrames), {"Tour_2.wqz", 1}, {"Tour_3.wqz", 1}}) {
        files.push_back(folder.path + "\\" + name);
        RecordingWriter writer;
        ASSERT_TRUE(writer.Open(RecordingParams(files.back(), 8, 8, 60)));
        // Repeats of a tiny picture keep the file with the most frames small and quick to write.
        for (int frame = 0; frame < frames; ++frame) writer.AddRepeat();
        ASSERT_TRUE(writer.Close());
    }
    EXPECT_EQ(PartsOf(files[0]), (CStringArray{files[0], files[1]})) << "the last one is another take";
    EXPECT_EQ(PartsOf(files[1]), CStringArray{files[1]});
}

// The name of a file doesn't tell whether it is a part or another take.
TEST(AfterRecording, ARecordingThatWasSplitByTimeKeepsItsPartsUnderANewName)
{
    for (const OutputFormatInfo& info : OutputFormats) {
        if (!info.isEncoded && info.format != OutputFormat::Wqz) continue;
        if (info.format == OutputFormat::ThreeGp) continue; // It can't store the name.
        SCOPED_TRACE(info.key);
        const TestFolder renamed;
        // Makes a recording under the name of its moment and moves its parts to names that begin
        // with another one. Only what is stored in the files can then tell which belong together.
        const auto record = [&](const char* moment, int parts, const char* first) {
            CaptureFixture fixture(info.format);
            fixture.name = moment;
            fixture.settings.splitBySize = true;
            fixture.settings.splitValue = 0; // after every frame
            fixture.Start();
            fixture.Pass(parts - 1);
            CString name = renamed.path + "\\" + first + info.extension;
            // The first part takes the plain name; the following ones get numbers from 2 on.
            for (int number = 2; const CString& file : fixture.Finish().files) {
                EXPECT_TRUE(MoveOver(file, name));
                name = NameOfPart(renamed.path + "\\" + first + info.extension, number++);
            }
        };
        record("2026-12-28_120000", 3, "Tour");
        // By its name this file would be the fourth part of Tour. It comes from another recording
        // and must not be added to it.
        record("2026-12-28_130000", 2, "Tour_4");
        const CString first = renamed.path + "\\Tour" + info.extension;
        EXPECT_EQ(PartsOf(first), (CStringArray{first, NameOfPart(first, 2), NameOfPart(first, 3)}));
    }
}

TEST(AfterRecording, TheWebcamFilmBelongsToWhatTheEditorGets)
{
    CaptureFixture fixture;
    fixture.settings.splitBySize = true;
    fixture.settings.splitValue = 0; // after every frame
    fixture.Start();
    fixture.Pass(1);
    const CStringArray files = fixture.Finish().files;
    const CString folder = fixture.settings.outputFolder;
    CString film = folder + "\\take_webcam.mp4";
    ASSERT_TRUE(WriteTextToFile(film, "face") &&
                WriteTextToFile(folder + "\\take_webcam_2.mp4", "further part"));
    const CString target = folder + "\\Tour.wqz";
    // The film is passed by its address, because its path changes along with the name of the
    // recording.
    EXPECT_EQ(ObeyPreviewer(nullptr, files, "2\r\n" + target, &film),
              target + " | " + folder + "\\Tour_2.wqz");
    EXPECT_EQ(film, folder + "\\Tour_webcam.mp4");
    EXPECT_EQ(ReadTextFile(film), "face");
    EXPECT_EQ(ReadTextFile(folder + "\\Tour_webcam_2.mp4"), "further part");
    // Saving under a new name copies: the four old files are still there.
    EXPECT_EQ(NamesIn(folder), "Tour.wqz Tour_2.wqz Tour_webcam.mp4 Tour_webcam_2.mp4 "
                               "take.wqz take_2.wqz take_webcam.mp4 take_webcam_2.mp4");
}

TEST(AfterRecording, AnOlderWebcamFilmDoesntJoinTheRecordingThatReplacesItsOwn)
{
    CaptureFixture fixture;
    fixture.Start();
    fixture.Pass(1);
    const CStringArray files = fixture.Finish().files;
    const CString folder = fixture.settings.outputFolder, target = folder + "\\Tour.wqz";
    // The older recording has also been converted.
    for (const char* name : {"\\Tour.wqz", "\\Tour.mp4", "\\Tour_webcam.mp4", "\\Tour_webcam_2.mp4"})
        ASSERT_TRUE(WriteTextToFile(folder + name, "older"));
    CString film = folder + "\\take_webcam.mp4";
    ASSERT_TRUE(WriteTextToFile(film, "face"));
    // Agrees to the question whether the existing recording is to be replaced.
    fixture.recorder.answer = IDYES;
    EXPECT_EQ(ObeyPreviewer(nullptr, files, "2\r\n" + target, &film), target);
    EXPECT_EQ(film, folder + "\\Tour_webcam.mp4");
    EXPECT_EQ(ReadTextFile(film), "face");
    // The older film had the name that the new one needs. It is moved aside and not overwritten,
    // since Tour.mp4 may still use it.
    const CString aside = folder + "\\Tour_webcam (2).mp4";
    EXPECT_EQ(ReadTextFile(aside), "older");
    // The user is told of both: where the older film went, and which other file shared it.
    for (const CString& told :
         {SaidAside(film, aside), Said(IDS_SHARED_WEBCAM_FILM) + folder + "\\Tour.mp4\n"})
        EXPECT_NE(fixture.recorder.messages.find(told), CString::npos) << fixture.recorder.messages;
    // None of the older films may be counted as belonging to the new recording.
    EXPECT_EQ(FilesOfRecording(target), (CStringArray{target, film}));
}

// Only a file that was made from it has the same name. If the new one has no webcam film, it may be such a
// file.
TEST(AfterRecording, ARecordingThatNobodyReplacesKeepsItsWebcamFilm)
{
    const struct
    {
        const char *made, *face;
    } cases[] = {{"Tour (2).mp4", "the new face"}, {"Tour.mp4", ""}};
    // Tour.avi is the owner of Tour_webcam.mp4. A new recording with a film of its own has to move
    // to "Tour (2)", so that both films find their recordings. One without a film keeps the wanted
    // name.
    for (const auto& [made, face] : cases) {
        SCOPED_TRACE(made);
        CaptureFixture fixture;
        fixture.Start();
        fixture.Pass(1);
        const CStringArray files = fixture.Finish().files;
        const CString folder = fixture.settings.outputFolder + "\\", older = folder + "Tour.avi";
        for (const CString& file : {older, folder + "Tour_webcam.mp4"})
            ASSERT_TRUE(WriteTextToFile(file, "older"));
        // An empty path means that no webcam film was made, and it has to stay empty.
        CString film = *face ? folder + "take_webcam.mp4" : "";
        ASSERT_TRUE(!*face || WriteTextToFile(film, face));
        EXPECT_EQ(ObeyPreviewer(nullptr, files, "2\r\n" + folder + "Tour.mp4", &film), folder + made);
        EXPECT_EQ(film, *face ? folder + "Tour (2)_webcam.mp4" : "");
        EXPECT_EQ(ReadTextFile(film), face);
        EXPECT_EQ(ReadTextFile(folder + "Tour_webcam.mp4"), "older");
        // The first message gives the changed name. The second warns that the webcam film beside
        // the new file belongs to the older recording.
        EXPECT_EQ(fixture.recorder.messages, *face
                                                 ? LoadTextWith(IDS_NAME_OF_OTHER_FILM, folder + made) + "\n"
                                                 : Said(IDS_WEBCAM_FILM_OF_OTHERS) + older + "\n");
    }
}

TEST(AfterRecording, TheUserLearnsWhichFilesTheEditorDidNotGet)
{
    QuietRecorder app;
    SharedBlock editor;
    ASSERT_TRUE(editor.Create());
    CStringArray files;
    // Each path has 3 + 150 + 4 = 157 characters. With separators of three characters, three paths
    // take 477 and four take 637.
    for (const char letter : {'a', 'b', 'c', 'd'}) files.push_back("C:\\" + CString(150, letter) + ".wqz");
    app.HandBack(FilesForEditor(files));
    // The shared block has room for three of the four paths. A path that doesn't fit is left out
    // as a whole, never cut.
    EXPECT_EQ(editor.TakeRecording(), FilesForEditor(std::span(files).first(3)));
    // The user is told the name of the one left out.
    EXPECT_EQ(app.messages, LoadTextWith(IDS_NOT_IN_EDITOR, "\n" + files[3]) + "\n");
}

TEST(AfterRecording, AFilmIsConvertedToTheFormatOfThePreviewer)
{
    const QuietRecorder recorder;
    const CString film = recorder.folder.path + "\\a.mp4", target = recorder.folder.path + "\\b.wmv";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    EXPECT_EQ(ObeyPreviewer(nullptr, {film}, "2\r\n" + target), target);
    EXPECT_EQ(NumbersIn(target), Counting(0, 24));
    EXPECT_EQ(recorder.messages, "");
}

TEST(AfterRecording, AFilmThatManyPlayersCantShowIsReported)
{
    const QuietRecorder recorder;
    const CString film = recorder.folder.path + "\\a.avi", target = recorder.folder.path + "\\b.mp4";
    // 4096 pixels are still accepted without a word; 5120 bring the message. The clip is only 64
    // pixels high, which keeps it quick to encode.
    for (const auto& [width, message] : {std::pair(4096, CString()), {5120, Said(IDS_FILM_TOO_LARGE)}}) {
        ASSERT_TRUE((TestClip{.seconds = 0.2, .width = width, .height = 64}.Write(film)));
        // Removes the film of the former pass, whose existence would change how the target is
        // treated.
        ForceDeleteFile(target);
        // The message is only a warning: the film is made and handed back in both cases.
        EXPECT_EQ(ObeyPreviewer(nullptr, {film}, "2\r\n" + target), target);
        // The messages are never cleared. This works because the first pass has to leave none.
        EXPECT_EQ(recorder.messages, message);
    }
}

TEST(AfterRecording, AConversionThatFillsTheDiskSaysSo)
{
    QuietRecorder recorder;
    const TestFolder folder;
    const CString film = folder.path + "\\a.avi";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    for (const char* name : {"b.mp4", "b.3gp", "b.avi", "b.wmv", "b.flv"}) {
        const CString target = folder.path + "\\" + name, answer = "2\r\n" + target;
        // The first conversion has enough room and shows how large the film becomes.
        EXPECT_EQ(ObeyPreviewer(nullptr, {film}, answer), target);
        const int64_t whole = GetFileSizeByName(target);
        ForceDeleteFile(target);
        // The disk is full at once, halfway, or just before the end. In the last case only the
        // final bytes fail, which may be written as late as when the file is closed.
        for (const int64_t room : {int64_t(0), whole / 2, whole - 100}) {
            SCOPED_TRACE(Format("%s %d", name, int(room)));
            recorder.messages.clear();
            const FullDisk disk(folder.path, room);
            // A failed conversion hands back the film that was to be converted.
            EXPECT_EQ(ObeyPreviewer(nullptr, {film}, answer), film);
            EXPECT_EQ(recorder.messages, Said(IDS_CONVERSION_FAILED) + "The disk is full.\n");
            // Nothing of the incomplete film may remain.
            EXPECT_EQ(NamesIn(folder.path), "a.avi");
        }
    }
}

TEST(AfterRecording, AnMp4RecordingIsNotAdvisedToBecomeOne)
{
    const QuietRecorder recorder;
    for (const char* name : {"a.mp4", "a.wqz"}) {
        const CString file = recorder.folder.path + "\\" + name;
        EXPECT_TRUE(WriteTextToFile(file, "any film"));
        // With 50 missed frames beside 100 recorded ones, both calls report a loss, but only the
        // recording that isn't an MP4 yet may get the advice.
        CompleteRecording(nullptr, {.files = {file}, .frames = 100, .missedFrames = 50}, OutputFormat::Wqz);
    }
    const CString& messages = recorder.messages;
    // The first and the last place are the same, so "MP4" doesn't occur twice. The next line wants
    // it after the first line break, thus not in the message for a.mp4, which came first.
    EXPECT_EQ(messages.find("MP4"), messages.rfind("MP4")) << messages;
    EXPECT_GT(messages.find("MP4"), messages.find('\n')) << messages;
}

TEST(AfterRecording, TheLostSoundOfAFlashMovieIsReported)
{
    const QuietRecorder recorder;
    const CString recording = recorder.folder.path + "\\a.wqz", target = recorder.folder.path + "\\a.swf";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(recording));
    const SlowFolder disk(recorder.folder.path);
    // The movie is made in spite of the message.
    EXPECT_EQ(ObeyPreviewer(nullptr, {recording}, "2\r\n" + target), target);
    EXPECT_EQ(recorder.messages, Said(IDS_SWF_HAS_NO_SOUND));
}

TEST(AfterRecording, ARecordingOnASlowDiskBecomesAFlashMovie)
{
    QuietRecorder recorder;
    const CString recording = recorder.folder.path + "\\a.wqz", target = recorder.folder.path + "\\a.swf";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(recording));
    std::optional<SlowFolder> disk(recorder.folder.path);
    EXPECT_EQ(CompleteRecording(nullptr, {.files = {recording}}, OutputFormat::Swf), CStringArray{target});
    // The second message names the recording that is kept for its sound.
    EXPECT_EQ(recorder.messages,
              Said(IDS_SWF_HAS_NO_SOUND) + LoadTextWith(IDS_SOUND_IS_KEPT, recording) + "\n");
    // The slow disk ends here, before the files are looked at.
    disk.reset();
    EXPECT_TRUE(FileExists(recording)) << "only this file has the voice";
    const CString silent = recorder.folder.path + "\\b.wqz";
    ASSERT_TRUE((TestRecording{.seconds = 1, .sampleRate = 0}.Write(silent)));
    // Even a recording without sound stays beside its movie.
    EXPECT_EQ(CompleteRecording(nullptr, {.files = {silent}}, OutputFormat::Swf),
              CStringArray{recorder.folder.path + "\\b.swf"});
    EXPECT_TRUE(FileExists(silent)) << "only this file is sharp and can be edited";
    EXPECT_TRUE(FileExists(target));
}

// The movies themselves are silent.
TEST(AfterRecording, AFlashMovieIsConvertedFromTheRecordingWithTheSound)
{
    const QuietRecorder recorder;
    const CString folder = recorder.folder.path + "\\", film = folder + "take.mp4";
    const CStringArray recordings{folder + "take.wqz", folder + "take_2.wqz"};
    // exchange() returns 0 for the first part and leaves 25 for the second, so the numbers run on
    // from part to part.
    for (int first = 0; const CString& part : recordings)
        ASSERT_TRUE((TestRecording{.seconds = 1, .firstNumber = std::exchange(first, 25)}.Write(part)));
    const CStringArray movies = CompleteRecording(nullptr, {.files = recordings}, OutputFormat::Swf);
    ASSERT_EQ(movies, (CStringArray{folder + "take.swf", folder + "take_2.swf"}));
    // The movies are given, but the film has to be made from the recordings beside them.
    EXPECT_EQ(ObeyPreviewer(nullptr, movies, "2\r\n" + film), film);
    EXPECT_EQ(NumbersIn(film), Counting(0, 49));
    // One click from each part proves that the sound came from the recordings, as the movies have
    // none.
    EXPECT_EQ(ClicksIn(film).size(), 2u);
}

TEST(AfterRecording, ARecordingOutlivesAProgramThatAVirusScannerRemoves)
{
    // gone.exe is never written, so it stands for a new file that has been removed. The original
    // may go only if all new files exist. An empty text means that the user has deleted them.
    for (const auto& [files, left, message] : {std::tuple("take.exe", "take.exe", false),
                                               {"gone.exe", "take.exe take.wqz", true},
                                               {"take.exe | gone.exe", "take.exe take.wqz", true},
                                               {"", "take.exe", false}}) {
        SCOPED_TRACE(files);
        const QuietRecorder recorder;
        const TestFolder folder;
        const CString original = folder.path + "\\take.wqz";
        for (const char* name : {"\\take.wqz", "\\take.exe"})
            ASSERT_TRUE(WriteTextToFile(folder.path + name, "recording"));
        CStringArray made = SplitString(files, BetweenFiles);
        for (CString& file : made) file = folder.path + "\\" + file;
        const CString kept = *files ? FilesForEditor(made) : "";
        // If a new file is missing, the original is handed back instead, even when another one
        // still exists.
        EXPECT_EQ(DropOriginals(kept, {original}, OutputFormat::Exe), message ? original : kept);
        EXPECT_EQ(NamesIn(folder.path), left);
        EXPECT_EQ(recorder.messages, message ? LoadTextWith(IDS_NEW_FILE_REMOVED, original) + "\n" : "");
    }
}

TEST(AfterRecording, DeleteAsksAboutTheRecordingOfAFlashMovie)
{
    // The answer 0 stands for no question at all: the original of a program is deleted silently,
    // but that of a Flash movie only after a yes.
    for (const auto& [format, answer] :
         {std::pair(OutputFormat::Exe, 0), {OutputFormat::Swf, IDYES}, {OutputFormat::Swf, IDNO}}) {
        QuietRecorder recorder;
        recorder.answer = answer;
        const CString original = recorder.folder.path + "\\take.wqz";
        ASSERT_TRUE(WriteTextToFile(original, "recording"));
        // The empty text says that the new file was deleted, so nothing is handed back, whatever
        // the user answers about the original.
        EXPECT_EQ(DropOriginals("", {original}, format), "");
        EXPECT_EQ(FileExists(original), answer == IDNO) << "only this file has the voice";
        EXPECT_EQ(recorder.messages, answer ? LoadTextWith(IDS_DELETE_ORIGINAL, original) + "\n" : "");
    }
}

TEST(AfterRecording, ANewFileThatIsRemovedDuringAMessageIsReported)
{
    // Deletes the new file while a message is open. A check made only before the message would
    // miss this and hand back a file that no longer exists.
    struct ScannedRecorder : QuietRecorder
    {
        int DoMessageBox(const CString& text, UINT type) override
        {
            ForceDeleteFile(made);
            return QuietRecorder::DoMessageBox(text, type);
        }
        CString made;
    } recorder;
    const CString recording = recorder.folder.path + "\\take.wqz";
    recorder.made = recorder.folder.path + "\\take.swf";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(recording));
    EXPECT_EQ(CompleteRecording(nullptr, {.files = {recording}}, OutputFormat::Swf), CStringArray{recording});
    // The order matters: the report of the removed file comes after the messages during which it
    // vanished.
    EXPECT_EQ(recorder.messages, Said(IDS_SWF_HAS_NO_SOUND) + LoadTextWith(IDS_SOUND_IS_KEPT, recording) +
                                     "\n" + LoadTextWith(IDS_NEW_FILE_REMOVED, recording) + "\n");
}

TEST(AfterRecording, AnUnfinishedPartIsLeftToTheNextStart)
{
    // The second file still has the name of an unfinished one, between two finished parts.
    for (const auto& [format, first, unfinished, last] :
         {std::tuple(OutputFormat::Mp4, "\\take.mp4", "\\take_2.part.mkv", "\\take_3.mp4"),
          {OutputFormat::Exe, "\\take.exe", "\\take_2.wqz.part", "\\take_3.exe"}}) {
        SCOPED_TRACE(unfinished);
        const QuietRecorder recorder;
        const TestFolder folder;
        CStringArray files;
        for (const char* name : {first, unfinished, last}) {
            files.push_back(folder.path + name);
            ASSERT_TRUE(WriteTextToFile(files.back(), "recording"));
        }
        const CStringArray finished{files[0], files[2]};
        // The unfinished part is left out of the result, but the one after it is still included.
        EXPECT_EQ(CompleteRecording(nullptr, {.files = files}, format), finished);
        // Passing it as an original must not delete it either, because the next start still has to
        // finish it.
        EXPECT_EQ(DropOriginals(FilesForEditor(finished), {files[1]}, OutputFormat::Exe),
                  FilesForEditor(finished));
        EXPECT_TRUE(FileExists(files[1]));
    }
}

TEST(AfterRecording, ARecordingThatCannotBeConvertedIsKept)
{
    CaptureFixture fixture(OutputFormat::Exe); // the test's folder contains no player
    fixture.Start();
    fixture.Pass(4);
    // The conversion fails, so the result names the recording itself, under its normal name.
    const CString kept = CompleteRecording(nullptr, fixture.Finish(), OutputFormat::Exe).at(0);
    EXPECT_EQ(NamesIn(fixture.settings.outputFolder), "take.wqz");
    EXPECT_EQ(fixture.recorder.messages,
              "The EXE file could not be made. The recording was saved as " + kept + "\n");
}
