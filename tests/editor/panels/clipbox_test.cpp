/*
 * Drives the open editor with clicks, keys and commands and checks how its page of collected media
 * files reacts. A typical test imports paths, waits for thumbnails that are made in the
 * background, and compares the list in memory, the list saved beside the project and the frame
 * number drawn in a thumbnail. Thumbnails are looked up by path, and a missing one means something
 * only after the queue has run empty. Handlers for dialogs have to be set before the command that
 * opens them, because it returns after the dialog is closed. In some tests, a small program plays
 * the recorder.
 */
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "editor/app/resource.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/library/resource.h"
#include "editor/panels/mediafiles.h"
#include "editor/panels/resource.h"
#include "spare/common/process.h"
#include "spare/editor/panels/clipboxlist.h"
#include "spare/editor/panels/resource.h"
#include "editor/production/formatinfo.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recfile/editing/recordingpassword.h"
#include "tests/editor/openeditor.h"
#include "tests/support/heldfile.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

class Clipbox : public testing::Test, public OpenEditor
{
protected:
    CString Path(const CString& name) const { return folder.path + "\\" + name; }
    CStringArray Listed()
    {
        CStringArray paths;
        for (const ClipboxRecord& clip : Project().ClipBox()) paths.push_back(clip.path);
        return paths;
    }
    // Reads the companion file itself, so that a test notices a path that is right in memory but
    // cut, lost or misplaced on disk. Saving has to be finished first, or the file could still
    // hold an older list.
    CStringArray Saved()
    {
        EXPECT_TRUE(Project().FinishSaving());
        const std::vector<uint8_t> bytes = LoadFileToBuffer(Project().Files().CompanionPath(".clx"));
        CStringArray paths;
        // A record takes 292 bytes and its path starts at byte 32, which leaves 260 bytes for the
        // path and its final zero. A file of 584 bytes yields the paths at 32 and 324. An
        // incomplete record at the end is ignored.
        for (size_t at = 0; at + 292 <= bytes.size(); at += 292)
            paths.push_back(reinterpret_cast<const char*>(&bytes[at + 32]));
        return paths;
    }
    // The command takes its files from chosenFiles, so they have to be there before it runs.
    void Import(const CStringArray& paths)
    {
        chosenFiles = paths;
        Command(ID_IMPORT_MEDIA);
    }
    // Returns false if the queue isn't empty in time. True doesn't promise a picture for each
    // file: one that can't be read leaves the queue too.
    bool PicturesAreMade()
    {
        return WaitUntil([this] { return panel.Thumbnails().Waiting() == 0; });
    }
    // Reads the number that a test clip draws into its frames back from the thumbnail, which
    // proves whose picture it is. A clip written with firstNumber 7 gives 7. Returns -1 if there
    // is no picture or its pixels can't be copied.
    int NumberShownFor(const CString& path)
    {
        auto* const picture = static_cast<Gdiplus::Bitmap*>(panel.Thumbnails().Of(path));
        BitmapPixels pixels;
        if (!picture || !CopyBitmapPixels(*picture, PixelFormat32bppRGB, pixels)) return -1;
        return FrameNumber(reinterpret_cast<const uint32_t*>(pixels.bytes.data()), pixels.width,
                           pixels.height);
    }

    // Presses "Record screen" after replacing the recorder by a test program.
    void StartRecorder()
    {
        // The path of the recorder depends on this folder, so it has to be set before
        // ProgramPath() is used.
        Places().programFolder = folder.path;
        CreateDirectoryW(Wide(Path("Recorder")).c_str(), nullptr);
        // A test may start the recorder several times, and a result left by the previous round
        // would look like the answer to this one.
        ForceDeleteFile(Path("Recorder\\result.txt"));
        // TRUE keeps an existing copy, so from the second round on this call does nothing.
        CopyFileW(Wide(GetModuleFolder() + "\\waitingrecorder.exe").c_str(),
                  Wide(RecorderLink::ProgramPath()).c_str(), TRUE);
        PageCommand(ID_RECORD_SCREEN);
        EXPECT_FALSE(IsWindowVisible(Window()));
    }
    bool EditorComesBack()
    {
        return WaitUntil([this] { return IsWindowVisible(Window()); }) && IsZoomed(Window());
    }

