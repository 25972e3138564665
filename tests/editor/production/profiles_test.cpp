/*
 * Tests the dialogs for output profiles: that their forms save and load each value, that the
 * wizard manages the list of profiles, and that damaged or locked files are handled. Each test
 * first creates a ProfileUser, which sets up the folders, desk and message recording that the
 * dialogs use, and which therefore has to outlive them. Fill, Shown and ExpectSettingsComeBack
 * check a form from its own field list, so a new field is covered without a new test. Wizard opens
 * itself and offers shortcuts for its pages. Results are read back from the controls, through
 * Stored, or from the files.
 */
#include "spare/editor/production/profiles/profilefiles.h"
#include "common/files/captionoverlaysettings.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "common/drawing/imagefiles.h"
#include "common/text/strings.h"
#include "spare/editor/production/profiles/avisettingsdialog.h"
#include "spare/editor/production/profiles/flashsettingsdialog.h"
#include "spare/editor/production/profiles/productionwizarddialog.h"
#include "spare/editor/production/profiles/userinfooverlaydialog.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "skin/itemrect.h"
#include "tests/editor/formuser.h"

namespace {

CString Stored(const char* section, const char* key)
{
    return ReadProfileString(ProdConfigPath(), section, key);
}

// The data files of these dialogs aren't part of the product.
struct ProfileUser : FormUser
{
    ProfileUser() { Places().programFolder = NamedFolder(L"SPARE_DATA_FOLDER"); }
};

// Returns the values of all controls that have a key.
CString Shown(const CWnd& dialog, const Form& form)
{
    // Writes one line per field with its text, its check state and its colour, so that two dialogs
    // can be compared as a whole. A part that a control doesn't have gives the same value in both.
    // Fields without a key are skipped, as they aren't stored.
    CString shown;
    for (const FormField& field : form.fields) {
        if (!field.key || !field.control) continue;
        const auto color = dynamic_cast<ColorPickerButton*>(CWnd::FromHandle(dialog.Item(field.control)));
        shown += Format("%s=%s %d %lu\n", field.key, dialog.ItemText(field.control).c_str(),
                        int(IsDlgButtonChecked(dialog, field.control)), color ? color->GetColor() : 0);
    }
    return shown;
}

// Fills the fields with values that differ between neighbours and between rounds.
void Fill(CWnd& dialog, const Form& form, int round)
{
    // The number grows with each field, so round 1 gives 1, 2, 3 and round 2 gives 2, 3, 4. Check
    // boxes and lists use its remainder by 2, so each flips between the rounds, and a value that
    // happens to be the default is noticed in the other round. The text has spaces at both ends,
    // "=", ";" and umlauts, which could be lost in a settings file.
    for (const FormField& field : form.fields) {
        const HWND control = dialog.Item(field.control);
        if (const auto color = dynamic_cast<ColorPickerButton*>(CWnd::FromHandle(control)))
            color->SetColor(RGB(round, 2, 200));
        else if (IsClass(control, L"ComboBox"))
            SendMessageW(control, CB_SETCURSEL, round % 2, 0);
        else if (IsClass(control, L"Button"))
            CheckDlgButton(dialog, field.control, round % 2);
        else
            dialog.SetItemText(field.control,
                               Format(field.kind == FormField::Text ? " Größe=%d; " : "%d", round));
        ++round;
    }
}

// Fills and saves one dialog, loads the settings into a second and compares all stored fields. The
// template id selects the form whose fields are filled, and make must return a dialog with that
// same form.
void ExpectSettingsComeBack(FormUser& user, int templateId, auto make)
{
    const Form form = ProfileForm(templateId);
    for (const int round : {1, 2}) {
        // Both are initialised directly from the returned value, so the dialogs needn't be
        // copyable or movable.
        auto first = make(), second = make();
        // The second dialog exists before anything is saved, so the values can reach it only
        // through LoadSettings.
        ASSERT_TRUE(first.Create(user.desk) && second.Create(user.desk)) << form.section;
        Fill(first, form, round);
        ASSERT_TRUE(first.SaveSettings()) << form.section;
        second.LoadSettings();
        EXPECT_EQ(Shown(second, form), Shown(first, form));
    }
}

// Is open and visible as soon as it is constructed, and starts on the page with the profile list.
struct Wizard : ProductionWizardDialog
{
    Wizard()
    {
        Create();
        Show();
    }
    // Looked up anew at each call, because every Next or Prev may show another page. A reference
    // kept from before would still mean the old page.
    CWnd& Page() { return ShownPage(*this); }
    bool Offers(int button) const { return IsWindowVisible(Item(button)) && IsWindowEnabled(Item(button)); }
    void Choose(int row) { Profiles().Select(row); }
    // Works only on the first page, as the list is looked up on the page that is shown.
    CListCtrl& Profiles() { return *static_cast<CListCtrl*>(FromHandle(Page().Item(IDC_PROFILE_LIST))); }
    // Starts and ends on the first page.
    void SaveAs(const CString& name, const CString& description)
    {
        // The last row is "Customize", which leads through all pages with options.
        Choose(Profiles().Count() - 1);
        Press(*this, IDC_PW_NEXT);
        Page().SetItemText(IDC_CONFIG_NAME, name);
        Page().SetItemText(IDC_CONFIG_DESCRIPTION, description);
        // Entry 3 is stored as "wg3" and entry 8 of the sizes below as "320 x 240", as the test of
        // own profiles expects.
        ChooseEntry(Page(), IDC_CONFIG_FORMAT, 3);
        Press(*this, IDC_PW_NEXT);
        ChooseEntry(Page(), IDC_OTHERS_SIZE, 8);
        // Next reaches the last page, where Save is offered, and three steps back lead over pages
        // 2 and 1 to the list. This also holds if the name is refused, because the wizard then
        // stays on the last page.
        for (const int button : {IDC_PW_NEXT, IDC_PW_SAVE, IDC_PW_PREV, IDC_PW_PREV, IDC_PW_PREV})
            Press(*this, button);
    }
};

// The number of profiles that come with the data files. As rows count from 0, it is also the row
// of the first own profile, or of "Customize" if there are none.
constexpr int BuiltIn = 5;

} // namespace

