// Selects the sound device and its input. The selection is applied however the dialog is closed.
#pragma once

#include "audio/voice/soundinputdialog.h"
#include "recorder/settings/resource.h"

class AudioSourceDialog : public SoundInputDialog
{
public:
    explicit AudioSourceDialog(HWND parent = nullptr) : SoundInputDialog(IDD_AUDIO_SOURCE, parent)
    {
        title = "Audio Source";
        offersDefault = true;
    }
};
