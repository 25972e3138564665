/*
 * Drives a real editor window through its menu commands and checks what becomes of projects that
 * are created, saved, opened, moved, renamed, damaged or left. A test first prepares the replies,
 * in chosenFiles for the file dialog, in answers for message boxes and in callbacks for other
 * dialogs or long waits, because a command asks its questions while it runs. It then sends the
 * command and compares the open project, the files on disk and the texts that TakeMessages hands
 * over and clears. Work in the background is awaited with WaitUntil or FinishSaving, and what
 * reached the disk is often read through a second TimelineProject or ProjectFiles, which share
 * nothing with the open one.
 */
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/movedfolder.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "editor/project/content/clipedits.h"
#include "editor/app/recentprojects.h"
#include "editor/app/resource.h"
#include "editor/dialogs/project/resource.h"
#include "editor/dialogs/rename/renamedialog.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/sourcemark.h"
#include "editor/project/files/structurefile.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "spare/common/textfile.h"
#include "tests/editor/additems.h"
#include "tests/editor/openeditor.h"
#include "tests/support/colorpictures.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/libraryimports.h"
#include "tests/support/longnamedfont.h"
#include "tests/support/otherprogram.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

// Many tests rely on the answer being "No" when answers was not filled, so a question that comes
// unexpectedly leaves the project as it is and shows up in the next TakeMessages.
class Projects : public testing::Test, public OpenEditor
{
protected:
    // Picks name.umproj in the test folder and returns where the project should be afterwards, in
    // a folder of its own: "Tour" gives Tour\Tour.umproj. The path is computed, not asked from the
    // project, so it is returned even if the user's "No" prevented the saving.
    CString SaveAs(const CString& name)
    {
        chosenFiles = {folder.path + "\\" + name + ".umproj"};
        Command(ID_SAVE_PROJECT_AS);
        return folder.path + "\\" + name + "\\" + name + ".umproj";
    }
    size_t Markers() { return Project().Content().markers.size(); }
    // Opens a project with a caption after its file was renamed from Tour to Lesson, but not that of the
    // captions. Returns its folder.
    CString OpenRenamed()
    {
        Project().InsertCaptionItem({.startMs = 0, .durationMs = 1000, .style = {.text = "kept"}});
        const CString path = SaveAs("Tour"), renamed = GetFolderOfPath(path) + "\\Lesson.umproj";
        // The project must be left before its file gets another name, otherwise the editor would
        // still have the old path open.
        Command(ID_NEW_PROJECT);
        EXPECT_TRUE(MoveOver(path, renamed));
        chosenFiles = {renamed};
        Command(ID_OPEN_PROJECT);
        EXPECT_NE(TakeMessages().find("give them the same name"), CString::npos);
        // The captions are in Tour.cap, which doesn't belong to Lesson.umproj by its name, so they
        // are missing until a test renames that file too.
        EXPECT_TRUE(Project().Content().captions.empty());
        return GetFolderOfPath(path);
    }
};

TEST_F(Projects, NewOnesNeverShareAFolder)
{
    CStringArray paths;
    // Three projects in a row are usually created within one second, in which names made from the
    // time alone would be equal.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(Project().Files().Name().starts_with("Untitled20"));
        EXPECT_TRUE(IsFolder(Project().Files().Folder()) && IsFolderEmpty(Project().Files().Folder()));
        paths.push_back(Project().Files().Path());
        // The marker shows that the next project starts empty instead of taking over the content
        // of this one.
        Project().AddMarkerAtPosition();
        Command(ID_NEW_PROJECT);
        EXPECT_EQ(std::ranges::count(paths, Project().Files().Path()), 0);
        EXPECT_EQ(Markers(), 0u);
    }
}

// The documents may be on a server, and another computer creates a project in the same second.
TEST_F(Projects, NewOnesLeaveTheFolderOfAnotherComputerAlone)
{
    CStringArray others;
    // Takes the names of ten seconds from now on, so that the name is in use in whichever of them
    // the command runs.
    for (std::time_t second = std::time(nullptr), end = second + 10; second < end; ++second) {
        char name[64];
        std::strftime(name, sizeof name, "\\Untitled%Y-%m-%d_%H%M%S", std::localtime(&second));
        others.push_back(Places().ProjectsFolder() + name);
        // The result isn't checked, since the project that is already open may have the folder of
        // the first second.
        CreateDirectoryW(WidePath(others.back()).c_str(), nullptr);
    }
    Command(ID_NEW_PROJECT);
    EXPECT_EQ(std::ranges::count(others, Project().Files().Folder()), 0);
    EXPECT_TRUE(IsFolder(Project().Files().Folder()));
}

TEST_F(Projects, UnsavedOnesAreRestoredWithTheirRecordings)
{
    Project().AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", "C:\\Sample.mp3"}});
    Project().AddMarkerAtPosition();
    const CString worked = Project().Files().Path();
    // This project never got a name from the user, so leaving it has to write the marker and the
    // clip box without a question.
    Command(ID_NEW_PROJECT);
    Command(ID_NEW_PROJECT); // a project without an edit isn't added to the list
    EXPECT_EQ(ReadRecentProjects(), CStringArray{worked});
    // ID_RECENT_PROJECT stands for the first entry of the list and ID_RECENT_PROJECT + 1 for the
    // second, which is the order of ReadRecentProjects.
    Command(ID_RECENT_PROJECT);
    EXPECT_EQ(Markers(), 1u);
    EXPECT_EQ(Project().ClipBox().size(), 1u);
}

// After a crash, the user could not find it otherwise.
TEST_F(Projects, AreListedFromTheFirstChangeOn)
{
    const CString path = Project().Files().Path();
    // Starting the editor with an empty project must not fill the list.
    EXPECT_EQ(ReadRecentProjects(), CStringArray());
    Window().TaskPane().AddToClipbox("C:\\Narration.mp3");
    EXPECT_EQ(ReadRecentProjects(), CStringArray{path});
}

TEST_F(Projects, SavedOnesCanBeOpenedFromTheRecentProjects)
{
    Project().AddMarkerAtPosition();
    // The dot must not be taken for the start of an extension, the ampersand must survive in the
    // window title, and the letters belong to two scripts that no single old code page covers
    // together.
    const CString first = SaveAs("Урок 1.2 & 教程");
    EXPECT_TRUE(FileExists(first));
    EXPECT_TRUE(Window().GetText().starts_with("Урок 1.2 & 教程 - "));
    Command(ID_NEW_PROJECT);
    const CString second = SaveAs("Second");
    EXPECT_EQ(ReadRecentProjects(), (CStringArray{second, first}));

    // The list is Second, then the first project, so + 1 opens the first one, which then moves to
    // the top.
    Command(ID_RECENT_PROJECT + 1);
    EXPECT_EQ(Project().Files().Path(), first);
    EXPECT_EQ(Markers(), 1u);
    EXPECT_EQ(ReadRecentProjects(), (CStringArray{first, second}));
    EXPECT_EQ(TakeMessages(), "");

    // The folder Second already holds a project of that name. After "No" the open project has to
    // keep its path.
    SaveAs("Second"); // "No"
    EXPECT_EQ(TakeMessages(), LoadText(IDS_FILE_EXISTS) + "\n" + second + "\nThis project will be replaced.");
    EXPECT_EQ(Project().Files().Path(), first);
    // A folder without a project in it leads to another question, which names the folder instead
    // of a project file, as no project would be replaced.
    const CString films = folder.path + "\\Films";
    EXPECT_TRUE(CreateDirectoryW(WidePath(films).c_str(), nullptr));
    SaveAs("Films"); // "No"
    EXPECT_EQ(TakeMessages(),
              LoadText(IDS_FILE_EXISTS) + "\n" + films + "\nThe other files in this folder are kept.");
    // Opened by its file this time. It was saved from a new project, so it has no marker.
    chosenFiles = {second};
    Command(ID_OPEN_PROJECT);
    EXPECT_EQ(Markers(), 0u);
    // Windows drops dots and spaces at the end of a name, so the folder would not match the stored
    // path if the editor kept them.
    SaveAs("Last .");
    EXPECT_EQ(Project().Files().Path(), folder.path + "\\Last\\Last.umproj");

    // Twelve entries are added to those from above, but the list file keeps ten lines.
    for (int i = 0; i < 12; ++i) RememberProject(Format("C:\\%d.umproj", i));
    EXPECT_EQ(CountTextFileLines(Places().ProjectsFolder() + "\\lstprj.dat"), 10);
}

