/*
 * Runs the recorder's file commands (renaming, converting, encrypting, changing texts) through
 * their real dialogs and checks both the messages and the files left on the disk. A typical test
 * prepares files, puts the targets to be picked into choices, and calls Use with a command, a file
 * and, where dialogs appear, a callback that operates them. Use returns the messages joined in the
 * order they appeared, so one comparison covers a whole chain of refused and accepted inputs. A
 * command that made or renamed a file leaves its path in result, which the next Use can replace.
 * Pictures carry numbers and the sound has clicks, which shows whether the content survived.
 */
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "playback/resource.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/editing/selfplayingexe.h"
#include "recfile/recordingreader.h"
#include "recorder/settings/resource.h"
#include "recorder/tools/help/usagetipsdialog.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/wmv/resource.h"
#include "spare/recfile/headerprotection.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/fulldisk.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/media.h"
#include "tests/support/otherprogram.h"
#include "tests/support/picture.h"

namespace {

struct FileTools : ToolTest
{
    // The path is initialised before this body runs although it is declared below it, because
    // member initialisers precede the constructor body. Two seconds of recording yield the fifty
    // pictures 0 to 49 that many tests count, so another length here would break them.
    FileTools() { EXPECT_TRUE(TestRecording{.seconds = 2}.Write(path)); }

    const CString path = In("take.wqz");
};

// Answers a dialog once for each text. A refused text leaves a dialog with the same field to be
// used, so the next round finds it again by editId. The last text must therefore be accepted, or
// the caller has to cancel the dialog itself.
void Enter(int editId, const CStringArray& texts)
{
    for (const CString& text : texts) {
        const UsedDialog dialog(editId);
        dialog.Type(editId, text);
        dialog.Press(IDOK);
    }
}

} // namespace

TEST_F(FileTools, EachReportsAMissingSelection)
{
    // From here on the recording has a password, which the four cases using path rely on. The film
    // is only the text "RIFF", so it has a fitting name but no readable content.
    ASSERT_TRUE(ReplaceWholeFile(In("film.avi"), "RIFF") && ProtectRecording(path, "pw"));
    const std::tuple<int, CString, int> cases[] = {
        {ID_RENAME, "", IDS_SELECT_AN_ITEM},
        {ID_RENAME, In("gone.wqz"), IDS_FILE_MISSING},
        {ID_ENCRYPT, In("film.avi"), IDS_SELECT_A_RECORDING},
        {ID_ENCRYPT, path, IDS_ALREADY_ENCRYPTED},
        {ID_CONVERT_TO_MP4, path, IDS_RECORDING_IS_ENCRYPTED},
        {ID_TRUNCATE_SELECTED, path, IDS_RECORDING_IS_ENCRYPTED},
        {ID_TRUNCATE_SELECTED, In("film.avi"), IDS_FILE_UNREADABLE},
        {ID_DUB_AVI, In("film.avi"), IDS_FILE_UNREADABLE}};
    for (const auto& [command, file, text] : cases) EXPECT_EQ(Said(text), Use(command, file)) << command;
    // Before this, encrypting the same film said that it isn't a recording. While a handle without
    // sharing is open, its content can't be examined, and the answer has to be that it can't be
    // read now.
    const CHandle held = OpenFileHandle(In("film.avi"), GENERIC_READ, 0, OPEN_EXISTING);
    EXPECT_EQ(Said(IDS_FILE_NOT_READABLE_NOW), Use(ID_ENCRYPT, In("film.avi")));
}

TEST_F(FileTools, RenamesRelatedFilesTooAndReplacesNone)
{
    ASSERT_TRUE(ReplaceWholeFile(In("other.wqz"), "other") && ReplaceWholeFile(MarksFileOf(path), "marks"));
    // Four inputs give three messages: "a:b" has a forbidden character, the two spaces count as no
    // name, and "other" belongs to an existing file. The fourth is accepted without a message,
    // loses its outer spaces and gets the extension back, which gives "Tour ä.wqz".
    EXPECT_EQ("File names cannot contain the following characters: \\/:?<>*\"|\n" + Said(IDS_NAME_NEEDED) +
                  Said(IDS_NAME_TAKEN),
              Use(ID_RENAME, path, [] {
                  UsedDialog(IDC_NEW_NAME).Look("recorder-rename");
                  Enter(IDC_NEW_NAME, {"a:b", "  ", "other", " Tour ä "});
              }));
    EXPECT_EQ(In("Tour ä.wqz"), result);
    EXPECT_EQ(Counting(0, 49), NumbersIn(result));
    // The refused name must not have cost the file that owns it its content.
    EXPECT_EQ("other", ReadWholeFile(In("other.wqz")));
    EXPECT_EQ("marks", ReadWholeFile(MarksFileOf(result)));
}

