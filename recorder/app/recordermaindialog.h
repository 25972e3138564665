// The recorder's main window: the recordings, hidden until the user asks for them. It takes the commands of
// its menus, the panel, the tray icon and the keys.
#pragma once

#include "framework/thread.h"
#include "recorder/app/hotkeyset.h"
#include "recorder/app/list/recordingsdialog.h"
#include "recorder/app/recorderapp.h"
#include "recorder/app/recordingcontroller.h"
#include "recorder/app/resource.h"
#include "recorder/app/trayicon.h"
#include "recorder/drawing/screendrawing.h"
#include "recorder/settings/settingssheet.h"

class RecorderMainDialog : public RecordingsDialog
{
public:
    explicit RecorderMainDialog(RecorderApp& app);

    // Until the recorder's work is done. Returns what the editor gets.
    CString Run()
    {
        DoModal();
        return recording;
    }

private:
    bool OnInitDialog() override;
    LRESULT OnTimer(WPARAM timer, LPARAM);
    LRESULT OnHotKey(WPARAM id, LPARAM);
    LRESULT OnTrayIcon(WPARAM, LPARAM mouseMessage);
    LRESULT OnEndSession(WPARAM isEnding, LPARAM);
    void OnTaskbarCreated();

    bool IsPossible(int command) const override;
    void Perform(int command);
    void StartOrStop();
    bool PrepareSound(bool& withSound);
    void PauseOrContinue();
    void OpenOrCloseDrawing();
    void SetArea();
    void OpenSettings(SettingsSheet::Tab tab);
    void ShowPanel();
    void ShowTrayMenu();
    void UseTool(int command);
    void UseInEditor();
    void OpenEditor();
    void CopyScreen();
    void Exit();
    void Leave(int result);

    void Follow();
    CString StateLine() const;
    void LookAfterLastRun();

    RecorderApp& app;
    RecorderSettings& settings;
    RecorderPanel panel{settings, *this};
    RangeSelector selector{settings};
    ScreenDrawing drawing;
    TrayIcon tray;
    HotKeySet hotKeys;
    RecordingController controller;
    bool isBusy = false; // a command waits for the user or for its work
    bool wantsPreview = true;
    CString news; // for the user, as soon as nothing else goes on
    CString recording;
    CThread recovery;
};