TEST_F(Projects, SaveAsReplacesTheChosenOne)
{
    const CString older = SaveAs("Tour");
    Command(ID_NEW_PROJECT);
    Project().AddMarkerAtPosition();
    // The chosen file is the project inside its own folder, Tour\Tour.umproj. It must be replaced
    // right there, not put into a further folder Tour\Tour\Tour.umproj, and the editor adds no
    // question of its own.
    chosenFiles = {older};
    Command(ID_SAVE_PROJECT_AS);
    EXPECT_EQ(Project().Files().Path(), older);
    Command(ID_NEW_PROJECT);
    chosenFiles = {older};
    Command(ID_OPEN_PROJECT);
    // The marker comes from the project that was saved over the older one, which had none.
    EXPECT_EQ(Markers(), 1u);
    EXPECT_EQ(TakeMessages(), "");
}

// Whoever deletes the folder of a project must not delete another one with it.
TEST_F(Projects, SaveAsSuggestsAPlaceOutsideTheFolderOfTheOpenOne)
{
    // Replaces the file dialog by one that only notes the suggested path and returns an answer
    // without a file, then puts the former one back. The command must end before AskForFiles is
    // restored, as the replacement refers to local variables.
    const auto suggested = [this] {
        CString path;
        const auto answer = std::exchange(AskForFiles, [&](const FileQuestion& question) {
            path = question.path;
            return FileAnswer();
        });
        Command(ID_SAVE_PROJECT_AS);
        AskForFiles = answer;
        return path;
    };
    SaveAs("Lesson 1");
    // The project is in the folder "Lesson 1", and the suggestion is beside this folder, not in
    // it.
    EXPECT_EQ(suggested(), folder.path + "\\Lesson 1.umproj");
    OpenRenamed(); // The folder has another name, so it may contain anything.
    EXPECT_EQ(suggested(), Places().ProjectsFolder() + "\\Lesson.umproj");
}

// The disk stops responding while the open project or its copy is saved.
TEST_F(Projects, SaveAsReplacesNothingAfterCancel)
{
    const CString older = SaveAs("Tour");
    Project().AddMarkerAtPosition();
    Command(ID_NEW_PROJECT);
    const CString open = SaveAs("Lesson");
    // The first round holds the project that is to be replaced, the second one the open project,
    // which has to be saved before or along with the copy.
    for (const CString& held : {older, open}) {
        Project().InsertCaptionItem({});
        {
            // Only the file of the markers is held. A replacement file by file could therefore
            // already have written the caption, which the checks below would find in the older
            // project.
            const HeldFolder disk(GetFolderOfPath(held) + "\\" + GetFileTitleOfPath(held) + ".mrk");
            Project().AddMarkerAtPosition();
            // Stands for the user who presses Cancel in the progress dialog. It has to be set
            // before the command, which doesn't return while it waits.
            WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
            chosenFiles = {older};
            Command(ID_SAVE_PROJECT_AS);
        }
        // Gives a cancelled job time in which it could still write, now that the disk responds
        // again.
        PumpMessages(500);
        EXPECT_EQ(Project().Files().Path(), open);
        // Reads the older project from the disk. It must still have its one marker and no caption,
        // as it was saved at the beginning.
        TimelineProject kept;
        EXPECT_TRUE(kept.Open(older).opened);
        EXPECT_EQ(kept.Content().markers.size(), 1u) << held;
        EXPECT_TRUE(kept.Content().captions.empty()) << held;
    }
    EXPECT_TRUE(Project().FinishSaving());
    // Both rounds together led to a single question.
    EXPECT_EQ(TakeMessages(), LoadText(IDS_SAVE_COPY_ONLY));
}

TEST_F(Projects, SaveAsReplacesAnotherAlthoughTheDiskOfTheOpenOneDoesntRespond)
{
    const CString older = SaveAs("Tour");
    Command(ID_NEW_PROJECT);
    const CString open = SaveAs("Lesson");
    // If the open project has no changes, the question is a milder one than if its last changes
    // would exist in the copy only. The answer decides which of the two paths is open afterwards.
    const struct
    {
        bool isChanged;
        int answer, question;
    } cases[] = {{false, IDNO, IDS_SAVE_COPY_SLOWLY},
                 {true, IDNO, IDS_SAVE_COPY_ONLY},
                 {true, IDYES, IDS_SAVE_COPY_ONLY}};
    for (const auto& [isChanged, answer, question] : cases) {
        // Created in each round, so the disk responds again at the end of the round and changes
        // that are still waiting can be written.
        const HeldFolder disk(GetFolderOfPath(open));
        if (isChanged) Project().AddMarkerAtPosition();
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        answers = {answer};
        chosenFiles = {older};
        Command(ID_SAVE_PROJECT_AS);
        EXPECT_EQ(TakeMessages(), LoadText(question));
        EXPECT_EQ(Project().Files().Path(), answer == IDYES ? older : open);
    }
    EXPECT_TRUE(Project().FinishSaving());
    TimelineProject saved;
    EXPECT_TRUE(saved.Open(older).opened);
    // The second and the third case add a marker each. The copy has both, although the second case
    // was answered with "No" and the disk of the open project did not respond.
    EXPECT_EQ(saved.Content().markers.size(), 2u);
}

TEST_F(Projects, AnUnreadableOneDoesntReplaceTheOpenProject)
{
    const CString damaged = SaveAs("Damaged");
    Project().AddMarkerAtPosition();
    const CString open = SaveAs("Open");
    EXPECT_TRUE(WriteTextToFile(damaged, "not a project"));
    // Damaged was saved before Open and is therefore the second entry.
    Command(ID_RECENT_PROJECT + 1);
    EXPECT_NE(TakeMessages().find("Damaged.umproj"), CString::npos);
    EXPECT_EQ(Project().Files().Path(), open);
    EXPECT_EQ(Markers(), 1u);
    // A file that can't be read must stay as it is, since the user may still be able to repair it.
    EXPECT_EQ(ReadTextFile(damaged), "not a project");
}

TEST_F(Projects, AMissingSourceIsReportedAndItsClipIsKept)
{
    const CString film = folder.path + "\\gone.mp4";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    Project().DropMedia(film);
    // The film is read in the background, and the project has no duration before its clip is
    // inserted.
    ASSERT_TRUE(WaitUntil([this] { return Project().GetDuration() > 0; }));
    SaveAs("Tour");
    Command(ID_NEW_PROJECT);
    // Possible when its thumbnail was created.
    ASSERT_TRUE(WaitUntil([&] { return DeleteFileW(Wide(film).c_str()); }));
    Command(ID_RECENT_PROJECT);
    // The message has to name the missing file, while the clip stays on the timeline with its
    // duration, so the user can bring the file back.
    EXPECT_NE(TakeMessages().find(film), CString::npos);
    EXPECT_GT(Project().GetDuration(), 0);
}

