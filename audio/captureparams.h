// The parameters of a recording, for the recording's writer and for the webcam.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

struct CaptureParams
{
    // In this mode, the webcam writes to the output path itself. Otherwise "_webcam.mp4" is appended.
    static constexpr int WebcamAlone = 3;

    CString outputPath;
    CString headerText;   // stored in the header of a new recording
    CString originalName; // likewise; empty if the user has chosen the name
    bool continueFile = false;
    int outputMode = 0;

    float frameRate = 0;
    int width = 0, height = 0;
    int compression = 0;
    int frameBytes = 0;
    CRect rect;
    // The data that each frame of a recording has in addition to its picture.
    bool cursorPresent = false;
    bool keysPresent = false;

    bool recordSound = false;
    int sampleRate = 0;
    int bitsPerSample = 0;
    int channels = 0;
    int sampleFormat = 0;

    int webcamDevice = 0; // in the list of webcams
    CString webcamName;   // of this device, which may have got another place in the list; empty if unknown
    int webcamWidth = 0, webcamHeight = 0;
    int webcamQuality = 0;  // 0 is the best of three
    int webcamRotation = 0; // quarter turns, clockwise
    bool webcamAudio = false;
    CString audioDevice; // the microphone's name in DirectShow
    int volume = 100;    // of the webcam's microphone, in percent
};