TEST_F(FileTools, TheWebcamFilmGoesWithTheRecordingAndNotWithAConvertedFilm)
{
    for (const char* name : {"take.mp4", "take_webcam.mp4", "take_webcam_2.mp4"})
        ASSERT_TRUE(ReplaceWholeFile(In(name), "film"));
    // The webcam films share the start of their name with take.mp4 too, but they belong to
    // take.wqz. Renaming the converted film must leave them, or the recording would lose them.
    Use(ID_RENAME, In("take.mp4"), [] { Enter(IDC_NEW_NAME, {"Tour"}); });
    EXPECT_EQ("Tour.mp4 take.wqz take_webcam.mp4 take_webcam_2.mp4", NamesIn(files.path));
    Use(ID_RENAME, path, [] { Enter(IDC_NEW_NAME, {"Walk"}); });
    EXPECT_EQ("Tour.mp4 Walk.wqz Walk_webcam.mp4 Walk_webcam_2.mp4", NamesIn(files.path));
}

TEST_F(FileTools, ARecordingAndItsWebcamFilmKeepTheirNamesTogether)
{
    ASSERT_TRUE(ReplaceWholeFile(In("take_webcam.mp4"), "face"));
    {
        // The player keeps the webcam film from being renamed, so the recording must keep its name
        // as well. The message names the file in the way. The dialog is still there afterwards and
        // has to be cancelled, since Enter only presses OK.
        const OtherProgram player = OtherProgram::Holding(In("take_webcam.mp4"), Sharing::Player);
        EXPECT_EQ(Said(IDS_NOT_RENAMED) + In("take_webcam.mp4") + "\n", Use(ID_RENAME, path, [] {
                      Enter(IDC_NEW_NAME, {"Tour"});
                      UsedDialog(IDC_NEW_NAME).Press(IDCANCEL);
                  }));
        EXPECT_EQ("take.wqz take_webcam.mp4", NamesIn(files.path));
    }
    // Walk.wqz itself would be free. The name still counts as taken, because the webcam film would
    // need Walk_webcam.mp4, which holds something else.
    ASSERT_TRUE(ReplaceWholeFile(In("Walk_webcam.mp4"), "another face"));
    EXPECT_EQ(Said(IDS_NAME_TAKEN) + In("Walk_webcam.mp4") + "\n", Use(ID_RENAME, path, [] {
                  Enter(IDC_NEW_NAME, {"Walk"});
                  UsedDialog(IDC_NEW_NAME).Press(IDCANCEL);
              }));
    ASSERT_TRUE(ForceDeleteFile(In("Walk_webcam.mp4")));
    // With the limit of 300 the same kind of hold must not stop the renaming: both files get the
    // new name, and the callback has no second dialog to cancel.
    const OtherProgram scanner = OtherProgram::Holding(In("take_webcam.mp4"), Sharing::Player, 300);
    Use(ID_RENAME, path, [] { Enter(IDC_NEW_NAME, {"Tour"}); });
    EXPECT_EQ("Tour.wqz Tour_webcam.mp4", NamesIn(files.path));
}

TEST_F(FileTools, AllPartsOfASplitRecordingAreRenamed)
{
    const CString bytes = *ReadWholeFile(path);
    for (const char* name : {"2026-12-28_120000.wqz", "2026-12-28_120000_2.wqz"})
        ASSERT_TRUE(ReplaceWholeFile(In(name), bytes));
    // Only the first part is selected, yet the second follows and keeps its number: "_2" moves
    // behind the new name. The unrelated take.wqz stays.
    Use(ID_RENAME, In("2026-12-28_120000.wqz"), [] { Enter(IDC_NEW_NAME, {"Tour"}); });
    EXPECT_EQ("Tour.wqz Tour_2.wqz take.wqz", NamesIn(files.path));
}

TEST_F(FileTools, ConvertsIntoEveryFilmFormat)
{
    for (const int command : {ID_CONVERT_TO_AVI, ID_CONVERT_TO_MP4, ID_CONVERT_TO_FLV, ID_CONVERT_TO_3GP}) {
        // The target has no extension, so each command has to add its own. That is why four
        // conversions to "film" end as four different files in the list below.
        choices = {{In("film")}};
        EXPECT_EQ(Said(IDS_CONVERTED), Use(command, path));
        SCOPED_TRACE(result);
        EXPECT_EQ(Counting(0, 49), NumbersIn(result));
        // The clicks lie at 500 and 1500 in the two-second recording. MP4 may move them by 3 at
        // most, the other formats by 50.
        EXPECT_TRUE(AreNear(ClicksIn(result), {500, 1500}, command == ID_CONVERT_TO_MP4 ? 3 : 50));
    }
    EXPECT_EQ("film.3gp film.avi film.flv film.mp4 take.wqz", NamesIn(files.path));
}

