// Opens files in the real programs that are small, but built to need a lot of memory or to block the program.
#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/projectfiles.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recfile/stored/bytesource.h"
#include "tests/e2e/runningeditor.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/media.h"

namespace {

// Puts crafted files into the folder of a project and lets the real editor open and play it. A
// test first writes its files or sets `cursors`, then calls Open, which saves the project that
// refers to them.
struct CraftedProject : testing::Test
{
    // The folder must exist before Write or Open puts files into it.
    void SetUp() override { CreateDirectoryW(WidePath(folder).c_str(), nullptr); }

    void Write(const char* name, const CString& content) const
    {
        ASSERT_TRUE(ReplaceWholeFile(folder + "\\" + name, content));
    }

    // Opens a project in which the clips are shown at the same time, plays it, and closes the editor.
    void Open(ItemKind kind, const CStringArray& clips, int seconds = 6)
    {
        ProjectContent content{Sequence::WithTracks({})};
        for (const CString& path : clips) {
            // Each clip gets a track of its own and starts at 0, so all of them overlap for the
            // full 5000 ms.
            content.sequence.AddTrack(0, TrackType::Video);
            content.sequence.tracks[0].items = {Clip(kind, 0, 5000, path)};
            content.sequence.tracks[0].items[0].fromRecording = HasExtension(path, ".wqz");
        }
        ASSERT_EQ(ProjectFiles(project).Write(content, {}, PartStructure), ProjectFiles::Written);
        // The cursor effects have a file of their own beside the project, which must be there
        // before the editor opens it.
        if (!cursors.empty()) Write("Lesson.cse", cursors);
        const RunningEditor editor(product);
        editor.Answer(ID_OPEN_PROJECT);
        editor.ChooseFile(project);
        ExpectModest(editor, editor.Window(), seconds);
        // Without a running editor, the next steps would wait for windows that no longer exist.
        if (!editor.IsRunning()) return;
        // If something could not be read, the editor has said so.
        while (const HWND message = GetLastActivePopup(editor.Window())) {
            // GetLastActivePopup returns the window itself if it has no open popup, which ends the
            // loop. The answer is posted, not sent, so a busy editor can't block the test, and the
            // pause gives it time to close the message.
            if (message == editor.Window()) break;
            PostMessageW(message, WM_COMMAND, IDC_MESSAGE_FIRST, 0);
            Sleep(100);
        }
        editor.Command(ID_PLAY_PAUSE);
        ExpectModest(editor, editor.Window(), seconds);
        if (editor.IsRunning()) {
            EXPECT_EQ(editor.Exit(), 0);
        }
    }

    CString cursors; // the project's cursor effects
    // Members are initialized in the order of their declaration. `product` must stay before
    // `folder`, and `folder` before `project`, because each path is built from the one before.
    const Installation product;
    const CString folder = product.folder.path + "\\Lesson", project = folder + "\\Lesson.umproj";
};

} // namespace

TEST_F(CraftedProject, ABitmapThatClaimsToBeHuge)
{
    // With 4 bytes per pixel, 30000 x 30000 pixels would take 3.6 GB in memory, while the file
    // itself is small.
    Write("claims.bmp", BmpThatClaims(30000, 30000));
    Open(ItemKind::Picture, {folder + "\\claims.bmp"});
}

TEST_F(CraftedProject, HugeCursors)
{
    // The file consists of the count, 100 effects, the count again and 100 pictures. A blank
    // picture of 5792 x 5792 pixels is small as a PNG, but with 4 bytes per pixel it takes 134 MB,
    // just under 128 MiB. All 100 together would take 13.4 GB.
    constexpr int count = 100;
    const CursorEffectRecord effect{.cursorImage = 1};
    CString file(BytesOf(int32_t(count)));
    for (int i = 0; i < count; ++i) file += BytesOf(effect);
    file += BytesOf(int32_t(count));
    const CString cursor = BlankPng(5792, 5792);
    for (int i = 0; i < count; ++i) AppendCounted(file, cursor);
    // Open writes this file, so it must be set before the call. The project needs no clips, since
    // only the cursors matter here.
    cursors = file;
    Open(ItemKind::Picture, {});
}