TEST_F(Projects, AMovedOneFindsTheFilmsThatWereMovedWithIt)
{
    const CString films = folder.path + "\\Films", moved = folder.path + "\\Moved";
    for (const CString& path : {films, moved}) ASSERT_TRUE(CreateDirectoryW(Wide(path).c_str(), nullptr));
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(films + "\\film.mp4"));
    Project().DropMedia(films + "\\film.mp4");
    ASSERT_TRUE(WaitUntil([this] { return Project().GetDuration() > 0; }));
    // Paths are stored in three places: clips on the tracks, pictures of callouts and the clip
    // box. The callout only needs a path here, so the film serves as its picture.
    Project().InsertCalloutItem({.durationMs = 1000, .imagePath = films + "\\film.mp4"});
    Project().AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", films + "\\film.mp4"}});
    SaveAs("Tour");
    Command(ID_NEW_PROJECT);
    // Both folders move, so the way from the project to the film is the same as before: up from
    // Tour and into Films. This is how the film can be found at its new place.
    for (const char* name : {"\\Films", "\\Tour"}) // possible when nothing reads the film anymore
        ASSERT_TRUE(WaitUntil(
            [&] { return MoveFileW(Wide(folder.path + name).c_str(), Wide(moved + name).c_str()); }));

    chosenFiles = {moved + "\\Tour\\Tour.umproj"};
    Command(ID_OPEN_PROJECT);
    // Neither a question nor a missing file is reported, as nothing is left at the former place
    // that could be meant instead.
    EXPECT_EQ(TakeMessages(), "");
    const CString film = moved + "\\Films\\film.mp4";
    EXPECT_EQ(Project().Content().sequence.tracks.at(0).items.at(0).sourcePath, film);
    EXPECT_EQ(Project().Content().callouts.at(0).imagePath, film);
    EXPECT_EQ(Project().ClipBox().at(0).path, film);
}

TEST_F(Projects, KeepTheNewPathsIfTheyAreLeftRightAfterTheirFolderWasRenamed)
{
    // The ways to leave a project: by opening another one, or by logging off, for which Windows
    // first asks the window and then tells it that the session ends.
    const std::pair<const char*, std::function<void()>> ways[]{
        {"Project", [this] { Command(ID_NEW_PROJECT); }},
        {"Computer",
         [this] {
             for (const UINT message : {WM_QUERYENDSESSION, WM_ENDSESSION})
                 Window().Send(message, TRUE, ENDSESSION_LOGOFF);
         }},
    };
    for (const auto& [name, leave] : ways) {
        const CString course = folder.path + "\\" + name, renamed = course + " 2";
        ASSERT_TRUE(CreateDirectoryW(Wide(course).c_str(), nullptr));
        ASSERT_TRUE(WritePlain(course + "\\logo.bmp", Colors::Blue));
        Project().InsertCalloutItem({.durationMs = 1000, .imagePath = course + "\\logo.bmp"});
        // The chosen file is Project\Tour.umproj or Computer\Tour.umproj, so the project goes to a
        // folder Tour below that one. The value of SaveAs doesn't fit a name with a folder and is
        // not used.
        SaveAs(CString(name) + "\\Tour");
        ASSERT_TRUE(
            WaitUntil([&] { return MoveFileW(Wide(course).c_str(), Wide(renamed).c_str()) != FALSE; }));
        // Without a change after the renaming there would be nothing to save on leaving, and the
        // files would keep the old paths.
        Project().AddMarkerAtPosition();
        leave();
        ProjectContent saved;
        std::vector<ClipboxRecord> clipBox;
        // Reads the files at their new place without the window. UnclearPaths::Keep avoids that a
        // doubtful path is exchanged on reading.
        ProjectFiles(renamed + "\\Tour\\Tour.umproj").Read(saved, clipBox, UnclearPaths::Keep);
        ASSERT_EQ(saved.callouts.size(), 1u) << name;
        EXPECT_EQ(saved.callouts[0].imagePath, renamed + "\\logo.bmp");
    }
}

// The right ones may be on a drive that isn't connected today.
TEST_F(Projects, UseOtherFilesWithTheSameNamesOnlyIfTheUserAgrees)
{
    const CString stored = "Q:\\Card\\logo.bmp";
    Project().InsertCalloutItem({.durationMs = 1000, .imagePath = stored});
    const CString path = SaveAs("Tour"), found = GetFolderOfPath(path) + "\\logo.bmp";
    // Created only after saving, so the project still has the path on drive Q and merely finds a
    // file with the same name in its own folder.
    ASSERT_TRUE(WritePlain(found, Colors::Blue));
    // "No" has to come first: after "Yes" the path of the found file is stored in the project, and
    // the next opening would have nothing to ask.
    for (const int answer : {IDNO, IDYES}) {
        Command(ID_NEW_PROJECT);
        answers = {answer};
        Command(ID_RECENT_PROJECT);
        const CString messages = TakeMessages(), question = LoadText(IDS_SOURCES_UNCLEAR) + "\n" + found;
        EXPECT_TRUE(messages.starts_with(question)) << messages;
        EXPECT_EQ(messages.find(stored) != CString::npos, answer == IDNO) << "is missing then";
        // A change makes the editor save, so the answer can be checked in the files and not only
        // in memory.
        Project().AddMarkerAtPosition();
        ASSERT_TRUE(Project().FinishSaving());
        ProjectContent saved;
        std::vector<ClipboxRecord> clipBox;
        ProjectFiles(path).Read(saved, clipBox, UnclearPaths::Keep);
        EXPECT_EQ(saved.callouts.at(0).imagePath, answer == IDNO ? stored : found);
    }
}

// The user may have copied last year's course and replaced its films, or moved only the lesson.
TEST_F(Projects, AskOnceWhichFilesToUseAfterAMove)
{
    const CString course = folder.path + "\\2025", next = folder.path + "\\2026",
                  stored = "Q:\\Card\\logo.bmp", moved = next + "\\Lesson";
    for (const CString& path : {course, next}) ASSERT_TRUE(CreateDirectoryW(Wide(path).c_str(), nullptr));
    // The two pictures have the same name but different colors, as the intro of the new course
    // isn't that of the old one.
    ASSERT_TRUE(WritePlain(course + "\\intro.bmp", Colors::Red) &&
                WritePlain(next + "\\intro.bmp", Colors::Blue));
    for (const CString& path : {course + "\\intro.bmp", stored})
        Project().InsertCalloutItem({.durationMs = 1000, .imagePath = path});
    SaveAs("2025\\Lesson");
    Command(ID_NEW_PROJECT);
    // Only the lesson moves from 2025 to 2026. Its intro still exists at the stored path, but
    // another one now lies at the same place relative to the lesson.
    ASSERT_TRUE(WaitUntil(
        [&] { return MoveFileW(Wide(course + "\\Lesson").c_str(), Wide(moved).c_str()) != FALSE; }));
    ASSERT_TRUE(WritePlain(moved + "\\logo.bmp", Colors::Red));
    // Both doubts are put into one question: a file in the project's own folder that replaces one
    // that can't be found, and a file beside that folder although the original is still there.
    const CString question = LoadText(IDS_SOURCES_UNCLEAR) + "\n" + moved + "\\logo.bmp\n\n" +
                             LoadText(IDS_SOURCES_BESIDE) + "\n" + next + "\\intro.bmp";
    // The question is expected unchanged in the second round, so a "No" must not be stored as a
    // decision.
    for (const int answer : {IDNO, IDYES}) {
        answers = {answer};
        chosenFiles = {moved + "\\Lesson.umproj"};
        Command(ID_OPEN_PROJECT);
        // After "No" the intro is still found in 2025, so only the picture on drive Q is reported
        // as missing.
        EXPECT_EQ(TakeMessages(),
                  question + (answer == IDNO ? "\n" + LoadText(IDS_SOURCES_MISSING) + "\n" + stored : ""));
        CStringArray used;
        for (const CalloutItem& callout : Project().Content().callouts) used.push_back(callout.imagePath);
        // The order of the callouts doesn't matter here. The expected lists are sorted by
        // character codes, in which the capital L of Lesson comes before the small i of intro.bmp.
        std::ranges::sort(used);
        EXPECT_EQ(used, answer == IDNO ? (CStringArray{course + "\\intro.bmp", stored})
                                       : (CStringArray{moved + "\\logo.bmp", next + "\\intro.bmp"}));
    }
}

