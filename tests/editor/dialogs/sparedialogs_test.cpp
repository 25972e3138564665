/*
 * Opens the spare dialogs and the lab dialogs, fills in their controls, presses their buttons and
 * checks the settings, files and messages that result. FormUser stands in for the person at the
 * screen: it supplies a parent window, a temporary folder, the answer to file choosers and
 * handlers for dialogs that open later, and it collects message texts. A handler has to be
 * registered before the press that opens its dialog, because that press returns only after the
 * dialog has closed. TakeMessages returns the collected texts joined without a separator, so two
 * messages appear as one string.
 */
#include "spare/editor/dialogs/sparedialogs.h"

#include "audio/wav/wavclip.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "spare/editor/app/welcomedialogs.h"
#include "editor/dialogs/lab/labdialog.h"
#include "editor/dialogs/lab/resource.h"
#include "spare/editor/dialogs/calloutactiondialog.h"
#include "spare/editor/dialogs/textstyledialog.h"
#include "spare/editor/panels/resource.h"
#include "spare/editor/panels/titlecliplibrarypage.h"
#include "spare/editor/production/profiles/profileforms.h"
#include "editor/project/files/companionfiles.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "skin/itemrect.h"
#include "tests/editor/formuser.h"
#include "tests/editor/openeditor.h"

namespace {

// Returns which keys close the dialog.
template<class Dialog>
CString Closers(FormUser& user, const char* picture)
{
    // Each key gets a new dialog, since the first key may already have closed the previous one.
    // The result is "EnterEsc" if both keys close it and empty if it ignores both.
    CString keys;
    for (const int key : {IDOK, IDCANCEL}) {
        Dialog dialog;
        if (!dialog.Create(user.desk)) return "no template";
        // The picture is taken in the first round only, before the key can close the dialog.
        if (key == IDOK) Inspect(dialog, CString("spare-") + picture);
        Press(dialog, key);
        if (!dialog.Exists()) keys += key == IDOK ? "Enter" : "Esc";
    }
    return keys;
}

ColorPickerButton& Picker(const CWnd& dialog, int id)
{
    return dynamic_cast<ColorPickerButton&>(*CWnd::FromHandle(dialog.Item(id)));
}

CListCtrl& ClipsOf(const CWnd& page)
{
    return dynamic_cast<CListCtrl&>(*CWnd::FromHandle(page.Item(IDC_TITLES_LIST)));
}

} // namespace

// A dialog whose template cannot be loaded yields "no template" and so fails even where an empty
// result is expected.
TEST(SpareDialogs, AreClosedByTheirKeys)
{
    FormUser user;
    EXPECT_EQ(Closers<DubDialog>(user, "dub"), "EnterEsc");
    EXPECT_EQ(Closers<BackgroundMusicDialog>(user, "music"), "EnterEsc");
    EXPECT_EQ(Closers<EditAudioDialog>(user, "audio"), "EnterEsc");
    EXPECT_EQ(Closers<PipSettingsDialog>(user, "pip"), "EnterEsc");
    EXPECT_EQ(Closers<FrameListDialog>(user, "frames"), "EnterEsc");
    EXPECT_EQ(Closers<SmartZoomDialog>(user, "smart-zoom"), "EnterEsc");
    EXPECT_EQ(Closers<TextStyleDialog>(user, "text-style"), "EnterEsc");
    EXPECT_EQ(Closers<ClipPropertiesDialog>(user, "clip"), "EnterEsc");
    EXPECT_EQ(Closers<TextEffectSelectDialog>(user, "text-effect"), "");
    EXPECT_EQ(Closers<BlankPopupDialog>(user, "blank-popup"), "Esc");
    EXPECT_EQ(Closers<BlankChildPage>(user, "blank-child"), "");
    EXPECT_EQ(Closers<TextFieldsPage>(user, "blank-fields"), "");
    EXPECT_EQ(Closers<RectCanvasPage>(user, "blank-canvas"), "");
    EXPECT_EQ(Closers<SkinBlankDialog>(user, "blank-skin"), "Esc");
    EXPECT_EQ(Closers<SkinBlankDialogWide>(user, "blank-wide"), "Esc");
    EXPECT_EQ(Closers<OverlayPropertiesDialog>(user, "overlay"), "Esc");
    EXPECT_EQ(Closers<TransitionsDialog>(user, "transitions"), "");
    EXPECT_EQ(Closers<EmptyPage>(user, "empty-page"), "");
    EXPECT_EQ(Closers<LanguageSelectDialog>(user, "language"), "Enter");
    EXPECT_EQ(Closers<LegacyWelcomeDialog>(user, "welcome"), "EnterEsc");
    EXPECT_EQ(Closers<DefaultButtonsDialog>(user, "blank-buttons"), "EnterEsc");
    EXPECT_EQ(Closers<DefaultButtonsDialogB>(user, "blank-buttons-b"), "EnterEsc");
}

