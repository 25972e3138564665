// The settings of the recorder. They correspond to init.dat: after changing a value, call the save function
// of its section.
#pragma once

#include "common/files/captionoverlaysettings.h"
#include "framework/geometry.h"
#include "recorder/settings/avicompressor.h"
#include "recorder/settings/hotkey.h"
#include "recorder/settings/outputformat.h"
#include "recorder/settings/screenarea.h"

enum CaptureMode
{
    CaptureFullScreen,
    CaptureRange,
    CaptureWindow,
    CaptureWebcam
};

// The settings file contains the indexes, so add new values only at the end.
inline constexpr std::array SampleRates{8000, 11025, 22050, 44100};
inline constexpr std::array SampleBits{8, 16}; // mono and stereo; the microphone records no other ones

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
    static constexpr int UsualSampleRate = 44100, UsualSampleBits = 16;

    CString recordingPath, outputFolder;
    // The folder that the user has chosen, if it can't be found at the moment. It stays stored.
    CString missingFolder;
    OutputFormat outputFormat = OutputFormat::Wqz;
    float frameRate = 0;
    bool recordVideo = false, recordLayeredWindows = false, recordCursor = false, recordSound = false;

    int compression = 0; // of the pictures: 0 is lossless, 1 and 2 lose quality
    bool uncompressedSound = false;

    int sampleRate = 0, bitsPerSample = 0;
    CString soundDevice, soundSource;
    int volume = 0; // 0 to 100
    bool clickSound = false, playMicrophone = false;
    bool acceptsNoMicrophone = false; // the user knows that none is connected

    int captureMode = CaptureFullScreen;
    bool knowsMainDisplay = false; // the user has been told that "Full screen" records no other one
    CRect range;
    WindowPart targetWindow; // not stored
    bool showAreaBefore = false, showAreaWhile = false, showAudioGraph = false, hideWhileRecording = false;
    bool noFinalProcessing = false, ensureVideo = false;

    bool recordWebcam = false, webcamSound = false;
    int webcamNumber = 0, webcamWidth = 0, webcamHeight = 0, webcamQuality = 0;
    CString webcamName; // replaces the number if the webcam has got another one
    int rotation = 0;   // quarter turns, clockwise; reset at every start

    AviCompressorChoice aviCompressor; // not stored

    HotKeys hotKeys;

    bool splitBySize = false;
    int splitValue = 0; // megabytes or minutes

    bool showTime = false;
    TimeStampStyle timeStamp;
    CaptionOverlaySettings caption;

    CString iniPath;
    CString programFolder; // the folder that the program can write to
    CString usualFolder;   // for recordings, until the user chooses another one; empty: beside the settings

    OutputFormat FormatInUse() const
    {
        return captureMode == CaptureWebcam ? OutputFormat::Mp4 : outputFormat;
    }
    CString& ChosenFolder() { return missingFolder.empty() ? outputFolder : missingFolder; }
    int Channels() const { return bitsPerSample / 8; }
    CString FolderBesideSettings() const { return programFolder + "\\TempZr"; }
    CString BlocksPath() const { return programFolder + "\\configinit.dat"; }
    // It is cleared at each start and end. It isn't "Temp" itself, because users may keep recordings there.
    CString TempFolder() const { return programFolder + "\\Temp\\Work"; }

    void LoadAll();
    // Replaces invalid values by working ones.
    void RepairSettings();
    // For recordings until the chosen folder can be used again.
    void UseFolderInstead(const CString& folder);

    // These functions return false if the file could not be written. The panel ignores this, because its
    // choices still apply until the recorder ends.
    [[nodiscard]] bool SaveBaseSettings();
    [[nodiscard]] bool SaveRecordDest();
    [[nodiscard]] bool SaveShortcuts();
    [[nodiscard]] bool SaveShowTimeSettings();
    [[nodiscard]] bool SaveSoundSettings();
    [[nodiscard]] bool SaveUserInfoSettings();

    // Only tests and unused code call these.

    [[nodiscard]] bool SaveCompressSettings();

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