TEST(ProfileForms, EachOneLoadsWhatItHasSaved)
{
    ProfileUser user;
    for (const int id : {IDD_OTHERS, IDD_SAVE_AS_PAGE, IDD_FLASH_VIDEO, IDD_FLASH_AUDIO, IDD_FLASH_CONTROLLER,
                         IDD_FLASH_DIMENSION, IDD_FLASH_CAPTION, IDD_FLASH_SURVEY, IDD_AVI_SETTINGS,
                         IDD_GIF_OPTIONS, IDD_MOV_OPTIONS, IDD_WMV_OPTIONS, IDD_RM_OPTIONS, IDD_WATERMARK,
                         IDD_WEB_PLAYBACK, IDD_SCORM, IDD_SOUND_RECORDING})
        ExpectSettingsComeBack(user, id, [id] { return FormDialog(ProfileForm(id)); });
    // These two have classes of their own, so a plain FormDialog wouldn't test their loading and
    // saving.
    ExpectSettingsComeBack(user, IDD_EDIT_CONFIG, [] { return EditConfigPage(); });
    ExpectSettingsComeBack(user, IDD_USER_INFO, [] { return UserInfoOverlayDialog(); });
    EXPECT_EQ(user.TakeMessages(), "");
}

TEST(ProfileForms, EachHasAPicture)
{
    ProfileUser user;
    for (const int id : {IDD_CUSTOM_VIDEO_CONFIG, IDD_GIF_OPTIONS, IDD_M4V_OPTIONS, IDD_MOV_OPTIONS,
                         IDD_MP3_OPTIONS, IDD_MP4_OPTIONS, IDD_RM_OPTIONS, IDD_WMV_OPTIONS, IDD_WATERMARK,
                         IDD_WEB_PLAYBACK, IDD_SCORM, IDD_OUTPUT_VIDEO_SIZE, IDD_SOUND_RECORDING}) {
        FormDialog dialog(ProfileForm(id));
        ASSERT_TRUE(dialog.Create());
        Inspect(dialog, Format("profiles-form-%d", id));
    }
}

