/*
 * Edits the sound settings and lets the user try them with a short recording. The page works on
 * its own copies, which reach the settings only in SaveSettings. TryRecording and PlayTest start
 * the same timer, whose FollowTest shows the progress and calls StopTest at the end. The flag
 * isTrying tells whether the timer follows the recorder or the player.
 */
#include "recorder/settings/pages/audiosettingspage.h"

#include "audio/waveinput.h"
#include "common/system/waiting.h"
#include "common/text/strings.h"
#include "recorder/settings/audiosourcedialog.h"
#include "recorder/settings/resource.h"

namespace {

// In milliseconds, like the timer period.
constexpr int64_t LongestTest = 10'000;
constexpr UINT TestTimer = 1, TestPeriod = 100;

} // namespace

AudioSettingsPage::AudioSettingsPage(RecorderSettings& settings) : SettingsPageBase(IDD_AUDIO_PAGE, settings)
{
    Choice(IDC_SAMPLE_BITS, bitsIndex);
    Choice(IDC_SAMPLE_RATE, rateIndex);
    Field(IDC_CLICK_SOUND, &clickSound);
    Field(IDC_PLAY_MICROPHONE, &playMicrophone);
    Control(IDC_VOLUME, volume);
    OnCommand(IDC_CHOOSE_SOURCE, &AudioSettingsPage::ChooseSource);
    OnCommand(IDC_TRY_RECORDING, &AudioSettingsPage::TryRecording);
    OnCommand(IDC_STOP_TRYING, &AudioSettingsPage::StopTest);
    OnCommand(IDC_PLAY_TRIED, &AudioSettingsPage::PlayTest);
    OnMessage(WM_TIMER, &AudioSettingsPage::FollowTest);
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
    // A negative index means that no entry is selected. Then the stored value stays.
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
    AudioSourceDialog dialog(*this);
    dialog.deviceName = device;
    dialog.sourceName = source;
    dialog.DoModal();
    // Read back without checking the result of DoModal, because closing the dialog in any way
    // applies the selection.
    device = dialog.deviceName;
    source = dialog.sourceName;
    ShowSource();
}

void AudioSettingsPage::ShowSource()
{
    SetItemText(IDC_SOURCE, device.empty()   ? AudioSourceDialog::DefaultDevice
                            : source.empty() ? device
                                             : device + " , " + source);
    if (!device.empty()) return;
    CThread([this, post = Poster()](std::stop_token) { // A driver may not respond.
        if (!WaveInput::ListInputDevices().empty()) return;
        post([this] {
            // Checked again, because the user may have chosen a device while the list was being
            // read.
            if (device.empty()) SetItemText(IDC_SOURCE, "Please select a source.");
        });
    })
        .Release();
}

void AudioSettingsPage::EnableControls()
{
    EnableItems({IDC_TRY_RECORDING, IDC_CHOOSE_SOURCE}, !isTrying);
    EnableItems({IDC_STOP_TRYING}, isTrying || player.IsPlaying());
    EnableItems({IDC_PLAY_TRIED}, !isTrying && recorder->Milliseconds() > 0);
}

void AudioSettingsPage::TryRecording()
{
    // Fetches the current state of the controls, so that the test uses choices that aren't saved
    // yet.
    UpdateData(true);
    player.Stop();
    // Without a selection, the first entry of the table is used.
    const int bits = SampleBits[std::max(bitsIndex, 0)], rate = SampleRates[std::max(rateIndex, 0)];
    recorder->Start(TestPath(), {{bits / 8, bits, rate}, device, volume.Position()}, LongestTest);
    isTrying = true;
    SetTimer(*this, TestTimer, TestPeriod, nullptr);
    EnableControls();
}

void AudioSettingsPage::StopTest()
{
    // The timer stops before the wait, which handles messages and would otherwise keep running
    // FollowTest.
    KillTimer(*this, TestTimer);
    recorder->RequestStop();
    WaitWithMessages([this] { return !recorder->IsRunning(); }, INFINITE);
    player.Stop();
    // Messages during the wait can start StopTest a second time. Whichever call gets here first
    // clears the flag, so a fault is reported once, and not after mere playback.
    const bool wasTrying = std::exchange(isTrying, false);
    SendMessageW(Item(IDC_TRY_PROGRESS), PBM_SETPOS, 0, 0);
    SetItemText(IDC_TRY_SECONDS, "");
    EnableControls();
    if (wasTrying) TellVoiceFault(*recorder);
}

void AudioSettingsPage::PlayTest()
{
    player.Play(TestPath());
    SetTimer(*this, TestTimer, TestPeriod, nullptr);
    EnableControls();
}

void AudioSettingsPage::FollowTest()
{
    // Also reached when the recording hits its time limit or the playback ends, so StopTest resets
    // the page then, too.
    if (!(isTrying ? recorder->IsRunning() : player.IsPlaying())) return StopTest();
    const int64_t done = isTrying ? recorder->Milliseconds() : int64_t(player.PlayedSeconds() * 1000);
    // The bar gets a percentage: 2500 ms of 10,000 give 25.
    SendMessageW(Item(IDC_TRY_PROGRESS), PBM_SETPOS, WPARAM(done * 100 / LongestTest), 0);
    SetItemText(IDC_TRY_SECONDS, isTrying && !done ? "Starting ..." : Format("%d", int(done / 1000)));
}