TEST(SpareDialogs, AFormChangesTheValuesOfItsCaller)
{
    FormUser user;
    EditAudioDialog dialog;
    // A setting made before Create must appear in the control, and a change in the control must
    // reach the setting after OK. The noise box is left alone to show that its setting stays
    // false.
    dialog.Setting<CString>(IDC_CLEAN_NOISE_LEVEL) = "30";
    dialog.Create();
    EXPECT_EQ(dialog.ItemText(IDC_CLEAN_NOISE_LEVEL), "30");
    CheckDlgButton(dialog, IDC_CLEAN_CLICKS, BST_CHECKED);
    Press(dialog, IDOK);
    EXPECT_TRUE(dialog.Setting<bool>(IDC_CLEAN_CLICKS));
    EXPECT_FALSE(dialog.Setting<bool>(IDC_CLEAN_NOISE));
}

TEST(SpareDialogs, AClickOnACalloutOpensItsTarget)
{
    FormUser user;
    CalloutActionDialog dialog(user.desk, {.clickAction = ClickAction::GoToLabel, .actionTarget = "End"},
                               {"Start", "End"});
    // The same dialog object is created again for each choice, so a choice starts with the callout
    // that the previous one left. The radio button and the target can only be set after Create,
    // when the controls exist.
    const auto choose = [&](int radio, auto typeTarget) {
        dialog.Create();
        CheckRadioButton(dialog, IDC_ACTION_GO_TO_FRAME, IDC_ACTION_OPEN_LINK, radio);
        typeTarget();
        Inspect(dialog, "spare-callout-action");
        Press(dialog, IDOK);
        return Format("%d ", int(dialog.callout.clickAction)) + dialog.callout.actionTarget;
    };
    // Nothing is chosen here, so "End" must come from the callout given to the constructor. The
    // next choice takes entry 0 of the labels, which is "Start".
    EXPECT_EQ(choose(IDC_ACTION_GO_TO_LABEL, [] {}), "2 End");
    EXPECT_EQ(choose(IDC_ACTION_GO_TO_LABEL, [&] { ChooseEntry(dialog, IDC_ACTION_LABEL, 0); }), "2 Start");
    EXPECT_EQ(
        choose(IDC_ACTION_OPEN_LINK, [&] { dialog.SetItemText(IDC_ACTION_LINK, "https://example.org"); }),
        "3 https://example.org");
}

TEST(SpareDialogs, OnlyOkChangesATextStyle)
{
    FormUser user;
    user.chosenFile = "c:\\back.bmp";
    TextStyleDialog dialog;
    dialog.backColor = 77;
    // Cancel has to come first: it must leave the initial values, which would be gone after OK.
    // The background colour is 77 in both rounds because no control for it is touched.
    for (const int key : {IDCANCEL, IDOK}) {
        dialog.Create();
        Picker(dialog, IDC_TEXT_STYLE_COLOR).SetColor(5);
        ChooseEntry(dialog, IDC_TEXT_STYLE_ALIGN, 2);
        // The browse button receives the chosen file of the user, and the path may reach
        // backImagePath only through OK.
        Press(dialog, IDC_TEXT_STYLE_BROWSE);
        Press(dialog, key);
        EXPECT_EQ(Format("%lx %lu %d ", dialog.textColor, dialog.backColor, dialog.align) +
                      dialog.backImagePath,
                  key == IDOK ? "5 77 2 c:\\back.bmp" : "ffffff 77 0 ");
    }
}

