// What the recorder records and how. The record mirrors init.dat: who changes a value calls the saver of its
// section.
#pragma once

#include "common/files/captionoverlaysettings.h"
#include "framework/geometry.h"
#include "recorder/settings/avicompressor.h"
#include "recorder/settings/hotkey.h"
#include "recorder/settings/outputformat.h"

enum CaptureMode
{
    CaptureFullScreen,
    CaptureRange,
    CaptureWindow,
    CaptureWebcam
};

inline constexpr std::array SampleRates{8000, 11025, 22050, 44100};
inline constexpr std::array SampleBits{8, 16};

// The place is in tenths of a percent of the frame.
struct TimeStampStyle
{
    int x = 0, y = 0, width = 0, height = 0;
    LOGFONTW font{};
    COLORREF textColor = 0, backgroundColor = 0;
    bool fillBackground = false;
};

struct RecorderSettings
{
    static constexpr float UsualRate = 15, HighestRate = 60;

    CString recordingPath, outputFolder;
    OutputFormat outputFormat = OutputFormat::Wqz;
    float frameRate = 0;
    bool recordVideo = false, recordLayeredWindows = false, recordCursor = false, recordSound = false;

    int compression = 0; // of the pictures: 0 lossless, 1 and 2 ever more lossy
    bool uncompressedSound = false;

    int sampleRate = 0, bitsPerSample = 0;
    CString soundDevice, soundSource;
    int volume = 0; // from 0 to 100
    bool clickSound = false, playMicrophone = false;

    int captureMode = CaptureFullScreen;
    CRect range;
    HWND targetWindow = nullptr; // never stored
    bool showAreaBefore = false, showAreaWhile = false, showAudioGraph = false, hideWhileRecording = false;
    bool noFinalProcessing = false, ensureVideo = false;

    bool recordWebcam = false, webcamSound = false;
    int webcamNumber = 0, webcamWidth = 0, webcamHeight = 0, webcamQuality = 0;
    int rotation = 0; // quarters of a turn, clockwise; every start begins with none

    AviCompressorChoice aviCompressor; // never stored

    HotKeys hotKeys;

    bool splitBySize = false;
    int splitValue = 0; // megabytes or minutes

    bool showTime = false;
    TimeStampStyle timeStamp;
    CaptionOverlaySettings caption;

    CString iniPath;
    CString programFolder; // where the program may write

    OutputFormat FormatInUse() const
    {
        return captureMode == CaptureWebcam ? OutputFormat::Mp4 : outputFormat;
    }
    int Channels() const { return bitsPerSample / 8; }
    CString BlocksPath() const { return programFolder + "\\configinit.dat"; }

    void LoadAll();
    // Gives what cannot work a value that does, and makes the output folder.
    void RepairSettings();

    // False when the file could not be written.
    bool SaveBaseSettings();
    bool SaveCompressSettings();
    bool SaveRecordDest();
    bool SaveShortcuts();
    bool SaveShowTimeSettings();
    bool SaveSoundSettings();
    bool SaveUserInfoSettings();

private:
    void LoadBaseSettings();
    void LoadCompressSettings();
    void LoadRecordDest();
    void LoadShortcuts();
    void LoadShowTimeSettings();
    void LoadSoundSettings();
    void LoadSplitFileSettings();
    void LoadUserInfoSettings();
};