// Another font may break the texts into more lines than fit into their boxes.
TEST_F(Projects, NameTheFontsThatThisComputerDoesntHave)
{
    // Must live until the end of the test, as its name is looked up when the projects are opened.
    const LongNamedFont font(400);
    Project().Change([&](ProjectContent& content) {
        const auto add = [&](const CString& text, const CString& face) {
            content.captions.push_back({.durationMs = 1000, .style = {.text = text, .font = {{}, face}}});
        };
        add("Welcome", "Arial");
        add("the default", "System");
        add("stored with 31 bytes", font.name);
        // A font without a text can't change any line breaks, so it must not be reported although
        // it is missing.
        add("", "Without a text");
    });
    // Saved before the fonts are changed, this project has none to report. Here is saved second
    // and gets the changes below.
    SaveAs("Everywhere");
    SaveAs("Here");
    Project().Change([](ProjectContent& content) {
        // Two captions share a missing font, which must be named only once.
        content.captions[0].style.font.face = content.captions[1].style.font.face = "Lesson Sans";
        content.captions[2].style.font.face = "Liberation";
        content.callouts = {{.text = "Click here", .font = {{}, "Lesson Marker"}}};
        EffectEntry clock{.effectId = EffectId::Clock, .params = DefaultEffectParams(EffectId::Clock)};
        // The font of the clock is one of its effect parameters, so it is set through the rows
        // that describe them, without relying on their position.
        for (const EffectRow& row : EffectRows(EffectId::Clock))
            if (row.kind == EffectRow::Font) row.SetFace(clock.params, {{}, "Lesson Digits"});
        content.InsertEffectEntry(0, clock);
    });
    // The list is Here, Everywhere, so this opens Everywhere and puts it on top. The same command
    // below then opens Here.
    Command(ID_RECENT_PROJECT + 1);
    EXPECT_EQ(TakeMessages(), "");
    // The names come in alphabetical order, not in the order of captions, callouts and effects.
    Command(ID_RECENT_PROJECT + 1);
    EXPECT_EQ(TakeMessages(),
              LoadText(IDS_FONTS_MISSING) + "\nLesson Digits\nLesson Marker\nLesson Sans\nLiberation");
}

TEST_F(Projects, AFailedSaveIsReported)
{
    Command(ID_SAVE_PROJECT);
    EXPECT_EQ(TakeMessages(), "Saved successfully.");
    // A file replaces the project's folder.
    const CString path = Project().Files().Path(), blocked = Project().Files().Folder();
    // As long as a file has the name of the folder, the folder can't be created again, so saving
    // fails each time.
    ASSERT_TRUE(DeleteFolderTree(blocked) && WriteTextToFile(blocked, "x"));
    Project().AddMarkerAtPosition();
    // Nobody has asked for this save: the editor saves by itself after a change and must report a
    // failure by itself.
    EXPECT_TRUE(WaitUntil([&] { return TakeMessages().find(path) != CString::npos; }));
    // The command reports the failure again, with the reason, although the user was told before.
    Command(ID_SAVE_PROJECT);
    EXPECT_EQ(TakeMessages(), "The project could not be saved:\n" + path +
                                  "\nIts folder does not exist, or its disk is not connected.");

    Command(ID_NEW_PROJECT); // "No": the change is not to be lost
    EXPECT_EQ(TakeMessages(),
              "The last changes of this project could not be saved:\n" + path +
                  "\nIts folder does not exist, or its disk is not connected.\nLeave it and lose them?");
    EXPECT_EQ(Markers(), 1u);
    // Saving at another place rescues the marker, so the project can then be left without a
    // question.
    SaveAs("Elsewhere");
    Command(ID_NEW_PROJECT);
    EXPECT_EQ(TakeMessages(), "");
    EXPECT_EQ(Markers(), 0u);
}

// Windows would log on to that computer as soon as the editor looks for the file.
TEST_F(Projects, DownloadedOnesAskBeforeTheyLeadToOtherComputers)
{
    // Names that end in .invalid are reserved and belong to no computer, so the test can't reach
    // one by accident.
    const CString film = "\\\\films.invalid\\share\\Tour.mp4";
    Project().AddToClipBox({{"0123456789ABCDEF0123456789ABCDEF", film}});
    Project().AddMarkerAtPosition();
    const CString sent = SaveAs("Sent");
    // Windows notes the origin of a downloaded file in its stream Zone.Identifier, where zone 3 is
    // the internet and zone 1 the local intranet. Only zone 3 makes the editor ask, and only a
    // "Yes" then opens the project.
    const struct
    {
        CString mark;
        int answer;
        bool asks, opens;
    } cases[] = {{"", IDNO, false, true},
                 {"[ZoneTransfer]\r\nZoneId=1\r\n", IDNO, false, true},
                 {"[ZoneTransfer]\r\nZoneId=3\r\nHostUrl=about:internet\r\n", IDNO, true, false},
                 {"[ZoneTransfer]\r\nZoneId=3\r\nHostUrl=about:internet\r\n", IDYES, true, true}};
    for (const auto& [mark, answer, asks, opens] : cases) {
        Command(ID_NEW_PROJECT);
        // The stream is written by appending its name to the path. The first case has no mark and
        // leaves the file without one.
        ASSERT_TRUE(mark.empty() || WriteFileAt(sent + ":Zone.Identifier", mark.data(), mark.size()));
        answers = {answer};
        chosenFiles = {sent};
        Command(ID_OPEN_PROJECT);
        EXPECT_EQ(TakeMessages(), asks ? LoadText(IDS_LEADS_ELSEWHERE) + "\n" + film : "") << mark;
        EXPECT_EQ(Project().Files().Path() == sent, opens) << mark;
    }
}

TEST_F(Projects, TakeRenamedFilesFromComputersThatTheUserHasAgreedTo)
{
    Project().AddToClipBox({{"", "\\\\films.invalid\\share\\Tour.mp4"}});
    Project().InsertCaptionItem({.startMs = 0, .durationMs = 1000, .style = {.text = "kept"}});
    const CString sent = SaveAs("Sent"), mark = "[ZoneTransfer]\r\nZoneId=3\r\n",
                  captions = Project().Files().CompanionPath(".cap");
    Command(ID_NEW_PROJECT);
    // Gives the file the ending .captions, under which the editor doesn't find it. The captions
    // are missing when the project opens and come back with the second renaming.
    ASSERT_TRUE(MoveOver(captions, captions + "tions") &&
                WriteFileAt(sent + ":Zone.Identifier", mark.data(), mark.size()));
    answers = {IDYES};
    chosenFiles = {sent};
    Command(ID_OPEN_PROJECT);
    ASSERT_EQ(Project().Files().Path(), sent);
    ASSERT_TRUE(MoveOver(captions + "tions", captions));
    // Stands for the user's return from another program, after which the editor looks for renamed
    // files. The agreement from the opening must still hold then, or the captions would not be
    // taken.
    Window().Send(WM_ACTIVATEAPP, TRUE);
    EXPECT_TRUE(WaitUntil([this] { return Project().Content().captions.size() == 1; }));
}