TEST(SpareTitleClips, AClipIsSavedRenamedAndDeleted)
{
    FormUser user;
    const CString folder = user.folder.path + "\\Datas\\TitleClips";
    const auto name = [&](const char* typed) {
        // The pointer is captured by value because the returned function runs after this one has
        // ended. The names passed in are literals, so they stay valid.
        return [typed](CWnd& editor) {
            editor.SetItemText(IDC_TITLE_CLIP_NAME, typed);
            Press(editor, IDOK);
        };
    };
    {
        TitleClipLibraryPage page;
        page.Create(user.desk);
        // The handlers are nested because the refused name "..\Out" leads to another dialog, which
        // gets the name "Intro". Only the name is typed there, so the text, image, height and
        // colour checked later must have survived the refusal.
        user.InDialog(user.desk, [&](CWnd& editor) {
            editor.SetItemText(IDC_TITLE_CLIP_TEXT, "Größe\r\nzwei");
            editor.SetItemText(IDC_TITLE_CLIP_IMAGE, "c:\\back.bmp");
            editor.SetItemText(IDC_TITLE_CLIP_HEIGHT, "240");
            Picker(editor, IDC_TITLE_CLIP_BACK_COLOR).SetColor(RGB(0, 80, 160));
            name("..\\Out")(editor);
            user.InDialog(user.desk, name("Intro"));
        });
        Press(page, IDC_TITLES_NEW);
        EXPECT_TRUE(user.TakeMessages().starts_with("File names cannot"));
    }
    const auto captions = SalvageCaptionList(ReadWholeFile(folder + "\\Intro.tcl").value_or(""));
    // Stops the test here if the file did not yield exactly one caption, as the next line reads
    // the first one.
    ASSERT_EQ(captions.size(), 1u);
    EXPECT_EQ(captions[0].startMs, -1);
    // This file is listed like a clip, but its content cannot be read as one.
    EXPECT_TRUE(ReplaceWholeFile(folder + "\\Torn.tcl", "\x7F\x7F\x7F\x7Ftorn"));

    // The first page is gone by now, so this one must find both clips on the disk.
    TitleClipLibraryPage page;
    page.Create(user.desk);
    Inspect(page, "spare-title-clips");
    // Without a selection the page asks for one. Row 1 is the torn file, which cannot be opened,
    // and the two messages are then read as one string.
    Press(page, IDC_TITLES_EDIT);
    ClipsOf(page).Select(1);
    Press(page, IDC_TITLES_EDIT);
    EXPECT_EQ(user.TakeMessages(), "Please select an item.The operation failed.");
    ClipsOf(page).Select(0);
    user.InDialog(user.desk, [&](CWnd& editor) {
        Inspect(editor, "spare-title-clip");
        EXPECT_EQ(editor.ItemText(IDC_TITLE_CLIP_TEXT) + editor.ItemText(IDC_TITLE_CLIP_IMAGE) +
                      editor.ItemText(IDC_TITLE_CLIP_HEIGHT),
                  "Größe\r\nzweic:\\back.bmp240");
        EXPECT_EQ(Picker(editor, IDC_TITLE_CLIP_BACK_COLOR).GetColor(), RGB(0, 80, 160));
        // Windows ignores case in file names, so "torn" collides with Torn.tcl and the page asks
        // before overwriting. The torn file survives, and the next dialog gets the free name
        // "Outro".
        name("torn")(editor);
        user.InDialog(user.desk, name("Outro"));
    });
    Press(page, IDC_TITLES_EDIT);
    EXPECT_EQ(user.TakeMessages(), "The file already exists. Continue?");
    // Renaming leaves no Intro.tcl behind.
    EXPECT_EQ(ListFilesInFolder(folder), (CStringArray{"Outro.tcl", "Torn.tcl"}));
    // The renamed clip must still be selected, because nothing is selected again before it is
    // deleted.
    Press(page, IDC_TITLES_DELETE);
    EXPECT_EQ(ListFilesInFolder(folder), CStringArray{"Torn.tcl"});
    EXPECT_EQ(ClipsOf(page).Count(), 1);
}

