// The options of the MP3 engine's command line. Nothing here needs Windows.
#pragma once

#include "spare/audio/mp3engine/enginevalues.h"

struct Mp3EngineOptions
{
    // Returns the volume adjustment plus the amplification, limited to -175 to 18 dB.
    double TotalDecibels();

    // From 0 on, tags and a summary are shown. Above 0, there is also a status line.
    int verbosity = 0;
    bool shuffles = false, halvesRate = false, ignoresCrc = false, ignoresVolumeTags = false,
         showsTagsOnly = false, hasConsoleKeys = false;
    int repeat = 1; // -1: forever
    bool hasStart = false, hasStop = false;
    EngineTime start = 0, stop = 0; // counts from the start of the file
    EngineTime fadeIn = 0;          // 0: none

    enum Channels
    {
        AsTheyAre,
        Left,
        Right,
        Mono,
        Stereo
    } channels = AsTheyAre;
    enum ShownTime
    {
        Overall,
        Current,
        Remaining
    } shownTime = Overall;
    bool dithers = true;
    double volumeAdjustment = 0, amplification = 0; // decibels
    bool usesReplayGain = false, prefersAudiophileGain = false;
    int sampleRate = 0, bitDepth = 0; // 0: that of the sound and of the output
    bool hasOutput = false;
    CString outputPath, ancillaryPath;

    // The remaining arguments in their order.
    CStringArray files;
};

// The first argument is the name of the program. Throws an EngineError for an invalid value and an unknown
// option, and with the text that "--version" or "--license" requests. On a console, key presses are read,
// unless an option forbids it.
Mp3EngineOptions ParseEngineOptions(const CStringArray& arguments, bool hasConsole = false);

// Writes a line to stderr.
void EngineWarn(const CString& program, const CString& message);
