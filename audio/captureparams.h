// What a recording is made with: for the writer of recording files and for the webcam.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

struct CaptureParams
{
    // With this output mode the webcam writes to the output path itself; else "_webcam.mp4" is added to it.
    static constexpr int WebcamAlone = 3;

    CString outputPath;
    CString headerText; // stands in the header of a new recording
    bool continueFile = false;
    int outputMode = 0;

    float frameRate = 0;
    int width = 0, height = 0;
    int compression = 0;
    int frameBytes = 0;
    CRect rect;
    // What each frame of a recording carries behind its picture.
    bool cursorPresent = false;
    bool keysPresent = false;

    bool recordSound = false;
    int sampleRate = 0;
    int bitsPerSample = 0;
    int channels = 0;
    int sampleFormat = 0;

    int webcamDevice = 0;
    int webcamWidth = 0, webcamHeight = 0;
    int webcamQuality = 0;  // 0 is the best of three
    int webcamRotation = 0; // quarters of a turn, clockwise
    bool webcamAudio = false;
    CString audioDevice; // the microphone, as DirectShow names it
};