TEST(SpareLab, TheMenuOpensBothDialogs)
{
    OpenEditor editor;
    CString colors;
    editor.WhenDialogOpens([&](CWnd& dialog) {
        dialog.SetItemText(IDC_TEST_COLOR_1, "255");
        // The number is 0xFFFF0000, which does not fit a signed 32-bit integer. Its low three
        // bytes are the colour ff0000, blue in the byte order of Windows, while 255 is red.
        dialog.SetItemText(IDC_TEST_COLOR_2, "4294901760");
        Press(dialog, IDC_TEST_COLORS);
        Inspect(dialog, "lab-colors");
        for (const int sample : {IDC_TEST_SAMPLE_1, IDC_TEST_SAMPLE_2}) {
            // The colour is read from the screen at the centre of each sample, so the samples must
            // have been repainted by now.
            const CPoint point = ItemRect(dialog, sample).Center();
            colors += Format("%lx ", GetPixel(CClientDC(dialog), point.x, point.y));
        }
        Press(dialog, IDCANCEL);
    });
    editor.Command(ID_COLOR_TEST);
    EXPECT_EQ(colors, "ff ff0000 ");

    editor.WhenDialogOpens([&](CWnd& dialog) {
        Inspect(dialog, "lab");
        const CClientDC dc(dialog);
        const CRect area = ItemRect(dialog, IDC_LAB_AREA);
        // Counts red pixels in a single row, 120 pixels below the top of the area, looking at
        // every second pixel. Moving the text or changing its size can therefore break the check.
        int red = 0;
        for (int x = area.left; x < area.right; x += 2)
            red += GetPixel(dc, x, area.top + 120) == RGB(255, 0, 0);
        EXPECT_GT(red, 20); // the pixels of the letters
        // There is no sound to play here, which gives the one failure message expected at the end.
        Press(dialog, IDC_LAB_PLAY);
        Press(dialog, IDCANCEL);
    });
    editor.Command(ID_LAB);
    EXPECT_EQ(editor.TakeMessages(), "The operation failed.");
}

TEST(SpareLab, SoundsAreMixedAndMissingOnesChangeNothing)
{
    FormUser user;
    const CString media = user.folder.path + "\\media\\";
    CreateDirectoryW(Wide(media).c_str(), nullptr);
    // Both helpers below use this one clip, so each write or successful read replaces what it
    // held.
    WavClip clip;
    const auto write = [&](const char* name, std::vector<uint8_t> data) {
        clip.format = {1, 16, 8000};
        clip.data = std::move(data);
        clip.Save(media + name);
    };
    const auto read = [&](const char* name) {
        return clip.Load(media + name) ? clip.data : std::vector<uint8_t>();
    };
    write("1_14s.wav", {1, 0});
    write("playaudioTest.wav", {9, 0});
    LabDialog lab(nullptr, user.folder.path);
    lab.Create();
    // The inputs of both buttons are still incomplete. Each must report a failure, and the
    // existing playaudioTest.wav must keep its bytes 9, 0.
    for (const int button : {IDC_LAB_MIX, IDC_LAB_HEADER}) Press(lab, button);
    EXPECT_EQ(user.TakeMessages(), "The operation failed.The operation failed.");
    EXPECT_EQ(read("playaudioTest.wav"), (std::vector<uint8_t>{9, 0}));

    write("soundTest03_14.wav", {2, 0, 5, 0});
    write("pcmTest_00.wav", {0, 0});
    EXPECT_TRUE(ReplaceWholeFile(media + "AudioResample_Exam_01.dat", "abcd"));
    for (const int button : {IDC_LAB_MIX, IDC_LAB_HEADER, IDC_LAB_PLAY_2}) Press(lab, button);
    EXPECT_EQ(user.TakeMessages(), "OKOK.");
    // Samples have two bytes, low byte first. The first ones add up to 1 + 2 = 3, and the second
    // sample of the longer sound passes unchanged as 5 because the shorter one has ended.
    EXPECT_EQ(read("mixTest.wav"), (std::vector<uint8_t>{3, 0, 5, 0}));
    // The raw bytes of the .dat file have become the sound data and replaced the earlier 9, 0.
    EXPECT_EQ(read("playaudioTest.wav"), (std::vector<uint8_t>{'a', 'b', 'c', 'd'}));
}
