// Tests settings that users can't reach: unused pages, and hidden controls of the other pages.
#include <gtest/gtest.h>

#include "common/drawing/imagefiles.h"
#include "common/files/filedialogs.h"
#include "common/files/settings.h"
#include "common/system/waiting.h"
#include "recorder/settings/pages/basesettingspage.h"
#include "recorder/settings/pages/destinationsettingspage.h"
#include "recorder/settings/pages/shortcutsettingspage.h"
#include "recorder/settings/resource.h"
#include "spare/recorder/settings/compresssettingspage.h"
#include "spare/recorder/settings/cursorsettingsdialog.h"
#include "spare/recorder/settings/resource.h"
#include "spare/recorder/settings/splitfilesettingspage.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

// Each test starts with a new recorder, so with default settings in a folder of its own, and with
// a bare popup window as the parent of the pages. `settings` refers into the recorder: it shows
// what a page changed in memory, while StoredSettings() shows what reached the ini file.
struct SpareSettings : testing::Test
{
    SpareSettings() { sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 620, 520}}); }

    // Sends a command and calls the function with the window that opens above the sheet. The function must
    // close it.
    void Use(CWnd& page, int command, const std::function<void(HWND)>& act)
    {
        // Posted before the command is sent, because the send doesn't return until the dialog has
        // closed. The posted function runs while the command is being handled and first waits
        // until a popup lies above the sheet.
        page.Post([&] {
            WaitUntil([&] { return GetLastActivePopup(sheet) != sheet; });
            act(GetLastActivePopup(sheet));
        });
        page.Send(WM_COMMAND, WPARAM(command));
    }

    // Must stay above `settings`, which is bound to a member of it; members are initialized in the
    // order of their declaration.
    QuietRecorder recorder;
    RecorderSettings& settings = recorder.settings;
    CWnd sheet;
};

} // namespace

TEST_F(SpareSettings, SplitARecordingBySizeOrDuration)
{
    // The recorder has loaded its settings in its constructor, so these values count only after
    // LoadAll() has read the file again.
    WriteProfileStrings(settings.iniPath, "SplitFile",
                        {{"genjuwenjiandaxiao", "1"}, {"wenjiandaxiao", "3000"}, {"luxiangshichang", "-1"}});
    settings.LoadAll();
    SplitFileSettingsPage page(settings);
    ASSERT_TRUE(page.Create(sheet));
    page.Show();
    TakePicture(sheet, "recorder-settings-split");
    EXPECT_EQ(LayoutFaults(page), "");
    // The joined texts are "5" and "60": neither the stored 3000 nor the -1 gets into the boxes.
    EXPECT_EQ(page.ItemText(IDC_SPLIT_MEGABYTES) + page.ItemText(IDC_SPLIT_MINUTES), "560");
    page.SetItemText(IDC_SPLIT_MINUTES, "90");
    // Both rules share splitValue. The first pass stores the 90 minutes; the second must replace
    // them with the 5 megabytes although the other box still holds 90.
    for (const auto& [rule, value] : {std::pair(IDC_SPLIT_BY_DURATION, 90), {IDC_SPLIT_BY_SIZE, 5}}) {
        SendMessageW(page.Item(rule), BM_CLICK, 0, 0);
        ASSERT_TRUE(page.UpdateData(true) && page.SaveSettings());
        for (const RecorderSettings& saved : {settings, recorder.StoredSettings()}) {
            EXPECT_EQ(saved.splitBySize, rule == IDC_SPLIT_BY_SIZE);
            EXPECT_EQ(saved.splitValue, value);
        }
    }
}

TEST_F(SpareSettings, CompressionOfPicturesAndSound)
{
    CompressSettingsPage page(settings);
    ASSERT_TRUE(page.Create(sheet));
    page.Show();
    TakePicture(sheet, "recorder-settings-compression");
    EXPECT_EQ(LayoutFaults(page), "");
    // BM_CLICK also notifies the page, as a click of the user would.
    for (const int choice : {IDC_DEEP_LOSSY, IDC_SOUND_UNCOMPRESSED})
        SendMessageW(page.Item(choice), BM_CLICK, 0, 0);
    ASSERT_TRUE(page.UpdateData(true) && page.SaveSettings());
    for (const RecorderSettings& saved : {settings, recorder.StoredSettings()})
        EXPECT_EQ(std::pair(saved.compression, saved.uncompressedSound), std::pair(2, true));
}