    // Bound after the bases are constructed, so the window is already there.
    ClipboxPanel& panel = Window().TaskPane().Clipbox();
};

TEST_F(Clipbox, ListsEachFileOnceWithItsOwnPicture)
{
    const CString first = Path("первый.mp4"), second = Path("第二.avi"), broken = Path("broken.mp4");
    ASSERT_TRUE((TestClip{.seconds = 0.2, .firstNumber = 7}.Write(first)));
    ASSERT_TRUE((TestClip{.seconds = 0.2, .width = 1280, .height = 720, .firstNumber = 90}.Write(second)));
    EXPECT_TRUE(WriteTextToFile(broken, "no film"));
    // With its 304 characters, this name alone exceeds the 260 bytes that a saved record has for a
    // path. The import has to name it in a message and leave it out.
    const CString tooLong = Path(CString(300, 'x') + ".mp4");
    Import({first, broken, second});
    // A listed file isn't added again, so five chosen paths give three entries.
    Import({second, tooLong});
    EXPECT_NE(TakeMessages().find(tooLong), CString::npos);
    EXPECT_EQ(Saved(), (CStringArray{first, broken, second}));
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_EQ(NumberShownFor(first), 7);
    EXPECT_EQ(NumberShownFor(second), 90);
    EXPECT_EQ(panel.Thumbnails().Of(broken), nullptr);

    Click(panel.Item(IDC_CLIP_GRID), {40, 40});
    Click(panel.Item(ID_REMOVE_FROM_CLIPBOX));
    EXPECT_EQ(Saved(), (CStringArray{broken, second}));
    // The clip has moved up by one place and must still have its own picture.
    EXPECT_EQ(NumberShownFor(second), 90);
    EXPECT_TRUE(FileExists(first));
    Click(panel.Item(IDC_CLIP_GRID)); // where no clip is
    for (const int command : {ID_REMOVE_FROM_CLIPBOX, ID_ADD_TO_TIMELINE, ID_PREVIEW, ID_PROPERTIES}) {
        PageCommand(command);
        EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n")) << command;
    }
}

TEST_F(Clipbox, SelectsTheNextClipAfterARemoval)
{
    const CString first = Path("first.mp4"), second = Path("second.mp4"), third = Path("third.mp4"),
                  last = Path("last.mp4");
    Import({first, second, third, last});
    Click(panel.Item(IDC_CLIP_GRID), {40, 40});
    // The second click of the pair must not remove another clip: three of four are left.
    DoubleClick(panel.Item(ID_REMOVE_FROM_CLIPBOX), {8, 8});
    EXPECT_EQ(Listed(), (CStringArray{second, third, last}));
    // Each removal selects the clip that moved up, so the command can be repeated without a click
    // until the list is empty.
    for (const CStringArray& left : {CStringArray{third, last}, {last}, {}}) {
        PageCommand(ID_REMOVE_FROM_CLIPBOX);
        EXPECT_EQ(Listed(), left);
    }
}