// Somebody sends a folder from a server with all its films.
TEST_F(Projects, DontAskAboutComputersWhoseFilesHaveComeAlong)
{
    const CString former = "\\\\films.invalid\\share\\Sent", mark = "[ZoneTransfer]\r\nZoneId=3\r\n";
    Project().AddToClipBox({{"", former + "\\film.bmp"}});
    Project().AddMarkerAtPosition();
    const CString sent = SaveAs("Sent"), film = GetFolderOfPath(sent) + "\\film.bmp";
    // Kept so that the structure file can be written again below with another folder but the same
    // content.
    const ProjectContent content = Project().Content();
    Command(ID_NEW_PROJECT);
    ASSERT_TRUE(WritePlain(film, Colors::Red) &&
                ReplaceWholeFile(sent, StoreStructure(content, {.folder = HashOfFolder(former)})) &&
                WriteFileAt(sent + ":Zone.Identifier", mark.data(), mark.size()));
    chosenFiles = {sent};
    Command(ID_OPEN_PROJECT);
    EXPECT_EQ(TakeMessages(), "");
    EXPECT_EQ(Project().ClipBox().at(0).path, film);

    // A file beside its folder may be another one, so the editor would look for the original.
    const CString beside = "\\\\films.invalid\\share\\logo.bmp";
    Project().AddToClipBox({{"", beside}});
    // The structure is replaced last, so that Save can't overwrite it with the folder on this
    // computer.
    ASSERT_TRUE(WritePlain(folder.path + "\\logo.bmp", Colors::Red) && Project().Save() &&
                ReplaceWholeFile(sent, StoreStructure(content, {.folder = HashOfFolder(former)})));
    EXPECT_EQ(ProjectFiles(sent).PathsToOtherComputers(), CStringArray{beside});

    // Writes the clip box and the structure directly, as if the project had been saved at that
    // place, without the editor adjusting the paths.
    const auto send = [&](const std::vector<ClipboxRecord>& clips, const CString& place) {
        return ReplaceWholeFile(ProjectFiles(sent).CompanionPath(ClipBoxExtension), StoreClipBox(clips)) &&
               ReplaceWholeFile(sent, StoreStructure(content, {.folder = HashOfFolder(place)}));
    };
    // The editor would ask that computer for the long name.
    const CString shortened = "\\\\films.invalid\\sha~1";
    // The clip and the folder fit together here, and the film has come along, but the path is
    // still reported because of the short name.
    ASSERT_TRUE(send({{"", shortened + "\\film.bmp"}}, shortened));
    EXPECT_EQ(ProjectFiles(sent).PathsToOtherComputers(), CStringArray{shortened + "\\film.bmp"});

    // What has come along is also used if the user keeps the path of another one with its name.
    const CString other = "Q:\\Card\\film.bmp";
    // Two clips with the same file name: one on drive Q, one from the former folder. Keep leaves
    // the first path alone, while the second becomes that of the film in the project's folder.
    ASSERT_TRUE(send({{"", other}, {"", former + "\\film.bmp"}}, former));
    EXPECT_EQ(ProjectFiles(sent).PathsToOtherComputers(), CStringArray());
    const StoredProject kept(sent, UnclearPaths::Keep);
    EXPECT_EQ(kept.clipBox, (std::vector<ClipboxRecord>{{"", other}, {"", film}}));
}

// Somebody may send only the callouts, or the clip box.
TEST_F(Projects, AnyDownloadedFileOfOneIsAskedAboutAndNoComputerIsHidden)
{
    std::vector<ClipboxRecord> clips;
    // Twenty films on one computer and one on another. The question has to name one path for each
    // computer, here the first and the last, so the twenty can't push the other one out of sight.
    for (int i = 0; i < 20; ++i) clips.push_back({"", Format("\\\\studio.invalid\\films\\%d.mp4", i)});
    clips.push_back({"", "\\\\unknown.invalid\\films\\a.mp4"});
    Project().AddToClipBox(clips);
    const CString expected = "\n" + clips.front().path + "\n" + clips.back().path;
    Project().AddMarkerAtPosition();
    const CString sent = SaveAs("Sent"), mark = "[ZoneTransfer]\r\nZoneId=3\r\n";
    Command(ID_NEW_PROJECT);
    // Only a companion file has the mark, not the project file that the user opens.
    ASSERT_TRUE(
        WriteFileAt(ProjectFiles(sent).CompanionPath(".clx") + ":Zone.Identifier", mark.data(), mark.size()));
    answers = {IDNO};
    chosenFiles = {sent};
    Command(ID_OPEN_PROJECT);
    EXPECT_EQ(TakeMessages(), LoadText(IDS_LEADS_ELSEWHERE) + expected);
    EXPECT_NE(Project().Files().Path(), sent);
}

TEST_F(Projects, LeavingOneWaitsForAFileInUse)
{
    const CString path = SaveAs("Tour");
    // The project file can't be opened by others for one and a half seconds, as with a virus
    // scanner. Leaving has to try again for that long instead of reporting a failure.
    const OtherProgram scanner = OtherProgram::Holding(path, Sharing::Nothing, 1500);
    Project().AddMarkerAtPosition();
    Command(ID_NEW_PROJECT);
    EXPECT_EQ(TakeMessages(), "");
    // The window must accept input again after the wait.
    EXPECT_TRUE(IsWindowEnabled(Window()));
    Command(ID_RECENT_PROJECT);
    EXPECT_EQ(Markers(), 1u);
}

TEST_F(Projects, AreSavedLaterIfTheUserDoesntWaitForTheirDisk)
{
    const CString path = SaveAs("Tour");
    Project().AddMarkerAtPosition();
    {
        // The block ends before the checks, which releases the disk. The save that the user didn't
        // wait for can then be completed.
        const HeldFolder disk(GetFolderOfPath(path));
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        Command(ID_SAVE_PROJECT);
    }
    EXPECT_TRUE(Project().FinishSaving());
    // The user has cancelled the waiting, not the saving, so there is nothing to report.
    EXPECT_EQ(TakeMessages(), "");
    TimelineProject reopened;
    EXPECT_TRUE(reopened.Open(path).opened);
    EXPECT_EQ(reopened.Content().markers.size(), 1u);
}

TEST_F(Projects, CanBeLeftWhileTheirDiskDoesntRespond)
{
    const CString path = SaveAs("Tour");
    // Held until the end of the test, so neither marker can be saved and both rounds have to ask.
    const HeldFolder disk(GetFolderOfPath(path));
    // "No" first keeps the project open for the second round, in which "Yes" leaves it and its
    // changes.
    for (const int answer : {IDNO, IDYES}) {
        Project().AddMarkerAtPosition();
        answers = {answer};
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        Command(ID_NEW_PROJECT);
        EXPECT_NE(TakeMessages().find("Leave it and lose them?"), CString::npos);
        EXPECT_EQ(Project().Files().Path() == path, answer == IDNO);
        EXPECT_TRUE(IsWindowEnabled(Window()));
    }
}

TEST_F(Projects, ChangesFromElsewhereAreTold)
{
    const CString path = SaveAs("Tour"), own = GetFolderOfPath(path) + "\\Tour (2).umproj";
    // Plays another editor with the same project. After its save, the files are newer than the
    // open project knows.
    TimelineProject other;
    ASSERT_TRUE(other.Open(path).opened);
    other.AddMarkerAtPosition();
    ASSERT_TRUE(other.FinishSaving());
    // The next save notices this and writes the open project as "Tour (2)" into the same folder,
    // so neither version replaces the other.
    Project().InsertCaptionItem({});
    EXPECT_TRUE(WaitUntil([&] { return Window().GetText().starts_with("Tour (2) - "); }));
    EXPECT_EQ(TakeMessages(), LoadText(IDS_CHANGED_ELSEWHERE) + "\n" + own);
    Command(ID_NEW_PROJECT);
    EXPECT_EQ(ReadRecentProjects().front(), own);
}

TEST_F(Projects, ContinueWithTheFilesThatTheUserHasRenamed)
{
    // This folder is that of the project and hides the member with the same name, which is the one
    // around it.
    const CString folder = OpenRenamed(), renamed = folder + "\\Lesson.umproj";
    ASSERT_TRUE(MoveOver(folder + "\\Tour.cap", folder + "\\Lesson.cap"));
    Project().AddMarkerAtPosition(); // before the user returns to the window
    // The open project has no captions yet. This save must not write that emptiness over the file
    // that was just renamed.
    ASSERT_TRUE(Project().FinishSaving());
    Window().Send(WM_ACTIVATEAPP, TRUE);
    ASSERT_TRUE(WaitUntil([this] { return Project().Content().captions.size() == 1; }));
    Project().InsertCaptionItem({.durationMs = 1000, .style = {.text = "new"}});
    Command(ID_NEW_PROJECT);
    chosenFiles = {renamed};
    Command(ID_OPEN_PROJECT);
    // The caption from the renamed file and the new one, both read from the disk.
    EXPECT_EQ(Project().Content().captions.size(), 2u);
    EXPECT_EQ(Markers(), 1u);
    EXPECT_EQ(TakeMessages(), "");
}

