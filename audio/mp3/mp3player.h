// Plays an MP3 file, or a stretch of it, while its owner goes on. Without a sound card it keeps the time in
// silence.
#pragma once

#include "audio/mp3/mp3reader.h"
#include "audio/waveoutput.h"
#include "framework/text.h"

class Mp3Player
{
public:
    // In the place of what played before; a length that is not above 0 means all the rest. The file is not
    // kept open. False when it cannot be played.
    bool Play(const CString& path, double startSeconds = 0, double lengthSeconds = -1);
    void Stop() { output.Stop(); }
    void Pause() { output.Pause(); }
    void Resume() { output.Resume(); }

    // Until the end has been heard; also in a pause.
    bool IsPlaying() { return !output.IsFinished(); }
    double PlayedSeconds() { return output.PlayedMilliseconds() / 1000; }

private:
    Mp3Reader reader;
    WaveOutput output; // its thread calls the reader, so it ends first
};