TEST_F(Clipbox, UndoReturnsWhatWasRemovedLast)
{
    // Films would need pictures, and on a slow computer, their progress window would get the keys.
    const CString first = Path("first.mp3"), second = Path("second.mp3"), third = Path("third.mp3"),
                  late = Path("late.mp3");
    Import({first, second, third});
    // This step is older than the removals and has to be the last one that is undone.
    Project().AddMarkerAtPosition();
    Click(panel.Item(IDC_CLIP_GRID), {40, 40});
    Click(panel.Item(ID_REMOVE_FROM_CLIPBOX));
    PageCommand(ID_REMOVE_FROM_CLIPBOX);
    EXPECT_EQ(Saved(), CStringArray{third});
    Window().TaskPane().AddToClipbox(late); // Undo must not remove a recording.

    // The removal of second is undone first. It returns to the front, while late stays at the end.
    Command(ID_UNDO);
    EXPECT_EQ(Saved(), (CStringArray{second, third, late}));
    PressKey('Z', VK_CONTROL);
    EXPECT_EQ(Saved(), (CStringArray{first, second, third, late}));
    EXPECT_EQ(Project().Content().markers.size(), 1u);
    PressKey('Y', VK_CONTROL);
    PageCommand(ID_REMOVE_FROM_CLIPBOX); // the next one is selected
    EXPECT_EQ(Saved(), (CStringArray{third, late}));
    // Redo removed first again, and the command removed second. These three steps return second,
    // then first, and finally take the marker away.
    for (int step = 0; step < 3; ++step) PressKey('Z', VK_CONTROL);
    EXPECT_EQ(Saved(), (CStringArray{first, second, third, late}));
    EXPECT_TRUE(Project().Content().markers.empty());
}

// A recording of another page may end by itself while the user is choosing a command for a clip.
TEST_F(Clipbox, KeepsTheSelectionThatTheUserSeesWhenARecordingArrives)
{
    const CString old = Path("old.mp4"), first = Path("first.mp4"), second = Path("second.mp4");
    Import({old});
    Window().TaskPane().AddToClipbox(first);
    // The page was visible when first arrived, so old is still selected and is the one that goes.
    PageCommand(ID_REMOVE_FROM_CLIPBOX);
    EXPECT_EQ(Listed(), CStringArray{first});

    Command(ID_VIEW_MEDIA_LIBRARY);
    // Another page is shown now, so the user sees no selection here, and the arriving clip becomes
    // the selected one. The removal below therefore hits second.
    Window().TaskPane().AddToClipbox(second);
    Command(ID_VIEW_CLIPBOX);
    PageCommand(ID_REMOVE_FROM_CLIPBOX);
    EXPECT_EQ(Listed(), CStringArray{first}) << "otherwise, the new clip is selected";
}

// The drive of a clip is connected after the project was opened.
TEST_F(Clipbox, ShowsTheClipsOfADriveThatComesBack)
{
    const CString film = Path("film.mp4"), away = Path("away.mp4");
    ASSERT_TRUE((TestClip{.seconds = 0.2, .firstNumber = 7}.Write(away)));
    Import({film});
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_EQ(NumberShownFor(film), -1);
    // Renaming makes the complete film appear at once, so no half-written file can be read. Its
    // picture has to come without another import.
    ASSERT_TRUE(MoveFileW(Wide(away).c_str(), Wide(film).c_str()));
    EXPECT_TRUE(WaitUntil([&] { return NumberShownFor(film) == 7; }));
}

TEST_F(Clipbox, SaysThatAnEncryptedRecordingCannotBeEdited)
{
    const CString secret = Path("secret.wqz"), open = Path("open.wqz");
    for (const CString& path : {secret, open}) ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    ASSERT_TRUE(ProtectRecording(secret, "pw"));
    const CString message = LoadText(IDS_ENCRYPTED_RECORDING) + "\n" + secret;
    Import({secret, open});
    EXPECT_EQ(TakeMessages(), message);
    EXPECT_EQ(Listed(), CStringArray{open});
    // It may have been encrypted since it was added.
    Project().DropMedia(secret);
    // The message may come later from the message loop, so it is polled instead of being read
    // once.
    EXPECT_TRUE(WaitUntil([&] { return TakeMessages() == message; }));
    Window().TaskPane().PreviewMedia(secret);
    EXPECT_TRUE(WaitUntil([&] { return TakeMessages() == message; }));
}

