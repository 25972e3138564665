// Plays an MP3 file, or a part of it, in the background. Without a sound card, it plays silence at the same
// speed. Use it on a window's thread, which never waits for the disk or the sound card.
#pragma once

#include "audio/backgroundoutput.h"
#include "framework/text.h"

class Mp3Player
{
public:
    // Replaces what was playing before. A length of 0 or less plays the whole rest. The file isn't kept open.
    // Returns false if it can't be played, or if the user cancels because the disk doesn't respond.
    bool Play(const CString& path, double startSeconds = 0, double lengthSeconds = -1);
    void Stop() { output.Stop(); }
    void Pause() { output.SetPaused(true); }
    void Resume() { output.SetPaused(false); }

    // Returns true until the end has been heard, and also during a pause.
    bool IsPlaying() const
    {
        return output.IsStarted() && !(output.Playing() && output.Playing()->IsFinished());
    }
    double PlayedSeconds() const
    {
        return output.Playing() ? output.Playing()->PlayedMilliseconds() / 1000 : 0;
    }

private:
    BackgroundOutput output;
};