// Teachers copy the last lesson, rename it and replace its pictures.
TEST_F(Projects, ShowTheCopiedPicturesOfFilesThatTheUserHasRenamed)
{
    const CString tour = GetFolderOfPath(SaveAs("Tour")), copy = folder.path + "\\Lesson";
    // The picture lies in the project's folder, so copying the folder makes a second one.
    ASSERT_TRUE(WritePlain(tour + "\\logo.bmp", Colors::Red));
    Project().InsertCalloutItem({.durationMs = 1000, .imagePath = tour + "\\logo.bmp"});
    Command(ID_NEW_PROJECT);
    ASSERT_TRUE(CreateDirectoryW(Wide(copy).c_str(), nullptr));
    for (const CString& name : ListFilesInFolder(tour)) {
        // Only the project file gets the new name. The callouts stay in Tour.cot and are not found
        // at first.
        const CString copied = name.ends_with(".umproj") ? "Lesson.umproj" : name;
        ASSERT_TRUE(CopyFileW(Wide(tour + "\\" + name).c_str(), Wide(copy + "\\" + copied).c_str(), TRUE));
    }
    chosenFiles = {copy + "\\Lesson.umproj"};
    Command(ID_OPEN_PROJECT);
    EXPECT_NE(TakeMessages().find("give them the same name"), CString::npos);
    // Saves the copy before its callouts are found. They must still be recognized later as coming
    // from another folder, or they would show the picture of the old lesson.
    Project().AddMarkerAtPosition();
    ASSERT_TRUE(Project().FinishSaving());

    ASSERT_TRUE(MoveOver(copy + "\\Tour.cot", copy + "\\Lesson.cot"));
    Window().Send(WM_ACTIVATEAPP, TRUE);
    ASSERT_TRUE(WaitUntil([this] { return Project().Content().callouts.size() == 1; }));
    EXPECT_EQ(Project().Content().callouts[0].imagePath, copy + "\\logo.bmp");
    // Takes back the marker. The earlier state must have received the callout too, with the path
    // in the copy, or Undo would remove it again.
    ASSERT_TRUE(Project().Undo());
    EXPECT_EQ(Project().Content().callouts.at(0).imagePath, copy + "\\logo.bmp");
}

// At its end, a dialog or a drag would replace the records by those from its beginning.
TEST_F(Projects, TakeRenamedFilesOnlyAfterADialogOrADrag)
{
    // Returns to the window while it is busy, and gives the editor time to take the captions if it
    // wrongly did so.
    const auto returnTooEarly = [this] {
        Window().Send(WM_ACTIVATEAPP, TRUE);
        PumpMessages(300);
        EXPECT_TRUE(Project().Content().captions.empty());
    };
    // Sends no further activation: the editor has to remember by itself that it still has to look
    // for the files.
    const auto captionsComeBack = [this] {
        return WaitUntil([this] { return Project().Content().captions.size() == 1; });
    };
    CString folder = OpenRenamed();
    // Runs while the dialog below is open, as DoModal returns only after it was closed.
    WhenDialogOpens([&](CWnd& dialog) {
        // A check whether the window is enabled is therefore not enough to recognize an open
        // dialog.
        ShowWindow(Window(), SW_MINIMIZE); // This enables the window.
        ASSERT_TRUE(MoveOver(folder + "\\Tour.cap", folder + "\\Lesson.cap"));
        returnTooEarly();
        ShowWindow(Window(), SW_RESTORE);
        dialog.Send(WM_COMMAND, IDCANCEL);
    });
    RenameDialog(Window(), "Tour", 100).DoModal();
    EXPECT_TRUE(captionsComeBack());

    ASSERT_TRUE(Project().FinishSaving());
    Command(ID_NEW_PROJECT);
    // OpenRenamed saves as Tour again, which would lead to a question if the folder were still
    // there.
    ASSERT_TRUE(DeleteFolderTree(folder));
    folder = OpenRenamed();
    ASSERT_TRUE(MoveOver(folder + "\\Tour.cap", folder + "\\Lesson.cap"));
    // While the mouse is captured, the editor has to assume a drag.
    SetCapture(Window());
    returnTooEarly();
    ReleaseCapture();
    EXPECT_TRUE(captionsComeBack());
}