TEST(ProfileForms, AFormatDialogLoadsOnlyWhenAskedTo)
{
    ProfileUser user;
    // The value is there before the dialog is created, so the empty field below shows that Create
    // alone doesn't load it.
    EXPECT_TRUE(WriteTextToFile(ProdConfigPath(), "[EncodeOptions_Gif]\r\nbofangcishu=3"));
    GifOptionsDialog gif;
    gif.Create();
    EXPECT_EQ(gif.ItemText(IDC_GIF_PLAY_TIMES), "");
    gif.LoadSettings();
    EXPECT_EQ(gif.ItemText(IDC_GIF_PLAY_TIMES), "3");

    Mp3OptionsDialog mp3;
    mp3.Create();
    ChooseEntry(mp3, IDC_MP3_OPTIONS_RATE, 17);
    EXPECT_EQ(mp3.ItemText(IDC_MP3_OPTIONS_RATE), "44100 Hz, Stereo, 192 kbps");
}

TEST(ProfileForms, ACallerCanReadWhatWasChosen)
{
    ProfileUser user;
    OutputVideoSizeDialog size;
    size.Create();
    size.SetItemText(IDC_OUTPUT_SIZE_WIDTH, "640");
    Press(size, IDOK);
    // The chosen value must be readable after OK has closed the window, so it can't come from the
    // control.
    EXPECT_EQ(size.Setting<int>(IDC_OUTPUT_SIZE_WIDTH), 640);

    FlashSettingsDialog flash;
    flash.Create();
    ChooseEntry(flash.controllerTab, IDC_FLASH_END_ACTION, 2);
    Press(flash, IDOK);
    EXPECT_EQ(flash.controllerTab.Setting<int>(IDC_FLASH_END_ACTION), 2);

    AviSettingsDialog avi;
    avi.Create();
    // The texts are read before OK, while the controls still exist, to be compared with the kept
    // settings.
    const CString format = avi.ItemText(IDC_AVI_FORMAT), properties = avi.ItemText(IDC_AVI_PROPERTIES);
    Press(avi, IDOK);
    EXPECT_NE(format, "");
    EXPECT_EQ(avi.Setting<CString>(IDC_AVI_FORMAT), format);
    EXPECT_EQ(avi.Setting<CString>(IDC_AVI_PROPERTIES), properties);
}

TEST(ProfileForms, DamagedSettingsGiveDefaultsAndAFailedWriteAMessage)
{
    ProfileUser user;
    // Mixes invalid bytes, a broken section line, a word instead of a number, a choice of 99 and a
    // section name cut off at the end of the file.
    EXPECT_TRUE(ReplaceWholeFile(
        ProdConfigPath(), "\xFF\x01[[=\r\n[FlashOptions_Video]\r\nguanjianzhengjiange=x\r\nzhenlv=7\r\n"
                          "bitelvyouxian=5\r\n[FlashOptions_Caption]\r\nzimuleixing=99\r\n[FlashOptions_Au"));
    FlashSettingsDialog flash;
    flash.Create();
    Press(flash, IDOK);
    // The two values are joined, so "0" means that one of them is 0 and the other empty. Neither
    // "x" nor 7 has come through.
    EXPECT_EQ(Stored("FlashOptions_Video", "guanjianzhengjiange") + Stored("FlashOptions_Video", "zhenlv"),
              "0");
    EXPECT_EQ(Stored("FlashOptions_Video", "adbitelvyouxian"), "1");
    EXPECT_EQ(Stored("FlashOptions_Caption", "zimuleixing"), "0");
    EXPECT_EQ(user.TakeMessages(), "");

    // The share mode 0 keeps others from opening the file while the handle lives, so saving fails.
    // The dialog must then stay open, as the entries would otherwise be lost.
    const CHandle held = OpenFileHandle(ProdConfigPath(), GENERIC_READ, 0, OPEN_EXISTING);
    flash.Create();
    Press(flash, IDOK);
    EXPECT_EQ(user.TakeMessages(), "The operation failed.");
    EXPECT_TRUE(flash.Exists());
}