TEST_F(FileTools, SavesOnlyThePicturesOrTheSound)
{
    const std::pair<const char*, const char*> films[] = {{"film.mp4", "-preset ultrafast"},
                                                         {"film.avi", "-c:v mpeg4 -q:v 2"},
                                                         {"film.wmv", "-c:v wmv2 -q:v 2"},
                                                         {"film.flv", "-c:v flv -q:v 2 -ar 44100"}};
    CStringArray sources{path};
    for (const auto& [name, options] : films)
        ASSERT_TRUE(TestClip({.seconds = 2, .options = options}).Write(sources.emplace_back(In(name))));
    for (const CString& source : sources) {
        SCOPED_TRACE(source);
        // Two targets serve four commands, because the two refused ones must give their message
        // without asking for a target. The order matters: pictures first, then sound.
        choices = {{In("pictures")}, {In("sound")}};
        EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_SAVE_PICTURES, source));
        EXPECT_EQ(Counting(0, 49), NumbersIn(result));
        // A single line means a single stream, so this also proves that no sound was left in the
        // file.
        EXPECT_EQ("codec_type=video\n", Probe(result, "stream=codec_type"));
        EXPECT_EQ(Said(IDS_FILE_HAS_NO_SOUND), Use(ID_SAVE_SOUND, result));
        EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_SAVE_SOUND, source));
        EXPECT_TRUE(AreNear(ClicksIn(result), {500, 1500}, 50));
        EXPECT_EQ("codec_type=audio\n", Probe(result, "stream=codec_type"));
        // A copy is needed because result may change with the next Use, and the path is still used
        // for deleting.
        const CString sound = result;
        EXPECT_EQ(Said(IDS_FILE_HAS_NO_PICTURES), Use(ID_SAVE_PICTURES, sound));
        // By now result no longer names the pictures, so their path is put together from the
        // extension, which both outputs share. Both must go before the next source uses the same
        // two targets.
        ASSERT_TRUE(ForceDeleteFile(sound) && ForceDeleteFile(In("pictures") + GetFileExtension(sound)));
    }
    EXPECT_EQ("film.avi film.flv film.mp4 film.wmv take.wqz", NamesIn(files.path));
}

TEST_F(FileTools, SavesAllSoundsOfAFilmAndTellsWhatIsMissing)
{
    const CString film = In("2026-12-28_120000.mp4"), next = In("2026-12-28_120000_2.mp4");
    ASSERT_TRUE(TestClip({.seconds = 2}).Write(next));
    // Mapping the whole input and then its sound once more gives a film with one picture stream
    // and two equal sound streams. By its name, the input is also the second part of this film.
    ASSERT_EQ(0, RunFFmpeg("-i \"" + next + "\" -map 0 -map 0:a -c copy \"" + film + "\""));
    choices = {{In("sounds")}, {In("part")}};
    // Only the selected part is saved, so the message has to name the other one, whose sound would
    // otherwise be missed silently.
    EXPECT_EQ(Said(IDS_CONVERTED) + Said(IDS_PARTS_ARE_LOST) + next + "\n", Use(ID_SAVE_SOUND, film));
    EXPECT_EQ("codec_type=audio\ncodec_type=audio\n", Probe(result, "stream=codec_type"));
    // Copying doesn't notice damage inside a picture.
    const CString harmed = In("harmed.wmv");
    ASSERT_TRUE(TestClip({.seconds = 2, .options = "-c:v wmv2 -q:v 2 -vf noise=alls=20"}).Write(harmed));
    CString bytes = *ReadWholeFile(harmed);
    // The length stays the same, so only content is harmed. The values start with 77, 166, 255, 88
    // and run through all 256 byte values before they repeat, as 89 is odd. Zero, which changes
    // nothing, thus occurs at most twice in 300 bytes. The file must have about 600 bytes or more
    // for the range to fit behind its middle.
    for (int i = 0; i < 300; ++i) bytes[bytes.size() / 2 + i] ^= char(i * 89 + 77);
    ASSERT_TRUE(ReplaceWholeFile(harmed, bytes));
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_SAVE_PICTURES, harmed));
    // Only the second sound is damaged.
    const CString speech = In("speech.m4a"), both = In("both.mp4");
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i anoisesrc=d=4 \"" + speech + "\""));
    bytes = *ReadWholeFile(speech);
    for (int i = 0; i < 300; ++i) bytes[bytes.size() / 2 + i] ^= char(i * 89 + 77);
    ASSERT_TRUE(ReplaceWholeFile(speech, bytes));
    // Copying takes the harmed sound over without decoding it. The result has good pictures, a
    // good first sound and a damaged second one.
    ASSERT_EQ(0,
              RunFFmpeg("-i \"" + next + "\" -i \"" + speech + "\" -map 0 -map 1 -c copy \"" + both + "\""));
    choices = {{In("pictures")}, {In("speech")}};
    // The damage lies outside the pictures, so saving them must not report it. Saving the sound
    // must, although the first sound is intact.
    EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_SAVE_PICTURES, both));
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_SAVE_SOUND, both));
}