TEST_F(SpareSettings, HiddenBoxesKeepAndChangeTheirSettings)
{
    settings.range = {10, 20, 110, 220};
    // Set before the pages are created and not touched in them below, so both must survive the
    // saving.
    settings.showAreaWhile = settings.hotKeys[ToolboxKey].alt = true;
    RangeSelector selector(settings);
    DestinationSettingsPage destination(settings, selector);
    ShortcutSettingsPage shortcuts(settings);
    for (SettingsPageBase* page :
         {static_cast<SettingsPageBase*>(&destination), static_cast<SettingsPageBase*>(&shortcuts)})
        ASSERT_TRUE(page->Create(sheet));
    destination.SetItemText(IDC_AREA_WIDTH, "640");
    CheckDlgButton(destination, IDC_ENSURE_VIDEO, BST_CHECKED);
    CheckDlgButton(shortcuts, IDC_CTRL_MARK, BST_CHECKED);
    EXPECT_TRUE(destination.UpdateData(true) && destination.SaveSettings());
    EXPECT_TRUE(shortcuts.UpdateData(true) && shortcuts.SaveSettings());
    // Read after both pages were saved, so it also shows that the second save keeps what the first
    // one wrote.
    const RecorderSettings saved = recorder.StoredSettings();
    // Only the right edge moves with the width: 10 + 640 = 650.
    EXPECT_TRUE(saved.range == CRect(10, 20, 650, 220));
    EXPECT_TRUE(saved.showAreaWhile && saved.ensureVideo && !saved.showAreaBefore);
    EXPECT_TRUE(saved.hotKeys[ToolboxKey].alt && saved.hotKeys[MarkKey].ctrl && !saved.hotKeys[MarkKey].alt);
}

TEST_F(SpareSettings, TheTimeStampHasADialogOfItsOwn)
{
    RangeSelector selector(settings);
    DestinationSettingsPage destination(settings, selector);
    ASSERT_TRUE(destination.Create(sheet));
    Use(destination, IDC_TIME_SETTINGS, [](HWND dialog) {
        // Walks through the dialog's children to the page that holds the box, as GetDlgItem()
        // finds direct children only.
        HWND page = GetWindow(dialog, GW_CHILD);
        while (page && !GetDlgItem(page, IDC_SHOW_TIME)) page = GetWindow(page, GW_HWNDNEXT);
        SendMessageW(GetDlgItem(page, IDC_SHOW_TIME), BM_CLICK, 0, 0);
        TakePicture(dialog, "recorder-settings-time-alone");
        EXPECT_EQ(LayoutFaults(dialog), "");
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
    });
    // The test doesn't call SaveSettings() on the page, so OK in the dialog must be enough to
    // store the choice.
    EXPECT_TRUE(recorder.StoredSettings().showTime);
}

TEST_F(SpareSettings, WindowsAsksForACompressor)
{
    BaseSettingsPage basic(settings);
    ASSERT_TRUE(basic.Create(sheet));
    CheckRadioButton(basic, IDC_FORMAT_WQZ, IDC_FORMAT_WMV, IDC_FORMAT_AVI);
    // Cancel comes first: the check at the start of the second pass proves that it left the
    // handler at 0, before OK has to set one.
    for (const int button : {IDCANCEL, IDOK}) {
        EXPECT_EQ(settings.aviCompressor.handler, 0u);
        Use(basic, IDC_FORMAT_SETTINGS, [=](HWND dialog) {
            TakePicture(dialog, "recorder-avi-compressor");
            SendMessageW(dialog, WM_COMMAND, button, 0);
        });
    }
    EXPECT_NE(settings.aviCompressor.handler, 0u);
}

TEST_F(SpareSettings, TheCursorGetsAnotherPictureAndMarks)
{
    Gdiplus::Bitmap red(16, 16, PixelFormat32bppARGB);
    Gdiplus::Graphics(&red).Clear(Gdiplus::Color(255, 0, 0));
    ASSERT_TRUE(SaveImageAs(red, "image/png", recorder.TempFolder() + "\\red.png"));
    CursorSettingsDialog dialog(recorder.TempFolder(), sheet);
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    const auto choose = [&](int list, int index) {
        // CB_SETCURSEL sends no notification, so CBN_SELCHANGE has to follow by hand to tell the
        // dialog of the choice.
        SendMessageW(dialog.Item(list), CB_SETCURSEL, index, 0);
        dialog.Send(WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), LPARAM(dialog.Item(list)));
    };
    SendMessageW(dialog.Item(IDC_CURSOR_LISTED), BM_CLICK, 0, 0);
    choose(IDC_MARK_SHAPE, 14);
    choose(IDC_RIGHT_SHAPE, 17);
    TakePicture(dialog, "recorder-cursor-settings");
    EXPECT_EQ(LayoutFaults(dialog), "");
    // 16 x 16 pixels make 256, each of them opaque red in the order alpha, red, green, blue.
    EXPECT_EQ(dialog.effect.cursorImage.Picture().pixels, std::vector<uint32_t>(256, 0xFFFF0000));
    EXPECT_EQ(dialog.effect.decoration.shape, 14);
    // Shape 17 was chosen for the right button and must not reach the left one.
    EXPECT_EQ(dialog.effect.leftClick.shape, 0);

    SendMessageW(dialog.Item(IDC_CURSOR_EDITABLE), BM_CLICK, 0, 0);
    EXPECT_TRUE(dialog.isEditable);
    for (const int id : {IDC_CURSOR_LISTED, IDC_CURSOR_IMAGES, IDC_LEFT_COLOR, IDC_RIGHT_SIZE})
        EXPECT_FALSE(IsWindowEnabled(dialog.Item(id))) << id;
}
