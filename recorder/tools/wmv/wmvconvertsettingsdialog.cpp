/*
 * Lets the user choose how a recording becomes a WMV film and turns the choice into FilmChoices.
 * The dialog works on the member chosen: the constructor reads it from the INI file and binds it
 * to the controls, UpdateData moves values between both, and OnOK writes it back. The lists for
 * the factor and the usual sizes aren't bound, so ShowSettings, TakeNormalSize and OnOK handle
 * them by hand. ChoicesFor needs no dialog and can be called with stored settings.
 */
#include "recorder/tools/wmv/wmvconvertsettingsdialog.h"

#include "common/drawing/fitting.h"
#include "recorder/settings/settingssection.h"
#include "recorder/tools/wmv/resource.h"

namespace {

using Settings = WmvConvertSettings;

constexpr int SmallestSide = 16, LongestSide = 4096, MostTimes = 10;

// TakeQuickSetting uses the number of the selected row as an index, so the rows must be added in
// this order. Members that aren't named keep their defaults: "Half size" relies on the default
// factor "1/2".
const std::pair<const char*, Settings> QuickSettings[] = {
    {"As recorded", {}},
    {"Smaller file", {.qualityFirst = false}},
    {"Half size", {.qualityFirst = false, .sizeMode = Settings::ZoomOut}},
    {"720p", {.sizeMode = Settings::FixedSize, .width = 1280, .height = 720}}};

// One table serves reading and writing. The texts are the keys in the INI file, so a changed key
// would lose the value that a user has stored. Three keys share sizeMode, each standing for one of
// its values.
SettingsSection SectionOf(Settings& settings)
{
    using Option = SettingsSection::Option;
    return {"Convert_Zorq2WmvSetting",
            {{"zhiliangyouxian", &settings.qualityFirst}, // quality first
             {"kuozheng", &settings.extendFrame},         // add frames
             {"kuozhenbeishu", &settings.extendTimes},    // how many times as many frames
             {"yuanshidaxiao", Option{&settings.sizeMode, Settings::OldSize}},   // original size
             {"anbeishusuoxiao", Option{&settings.sizeMode, Settings::ZoomOut}}, // reduced by the factor
             {"suoxiaobeishu", &settings.zoomFactor},                            // factor
             {"quansuofang", &settings.fullyZoom},                               // scale everything
             {"gudingchicun", Option{&settings.sizeMode, Settings::FixedSize}},  // fixed size
             {"gudingkuan", &settings.width},                                    // fixed width
             {"gudinggao", &settings.height}}};                                  // fixed height
}

} // namespace

FilmChoices WmvConvertSettings::ChoicesFor(CSize recorded) const
{
    CSize size = recorded;
    // "1/2" gives the divisor 2, so 1920 x 1080 becomes 960 x 540. A text of another form, or a
    // divisor below 1, leaves the recorded size.
    if (int divisor = 0;
        sizeMode == ZoomOut && std::sscanf(zoomFactor.c_str(), "1/%d", &divisor) == 1 && divisor > 0)
        size = {int(size.cx / divisor), int(size.cy / divisor)};
    // With 1280 x 720 selected, a recording of 1920 x 1200 becomes 1152 x 720, or exactly 1280 x
    // 720 if fullyZoom allows distortion.
    if (sizeMode == FixedSize)
        size = fullyZoom ? CSize(width, height) : FitInto(size, {0, 0, width, height}).Size();
    // Clearing the lowest bit rounds down to an even number: half of 1366 is 683 and becomes 682.
    // Tiny results are raised to 16.
    const auto even = [](int side) { return std::max(side & ~1, SmallestSide); };
    // The number of times only counts while its check box is set; 1 keeps the frames as they are.
    return {{even(size.cx), even(size.cy)}, fullyZoom, extendFrame ? extendTimes : 1, !qualityFirst};
}