TEST_F(FileTools, AConvertedFilmGetsTheWebcamFilmOfItsRecording)
{
    ASSERT_TRUE(ReplaceWholeFile(In("take_webcam.mp4"), "face"));
    for (const char* name : {"film.mp4", "film_webcam.mp4"}) ASSERT_TRUE(ReplaceWholeFile(In(name), "older"));
    const CString film = In("film_webcam.mp4");
    // The first round finds a foreign film_webcam.mp4 and moves it aside. In the second, the file
    // with that name is already the right one, so nothing is moved and no "(3)" appears. In the
    // third, the name needed is that of the recording's own webcam film, which has to survive.
    for (const auto& [name, aside] :
         {std::pair("film", SaidAside(film, In("film_webcam (2).mp4"))), {"film", ""}, {"take", ""}}) {
        choices = {{In(CString(name) + ".mp4")}};
        EXPECT_EQ(Said(IDS_CONVERTED) + aside, Use(ID_CONVERT_TO_MP4, path));
        EXPECT_EQ("face", ReadWholeFile(In(CString(name) + "_webcam.mp4")));
    }
    EXPECT_EQ("older", ReadWholeFile(In("film_webcam (2).mp4")));
    EXPECT_EQ("film.mp4 film_webcam (2).mp4 film_webcam.mp4 take.mp4 take.wqz take_webcam.mp4",
              NamesIn(files.path));

    // Otherwise, it would keep the access rights of this folder.
    const TestFolder open;
    choices = {{open.path + "\\film.mp4"}};
    EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_CONVERT_TO_MP4, path));
    // Overwrites the four bytes of the webcam film in the other folder. The one beside the
    // recording must still read "face", which proves that they are two separate files.
    ASSERT_TRUE(WriteFileAt(open.path + "\\film_webcam.mp4", "FACE", 4, 0));
    EXPECT_EQ("face", ReadWholeFile(In("take_webcam.mp4"))) << "It is the same file.";

    // Another recording without a webcam film doesn't get this one.
    ASSERT_TRUE(MoveOver(path, In("silent.wqz")));
    choices = {{In("film.mp4")}};
    // The new film.mp4 has no webcam film, so the one left from before would wrongly pass for its
    // own. It is moved aside, to "(3)" because "(2)" is in use, and nothing takes its place.
    EXPECT_EQ(Said(IDS_CONVERTED) + SaidAside(film, In("film_webcam (3).mp4")),
              Use(ID_CONVERT_TO_MP4, In("silent.wqz")));
    EXPECT_FALSE(FileExists(film));
}

TEST_F(FileTools, TellsThatThereWasNoRoomForTheWebcamFilm)
{
    const CString film = In("take_webcam.mp4");
    ASSERT_TRUE(ReplaceWholeFile(film, CString(3'000'000, 'x')));
    const TestFolder other;
    // The converted film fits into 2,000,000 bytes, but the webcam film with its 3,000,000
    // doesn't. The conversion must still count as done, and no partial webcam film may remain in
    // the folder.
    const FullDisk disk(other.path, 2'000'000);
    choices = {{other.path + "\\take.mp4"}};
    EXPECT_EQ(Said(IDS_CONVERTED) + Format(Said(IDS_WEBCAM_FILM_STAYS).c_str(), film.c_str()) +
                  "The disk is full.\n",
              Use(ID_CONVERT_TO_MP4, path));
    EXPECT_EQ("take.mp4", NamesIn(other.path));
}

TEST_F(FileTools, EachPartOfASplitRecordingIsNamedAfterItsConversion)
{
    const CString title = In("2026-12-28_120000");
    for (const char* part : {".wqz", "_2.wqz"})
        ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(title + part));
    // There is one older film more than the recording has parts. The "_3" file isn't overwritten
    // by anything, but it would look like a third part of the new film, so it has to be moved
    // aside like "_2".
    for (const char* part : {".swf", "_2.swf", "_3.swf"})
        ASSERT_TRUE(ReplaceWholeFile(title + part, "older"));
    choices = {{title + ".swf"}};
    EXPECT_EQ(Said(IDS_CONVERTED) +
                  Format(Said(IDS_RECORDING_SPLIT).c_str(), ("\n" + title + "_2.swf").c_str()) +
                  SaidAside(title + "_2.swf", title + "_2 (2).swf") +
                  SaidAside(title + "_3.swf", title + "_3 (2).swf"),
              Use(ID_CONVERT_TO_SWF, title + ".wqz"));
    // Exactly two parts may be found now. A third would mean that an older film had been joined to
    // the new one.
    EXPECT_EQ(PartsOf(title + ".swf"), (CStringArray{title + ".swf", title + "_2.swf"}));
    for (const char* part : {"_2 (2).swf", "_3 (2).swf"}) EXPECT_EQ("older", ReadWholeFile(title + part));
}