TEST_F(Clipbox, CanBeAListOfNamesAndTypes)
{
    const CString film = Path("film.mp4"), sound = Path("sound.MP3"), picture = Path("picture.png");
    Import({film, sound, picture});
    ClipboxList clips(Project(), dynamic_cast<PagedItemGrid&>(*CWnd::FromHandle(panel.Item(IDC_CLIP_GRID))));
    clips.Create(panel);
    clips.Show();
    TakePicture(Window(), "clipbox-list");
    auto& list = dynamic_cast<SkinGridList&>(*CWnd::FromHandle(clips.Item(IDC_CLIP_LIST)));
    // Rows and columns count from 0: this joins the name and type of row 1 and the type of row 2.
    // The capital letters in the extension don't change the type.
    EXPECT_EQ(list.CellText(1, 0) + list.CellText(1, 1) + list.CellText(2, 1), "sound.MP3AudioImage");
    // The click selects in the list, while the command goes to the page. The selection therefore
    // has to reach the grid as well.
    Click(list, list.RowRect(1).Center());
    PageCommand(ID_REMOVE_FROM_CLIPBOX);
    EXPECT_EQ(Saved(), (CStringArray{film, picture}));
    clips.Refill();
    EXPECT_EQ(list.Count(), 2);
}

TEST_F(Clipbox, BelongsToItsProject)
{
    const CString film = Path("film.mp4"), sound = Path("sound.MP3");
    ASSERT_TRUE(TestClip{.seconds = 0.2}.Write(film));
    const CString firstProject = Project().Files().Path();
    Import({film});
    Command(ID_NEW_PROJECT); // while the thumbnail is being created
    Import({sound});
    ASSERT_TRUE(PicturesAreMade());
    // The film of the first project must not turn up here, although its thumbnail was requested
    // before the change.
    EXPECT_EQ(Saved(), CStringArray{sound});
    EXPECT_NE(panel.Thumbnails().Of(sound), nullptr);

    chosenFiles = {firstProject};
    Command(ID_OPEN_PROJECT);
    EXPECT_EQ(Listed(), CStringArray{film});
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_EQ(NumberShownFor(film), 0);
}

TEST_F(Clipbox, AReplacedFilmGetsANewPicture)
{
    const CString film = Path("film.mp4"), other = Path("other.mp4");
    ASSERT_TRUE((TestClip{.seconds = 0.2, .firstNumber = 7}.Write(film)));
    ASSERT_TRUE((TestClip{.seconds = 0.4, .firstNumber = 90}.Write(other)));
    Import({film});
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_EQ(NumberShownFor(film), 7);
    // Repeated until it succeeds, because the film may still be open for its thumbnail.
    ASSERT_TRUE(WaitUntil([&] { return CopyFileW(Wide(other).c_str(), Wide(film).c_str(), FALSE); }));
    Import({other});
    // The path is the same as before, so a picture kept by path alone would go on showing 7.
    EXPECT_TRUE(WaitUntil([&] { return NumberShownFor(film) == 90; }));
}

TEST_F(Clipbox, MakesOnlyThePicturesOfTheVisiblePage)
{
    CStringArray pictures{Path("0.png")};
    ASSERT_EQ(RunFFmpeg("-f lavfi -i color=red:s=90x60 -frames:v 1 \"" + pictures[0] + "\""), 0);
    for (int i = 1; i < 12; ++i) {
        pictures.push_back(Path(Format("%d.png", i)));
        CopyFileW(Wide(pictures[0]).c_str(), Wide(pictures[i]).c_str(), TRUE);
    }
    Import(pictures);
    ASSERT_TRUE(PicturesAreMade());
    // A page shows nine clips, here 0 to 8. Number 9 belongs to the next page and gets no picture
    // before it is shown.
    EXPECT_NE(panel.Thumbnails().Of(pictures[8]), nullptr);
    EXPECT_EQ(panel.Thumbnails().Of(pictures[9]), nullptr);
    SetFocus(panel.Item(IDC_CLIP_GRID));
    PressKey(VK_END);
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_NE(panel.Thumbnails().Of(pictures[11]), nullptr);
}

