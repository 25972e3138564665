/*
 * Checks the wrapper around a player library that is loaded at run time, first without the library
 * and then with a test library that reports what it was called with. Initialize has to come after
 * the files are in place and before a film is played. Snapshots are read back from disk to check
 * their size, format and colour, and a second test looks at the panel that leaves room for the
 * video.
 */
#include "spare/editor/preview/embeddedplayer.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/effects/pixels/bitmaps.h"
#include "spare/editor/preview/colourswatchpanel.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"

TEST(EmbeddedPlayer, FailsWithoutItsLibraryAndControlsAnExistingOne)
{
    const TestEditor editor;
    InitFFmpegLibraries(Places().programFolder);
    const CString& folder = editor.folder.path;
    const HWND window = HWND(1234);
    EmbeddedPlayer player;
    // Before Initialize, these calls have to fail quietly. The chain goes on to the next call just
    // while the results are false or empty, so it gets through only if they all fail.
    EXPECT_FALSE(player.StartFile("a.mp4", window) || player.Call("Pause") || player.GetAspectRatio() ||
                 player.Quit() || player.SaveSnapshotBmp(folder + "\\none.bmp"));
    EXPECT_EQ(player.LocateAt(1, 2), -1);

    // One test library takes both names, so Initialize finds the two files it needs.
    for (const char* name : {"\\ffplay20.dll", "\\SDL.dll"})
        EXPECT_TRUE(
            ReplaceWholeFile(folder + name, *ReadWholeFile(GetModuleFolder() + "\\playerlibrary.dll")));
    ASSERT_TRUE(EmbeddedPlayer::Initialize(folder));
    // The option text is split at its blanks, and the size comes from the rectangle: 330 - 10 =
    // 320 and 250 - 10 = 240. The 1234 below is the window handle.
    ASSERT_EQ(PlayFileWithOptions("my film.mp4", window, " -ss 5 ", CRect(10, 10, 330, 250), player), 7);
    EXPECT_STREQ(reinterpret_cast<const char*>(player.Get("FileName").value()),
                 "1234|cc.exe|-ss|5|-x|320|-y|240|my film.mp4");
    EXPECT_EQ(player.Call("Seek", {2, 3, 4, true}), -23417);
    EXPECT_EQ(player.LocateAt(1, 2), 712);
    EXPECT_TRUE(player.Set("Mute", true) && player.SetAspectRatio(1.5f));
    EXPECT_EQ(player.Get("Mute"), 1);
    EXPECT_EQ(player.GetAspectRatio(), 1.5f);
    EXPECT_FALSE(player.Call("Seek", {2}) || player.Get("Hue"))
        << "too few arguments, and a missing function";

    ASSERT_TRUE(player.SaveSnapshotBmp(folder + "\\frame.bmp") &&
                player.SaveSnapshotJpeg(folder + "\\frame.jpg"));
    EXPECT_EQ(FromBitmap(*LoadImageFromFile(folder + "\\frame.bmp")).At(63, 47), 0xFF20C040);
    EXPECT_EQ(Probe(folder + "\\frame.jpg", "stream=codec_name,width"), "codec_name=mjpeg\nwidth=64\n");

    HBITMAP handle = nullptr;
    LoadImageFromFile(folder + "\\frame.bmp")->GetHBITMAP({}, &handle);
    const CBitmap bitmap(handle);
    ASSERT_TRUE(EmbeddedPlayer::SaveBitmapJpeg(bitmap, folder + "\\bitmap.jpg"));
    EXPECT_EQ(Probe(folder + "\\bitmap.jpg", "stream=codec_name,width"), "codec_name=mjpeg\nwidth=64\n");
    const CMemoryDC dc(CClientDC(nullptr), {100, 100});
    EXPECT_TRUE(EmbeddedPlayer::DrawBitmap(bitmap, dc, CRect(0, 0, 100, 100)));
    // The same colour as 0xFF20C040 above, but RGB puts red into the lowest byte, so the numbers
    // themselves differ.
    EXPECT_EQ(GetPixel(dc, 50, 50), RGB(0x20, 0xC0, 0x40));
    EXPECT_FALSE(EmbeddedPlayer::DrawBitmap(nullptr, dc, {}));
}

TEST(EmbeddedPlayer, HasAnEmptyAreaForTheVideo)
{
    const TestEditor editor;
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    ColourSwatchPanel panel;
    ASSERT_TRUE(panel.Create(window));
    panel.Show();
    panel.Send(WM_COMMAND, IDOK);
    TakePicture(window, "colour-swatch");
    EXPECT_EQ(GetPixel(CClientDC(panel), 20, 20), RGB(64, 64, 64));
}