TEST_F(FileTools, AnOlderFilmIsOnlyReplacedByAllPartsOfARecording)
{
    const CString title = In("2026-12-28_120000");
    for (const char* part : {".wqz", "_2.wqz"})
        ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(title + part));
    for (const char* part : {".swf", "_2.swf"}) ASSERT_TRUE(ReplaceWholeFile(title + part, "older"));
    const CString second = *ReadWholeFile(title + "_2.wqz"), before = NamesIn(files.path);
    // Both older films must be unchanged after each attempt, whatever the message says, so the
    // check is part of the conversion itself.
    const auto convert = [&] {
        choices = {{title + ".swf"}};
        const CString message = Use(ID_CONVERT_TO_SWF, title + ".wqz");
        for (const char* part : {".swf", "_2.swf"}) EXPECT_EQ("older", ReadWholeFile(title + part));
        return message;
    };
    // The first part can still be converted, and the failure comes with the second. The list of
    // names must equal the earlier one, so the finished first part may not stay behind either.
    ASSERT_TRUE(ReplaceWholeFile(title + "_2.wqz", "damaged"));
    EXPECT_TRUE(convert().starts_with(Said(IDS_CONVERSION_FAILED)));
    EXPECT_EQ(NamesIn(files.path), before);

    ASSERT_TRUE(ReplaceWholeFile(title + "_2.wqz", second));
    // Now the conversion works, but the chosen file can't be replaced. All new parts then get free
    // names with "(2)", including the second, whose older film isn't write-protected. Replacing
    // only that one would mix two films.
    SetFileAttributesW(Wide(title + ".swf").c_str(), FILE_ATTRIBUTE_READONLY);
    const CString message = convert();
    for (const CString& kept : {title + " (2).swf", title + "_2 (2).swf"}) {
        EXPECT_EQ(NumbersIn(kept), Counting(0, 24));
        EXPECT_NE(message.find(kept), CString::npos) << message;
    }
}

TEST_F(FileTools, ChangingOnePartNamesTheOthers)
{
    const CString title = In("2026-12-28_120000");
    for (const char* part : {".wqz", "_2.wqz", "_3.wqz"})
        ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(title + part));
    // The inner function copies the control's number, because it runs after the outer one has
    // returned and its parameter is gone.
    const auto enter = [](int control) { return [=] { Enter(control, {"us"}); }; };
    // The list has the first and third part but not the changed second one, nor take.wqz, which
    // isn't a part of this recording.
    const CString others = Said(IDS_PARTS_NOT_CHANGED) + title + ".wqz\n" + title + "_3.wqz\n";
    EXPECT_EQ(Said(IDS_CHANGED) + others, Use(ID_SET_COPYRIGHT, title + "_2.wqz", enter(IDC_NEW_NAME)));
    EXPECT_EQ(Said(IDS_CHANGED) + others,
              Use(ID_PLAYBACK_SETTINGS, title + "_2.wqz", enter(IDC_PLAYER_TITLE)));
    EXPECT_EQ(Said(IDS_CHANGED), Use(ID_SET_COPYRIGHT, path, enter(IDC_NEW_NAME)));
}

TEST_F(FileTools, ReportsThatAConvertedRecordingWasDamaged)
{
    const CString harmed = In("harmed.wqz");
    ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 0}).Write(harmed));
    CString bytes = *ReadWholeFile(harmed);
    std::fill_n(bytes.end() - 4000, 500, 'x'); // damages one of the last pictures
    ASSERT_TRUE(ReplaceWholeFile(harmed, bytes));
    // Both damaged conversions can use the name "part", as their formats give it different
    // extensions.
    choices = {{In("part")}, {In("part")}, {In("whole")}};
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_CONVERT_TO_MP4, harmed));
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_CONVERT_TO_SWF, harmed));
    // An intact recording converted in the same way must not be reported as damaged.
    EXPECT_EQ(Said(IDS_CONVERTED), Use(ID_CONVERT_TO_MP4, path));

    const CString silenced = In("silenced.wqz");
    ASSERT_TRUE(TestRecording({.codec = Mp3Sound}).Write(silenced) && DamageSound(silenced));
    choices = {{In("speech")}};
    EXPECT_EQ(Said(IDS_SOURCE_WAS_DAMAGED), Use(ID_CONVERT_TO_MP4, silenced));
}

// The note about WMV has no advice for these causes.
TEST_F(FileTools, AFailedConversionNamesThePartAndTheReason)
{
    const CString first = In("2026-12-28_120000.wqz"), second = In("2026-12-28_120000_2.wqz");
    ASSERT_TRUE(ReplaceWholeFile(first, *ReadWholeFile(path)));
    // The files are written by functions so that each case replaces the second part only when its
    // turn comes. The first part stays good throughout, so the message has to name the second.
    const std::pair<std::function<bool()>, int> cases[]{
        {[&] { return TestRecording{.seconds = 1, .width = 640}.Write(second); }, IDS_PART_DIFFERS},
        {[&] { return TestRecording{.seconds = 1}.Write(second) && ProtectRecording(second, "pw"); },
         IDS_RECORDING_IS_ENCRYPTED},
        {[&] { return ReplaceWholeFile(second, "no recording"); }, IDS_FILE_UNREADABLE}};
    for (const auto& [write, reason] : cases) {
        ASSERT_TRUE(write());
        choices = {{In("film")}};
        EXPECT_EQ(Said(IDS_CONVERSION_FAILED) + Said(reason) + second + "\n",
                  Use(ID_CONVERT_TO_WMV, first,
                      [] { UsedDialog(IDC_WMV_CONVERT).PressAndContinue(IDC_WMV_CONVERT); }));
    }
}