TEST_F(Clipbox, KeepsThePicturesOfTheLastPages)
{
    CStringArray pictures{Path("0.png")};
    ASSERT_EQ(RunFFmpeg("-f lavfi -i color=red:s=90x60 -frames:v 1 \"" + pictures[0] + "\""), 0);
    for (int i = 1; i < 70; ++i) {
        pictures.push_back(Path(Format("%d.png", i)));
        CopyFileW(Wide(pictures[0]).c_str(), Wide(pictures[i]).c_str(), TRUE);
    }
    Import(pictures);
    SetFocus(panel.Item(IDC_CLIP_GRID));
    ASSERT_TRUE(PicturesAreMade());
    // Visits the pages in turn so that their pictures are made. With nine on a page, seven presses
    // lead from the first page to the last one, which holds 63 to 69. The limit of ten ends the
    // loop if the last picture fails.
    for (int page = 0; page < 10 && !panel.Thumbnails().Of(pictures.back()); ++page) {
        PressKey(VK_NEXT);
        ASSERT_TRUE(PicturesAreMade());
    }
    for (const CString& path : pictures) DeleteFileW(Wide(path).c_str()); // so that none can be read again
    PressKey(VK_PRIOR);
    // Numbers 54 to 62 form the page before the last. With the files gone, their pictures have to
    // come from memory.
    EXPECT_NE(panel.Thumbnails().Of(pictures[60]), nullptr);
    EXPECT_NE(panel.Thumbnails().Of(pictures[54]), nullptr);
    EXPECT_EQ(panel.Thumbnails().Of(pictures[0]), nullptr) << "limits the memory";
}

TEST_F(Clipbox, HasSamplesThatWorkAndLeaveNoFiles)
{
    panel.LoadSamples();
    ASSERT_TRUE(PicturesAreMade());
    EXPECT_GE(Listed().size(), 4u);
    for (const CString& path : Listed()) {
        EXPECT_NE(panel.Thumbnails().Of(path), nullptr) << path;
        EXPECT_FALSE(BuildItemsFromMedia(path).empty()) << path;
    }
    EXPECT_TRUE(IsFolderEmpty(Project().Files().Folder()));
    EXPECT_EQ(LayoutFaults(panel), "");

    for (const char* name : {"Intro.mp4", "My first recording.wqz", "Outro.png"}) {
        // Adding at the end puts each sample behind the previous one, so the film has to grow
        // every time.
        const int64_t end = Project().GetDuration();
        Project().SetPlayPosition(end);
        panel.AddRecordings({Places().DataFile("samples\\") + name}); // also selects the recording
        PageCommand(ID_ADD_TO_TIMELINE);
        ASSERT_TRUE(WaitUntil([&] { return Project().GetDuration() > end; })) << name;
    }
    TakePicture(Window(), "editor-samples");
    ShowWindow(Window(), SW_RESTORE);
    Window().Move(CRect(0, 0, 1366, 728));
    TakePicture(Window(), "editor-samples-1366");
}

TEST_F(Clipbox, AddsTheRecorderResults)
{
    wchar_t localData[MAX_PATH];
    GetEnvironmentVariableW(L"LOCALAPPDATA", localData, MAX_PATH);
    // Windows redirects what an old program writes to a protected folder into VirtualStore and
    // leaves out the drive. A recorder that reports C:\moved.wqz may thus have written this twin.
    const CString store = Narrow(localData) + "\\VirtualStore", twin = store + "\\moved.wqz";
    CreateDirectoryW(Wide(store).c_str(), nullptr);
    EXPECT_TRUE(WriteTextToFile(twin, "x"));
    // Each path fits on its own, but both names with the separator take 154 + 3 + 154 = 311
    // characters, even without the folder. The result is therefore longer than one path of 260 may
    // be.
    const CString screen = Path(CString(150, 's') + ".wqz"), webcam = Path(CString(150, 'w') + ".mp4");
    // If the editor is ended meanwhile, its next start says where the recording is.
    const auto isNoted = [] { return ReadProfileBool(Places().LogConfigPath(), "Recorder", "IsOpen"); };
    // Each pair holds the text that the recorder leaves and the list expected afterwards. The
    // rounds share one project, so the list grows: by nothing, by two paths and by the twin.
    const std::pair<CString, CStringArray> cases[]{
        {"", {}}, {screen + " | " + webcam, {screen, webcam}}, {"C:\\moved.wqz", {screen, webcam, twin}}};
    for (const auto& [text, listed] : cases) {
        StartRecorder();
        EXPECT_TRUE(isNoted());
        EXPECT_TRUE(WriteTextToFile(Path("Recorder\\result.txt"), text));
        ASSERT_TRUE(EditorComesBack());
        EXPECT_FALSE(isNoted());
        EXPECT_EQ(Saved(), listed);
        EXPECT_EQ(TakeMessages(), "");
        // The next round starts the same program, so the old process has to be gone first.
        ASSERT_TRUE(WaitForProcessExit("Vestrel.exe", 0));
    }
}

