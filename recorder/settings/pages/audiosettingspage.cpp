#include "recorder/settings/pages/audiosettingspage.h"

#include "audio/waveinput.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "recorder/settings/resource.h"
#include "skin/controls/skinmenu.h"

AudioSettingsPage::AudioSettingsPage(RecorderSettings& settings) : SettingsPageBase(IDD_AUDIO_PAGE, settings)
{
    Choice(IDC_SAMPLE_BITS, bitsIndex);
    Choice(IDC_SAMPLE_RATE, rateIndex);
    Field(IDC_CLICK_SOUND, &clickSound);
    Field(IDC_PLAY_MICROPHONE, &playMicrophone);
    Control(IDC_VOLUME, volume);
    OnCommand(IDC_CHOOSE_SOURCE, &AudioSettingsPage::ChooseSource);
    OnCommandRange(ID_DEFAULT_DEVICE, ID_LAST_DEVICE, &AudioSettingsPage::TakeDevice);
}

void AudioSettingsPage::LoadSettings()
{
    bitsIndex = FindIntInArray(SampleBits, settings.bitsPerSample);
    rateIndex = FindIntInArray(SampleRates, settings.sampleRate);
    clickSound = settings.clickSound;
    playMicrophone = settings.playMicrophone;
    device = settings.soundDevice;
    source = settings.soundSource;
    SetUpPercentSlider(volume, settings.volume, Item(IDC_VOLUME_NUMBER));
    ShowSource();
}

bool AudioSettingsPage::SaveSettings()
{
    if (bitsIndex >= 0) settings.bitsPerSample = SampleBits[bitsIndex];
    if (rateIndex >= 0) settings.sampleRate = SampleRates[rateIndex];
    settings.clickSound = clickSound;
    settings.playMicrophone = playMicrophone;
    settings.soundDevice = device;
    settings.soundSource = source;
    settings.volume = volume.Position();
    return settings.SaveSoundSettings();
}

void AudioSettingsPage::ChooseSource()
{
    offeredDevices = WaveInput::ListInputDevices();
    SkinMenu menu(IDR_SOUND_DEVICES);
    const HMENU popup = GetSubMenu(menu, 0);
    int command = ID_DEFAULT_DEVICE;
    for (const CString& name : offeredDevices) AppendMenuW(popup, MF_STRING, ++command, Wide(name).c_str());
    CheckMenuItem(popup, ID_DEFAULT_DEVICE + 1 + int(WaveInput::FindInputDevice(device)), MF_CHECKED);
    CRect field;
    GetWindowRect(Item(IDC_SOURCE), &field);
    menu.Track(*this, CPoint(field.left, field.bottom));
}

void AudioSettingsPage::TakeDevice(int command)
{
    const size_t index = command - ID_DEFAULT_DEVICE - 1;
    device = index < offeredDevices.size() ? offeredDevices[index] : "";
    source.clear();
    ShowSource();
}

void AudioSettingsPage::ShowSource()
{
    if (!device.empty())
        SetItemText(IDC_SOURCE, source.empty() ? device : device + " , " + source);
    else
        SetItemText(IDC_SOURCE,
                    WaveInput::ListInputDevices().empty() ? "Please select a source." : "Default device");
}
