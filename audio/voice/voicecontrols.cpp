/*
 * Reads the recording format from a dialog's buttons and shows time and progress in it.
 */
#include "audio/voice/voicecontrols.h"

#include "audio/voice/resource.h"
#include "common/text/time.h"

// Without a checked button, this gives 2 channels, 16 bits and 44100 Hz.
PcmFormat SelectedVoiceFormat(const CWnd& dialog)
{
    const auto is = [&](int id) { return IsDlgButtonChecked(dialog, id) == BST_CHECKED; };
    return {is(IDC_VOICE_MONO) ? 1 : 2, is(IDC_VOICE_8_BIT) ? 8 : 16,
            is(IDC_VOICE_11_KHZ)   ? 11025
            : is(IDC_VOICE_22_KHZ) ? 22050
                                   : 44100};
}

void ShowVoiceTime(CWnd& dialog, int64_t recorded, int64_t length)
{
    const CString time = FormatClock(recorded) + (length > 0 ? " / " + FormatClock(length) : "");
    if (time != dialog.ItemText(IDC_VOICE_TIME)) dialog.SetItemText(IDC_VOICE_TIME, time);
    // A length of 0 must not reach the division; 1500 of 6000 ms gives 25.
    if (length > 0)
        SendMessageW(dialog.Item(IDC_VOICE_PROGRESS), PBM_SETPOS, WPARAM(recorded * 100 / length), 0);
}
