// The recorder's application object without its panel. While it exists, dialogs have the recorder's look and
// can show messages. It uses the default settings in its own folder.
#pragma once

#include "audio/mp3/mp3encoder.h"
#include "media/engine/libraries.h"
#include "recorder/app/recorderapp.h"
#include "tests/support/folder.h"

struct TestRecorder : RecorderApp
{
    TestRecorder()
    {
        LoadLook();
        const CString product = NamedFolder(L"APP_FOLDER") + "\\Recorder";
        LoadSettings(product, folder.path);
        PrepareTempFolder();
        InitFFmpegLibraries(product);
        LoadLameEncoder(product);
    }

    // Returns the settings that the next start would load.
    RecorderSettings StoredSettings() const
    {
        RecorderSettings stored{.iniPath = settings.iniPath, .programFolder = folder.path};
        stored.LoadAll();
        return stored;
    }

    TestFolder folder;
};

// Collects the messages instead of showing them.
struct QuietRecorder : TestRecorder
{
    int DoMessageBox(const CString& text, UINT type) override
    {
        messages += text + "\n";
        if (duringMessage) duringMessage();
        if ((type & MB_TYPEMASK) != MB_YESNO) return IDOK;
        return answer != Preselected ? answer : (type & MB_DEFMASK) == MB_DEFBUTTON2 ? IDNO : IDYES;
    }

    CString messages;
    std::function<void()> duringMessage;  // called while one is open
    static constexpr int Preselected = 0; // the user presses the space bar
    int answer = IDNO;
};