TEST(ProfileWizard, ABuiltInProfileSkipsTheOptions)
{
    ProfileUser user;
    Wizard wizard;
    // The additional row is "Customize".
    ASSERT_EQ(wizard.Profiles().Count(), BuiltIn + 1);
    EXPECT_EQ(wizard.Page().ItemText(IDC_PROFILE_SIZE), "640 x 480");
    EXPECT_TRUE(wizard.Page().ItemText(IDC_PROFILE_FORMAT).starts_with("MP4 with"));
    EXPECT_FALSE(wizard.Offers(IDC_PW_PREV) || IsWindowEnabled(wizard.Page().Item(IDC_PROFILE_DELETE)));
    Inspect(wizard, "profiles-wizard-0");
    // A built-in profile has nothing to set, so one step leads to the last page and one step back
    // to the list. Saving isn't offered either.
    Press(wizard, IDC_PW_NEXT);
    EXPECT_FALSE(wizard.Offers(IDC_PW_NEXT) || wizard.Offers(IDC_PW_SAVE));
    Press(wizard, IDC_PW_PREV);
    ASSERT_TRUE(wizard.Page().Item(IDC_PROFILE_LIST));

    // Without own profiles this row is "Customize", which passes three more pages.
    wizard.Choose(BuiltIn);
    for (const int page : {1, 2, 3}) {
        Press(wizard, IDC_PW_NEXT);
        Inspect(wizard, Format("profiles-wizard-%d", page));
    }
    EXPECT_TRUE(wizard.Offers(IDC_PW_SAVE) && wizard.Offers(IDC_PW_COMPLETE));
    user.chosenFile = "D:\\Films";
    Press(wizard.Page(), IDC_SAVE_AS_BROWSE);
    Press(wizard, IDOK);
    EXPECT_FALSE(wizard.Exists());
    // Both stored values are joined: the folder "D:\Films" and the preset name "Untitled".
    EXPECT_EQ(Stored("Production_Saveas", "baocundao") + Stored("Production_Saveas", "shipinmingcheng"),
              "D:\\FilmsUntitled");
}

TEST(ProfileWizard, OwnProfilesAreAddedReplacedAndDeleted)
{
    ProfileUser user;
    // The settings contain empty lines on purpose. In the list of profiles an empty line separates
    // two entries, so they must be removed when the settings are copied into it.
    EXPECT_TRUE(WriteTextToFile(ProdConfigPath(), "[Other]\r\na=1\r\n\r\n\r\n[Another]\r\n"));
    const CString path = user.folder.path + "\\produse01.dat";
    {
        Wizard wizard;
        // A tab separates the fields of an entry, so the one in this name becomes a space. The
        // third call therefore has the same name and replaces this profile.
        wizard.SaveAs("Kurs\tÄ", "old");
        wizard.SaveAs("Second", "");
        wizard.SaveAs("Kurs Ä", "two\r\n\r\nlines");
        EXPECT_EQ(user.TakeMessages(), "Done.Done.Done.");
        // A profile can't take a name that would be confused with another row, such as the caption
        // of the last one, nor an empty one. The message has to mention the name.
        for (const char* refused : {"web", "Customize", " "}) {
            wizard.SaveAs(refused, "");
            EXPECT_NE(user.TakeMessages().find("name"), CString::npos) << refused;
        }
    }
    // The replaced profile is still the first in the file, ahead of "Second". The line breaks in
    // its description have become a single space.
    EXPECT_TRUE(
        ReadTextFile(path).starts_with("Kurs Ä\t320 x 240\twg3\ttwo lines\t[Other]\r\na=1\r\n[Another]"));

    Wizard wizard;
    // 5 built-in profiles, 2 own ones and "Customize" make 8 rows. The third call of SaveAs added
    // none.
    ASSERT_EQ(wizard.Profiles().Count(), BuiltIn + 3);
    wizard.Choose(BuiltIn);
    EXPECT_EQ(wizard.Page().ItemText(IDC_PROFILE_DESCRIPTION), "two lines");
    wizard.Choose(BuiltIn + 1);
    {
        // Deleting has to rewrite the list, which fails while this handle keeps the file locked.
        // The block releases it, so that the same press then succeeds, which also shows that the
        // row was kept.
        const CHandle held = OpenFileHandle(path, GENERIC_READ, 0, OPEN_EXISTING);
        Press(wizard.Page(), IDC_PROFILE_DELETE);
        EXPECT_EQ(user.TakeMessages(), "The operation failed.");
    }
    Press(wizard.Page(), IDC_PROFILE_DELETE);
    // "Second" was in this row, and the last row has moved up.
    EXPECT_EQ(wizard.Profiles().CellText(BuiltIn + 1, 0), "Customize");
    // Without an empty line between entries there is a single part, the profile that was kept.
    EXPECT_EQ(SplitString(ReadTextFile(path), "\r\n\r\n").size(), 1u);
}

