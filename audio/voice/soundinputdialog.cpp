/*
 * Fills one list with recording devices and a second with the inputs of the chosen device, and
 * takes deviceName and sourceName from the selections. ListAudioDevices restores the earlier
 * choice and runs SelectAudioDevice, which binds the device's filter, lists its pins and ends in
 * SelectInputSource; a click enters the same chain at the list that was clicked. Items of the
 * device list may own monikers, so these are released before each refill and when the window is
 * destroyed.
 */
#include "audio/voice/soundinputdialog.h"

#include <uuids.h>

#include "audio/directshow/filterlists.h"
#include "audio/voice/resource.h"
#include "audio/waveinput.h"
#include "common/system/privacy.h"
#include "framework/app.h"
#include "framework/wide.h"

namespace {

// The waveIn functions truncate names, so this also accepts the start of a name.
void SelectByName(CListBox& list, const CStringArray& names)
{
    // Earlier names win over later ones, and for each name a full match over a partial one. An
    // empty name never selects an item, whatever the search returns.
    for (const CString& name : names)
        for (const UINT find : {LB_FINDSTRINGEXACT, LB_FINDSTRING})
            if (const int index = int(list.Send(find, WPARAM(-1), LPARAM(Wide(name).c_str())));
                index >= 0 && !name.empty())
                return list.Select(index);
    list.Select(0);
}

} // namespace

SoundInputDialog::SoundInputDialog(int templateId, HWND parent) : SkinDialog(templateId, parent)
{
    Control(IDC_INPUT_DEVICES, devices);
    Control(IDC_INPUT_SOURCES, sources);
    OnControl(IDC_INPUT_DEVICES, LBN_SELCHANGE, &SoundInputDialog::SelectAudioDevice);
    OnControl(IDC_INPUT_SOURCES, LBN_SELCHANGE, &SoundInputDialog::SelectInputSource);
    OnCommand(IDC_DEVICE_PROPERTIES, &SoundInputDialog::ShowDeviceProperties);
    OnMessage(WM_DESTROY, &SoundInputDialog::OnDestroy);
}

bool SoundInputDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    ListAudioDevices();
    if (!hasDevice) Post([this] { RequireDevice(); });
    return !noCaption;
}

void SoundInputDialog::ListAudioDevices()
{
    CStringArray names = WaveInput::ListInputDevices(); // the default device of Windows comes first
    ReleaseListItemObjects(devices);
    const auto canRecord = [this](const CString& name) {
        return usesDirectShow || WaveInput::FindInputDevice(name) != WAVE_MAPPER;
    };
    // Names added here carry no moniker, so SelectAudioDevice finds no filter for them.
    if (ListCategoryDevices(nullptr, CLSID_AudioInputDeviceCategory, devices, canRecord) != S_OK) {
        if (!names.empty()) devices.Clear();
        for (const CString& name : names) devices.Add(name);
    }
    if (offersDefault && !names.empty()) {
        // Inserting keeps the place even in a sorted list, and SelectAudioDevice relies on index 0
        // for the default. With the names cleared, a deviceName that is not found falls back to
        // this item.
        devices.Send(LB_INSERTSTRING, 0, LPARAM(Wide(DefaultDevice).c_str()));
        names.clear();
    }
    names.insert(names.begin(), deviceName);
    SelectByName(devices, names);
    // Selecting by program sends no LBN_SELCHANGE, so the handler is called here.
    SelectAudioDevice();
}

bool SoundInputDialog::RequireDevice()
{
    const CString obstacle = PrivacyObstacle(PrivateDevice::Microphone);
    if (!obstacle.empty()) {
        AfxMessageBox(obstacle, MB_ICONERROR);
        return false;
    }
    if (hasDevice) return true;
    AfxMessageBox("No audio capture hardware!\r\n\r\n"
                  "There were no audio capture devices detected on this system.\r\n\r\n"
                  "If your system has an audio capture device (sound card, video camera, etc.), "
                  "then make sure that it is working properly and that you are not working "
                  "through a remote desktop connection.",
                  MB_ICONERROR);
    return false;
}

void SoundInputDialog::EnableChoice(bool enable)
{
    devices.Enable(enable);
    sources.Enable(enable);
    EnableWindow(Item(IDC_DEVICE_PROPERTIES),
                 enable && captureFilter && HasPropertyPages(captureFilter.Get()));
}

void SoundInputDialog::SelectAudioDevice()
{
    hasDevice = !WaveInput::ListInputDevices().empty();
    const bool isDefault = offersDefault && devices.Selected() == 0;
    deviceName = hasDevice && !isDefault ? SelectedText(devices) : "";
    captureFilter.Reset();
    sources.Clear();
    // 0 stands for a plain name and LB_ERR for no selection; neither is a moniker.
    const LRESULT moniker = devices.Send(LB_GETITEMDATA, WPARAM(devices.Selected()));
    if (moniker && moniker != LB_ERR)
        reinterpret_cast<IMoniker*>(moniker)->BindToObject(nullptr, nullptr, IID_PPV_ARGS(&captureFilter));
    ListFilterPins(captureFilter.Get(), PINDIR_INPUT, sources);
    // Until SelectInputSource overwrites it, sourceName still holds the choice made for the device
    // before.
    SelectByName(sources, {sourceName});
    SelectInputSource();
    EnableChoice(true);
}

// Walks all input pins, since the others must be switched off: with the second of three sources
// selected, the pins get off, on, off. List positions must match the indexes of FindInputPin.
void SoundInputDialog::SelectInputSource()
{
    sourceName = SelectedText(sources);
    for (int index = 0; index < sources.Count(); ++index) {
        IPin* const pin = FindInputPin(captureFilter.Get(), index);
        if (ComPtr<IAMAudioInputMixer> mixer;
            pin && SUCCEEDED(pin->QueryInterface(IID_IAMAudioInputMixer, &mixer)))
            mixer->put_Enable(index == sources.Selected());
    }
}

void SoundInputDialog::ShowDeviceProperties()
{
    ShowFilterProperties(captureFilter.Get(), GetAncestor(*this, GA_ROOT));
}

LRESULT SoundInputDialog::OnDestroy(WPARAM, LPARAM)
{
    // WM_DESTROY comes before the child windows go, so the list still has its items.
    ReleaseListItemObjects(devices);
    captureFilter.Reset();
    return Default();
}
