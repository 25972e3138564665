// The recorder without its panel: while it lives, dialogs have their look and messages reach the user. It has
// the shipped settings in a folder of its own.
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

    // What the next start would find.
    RecorderSettings StoredSettings() const
    {
        RecorderSettings stored{.iniPath = settings.iniPath, .programFolder = folder.path};
        stored.LoadAll();
        return stored;
    }

    TestFolder folder;
};

// Its messages are noted instead of shown.
struct QuietRecorder : TestRecorder
{
    int DoMessageBox(const CString& text, UINT type) override
    {
        messages += text + "\n";
        return type == MB_YESNO ? answer : IDOK;
    }

    CString messages;
    int answer = IDNO;
};