TEST_F(Clipbox, ReenablesTheEditorWhenTheRecorderIsMissingOrKilled)
{
    // No recorder has been copied to this folder yet, so the start fails. The editor must stay
    // visible and name the path that it tried.
    Places().programFolder = folder.path;
    PageCommand(ID_RECORD_SCREEN);
    EXPECT_TRUE(IsWindowVisible(Window()));
    EXPECT_NE(TakeMessages().find(RecorderLink::ProgramPath()), CString::npos);

    StartRecorder();
    const CHandle recorder(OpenProcess(PROCESS_TERMINATE, FALSE, FindProcessIdByName("Vestrel.exe")));
    // The process ends without writing a result, as it would after a crash.
    ASSERT_TRUE(TerminateProcess(recorder, 1));
    ASSERT_TRUE(EditorComesBack());
    const CString message = TakeMessages();
    EXPECT_TRUE(message.starts_with("The recorder ended unexpectedly.")) << message;
    EXPECT_NE(message.find("\"Record screen\""), CString::npos) << "the next start recovers the recording";
    EXPECT_EQ(Listed(), CStringArray());
}

TEST_F(Clipbox, OffersTheFormatsOfPhonesAndOfTheEditorItself)
{
    CString patterns;
    // Notes the patterns of the preselected filter and answers with no file. The added semicolons
    // make the first and last pattern look like the others: "*.avi;*.mov" becomes ";*.avi;*.mov;",
    // so a search for ";*.mov;" can't match part of a longer extension.
    AskForFiles = [&](const FileQuestion& question) {
        patterns = ";" + question.filters[question.filter].patterns + ";";
        return FileAnswer();
    };
    CStringArray extensions{".mov", ".webm", ".jpeg", ".m4a"};
    for (const OutputKind kind : {OutputKind::File, OutputKind::Device})
        for (const FormatInfo& format : LoadCatalogue(kind))
            if (format.mode == FormatMode::Catalogue) extensions.push_back(format.Format);
    for (const int page : {ID_VIEW_CLIPBOX, ID_VIEW_MEDIA_LIBRARY}) {
        Command(page);
        if (page == ID_VIEW_MEDIA_LIBRARY) PageCommand(ID_NEW_LIBRARY_FOLDER);
        Command(ID_IMPORT_MEDIA);
        for (const CString& extension : extensions)
            EXPECT_NE(patterns.find(";*" + extension + ";"), CString::npos) << extension;
        // Otherwise, the second page would pass with the patterns of the first one even if it
        // asked for nothing.
        patterns.clear();
    }
}