TEST_F(FileTools, EncryptingOnePartNamesTheOthers)
{
    const CString open = *ReadWholeFile(path);
    for (const char* name : {"take_2.wqz", "take_3.wqz"}) ASSERT_TRUE(ReplaceWholeFile(In(name), open));
    // These names begin like the recording's parts, so they count as copies that can still be
    // watched without the password. The expected list has the other parts first, then these files,
    // even the one cut from the selected part.
    for (const char* name : {"take.mp4", "take_cut.wqz", "take_2_cut.avi"})
        ASSERT_TRUE(ReplaceWholeFile(In(name), "made from it"));
    EXPECT_EQ(Said(IDS_ENCRYPTED) + Said(IDS_STILL_OPEN) + path + "\n" + In("take_3.wqz") + "\n" +
                  In("take.mp4") + "\n" + In("take_cut.wqz") + "\n" + In("take_2_cut.avi") + "\n",
              Use(ID_ENCRYPT, In("take_2.wqz"), [] {
                  // Enter fills one field per dialog, but here both fields must be filled before
                  // OK.
                  const UsedDialog dialog(IDC_CONFIRMATION);
                  dialog.Type(IDC_NEW_PASSWORD, "Secret");
                  dialog.Type(IDC_CONFIRMATION, "Secret");
                  dialog.Press(IDOK);
              }));
}

TEST_F(FileTools, AProtectedRecordingOpensAndChangesWithItsPasswordOnly)
{
    const CString open = *ReadWholeFile(path);
    ASSERT_TRUE(ReplaceWholeFile(In("take_webcam.mp4"), "face") && ReplaceWholeFile(In("take_2.wqz"), open));
    EXPECT_EQ(Said(IDS_PASSWORD_NEEDED) + Said(IDS_PASSWORDS_DIFFER) + Said(IDS_ENCRYPTED) +
                  Said(IDS_STILL_OPEN) + In("take_webcam.mp4") + "\n" + In("take_2.wqz") + "\n",
              Use(ID_ENCRYPT, path, [] {
                  const UsedDialog dialog(IDC_CONFIRMATION);
                  // The blank pair counts as no password. The second pair differs only in the case
                  // of a letter and is refused. The third is accepted, since outer spaces are
                  // dropped: both fields come to "Secret", which opens the recording below.
                  for (const auto& [password, again] :
                       {std::pair(" ", " "), {"Secret", "secret"}, {" Secret", "Secret "}}) {
                      dialog.Type(IDC_NEW_PASSWORD, password);
                      dialog.Type(IDC_CONFIRMATION, again);
                      // Only "secret" begins with a small s, so the picture is taken once, in the
                      // second round.
                      if (*again == 's') dialog.Look("recorder-encrypt");
                      dialog.Press(IDOK);
                  }
              }));
    EXPECT_EQ(Said(IDS_INVALID_PASSWORD) + Said(IDS_CHANGED), Use(ID_SET_COPYRIGHT, path, [] {
                  Enter(IDC_RECORDING_PASSWORD, {"secret", "Secret"});
                  const UsedDialog dialog(IDC_NEW_NAME);
                  dialog.Type(IDC_NEW_NAME, "© 2026: us");
                  dialog.Look("recorder-copyright");
                  dialog.Press(IDOK);
              }));
    EXPECT_EQ(Said(IDS_CHANGED), Use(ID_PLAYBACK_SETTINGS, path, [] {
                  Enter(IDC_RECORDING_PASSWORD, {"Secret"});
                  Enter(IDC_PLAYER_TITLE, {"Our tour"});
              }));
    RecordingReader reader;
    // Neither a missing password nor one in the wrong case may open it. The same reader then
    // succeeds with the right one, so failed attempts must not spoil it.
    EXPECT_FALSE(reader.Open(path) || reader.Open(path, "secret"));
    ASSERT_TRUE(reader.Open(path, "Secret"));
    EXPECT_EQ("© 2026: us", FieldText(reader.header.headText));
    EXPECT_EQ("Our tour", FieldText(reader.overlays->player.title));
    EXPECT_EQ(Counting(0, 49), RecordedNumbers(path, "Secret"));

    // Somebody puts the start of another recording over the encrypted one.
    CString bytes = *ReadWholeFile(path);
    EXPECT_EQ(CString::npos, bytes.find("Our tour"));
    // The file now begins like an unencrypted recording, while everything behind the head is still
    // encrypted. Reading it without a password must not give a single picture.
    bytes.replace(0, sizeof(RecordingHead), open, 0, sizeof(RecordingHead));
    ASSERT_TRUE(ReplaceWholeFile(In("opened.wqz"), bytes));
    const std::vector<int> seen = RecordedNumbers(In("opened.wqz"));
    // A negative number stands for a picture that couldn't be recognised. An empty list passes
    // too, as nothing was shown then.
    EXPECT_TRUE(std::ranges::all_of(seen, [](int number) { return number < 0; })) << seen.size();
}

