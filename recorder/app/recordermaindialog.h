// The main window of the recorder. It lists the recordings and is hidden until the user opens it. It handles
// the commands of its menus, the panel, the tray icon and the hot keys.
#pragma once

#include "framework/thread.h"
#include "recorder/app/list/recordingsdialog.h"
#include "recorder/app/recorderapp.h"
#include "recorder/app/resource.h"
#include "recorder/app/stateline.h"
#include "recorder/settings/settingssheet.h"

class RecorderMainDialog : public RecordingsDialog
{
public:
    explicit RecorderMainDialog(RecorderApp& app);
    ~RecorderMainDialog() override
    {
        app.onMessageWindow = [](bool) {};
        recovery.Release();
    }

    // Runs until the recorder has finished its work. Returns what the editor gets.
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
    void OnDisplayChange();

    bool IsPossible(int command) const override;
    void Perform(int command);
    bool WaitForFolder();
    void StartOrStop();
    bool LacksPartOfRange() const;
    void TakeRange();
    void PauseOrContinue();
    void PauseForWindow(bool isOpen);
    void OpenOrCloseDrawing();
    void SetArea();
    void OpenSettings(SettingsSheet::Tab tab);
    void ShowPanel();
    void ShowTrayMenu();
    void ReturnKeyboard();
    void ShowTool();
    void ShowObstacle();
    void UseTool(int command);
    void UseInEditor();
    void OpenEditor();
    void CopyScreen();
    void Exit();
    void Leave(int result);

    void Follow();
    void ObeyEarlierCommand();
    void LookAfterLastRun();
    void ListSoundInputs();

    RecorderApp& app;
    RecorderSettings& settings;
    RecorderPanel panel{settings, *this};
    RangeSelector selector{settings};
    ScreenDrawing drawing;
    TrayIcon tray;
    HotKeySet hotKeys;
    RecordingController controller;
    FaultDisplay faults{settings, controller, panel, tray, drawing};
    StateLine stateLine{settings, panel, controller, faults, hotKeys, selector, drawing};
    bool isBusy = false; // while a command waits for the user or is working
    bool isUsingTool = false;
    bool isWaitingForFolder = false, hasLeft = false;
    bool wantsPreview = true;
    int openMessages = 0;    // and the help
    WPARAM keyAfterHelp = 0; // the hot key that waits until the help is closed
    bool isPausedForWindow = false;
    bool hasKeyboard = false; // taken from the recorded program for the menu of the tray icon
    bool asksToStop = false;  // while the question is open
    // The command that the user has chosen while the recording was being prepared: to stop or to exit.
    int commandWhenBegun = 0;
    bool hasAnswered = false; // a message after that command
    CString refusedKeys;      // the user is told about them when the recorder is idle
    CString recording;
    CThread recovery;
    // Signalled when the files that an earlier run left in the folder are known. New ones must not be made
    // before.
    const std::shared_ptr<const CHandle> hasLooked =
        std::make_shared<const CHandle>(CreateEventW(nullptr, TRUE, FALSE, nullptr));
};