TEST_F(Projects, TellOnceWhichFilmsWereReplacedMeanwhile)
{
    const CString film = folder.path + "\\MOV001.bmp";
    ASSERT_TRUE(WritePlain(film, Colors::Red));
    AddItemsAt(Project(), 0, 0, BuildItemsFromMedia(film));
    // The clip remembers the state of the file at its insertion, so other content at the same path
    // counts as a replaced film.
    ASSERT_TRUE(WritePlain(film, Colors::Blue));
    Window().Show(false); // The recorder would record the message.
    Window().Send(WM_ACTIVATEAPP, TRUE);
    PumpMessages(300);
    // The message is put off, not dropped: it has to come once the window is visible and activated
    // again.
    EXPECT_EQ(TakeMessages(), "");
    Window().Show();
    Window().Send(WM_ACTIVATEAPP, TRUE);
    CString messages;
    EXPECT_TRUE(WaitUntil([&] { return !(messages = TakeMessages()).empty(); }));
    EXPECT_EQ(messages, LoadText(IDS_SOURCES_REPLACED) + "\n" + film);
    // Nothing has changed since the message, so a further return must stay silent.
    Window().Send(WM_ACTIVATEAPP, TRUE);
    PumpMessages(300);
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(Projects, TellOnlyWhenTheyAreOpenedThatAFilmIsDamaged)
{
    const CString film = folder.path + "\\MOV001.bmp";
    ASSERT_TRUE(WritePlain(film, Colors::Red));
    AddItemsAt(Project(), 0, 0, BuildItemsFromMedia(film));
    SaveAs("Lesson");
    const CString path = Project().Files().Path();
    Command(ID_NEW_PROJECT);
    // Five thousand letters are no picture, so the new content can't be read either.
    ASSERT_TRUE(ReplaceWholeFile(film, CString(5000, 'x')));
    chosenFiles = {path};
    Command(ID_OPEN_PROJECT);
    EXPECT_EQ(TakeMessages(), LoadText(IDS_SOURCES_REPLACED) + "\n" + film);
    CString messages;
    // The messages are taken as soon as the next dialog opens, which shows what was told between
    // the command and the dialog.
    WhenDialogOpens([&](CWnd& dialog) {
        messages = TakeMessages();
        dialog.Send(WM_COMMAND, IDCANCEL);
    });
    Command(ID_PRODUCE_AND_SHARE);
    // The user knows of the film from the opening and isn't told again.
    EXPECT_EQ(messages, "");
}

// The click on the command may be the one with which the user returns to the editor.
TEST_F(Projects, TellWhichFilmsWereReplacedBeforeTheyProduceThem)
{
    const CString film = folder.path + "\\MOV001.bmp";
    ASSERT_TRUE(WritePlain(film, Colors::Red));
    AddItemsAt(Project(), 0, 0, BuildItemsFromMedia(film));
    ASSERT_TRUE(WritePlain(film, Colors::Blue));
    CString messages;
    WhenDialogOpens([&](CWnd& dialog) {
        messages = TakeMessages();
        dialog.Send(WM_COMMAND, IDCANCEL);
    });
    // No activation is sent before, so the command itself has to check the films. The message must
    // be there when the dialog opens, not after it.
    Command(ID_PRODUCE_AND_SHARE);
    EXPECT_EQ(messages, LoadText(IDS_SOURCES_REPLACED) + "\n" + film);
}

// Atomic, because films are also opened by threads in the background.
std::atomic<int> timesOpened = 0;
decltype(&CreateFileW) openFile;

// Takes the place of CreateFileW, counts how often the film is opened and passes each call on
// unchanged.
HANDLE WINAPI CountAndOpen(const wchar_t* path, DWORD access, DWORD share, SECURITY_ATTRIBUTES* security,
                           DWORD creation, DWORD flags, HANDLE pattern)
{
    if (std::wstring_view(path).ends_with(L"MOV001.bmp")) ++timesOpened;
    return openFile(path, access, share, security, creation, flags, pattern);
}

// A project may have hundreds of films on a network drive.
TEST_F(Projects, ReadTheirFilmsAgainOnlyAfterAChange)
{
    const CString film = folder.path + "\\MOV001.bmp";
    ASSERT_TRUE(WritePlain(film, Colors::Red));
    AddItemsAt(Project(), 0, 0, BuildItemsFromMedia(film));
    // Must be set before the import is replaced, since CountAndOpen calls through it from the
    // first file on.
    openFile = &CreateFileW;
    ASSERT_TRUE(ReplaceImports(nullptr, openFile, &CountAndOpen));
    // Counts how often the film is opened after a return to the window. The threads have to end
    // before the count is read, and the messages are pumped so that their results arrive.
    const auto timesReadAfterReturning = [this] {
        timesOpened = 0;
        Window().Send(WM_ACTIVATEAPP, TRUE);
        CThread::JoinReleased(INFINITE);
        PumpMessages(50);
        return timesOpened.load();
    };
    // At first, the preview and the timeline also read it.
    EXPECT_TRUE(WaitUntil([&] { return timesReadAfterReturning() == 0; }));
    ASSERT_TRUE(WritePlain(film, Colors::Blue));
    // At least once, as the preview or the timeline may read the changed film as well.
    EXPECT_GE(timesReadAfterReturning(), 1);
    EXPECT_EQ(TakeMessages(), LoadText(IDS_SOURCES_REPLACED) + "\n" + film);

    // During a drag, the user can't be told yet.
    ASSERT_TRUE(WritePlain(film, Colors::Green));
    SetCapture(Window());
    EXPECT_GE(timesReadAfterReturning(), 1);
    // The editor has read the change but can't tell it yet. It must keep the result during the
    // drag and not read the film over and over, so the count has to stay at zero for 700 ms.
    EXPECT_TRUE(WaitUntil([] {
        timesOpened = 0;
        PumpMessages(700);
        return timesOpened == 0;
    }));
    ReleaseCapture();
    Project().AddMarkerAtPosition();
    // Once the drag has ended, the clip takes over the mark of the new file, so the change counts
    // as known.
    EXPECT_TRUE(WaitUntil(
        [&] { return Project().GetCurrentSequence().GetItem(0, 0)->sourceMark == ReadSourceMark(film); }));
    // Undoes the replacement, so the following tests open files without the counter.
    ReplaceImports(nullptr, &CountAndOpen, openFile);
}

TEST_F(Projects, AskBeforeALogOffLosesTheLastChanges)
{
    // Asks as Windows does before a log off. FALSE means that the window objects.
    const auto mayEnd = [this] { return Window().Send(WM_QUERYENDSESSION, 0, ENDSESSION_LOGOFF) != FALSE; };
    const CString path = SaveAs("Tour");
    Project().AddMarkerAtPosition();
    // The question itself makes the editor save, so a change from a moment ago is no reason to
    // object.
    EXPECT_TRUE(mayEnd());
    EXPECT_FALSE(Project().HasUnsavedChanges());

    OtherProgram player = OtherProgram::Holding(path, Sharing::Player);
    Project().Change([](ProjectContent& content) { content.sequence.tracks[0].trackName = "new"; });
    // Waits until the automatic save has failed because of the player, so the change is certainly
    // unsaved at the next question.
    ASSERT_TRUE(WaitUntil([this] { return !TakeMessages().empty(); }));
    EXPECT_FALSE(mayEnd());
    // The file is free again, so the same question now saves the change and gets a yes.
    player.End();
    EXPECT_TRUE(mayEnd());
}

TEST_F(Projects, TheWelcomePageListsThemAndRemembersItsCheckBox)
{
    const CString older = SaveAs("Onboarding tour");
    SaveAs("Release notes");
    WhenDialogOpens([](CWnd& page) {
        TakePicture(page, "editor-welcome");
        EXPECT_EQ(LayoutFaults(page), "");
        // There are only two projects, so the button for a third one must be hidden.
        EXPECT_FALSE(IsWindowVisible(page.Item(ID_RECENT_PROJECT + 2)));
        Click(page.Item(IDC_SHOW_WELCOME));
        // Read while the page is still open: the check box is stored at the click, not when the
        // page closes.
        EXPECT_EQ(ReadProfileInt(Places().LogConfigPath(), "LogConfig", "ShowWelcome"), 1);
        Click(page.Item(ID_RECENT_PROJECT + 1));
    });
    Command(ID_SHOW_WELCOME);
    EXPECT_EQ(Project().Files().Path(), older);
}

// A recovered recording changes the new project while the list is open, which puts the project on top.
TEST_F(Projects, TheOneThatTheUserHasSeenIsOpened)
{
    const CString seen = SaveAs("Tour");
    Command(ID_NEW_PROJECT);
    // Changes the new project, which moves it above the one that the page or the menu still shows
    // as its first entry.
    const auto recover = [this] {
        Window().TaskPane().AddToClipbox("C:\\Narration.mp3");
        ASSERT_EQ(ReadRecentProjects().front(), Project().Files().Path());
    };
    WhenDialogOpens([&](CWnd& page) {
        recover();
        Click(page.Item(ID_RECENT_PROJECT));
    });
    Command(ID_SHOW_WELCOME);
    EXPECT_EQ(Project().Files().Path(), seen);

    Command(ID_NEW_PROJECT);
    // Posted, so that it runs inside the loop of the menu that the next command opens, and closes
    // that menu after the list has changed.
    Window().Post([&] {
        recover();
        EndMenu();
    });
    Command(ID_MAIN_MENU);
    Command(ID_RECENT_PROJECT); // which Windows sends when the menu is closed
    EXPECT_EQ(Project().Files().Path(), seen);
}

TEST_F(Projects, ChangingTheDimensionIsOneUndoStep)
{
    const auto size = [this] {
        const VideoStreamInfo& format = Project().GetCurrentSequence().videoFormat;
        return CSize(format.width, format.height);
    };
    // The first callout lasts from 0 to 12000 ms and so reaches from the first picture over the
    // change at 9000 ms into the second, which is turned. The other one starts after it.
    Project().Change([](ProjectContent& content) {
        content.sequence.tracks[0].items = {{.itemKind = ItemKind::Picture, .lengthMs = 9000},
                                            {.itemKind = ItemKind::Picture,
                                             .startMs = 9000,
                                             .lengthMs = 9000,
                                             .pictureSettings = {.quarterTurns = 1}}};
        content.callouts = {{.durationMs = 12000, .rect = {20, 20, 40, 40}}, {.startMs = 12000}};
    });
    Project().Select({ElementKind::Callout, 1});
    // OK without a change must leave the size alone.
    WhenDialogOpens([](CWnd& dialog) { Click(dialog.Item(IDOK)); });
    Command(ID_VIDEO_DIMENSION);
    EXPECT_EQ(size(), CSize(640, 480));

    WhenDialogOpens([this](CWnd& dialog) {
        EXPECT_EQ(LayoutFaults(dialog), "");
        // One above the limit. The dialog has to refuse it and stay open, as the following lines
        // go on in it.
        dialog.SetItemText(IDC_DIMENSION_HEIGHT, "3001");
        Click(dialog.Item(IDOK));
        EXPECT_EQ(TakeMessages(), "Please enter a number from 1 to 3000.");
        SetFocus(dialog.Item(IDC_DIMENSION_SIZE));
        for (int i = 0; i < 3; ++i) PressKey(VK_DOWN); // selects 640 x 360
        TakePicture(dialog, "editor-dimension");
        Click(dialog.Item(IDC_DIMENSION_KEEP_ASPECT));
        // Moves the focus as the Tab key would, which selects the old number, so typing replaces
        // it. With the aspect of 640 x 360 kept, a width of 1920 gives a height of 1920 * 360 /
        // 640 = 1080.
        dialog.Send(WM_NEXTDLGCTL, WPARAM(dialog.Item(IDC_DIMENSION_WIDTH)), TRUE);
        TypeText("1920");
        Click(dialog.Item(IDOK));
    });
    Command(ID_VIDEO_DIMENSION);
    EXPECT_EQ(size(), CSize(1920, 1080));
    // The values are percentages of the frame. A 4:3 picture fills 75% of the width of a 16:9
    // frame, with 12.5% left free on each side: the left edge becomes 12.5 + 20 * 0.75 = 27.5 and
    // the width 40 * 0.75 = 30, while the height stays.
    EXPECT_EQ(Project().Content().callouts[0].rect, (FloatRect{27.5, 20, 30, 40}))
        << "moves with the picture";
    EXPECT_EQ(Project().Content().callouts.size(), 2u) << "it is at the same place on both pictures";
    EXPECT_EQ(Project().Selection(), (Element{ElementKind::Callout, 1}));
    // A single Undo has to take back the new size along with the moved callouts.
    Command(ID_UNDO);
    EXPECT_EQ(size(), CSize(640, 480));
}

TEST_F(Projects, OfferTheSizesOfTheRecordingAndOfTheLastChoice)
{
    Project().Change([](ProjectContent& content) {
        content.sequence.tracks[0].items = {
            {.lengthMs = 9000, .videoInfo = {.width = 1366, .height = 768, .frameRate = 25}}};
    });
    // The first round finds 640 x 360 as the last choice and enters 800 x 450, which the second
    // round then has to offer.
    for (const char* const recent : {"640 x 360", "800 x 450"}) {
        WhenDialogOpens([&](CWnd& dialog) {
            auto& list = *dynamic_cast<CComboBox*>(CWnd::FromHandle(dialog.Item(IDC_DIMENSION_SIZE)));
            EXPECT_EQ(list.EntryText(1), "1366 x 768        Recording Dimensions");
            EXPECT_EQ(list.EntryText(2), CString(recent) + "        Most Recent");
            dialog.SetItemText(IDC_DIMENSION_WIDTH, "800");
            dialog.SetItemText(IDC_DIMENSION_HEIGHT, "450");
            Click(dialog.Item(IDOK));
        });
        Command(ID_VIDEO_DIMENSION);
    }
}

TEST_F(Projects, GetTheSizeOfALargeRecordingBack)
{
    const auto size = [this] {
        const VideoStreamInfo& format = Project().GetCurrentSequence().videoFormat;
        return CSize(format.width, format.height);
    };
    Project().Change([](ProjectContent& content) {
        content.sequence.videoFormat = {.width = 3840, .height = 2160, .frameRate = 30};
        content.sequence.tracks[0].items = {
            {.lengthMs = 9000, .videoInfo = {.width = 3840, .height = 2160, .frameRate = 30}}};
    });
    // The first key press selects entry 0, so entry n takes n + 1 presses. Entry 2 is the last
    // choice and entry 1 the size of the recording, which is accepted although a typed width may
    // be at most 3000.
    for (const auto& [entry, expected] : {std::pair(2, CSize(640, 360)), {1, CSize(3840, 2160)}}) {
        WhenDialogOpens([&](CWnd& dialog) {
            SetFocus(dialog.Item(IDC_DIMENSION_SIZE));
            for (int i = 0; i <= entry; ++i) PressKey(VK_DOWN);
            Click(dialog.Item(IDOK));
            // A refusal keeps the dialog open. It has to be cancelled here, or the command would
            // never return.
            if (const CString refusal = TakeMessages(); !refusal.empty()) {
                ADD_FAILURE() << refusal;
                dialog.Send(WM_COMMAND, IDCANCEL);
            }
        });
        Command(ID_VIDEO_DIMENSION);
        EXPECT_EQ(size(), expected);
    }
}

TEST_F(Projects, FollowTheirFirstFilmAgainAfterAutomatic)
{
    // Puts a film of the given size on the emptied track and returns the size that the project has
    // afterwards.
    const auto show = [this](int width, int height) {
        Project().Change([&](ProjectContent& content) {
            content.sequence.tracks[0].items.clear();
            AddItem(content.sequence, 0,
                    {.lengthMs = 9000, .videoInfo = {.width = width, .height = height, .frameRate = 25}});
        });
        const VideoStreamInfo& format = Project().GetCurrentSequence().videoFormat;
        return CSize(format.width, format.height);
    };
    const auto choose = [this](const std::vector<WORD>& keys) {
        WhenDialogOpens([&](CWnd& dialog) {
            SetFocus(dialog.Item(IDC_DIMENSION_SIZE));
            for (const WORD key : keys) PressKey(key);
            Click(dialog.Item(IDOK));
        });
        Command(ID_VIDEO_DIMENSION);
    };
    EXPECT_EQ(show(1366, 768), CSize(1366, 768));
    // The third entry is a fixed size, so the next film must not change it.
    choose({VK_DOWN, VK_DOWN, VK_DOWN});
    EXPECT_EQ(show(1366, 768), CSize(640, 360));
    // The first entry is the automatic one. It takes the size of the present film at once, and the
    // next film changes it again.
    choose({VK_DOWN});
    const VideoStreamInfo& format = Project().GetCurrentSequence().videoFormat;
    EXPECT_EQ(CSize(format.width, format.height), CSize(1366, 768));
    EXPECT_EQ(show(1920, 1080), CSize(1920, 1080));
}

TEST_F(Projects, HaveAnInformationDialog)
{
    WhenDialogOpens([](CWnd& dialog) {
        TakePicture(dialog, "editor-project-info");
        // LayoutFaults returns an empty text if it finds nothing wrong with the controls.
        EXPECT_EQ(LayoutFaults(dialog), "");
        Click(dialog.Item(IDC_INFO_OK));
    });
    Command(ID_PROJECT_INFO);
}

// Without the fixture, whose window would already be open before the disk could be held.
TEST(ProjectAtTheStart, IsSavedAsSoonAsItsFolderResponds)
{
    // Answers "No" to each question and keeps the text of the last one.
    struct : TestEditor
    {
        int DoMessageBox(const CString& text, UINT) override
        {
            message = text;
            return IDNO;
        }
        CString message;
    } editor;
    const DrawingLibraries libraries;
    EditorMainWindow window(libraries, editor.TitleBand());
    // Held before the window is created, so the very first project can't get its folder yet.
    HeldFolder disk(Places().ProjectsFolder());
    const auto cancel = [](ProgressDialog& progress) { progress.job->isCancelled = true; };
    WhenItTakesLong(cancel);
    window.Create();
    window.Project().AddMarkerAtPosition();
    // Set once more for the second wait, when the project is to be left.
    WhenItTakesLong(cancel);
    window.Send(WM_COMMAND, ID_NEW_PROJECT);
    EXPECT_NE(editor.message.find("Leave it and lose them?"), CString::npos);
    // After "No" the project is still open with its marker, which so far exists in memory only.
    ASSERT_EQ(window.Project().Content().markers.size(), 1u);
    // From here on the folder can be created, and the pending save has to make up for everything.
    disk.Release();
    EXPECT_TRUE(window.Project().FinishSaving());
    TimelineProject reopened;
    EXPECT_TRUE(reopened.Open(window.Project().Files().Path()).opened);
    EXPECT_EQ(reopened.Content().markers.size(), 1u);
}

} // namespace
