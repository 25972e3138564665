#include "spare/editor/production/profiles/avisettingsdialog.h"

#include "audio/directshow/filterlists.h"
#include "framework/app.h"
#include "framework/wide.h"

namespace {

BOOL CALLBACK CollectDriver(HACMDRIVERID id, DWORD_PTR ids, DWORD)
{
    reinterpret_cast<std::vector<HACMDRIVERID>*>(ids)->push_back(id);
    return TRUE;
}

BOOL CALLBACK AddFormat(HACMDRIVERID, ACMFORMATDETAILSW* details, DWORD_PTR combo, DWORD)
{
    const WAVEFORMATEX& format = *details->pwfx;
    if (format.nChannels == 1 || format.nChannels == 2)
        reinterpret_cast<CComboBox*>(combo)->Add(Format("%lu, %s, %.3f kb/s", format.nSamplesPerSec,
                                                        format.nChannels == 1 ? "Mono" : "Stereo",
                                                        format.nAvgBytesPerSec / 1000.0));
    return TRUE;
}

} // namespace

AviSettingsDialog::AviSettingsDialog(HWND parent) : FormOf(parent)
{
    Control(IDC_AVI_COMPRESSOR, compressorCombo);
    Control(IDC_AVI_FORMAT, formatCombo);
    Control(IDC_AVI_PROPERTIES, propertiesCombo);
    OnControl(IDC_AVI_FORMAT, CBN_SELCHANGE, &AviSettingsDialog::OnFormatChanged);
}

bool AviSettingsDialog::OnInitDialog()
{
    FormDialog::OnInitDialog();
    ListCompressors(CLSID_VideoCompressorCategory, compressorCombo);
    ListAudioDrivers();
    OnFormatChanged();
    return true;
}

void AviSettingsDialog::ListCompressors(const CLSID& category, CComboBox& combo)
{
    combo.Clear();
    ComPtr<ICreateDevEnum> devices;
    if (FAILED(CoCreateInstance(CLSID_SystemDeviceEnum, nullptr, CLSCTX_INPROC_SERVER,
                                IID_PPV_ARGS(&devices)))) {
        AfxMessageBox("Failed to create system enumerator");
        return;
    }
    ComPtr<IEnumMoniker> monikers;
    if (FAILED(devices->CreateClassEnumerator(category, &monikers, 0))) {
        AfxMessageBox("Failed to create class enumerator");
        return;
    }
    if (!monikers) return; // the category is empty
    for (const ComPtr<IMoniker>& moniker : TakeAll<IMoniker>(monikers.Get()))
        if (const auto name = DeviceProperty(moniker.Get(), L"FriendlyName")) combo.Add(*name);
    combo.Select(0);
}

void AviSettingsDialog::ListAudioDrivers()
{
    driverIds.clear();
    acmDriverEnum(CollectDriver, DWORD_PTR(&driverIds), ACM_DRIVERENUMF_DISABLED);
    for (const HACMDRIVERID id : driverIds) {
        ACMDRIVERDETAILSW details{sizeof details};
        formatCombo.Add(acmDriverDetailsW(id, &details, 0) ? "????" : Narrow(details.szShortName));
    }
    formatCombo.Select(0);
}

void AviSettingsDialog::OnFormatChanged()
{
    propertiesCombo.Clear();
    const size_t index = formatCombo.Selected();
    HACMDRIVER driver;
    if (index >= driverIds.size() || acmDriverOpen(&driver, driverIds[index], 0)) return;
    ListDriverFormats(driver);
    acmDriverClose(driver, 0);
    propertiesCombo.Select(0);
}

void AviSettingsDialog::ListFormatsOfTag(WORD tag)
{
    propertiesCombo.Clear();
    ListDriverFormats(nullptr, tag);
    propertiesCombo.Select(0);
}

void AviSettingsDialog::ListDriverFormats(HACMDRIVER driver, WORD tag)
{
    DWORD size = 0;
    if (acmMetrics(HACMOBJ(driver), ACM_METRIC_MAX_SIZE_FORMAT, &size)) return;
    std::vector<std::byte> format(std::max<size_t>(size, sizeof(WAVEFORMATEX)));
    ACMFORMATDETAILSW details{.cbStruct = sizeof details,
                              .dwFormatTag = tag,
                              .pwfx = reinterpret_cast<WAVEFORMATEX*>(format.data()),
                              .cbwfx = DWORD(format.size())};
    details.pwfx->wFormatTag = tag;
    acmFormatEnumW(driver, &details, AddFormat, DWORD_PTR(&propertiesCombo),
                   tag ? ACM_FORMATENUMF_WFORMATTAG : 0);
}

std::optional<WAVEFORMATEX> AviSettingsDialog::ChooseMp3Format()
{
    WAVEFORMATEX wanted{.wFormatTag = WAVE_FORMAT_MPEGLAYER3, .nSamplesPerSec = 22050};
    MPEGLAYER3WAVEFORMAT chosen{};
    ACMFORMATCHOOSEW question{.cbStruct = sizeof question,
                              .hwndOwner = *this,
                              .pwfx = &chosen.wfx,
                              .cbwfx = sizeof chosen,
                              .pszTitle = L"MP3 audio properties of the output",
                              .fdwEnum = ACM_FORMATENUMF_WFORMATTAG | ACM_FORMATENUMF_NSAMPLESPERSEC,
                              .pwfxEnum = &wanted};
    if (acmFormatChooseW(&question)) return {};
    return chosen.wfx;
}
