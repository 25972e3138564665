// The options of the MP3 engine, as a command line gives them. Nothing here needs Windows.
#pragma once

#include "audio/spare/mp3engine/enginevalues.h"

struct Mp3EngineOptions
{
    // Volume adjustment plus amplification; the latter changes to keep the sum within -175 to 18 dB.
    double TotalDecibels();

    // From 0 on, tags and a summary are shown; above it a status line, too.
    int verbosity = 0;
    bool shuffles = false, halvesRate = false, ignoresCrc = false, ignoresVolumeTags = false,
         showsTagsOnly = false, hasConsoleKeys = false;
    int repeat = 1; // -1: for ever
    bool hasStart = false, hasStop = false;
    EngineTime start = 0, stop = 0; // the stop counts from the beginning of the file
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
    double volumeAdjustment = 0, amplification = 0; // in decibels
    bool usesReplayGain = false, prefersAudiophileGain = false;
    int sampleRate = 0, bitDepth = 0; // 0: the sound's and the output's own
    bool hasOutput = false;
    CString outputPath, ancillaryPath;

    // What stands beside the options, in its order.
    CStringArray files;
};

// The first argument is the program's name. Throws an EngineError for a value that makes no sense and for an
// option that does not exist. On a console there are keys, unless the options say otherwise.
Mp3EngineOptions ParseEngineOptions(const CStringArray& arguments, bool hasConsole = false);

// Writes a line to the standard error stream.
void EngineWarn(const CString& program, const CString& message);
