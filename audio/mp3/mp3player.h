// Plays an MP3 file, or a part of it, in the background. Without a sound card, it plays silence at the same
// speed.
#pragma once

#include "audio/mp3/mp3reader.h"
#include "audio/waveoutput.h"
#include "framework/text.h"

class Mp3Player
{
public:
    // Replaces what was playing before. A length of 0 or less plays the whole rest. The file isn't kept open.
    // Returns false if it can't be played.
    bool Play(const CString& path, double startSeconds = 0, double lengthSeconds = -1);
    void Stop() { output.Stop(); }
    void Pause() { output.Pause(); }
    void Resume() { output.Resume(); }

    // Returns true until the end has been heard, and also during a pause.
    bool IsPlaying() { return !output.IsFinished(); }
    double PlayedSeconds() { return output.PlayedMilliseconds() / 1000; }

private:
    Mp3Reader reader;
    WaveOutput output; // declared last, because its thread calls the reader
};