WmvConvertSettingsDialog::WmvConvertSettingsDialog(const CString& iniPath, HWND parent)
    : SkinDialog(IDD_WMV_CONVERT_SETTINGS, parent), iniPath(iniPath)
{
    title = "WQZ to WMV";
    SectionOf(chosen).Read(iniPath);
    // An empty factor resets all settings, not just the factor.
    if (chosen.zoomFactor.empty()) chosen = {};
    Control(IDC_QUICKLY_SET, quickSettings);
    Control(IDC_ZOOM_OUT_FACTOR, factors);
    Control(IDC_NORMAL_SIZES, normalSizes);
    Field(IDC_QUALITY_FIRST, &chosen.qualityFirst);
    Field(IDC_EXTEND_FRAME, &chosen.extendFrame);
    Field(IDC_EXTEND_TIMES, &chosen.extendTimes, 1, MostTimes);
    Choice(IDC_OLD_SIZE, chosen.sizeMode);
    Field(IDC_FIXED_WIDTH, &chosen.width, SmallestSide, LongestSide);
    Field(IDC_FIXED_HEIGHT, &chosen.height, SmallestSide, LongestSide);
    Field(IDC_FULLY_ZOOM, &chosen.fullyZoom);
    OnNotify(IDC_QUICKLY_SET, LVN_ITEMCHANGED, &WmvConvertSettingsDialog::TakeQuickSetting);
    OnControl(IDC_NORMAL_SIZES, CBN_SELCHANGE, &WmvConvertSettingsDialog::TakeNormalSize);
    for (const int id : {IDC_EXTEND_FRAME, IDC_OLD_SIZE, IDC_ZOOM_OUT, IDC_FIXED_SIZE})
        OnCommand(id, &WmvConvertSettingsDialog::EnableControls);
    OnCommand(IDC_WMV_CONVERT, &WmvConvertSettingsDialog::OnOK);
    OnCommand(IDC_WMV_CONVERT_CLOSE, &WmvConvertSettingsDialog::OnCancel);
}

bool WmvConvertSettingsDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    quickSettings.AddColumn("Quick settings", quickSettings.ClientRect().Width());
    for (const auto& [name, settings] : QuickSettings) quickSettings.AddRow({name});
    ShowSettings();
    // Returning false tells Windows to leave the focus on this button instead of moving it to the
    // first control.
    SetFocus(Item(IDC_WMV_CONVERT));
    return false;
}

void WmvConvertSettingsDialog::OnOK()
{
    // If an entry isn't accepted, the dialog stays open and nothing is stored.
    if (!UpdateData(true)) return;
    chosen.zoomFactor = factors.EntryText(factors.Selected());
    SectionOf(chosen).Write(iniPath);
    EndDialog(IDOK);
}

void WmvConvertSettingsDialog::TakeQuickSetting()
{
    // The list also sends this notification when a row loses its selection, and then there may be
    // no selected row.
    if (quickSettings.Selected() < 0) return;
    chosen = QuickSettings[quickSettings.Selected()].second;
    ShowSettings();
}

void WmvConvertSettingsDialog::TakeNormalSize()
{
    std::sscanf(normalSizes.EntryText(normalSizes.Selected()).c_str(), "%d*%d", &chosen.width,
                &chosen.height);
    // Only these two fields are written. UpdateData(false) would also reset the other controls to
    // the values in chosen, and the user's newer entries would be lost.
    SetItemText(IDC_FIXED_WIDTH, std::to_string(chosen.width));
    SetItemText(IDC_FIXED_HEIGHT, std::to_string(chosen.height));
}

void WmvConvertSettingsDialog::ShowSettings()
{
    UpdateData(false);
    // Searches from the end. A factor that isn't in the list ends at entry 0, so OnOK still finds
    // a selected text unless the list is empty.
    int factor = factors.Count() - 1;
    while (factor > 0 && factors.EntryText(factor) != chosen.zoomFactor) --factor;
    factors.Select(factor);
    normalSizes.Select(-1);
    EnableControls();
}

// Asks the buttons and not chosen, because chosen keeps its old values until UpdateData(true) is
// called.
void WmvConvertSettingsDialog::EnableControls()
{
    EnableWindow(Item(IDC_EXTEND_TIMES), IsDlgButtonChecked(*this, IDC_EXTEND_FRAME));
    factors.Enable(IsDlgButtonChecked(*this, IDC_ZOOM_OUT));
    for (const int id : {IDC_FIXED_WIDTH, IDC_FIXED_HEIGHT, IDC_NORMAL_SIZES, IDC_FULLY_ZOOM})
        EnableWindow(Item(id), IsDlgButtonChecked(*this, IDC_FIXED_SIZE));
}
