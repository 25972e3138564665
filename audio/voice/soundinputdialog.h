// The base of the dialogs that list the sound devices and their inputs. An input that is chosen is switched
// on in the device at once.
#pragma once

#include "audio/directshow/filters.h"
#include "framework/controls.h"
#include "skin/skindialog.h"

class SoundInputDialog : public SkinDialog
{
public:
    // What is chosen; the caller may name it beforehand. Empty when there is nothing to choose.
    CString deviceName, sourceName;

protected:
    SoundInputDialog(int templateId, HWND parent);
    ~SoundInputDialog() override { Destroy(); }

    bool OnInitDialog() override;
    void ListAudioDevices();
    // False, and a word to the user, when the machine has none.
    bool RequireDevice();
    void EnableChoice(bool enable);
    // Of the chosen device; null when DirectShow does not know it.
    IBaseFilter* CaptureFilter() const { return captureFilter.Get(); }

private:
    void SelectAudioDevice();
    void SelectInputSource();
    void ShowDeviceProperties();
    LRESULT OnDestroy(WPARAM, LPARAM);

    CListBox devices, sources;
    ComPtr<IBaseFilter> captureFilter;
};