TEST(ProfileWizard, DamagedListsAreReadAsFarAsPossible)
{
    ProfileUser user;
    // Replaces the folder set by ProfileUser, so that the wizard reads the two files written here.
    // The empty one provides no built-in profiles.
    Places().programFolder = user.folder.path;
    EXPECT_TRUE(ReplaceWholeFile(user.folder.path + "\\produse.dat", ""));
    EXPECT_TRUE(WriteTextToFile(user.folder.path + "\\produse01.dat",
                                "Short\r\n\r\n\r\n\r\nFar\t1 x 1\twg99\tx\r\n\r\nBelow\t\twg-4\r\n\r\n\t\t"));
    Wizard wizard;
    // "Short", "Far" and "Below" are listed although fields are missing or the format numbers 99
    // and -4 don't exist. The last entry has no name and is left out, so "Customize" is the fourth
    // row.
    ASSERT_EQ(wizard.Profiles().Count(), 4);
    for (int row = 0; row < 4; ++row) {
        wizard.Choose(row);
        EXPECT_EQ(wizard.Page().ItemText(IDC_PROFILE_FORMAT), "");
        // Row 3 is "Customize", which can't be deleted.
        EXPECT_EQ(IsWindowEnabled(wizard.Page().Item(IDC_PROFILE_DELETE)), row < 3);
    }
    Press(wizard, IDC_PW_NEXT);
    Press(wizard.Page(), IDC_CONFIG_PARAMETERS); // possible without a format

    FlashSettingsDialog flash;
    flash.Create();
    flash.Show();
    EXPECT_TRUE(ShownPage(flash).Item(IDC_FLASH_FRAME_RATE));
}

TEST(ProfileWizard, ThePagesOpenTheirDialogs)
{
    ProfileUser user;
    Wizard wizard;
    wizard.Choose(BuiltIn);
    Press(wizard, IDC_PW_NEXT);
    // In the order of the entries in the list, the first three of which are all kinds of MP4. Each
    // title has to begin with the same word.
    const char* const formats[]{"MP4", "MP4", "MP4", "Flash", "WMV", "MOV", "AVI", "M4V", "MP3", "RM", "GIF"};
    for (size_t i = 0; i < std::size(formats); ++i) {
        ChooseEntry(wizard.Page(), IDC_CONFIG_FORMAT, int(i));
        EXPECT_NE(wizard.Page().ItemText(IDC_CONFIG_FORMAT).find(formats[i]), CString::npos);
        CString title;
        // Prepared before the press, because the press returns only when the opened dialog has
        // been closed again.
        user.InDialog(wizard, [&](CWnd& dialog) {
            title = dialog.GetText();
            Press(dialog, IDCANCEL);
        });
        Press(wizard.Page(), IDC_CONFIG_PARAMETERS);
        EXPECT_TRUE(title.starts_with(formats[i])) << title;
    }

    Press(wizard, IDC_PW_NEXT);
    CString depths;
    for (const char* typed : {"7", "8"}) {
        user.InDialog(wizard, [&](CWnd& dialog) {
            depths += dialog.ItemText(IDC_WATER_DEPTH) + ",";
            dialog.SetItemText(IDC_WATER_DEPTH, typed);
            Press(dialog, IDOK);
        });
        Press(wizard.Page(), IDC_OTHERS_SET_WATERMARK);
    }
    // The first dialog opens with an empty field and the second with the 7 typed into the first,
    // which gives "" + "," + "7" + ",".
    EXPECT_EQ(depths, ",7,");
}