TEST_F(CraftedProject, APictureOf300Gigabytes)
{
    // 300 << 30 is 322,122,547,200, which doesn't fit into an int, hence the `ll`. A sparse file
    // of this size takes hardly any space on the disk.
    ASSERT_TRUE(WriteSparseFile(folder + "\\large.png", 300ll << 30));
    Open(ItemKind::Picture, {folder + "\\large.png"});
}

TEST_F(CraftedProject, APipeInPlaceOfAFile)
{
    // The process number keeps the names of tests that run at the same time apart.
    const CString name = "\\\\.\\pipe\\vestrel-" + std::to_string(GetCurrentProcessId());
    std::vector<CHandle> pipes;
    // Opening a pipe uses up one instance. With a single one, a second attempt would fail at once
    // instead of getting a pipe that never delivers data, which is what could block the editor.
    for (int i = 0; i < 20; ++i)
        pipes.emplace_back(CreateNamedPipeW(Wide(name).c_str(), PIPE_ACCESS_DUPLEX, PIPE_TYPE_BYTE,
                                            PIPE_UNLIMITED_INSTANCES, 4096, 4096, 0, nullptr));
    ASSERT_TRUE(pipes.back());
    // None of the three is an ordinary file: the pipe stays silent, NUL is always at its end, and
    // a folder can't be read like a file.
    Open(ItemKind::Video, {name, "\\\\.\\NUL", folder});
    Open(ItemKind::Picture, {name, "\\\\.\\NUL", folder});
}

TEST_F(CraftedProject, AFilmWithHugePictures)
{
    const CString film = folder + "\\huge.mp4";
    // A frame has 132.7 million pixels. At 1.5 bytes per pixel, usual for video, that is 199 MB
    // for each of the 25 frames.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=gray:s=11520x11520:r=25:d=1 -c:v libx264 -preset ultrafast "
                           "-threads 2 \"" +
                           film + "\""));
    Open(ItemKind::Video, {film}, 20);
}

TEST_F(CraftedProject, ManyLargePicturesAtOnce)
{
    CStringArray pictures;
    // Each picture is harmless alone, but 40 times 134 MB is 5.4 GB if all are kept in memory.
    // They are separate files, so a cache by path can't merge them.
    for (int i = 0; i < 40; ++i) {
        const CString name = Format("large%d.png", i);
        Write(name.c_str(), BlankPng(5792, 5792));
        pictures.push_back(folder + "\\" + name);
    }
    Open(ItemKind::Picture, pictures, 20);
}

TEST_F(CraftedProject, ManyLargeFilmsAtOnce)
{
    const CString film = folder + "\\large.mp4";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=gray:s=7680x4320:r=25:d=1 -c:v libx264 -preset ultrafast "
                           "-threads 2 \"" +
                           film + "\""));
    // Ten clips use the same file at the same time, so ten decoders may hold frames of 33 million
    // pixels each.
    Open(ItemKind::Video, CStringArray(10, film), 20);
}

TEST_F(CraftedProject, ManyLargeRecordingsAtOnce)
{
    Write("large.wqz", BlankRecording(5792, 5792, 100, 25, CStringArray(2, BlankPng(5792, 5792))));
    // If each of the 20 clips holds both pictures of the recording, that is 40 times 134 MB, or
    // 5.4 GB.
    Open(ItemKind::Video, CStringArray(20, folder + "\\large.wqz"), 20);
}

TEST_F(CraftedProject, ARecordingWithHugePictures)
{
    Write("huge.wqz",
          BlankRecording(5792, 5792, 100, 25, CStringArray(MaxOverlayPictures, BlankPng(5792, 5792))));
    Open(ItemKind::Video, {folder + "\\huge.wqz"}, 10);
}
