#include "recorder/settings/pages/wmvrecordsettingspage.h"

#include <cstdio>

#include "framework/app.h"
#include "framework/resources.h"
#include "framework/typednumber.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/configblocks.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/wmvnotedialog.h"

namespace {

enum SizeRule
{
    OriginalSize,
    ZoomOut,
    CustomSize
};

constexpr int Ratios[] = {2, 3, 4, 5, 10};
constexpr int LowestDefinition = 100, HighestDefinition = 999;

} // namespace

WmvRecordSettingsPage::WmvRecordSettingsPage(const RecorderSettings& settings, HWND parent)
    : SkinDialog(IDD_WMV_PAGE, parent), settings(settings)
{
    title = LoadText(IDS_TITLE_WMV);
    Choice(IDC_WMV_TUTORIAL, values.kind);
    Field(IDC_WMV_DEFINITION, &values.definition);
    Choice(IDC_WMV_NO_VOICE, values.encodeVoice);
    Choice(IDC_WMV_NORMAL_QUALITY, values.highQuality);
    Choice(IDC_WMV_ORIGINAL_SIZE, values.sizeRule);
    Choice(IDC_WMV_RATIO, values.ratio);
    Field(IDC_WMV_WIDTH, &values.width);
    Field(IDC_WMV_HEIGHT, &values.height);
    Control(IDC_WMV_QUALITY, qualitySlider);
    for (const int id : {IDC_WMV_NORMAL_QUALITY, IDC_WMV_HIGH_QUALITY})
        OnCommandRange(id, id, &WmvRecordSettingsPage::TakeQualityLevel);
    OnControl(IDC_WMV_COMMON_SIZES, CBN_SELCHANGE, &WmvRecordSettingsPage::TakeCommonSize);
    OnCommand(IDC_WMV_DEFAULT, &WmvRecordSettingsPage::ShowDefaults);
    OnCommand(IDC_WMV_WARNING, &WmvRecordSettingsPage::ShowNote);
}

bool WmvRecordSettingsPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SendMessageW(Item(IDC_WMV_DEFINITION_SPIN), UDM_SETRANGE32, LowestDefinition, HighestDefinition);
    SetUpPercentSlider(qualitySlider, 0, Item(IDC_WMV_QUALITY_NUMBER));
    qualitySlider.SetRange(1, 100);
    Load();
    return true;
}

SettingsSection WmvRecordSettingsPage::Section()
{
    using Option = SettingsSection::Option;
    return {"WMVRecordSettings",
            {{"jiaochenghuokejian", Option{&values.kind, 0}},           // tutorial or lesson
             {"putongshipin", Option{&values.kind, 1}},                 // ordinary video
             {"gaoqingshipin", Option{&values.kind, 2}},                // high-definition video
             {"shipinqingxidu", &values.definition},                    // definition of the video
             {"bushiyongyuyinbian", Option{&values.encodeVoice, 0}},    // no voice encoding
             {"shiyongyuyinbian", Option{&values.encodeVoice, 1}},      // use voice encoding
             {"putongzhiliang", Option{&values.highQuality, 0}},        // ordinary quality
             {"tuxiangzhiliangzhi", &values.quality},                   // value of the picture quality
             {"gaozhiliang", Option{&values.highQuality, 1}},           // high quality
             {"yuanshidaxiao", Option{&values.sizeRule, OriginalSize}}, // original size
             {"anbeishusuoxiaowei", Option{&values.sizeRule, ZoomOut}}, // reduced by this factor
             {"shezhiwei", Option{&values.sizeRule, CustomSize}},       // set to
             {"kuandu", &values.width},                                 // width
             {"gaodu", &values.height}}};                               // height
}

void WmvRecordSettingsPage::Load()
{
    Section().Read(settings.iniPath);
    if (values.definition == 0) values.definition = Values().definition;
    if (values.quality == 0) values.quality = Values().quality;
    ShowValues();
}

bool WmvRecordSettingsPage::Save()
{
    values.quality = qualitySlider.Position();
    WmvRecordBlock block{values.kind, values.definition, !values.encodeVoice, !values.highQuality,
                         values.quality};
    if (values.sizeRule == ZoomOut) {
        block.width = Ratios[std::max(values.ratio, 0)];
        block.height = -1;
    } else if (values.sizeRule == CustomSize) {
        block.width = std::atoi(PlainNumber(values.width).c_str());
        block.height = std::atoi(PlainNumber(values.height).c_str());
    }
    return Section().Write(settings.iniPath) && WriteConfigBlock(settings.BlocksPath(), block);
}

void WmvRecordSettingsPage::OnOK()
{
    if (!UpdateData(true)) return;
    if (values.definition < LowestDefinition || values.definition > HighestDefinition)
        AfxMessageBox(IDS_INVALID_DEFINITION);
    else if (!Save())
        AfxMessageBox(LoadText(IDS_SETTINGS_NOT_SAVED) + TakeWriteFault());
    else
        EndDialog(IDOK);
}

void WmvRecordSettingsPage::ShowDefaults()
{
    values = {};
    ShowValues();
}

void WmvRecordSettingsPage::ShowValues()
{
    UpdateData(false);
    qualitySlider.SetPosNotify(values.quality);
}

void WmvRecordSettingsPage::TakeQualityLevel(int id)
{
    qualitySlider.SetPosNotify(id == IDC_WMV_HIGH_QUALITY ? 100 : 50);
}

// An entry looks like "720*405 (16:9 DVD)".
void WmvRecordSettingsPage::TakeCommonSize()
{
    int width = 0, height = 0;
    if (std::sscanf(ItemText(IDC_WMV_COMMON_SIZES).c_str(), "%d*%d", &width, &height) != 2) return;
    SetItemText(IDC_WMV_WIDTH, Format("%d", width));
    SetItemText(IDC_WMV_HEIGHT, Format("%d", height));
}

void WmvRecordSettingsPage::ShowNote()
{
    WmvNoteDialog(*this).DoModal();
}