// Earlier versions have encrypted only the start of the header.
TEST_F(FileTools, EncryptsTheContentOfAnEarlierVersionsRecording)
{
    ASSERT_TRUE(ProtectRecordingHeader(path, "Secret"));
    const CString before = *ReadWholeFile(path);
    EXPECT_EQ(Said(IDS_ENCRYPT_CONTENT), Use(ID_ENCRYPT, path)); // "No"
    EXPECT_EQ(before, ReadWholeFile(path));
    recorder.answer = IDYES;
    // After "Yes", the existing password is asked for and then used for the content as well, so no
    // dialog for a new one appears. The wrong case is refused here too.
    EXPECT_EQ(Said(IDS_ENCRYPT_CONTENT) + Said(IDS_INVALID_PASSWORD) + Said(IDS_ENCRYPTED),
              Use(ID_ENCRYPT, path, [] {
                  Enter(IDC_RECORDING_PASSWORD, {"secret", "Secret"});
              }));
    EXPECT_EQ(Counting(0, 49), RecordedNumbers(path, "Secret"));
    EXPECT_EQ(Said(IDS_ALREADY_ENCRYPTED), Use(ID_ENCRYPT, path));
    EXPECT_FALSE(IsOnlyHeaderEncrypted(path));
}

TEST_F(FileTools, AnEncryptedSelfPlayingFileGetsThePresentPlayer)
{
    const CString exe = In("tour.exe"), former = In("former.dat"),
                  player = GetModuleFolder() + "\\Player\\WqzPlayer.exe";
    // The self-playing file is built with the text "former" in place of a player, so that its
    // start later tells which player it contains.
    ASSERT_TRUE(ReplaceWholeFile(former, "former") && BuildSelfPlayingExe(exe, {path}, former));
    CreateDirectoryW(WidePath(GetFolderOfPath(player)).c_str(), nullptr);
    ASSERT_TRUE(ReplaceWholeFile(player, "present"));
    EXPECT_EQ(Said(IDS_ENCRYPTED), Use(ID_ENCRYPT, exe, [] {
                  const UsedDialog dialog(IDC_CONFIRMATION);
                  dialog.Type(IDC_NEW_PASSWORD, "Secret");
                  dialog.Type(IDC_CONFIRMATION, "Secret");
                  dialog.Press(IDOK);
              }));
    // The seven letters of "present" at the start show that the player was exchanged. The next
    // line shows that the recording behind it is still complete.
    EXPECT_EQ("present", ReadWholeFile(exe)->substr(0, 7));
    EXPECT_EQ(Counting(0, 49), RecordedNumbers(exe, "Secret"));
    // A change encrypts it again.
    for (const auto& [command, field] :
         {std::pair(ID_SET_COPYRIGHT, IDC_NEW_NAME), {ID_PLAYBACK_SETTINGS, IDC_PLAYER_TITLE}}) {
        // The command's number makes this player text different in each round, so a player kept
        // from the round before would be noticed.
        ASSERT_TRUE(ReplaceWholeFile(player, Format("later %d", command)));
        EXPECT_EQ(Said(IDS_CHANGED), Use(command, exe, [=] {
                      Enter(IDC_RECORDING_PASSWORD, {"Secret"});
                      Enter(field, {"us"});
                  }));
        EXPECT_TRUE(ReadWholeFile(exe)->starts_with(Format("later %d", command)));
        EXPECT_EQ(Counting(0, 49), RecordedNumbers(exe, "Secret"));
    }
    // The player's folder lies beside the test program and not in the test's own folder, so it is
    // removed here.
    DeleteFolderTree(GetFolderOfPath(player));
}