TEST(ProfileFlash, OnlyOkSavesAndOnlyValidValues)
{
    ProfileUser user;
    FlashSettingsDialog flash;
    flash.Create();
    flash.Show();
    CWnd& video = ShownPage(flash);
    CheckDlgButton(video, IDC_FLASH_BITRATE_FIRST, BST_CHECKED);
    video.SetItemText(IDC_FLASH_KEY_FRAMES, "");
    for (int tab = 0; tab < 7; ++tab) {
        // Changing the focus makes the tab control notify its parent, as a click would.
        // TCM_SETCURSEL changes the tab without a notification, so the page wouldn't follow.
        SendMessageW(flash.Item(IDC_FLASH_TABS), TCM_SETCURFOCUS, tab, 0);
        Inspect(flash, Format("profiles-flash-%d", tab));
    }
    EXPECT_TRUE(ShownPage(flash).Item(IDC_FLASH_SPLIT));
    Press(flash, IDOK);
    EXPECT_EQ(user.TakeMessages(), "Please enter a number.");
    // One invalid field on any page prevents all writing, so the file can't end up with half of
    // the settings.
    EXPECT_EQ(ReadTextFile(ProdConfigPath()), "");
    // OK was pressed on the last tab. The dialog must return to the page with the fault, so that
    // the user sees the field.
    ASSERT_EQ(&ShownPage(flash), &video);
    video.SetItemText(IDC_FLASH_KEY_FRAMES, "9");
    Press(flash, IDOK);

    flash.Create();
    EXPECT_EQ(video.ItemText(IDC_FLASH_KEY_FRAMES), "9");
    EXPECT_TRUE(IsDlgButtonChecked(video, IDC_FLASH_BITRATE_FIRST));
    video.SetItemText(IDC_FLASH_KEY_FRAMES, "3");
    Press(flash, IDCANCEL);
    // The 3 typed before Cancel must not replace the stored 9.
    EXPECT_EQ(Stored("FlashOptions_Video", "guanjianzhengjiange"), "9");
}

TEST(ProfileAvi, TheDriversFormatsAreListed)
{
    ProfileUser user;
    AviSettingsDialog dialog;
    dialog.Create();
    // Finds an entry by its beginning, searching from the top of the list. A negative result means
    // that there is none.
    const auto find = [&](int combo, const wchar_t* text) {
        return int(SendDlgItemMessageW(dialog, combo, CB_FINDSTRING, -1, LPARAM(text)));
    };
    const int drivers = int(SendDlgItemMessageW(dialog, IDC_AVI_FORMAT, CB_GETCOUNT, 0, 0));
    bool plainSound = false;
    for (int driver = 0; driver < drivers && !plainSound; ++driver) {
        ChooseEntry(dialog, IDC_AVI_FORMAT, driver);
        // The numbers are thousands of bytes per second. 8000 samples of one byte give 8.000, and
        // 22050 samples * 2 channels * 2 bytes give 88.200. Which driver offers both depends on
        // the computer, so each is tried until one does.
        plainSound = find(IDC_AVI_PROPERTIES, L"8000, Mono, 8.000 kb/s") >= 0 &&
                     find(IDC_AVI_PROPERTIES, L"22050, Stereo, 88.200 kb/s") >= 0;
    }
    EXPECT_TRUE(plainSound);
    Inspect(dialog, "profiles-avi");

    dialog.ListFormatsOfTag(WAVE_FORMAT_PCM);
    EXPECT_GE(find(IDC_AVI_PROPERTIES, L"8000, Mono, 8.000 kb/s"), 0);
    dialog.ListFormatsOfTag(WAVE_FORMAT_ALAW);
    // A-law stores one byte per sample, so stereo at 22050 Hz would need 44.100. The entry can
    // only be missing if the formats of the earlier tag were removed.
    EXPECT_LT(find(IDC_AVI_PROPERTIES, L"22050, Stereo, 88.200 kb/s"), 0);
    dialog.ListAudioCompressors();

    CString question;
    bool asks = true;
    // Closes the chooser from within its own message loop, as the call that opens it doesn't
    // return before. Until the chooser is there, the last popup is the dialog itself, and the
    // function posts itself again. It refers to itself, so it needs a named type and must outlive
    // the posts.
    const std::function<void()> cancel = [&] {
        const HWND chooser = GetLastActivePopup(dialog);
        if (asks && chooser == dialog) return user.desk.Post(cancel);
        question = WindowText(chooser);
        Press(chooser, IDCANCEL);
    };
    user.desk.Post(cancel);
    EXPECT_FALSE(dialog.ChooseMp3Format());
    // Ends the posting in case no chooser ever appeared. The text checked next is then empty.
    asks = false;
    EXPECT_NE(question, "");
    EXPECT_EQ(user.TakeMessages(), "");
}

