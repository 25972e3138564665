// The base of dialogs that list the sound devices and their inputs. Selecting an input immediately enables it
// in the device.
#pragma once

#include "audio/directshow/filters.h"
#include "framework/controls.h"
#include "skin/skindialog.h"

class SoundInputDialog : public SkinDialog
{
public:
    // The selection. The caller may set it beforehand. Empty if there is nothing to select, and for Windows'
    // default device if the dialog offers it.
    CString deviceName, sourceName;
    static constexpr char DefaultDevice[] = "Default device";

protected:
    SoundInputDialog(int templateId, HWND parent);
    ~SoundInputDialog() override { Destroy(); }

    bool OnInitDialog() override;
    void ListAudioDevices();
    // Tells the user and returns false if there is no device.
    bool RequireDevice();
    void EnableChoice(bool enable);

    // Set these before OnInitDialog.
    bool usesDirectShow = false; // also lists devices that only DirectShow can record
    bool offersDefault = false;  // the device that Windows uses at the time of the recording

    // Only tests and unused code call these.

    // Returns the selected device's filter, or null if DirectShow doesn't know the device.
    IBaseFilter* CaptureFilter() const { return captureFilter.Get(); }

private:
    void SelectAudioDevice();
    void SelectInputSource();
    void ShowDeviceProperties();
    LRESULT OnDestroy(WPARAM, LPARAM);

    bool hasDevice = false;
    CListBox devices, sources;
    ComPtr<IBaseFilter> captureFilter;
};