TEST_F(Clipbox, ShowsTheContentOfAFile)
{
    ASSERT_TRUE((TestClip{.seconds = 2, .sampleRate = 48000}.Write(Path("film.mp4"))));
    ASSERT_EQ(RunFFmpeg("-f lavfi -i sine=r=22050:d=1.5 \"" + Path("sound.wav") + "\""), 0);
    ASSERT_EQ(RunFFmpeg("-f lavfi -i color=s=800x600 -frames:v 1 \"" + Path("picture.jpg") + "\""), 0);
    // The size of the sound follows from its format: 22050 samples a second for 1.5 seconds with 2
    // bytes each are 66150 bytes, and divided by 1048576 that is 0.063 MB. Several lines are
    // joined in one text, so their order is checked too.
    const std::pair<const char*, const char*> cases[]{
        {"film.mp4",
         "[Video Stream #1]Duration: 0:0:2.00|Resolution: 320 x 240|Frame rate: 25.000|[Audio Stream #1]"},
        {"film.mp4", "Channels: 2|Sample rate: 48000 Hz|"},
        {"sound.wav", "File size: 0.063 MB|Type: Audio|[Audio Stream #1]Duration: 0:0:1.50|Channels: 1|"},
        {"picture.jpg", "Type: Image|Width: 800|Height: 600|Bits per pixel: 24|"}};
    for (const auto& [name, expected] : cases) {
        CString all;
        for (const MediaProperty& line : ReadMediaProperties(Path(name)))
            all += line.isHeading ? "[" + line.text + "]" : line.text + "|";
        EXPECT_NE(all.find(expected), CString::npos) << all;
    }
    Import({Path("film.mp4")});
    WhenDialogOpens([](CWnd& box) {
        TakePicture(box, "editor-media-properties");
        Click(box.Item(IDC_MESSAGE_FIRST));
    });
    PageCommand(ID_PROPERTIES);
    EXPECT_TRUE(IsWindowEnabled(Window()));
}

// The last picture is ready while "Are you sure you want to exit?" is open over the progress.
TEST_F(Clipbox, CanBeUsedAfterAQuestionOverItsProgress)
{
    const CString film = Path("film.mp4"), picture = Path("picture.bmp");
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(picture)));
    // While the film is held, its thumbnail can't be finished, so the progress window stays until
    // it is found.
    HeldFile disk(film);
    Import({film});
    ProgressDialog* progress = nullptr;
    ASSERT_TRUE(WaitUntil([&] {
        for (HWND top = GetTopWindow(nullptr); top && !progress; top = GetWindow(top, GW_HWNDNEXT))
            progress = dynamic_cast<ProgressDialog*>(CWnd::FromHandle(top));
        return progress && IsWindowVisible(*progress);
    }));
    // Runs while the question is open. The last picture is finished while the progress is
    // disabled, which is the order that could leave the editor disabled afterwards.
    duringMessage = [&] {
        progress->Enable(false); // as below a real message
        disk.Release();
        PicturesAreMade();
        progress->Enable();
    };
    Window().Send(WM_CLOSE); // "No"
    EXPECT_EQ(TakeMessages(), "Are you sure you want to exit?");
    Import({picture});
    EXPECT_TRUE(PicturesAreMade());
    PumpMessages(600); // until the progress of this import would appear
    Command(ID_NEW_PROJECT);
    EXPECT_EQ(Listed(), CStringArray());
}

TEST_F(Clipbox, HidesItsProgressWhileADialogIsOpen)
{
    CStringArray films{Path("0.mp4")};
    // Thirty large films keep the thumbnails in work while the dialog is open.
    ASSERT_TRUE((TestClip{.seconds = 0.2, .width = 1920, .height = 1080}.Write(films[0])));
    for (int i = 1; i < 30; ++i) {
        films.push_back(Path(Format("%d.mp4", i)));
        CopyFileW(Wide(films[0]).c_str(), Wide(films[i]).c_str(), TRUE);
    }
    Import(films);
    WhenDialogOpens([this](CWnd& box) {
        // The test above allows 600 ms for the progress to appear, so after 800 ms it would be
        // visible if it weren't held back.
        PumpMessages(800);
        for (HWND other = GetTopWindow(nullptr); other; other = GetWindow(other, GW_HWNDNEXT))
            if (GetWindow(other, GW_OWNER) == Window() && IsWindowVisible(other)) {
                EXPECT_EQ(other, HWND(box));
            }
        Click(box.Item(IDC_MESSAGE_FIRST));
    });
    PageCommand(ID_PROPERTIES);
    // Hiding the progress must not stop the work behind it.
    EXPECT_TRUE(PicturesAreMade());
}

} // namespace