TEST(ProfileOverlay, CancelSavesTheSettingsForRecordings)
{
    ProfileUser user;
    Gdiplus::Bitmap picture(120, 300);
    Gdiplus::Graphics(&picture).Clear(Gdiplus::Color(200, 120, 30));
    // A single pixel of another colour shows below exactly which point of the picture was picked.
    picture.SetPixel(20, 10, Gdiplus::Color(1, 2, 3));
    // The assignment also prepares the answer for the button that selects the image.
    ASSERT_TRUE(SaveImageAs(picture, "image/png", user.chosenFile = user.folder.path + "\\logo.png"));
    EXPECT_TRUE(
        WriteTextToFile(GlobalConfigPath(), "[UserInfoEdit]\r\ntoumingdu=-5\r\nZiTi=3,x\r\ntuxingwenjian=?"));
    UserInfoOverlayDialog dialog;
    dialog.Create();
    dialog.Show();
    // The damaged file gives usable values: the transparency of -5 becomes 0 and the interval is
    // 1.
    EXPECT_EQ(dialog.ItemText(IDC_USER_TRANSPARENCY) + dialog.ItemText(IDC_USER_INTERVAL), "01");

    dialog.SetItemText(IDC_USER_TEXT, "Mine\r\n© me");
    ChooseEntry(dialog, IDC_USER_TEXT_CORNER, 1);
    ChooseEntry(dialog, IDC_USER_IMAGE_CORNER, 2);
    Press(dialog, IDC_USER_SELECT_IMAGE);
    dialog.SetItemText(IDC_USER_TRANSPARENCY, "101");
    Press(dialog, IDC_USER_CANCEL);
    // The dialog's own cancel button checks the fields as well, because leaving the dialog this
    // way saves them.
    EXPECT_EQ(user.TakeMessages(), "Please enter a number from 0 to 100.");
    static_cast<SkinSlider*>(CWnd::FromHandle(dialog.Item(IDC_USER_SLIDER)))->SetPosNotify(40);
    const CPoint corner = ItemRect(dialog, IDC_USER_PREVIEW).TopLeft();
    // Presses at 5,5, drags to 20,10 and then moves back without the button. The colour must come
    // from 20,10, the only pixel with 1, 2, 3, so a move counts only while the button is held.
    dialog.Send(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(corner.x + 5, corner.y + 5));
    dialog.Send(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(corner.x + 20, corner.y + 10));
    dialog.Send(WM_MOUSEMOVE, 0, MAKELPARAM(corner.x + 5, corner.y + 5));
    Inspect(dialog, "profiles-overlay");
    Press(dialog, IDCANCEL);

    CaptionOverlaySettings read;
    ReadCaptionOverlaySettings(GlobalConfigPath(), read);
    EXPECT_EQ(read.text, "Mine\r\n© me");
    // Corner 1 is the top right and corner 2 the bottom left, stored as positions on the screen of
    // this computer.
    EXPECT_EQ(CPoint(read.textX, read.textY), CPoint(GetSystemMetrics(SM_CXSCREEN), 0));
    EXPECT_EQ(CPoint(read.imageX, read.imageY), CPoint(0, GetSystemMetrics(SM_CYSCREEN)));
    // The font entry "3,x" couldn't be read, so the default font was saved.
    EXPECT_EQ(Narrow(read.font.lfFaceName), "Segoe UI");
    EXPECT_EQ(read.transparency, 40);
    EXPECT_EQ(read.transparentColor, RGB(1, 2, 3));
    EXPECT_EQ(read.imageFile, user.chosenFile);
}