TEST_F(FileTools, PlaybackSettingsBelongToOneRecordingOrToAllNewOnes)
{
    const CString other = In("other.wqz");
    // The extra parentheses are needed because the preprocessor would otherwise split the macro's
    // argument at the comma inside the braces.
    ASSERT_TRUE((TestRecording{.seconds = 1, .player = {{"chuangkoubiaoti", "Other"}}}.Write(other)));
    // Returns the title that the dialog showed before the new one was typed, which is what the
    // previous call for the same target had stored.
    const auto titleAfter = [&](int command, const CString& file, const CString& newTitle) {
        CString shown;
        Use(command, file, [&] {
            const UsedDialog dialog(IDC_PLAYER_TITLE);
            shown = dialog.Text(IDC_PLAYER_TITLE);
            dialog.Type(IDC_PLAYER_TITLE, newTitle);
            dialog.Press(IDOK);
        });
        return shown;
    };
    EXPECT_EQ("", titleAfter(ID_PLAYBACK_SETTINGS, path, "Tour"));
    EXPECT_EQ("Other", titleAfter(ID_PLAYBACK_SETTINGS, other, "Next"));
    EXPECT_EQ("", titleAfter(ID_NEW_PLAYBACK_SETTINGS, "", "All"));
    // By now "Next" and "All" have been stored elsewhere. This recording must still show its own
    // "Tour", and the settings for new recordings must show "All" after it.
    EXPECT_EQ("Tour", titleAfter(ID_PLAYBACK_SETTINGS, path, "Tour"));
    EXPECT_EQ("All", titleAfter(ID_NEW_PLAYBACK_SETTINGS, "", "All"));
}

TEST_F(FileTools, CanBeCancelledWhileADiskDoesntRespond)
{
    const CString film = In("slow.avi");
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    HeldFile held(film);
    for (const int command : {ID_TRUNCATE_AVI, ID_DUB_AVI}) {
        // Set anew for each command. Cancelling is the user's own wish, so no message is expected,
        // though the film is still held.
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        EXPECT_EQ("", Use(command, film)) << command;
    }
}

TEST_F(FileTools, ACancelledRenamingDoesntHappenLater)
{
    // Optional, so that the hold can begin inside the callback and end before the last check.
    std::optional<HeldFolder> disk;
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    EXPECT_EQ("", Use(ID_RENAME, path, [&] {
                  const UsedDialog dialog(IDC_NEW_NAME);
                  dialog.Type(IDC_NEW_NAME, "tour");
                  // The folder is held only after the dialog has opened and the name is typed, so
                  // that it is the renaming itself that gets stuck.
                  disk.emplace(files.path);
                  dialog.PressAndContinue(IDOK);
              }));
    EXPECT_EQ("", result);
    disk.reset();
    // The abandoned work can go on once the folder responds. Waiting for its thread gives a late
    // renaming time to happen, and without that the list below would prove nothing.
    CThread::JoinReleased(INFINITE);
    EXPECT_EQ("take.wqz", NamesIn(files.path));
}

TEST_F(FileTools, AFullDiskOrCancelDoesntChangeTheOnlyCopy)
{
    const auto before = ReadWholeFile(path);
    {
        const FullDisk disk(files.path, 10000);
        EXPECT_EQ(Said(IDS_NOT_CHANGED) + "The disk is full.\n",
                  Use(ID_SET_COPYRIGHT, path, [] { Enter(IDC_NEW_NAME, {"us"}); }));
    }

    // The function returns false from the halfway point on, which cancels the change while it is
    // being written.
    EXPECT_FALSE(SetRecordingHeadText(path, "", "us", [](double done) { return done < 0.5; }));
    // Two ways to fail after both files are written: in the first round the writer itself returns
    // false, in the second it succeeds but the progress function asks to stop. In both, the new
    // file and its ".other" companion must vanish.
    for (const bool isCancelled : {false, true})
        EXPECT_FALSE(WriteBeside(
            path,
            [&](const CString& file, const ProgressCallback&) {
                return ReplaceWholeFile(file, "half") && ReplaceWholeFile(file + ".other", "rest") &&
                       isCancelled;
            },
            [&](double) { return !isCancelled; }));
    EXPECT_TRUE(before == ReadWholeFile(path));
    EXPECT_EQ("take.wqz", NamesIn(files.path));
    // Temporary subfolders would not be acceptable either.
    EXPECT_EQ(CStringArray(), ListSubfolders(files.path));
}

TEST_F(FileTools, EveryShippedTipHasItsText)
{
    UsageTipsDialog dialog(nullptr, NamedFolder(L"APP_FOLDER") + "\\Recorder");
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    auto& list = static_cast<CListCtrl&>(*CWnd::FromHandle(dialog.Item(IDC_TIP_LIST)));
    ASSERT_GT(list.Count(), 1);
    // Each selection has to change the text, so the walk starts at the far end and not at row 0,
    // whose text may be showing already. This also needs at least two rows, and it fails if two
    // neighbouring tips have the same text.
    for (int row = list.Count() - 1; row >= 0; --row) {
        const CString before = dialog.ItemText(IDC_TIP_TEXT);
        list.Select(row);
        EXPECT_TRUE(dialog.ItemText(IDC_TIP_TEXT) != before && !dialog.ItemText(IDC_TIP_TEXT).empty()) << row;
        EXPECT_NE("", list.CellText(row, 3));
    }
    TakePicture(dialog, "recorder-tips");
    EXPECT_EQ("", LayoutFaults(dialog));
}
