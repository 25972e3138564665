// The sound that tells of a production's end. It repeats until it is stopped.
#pragma once

#include "audio/mediafilegraph.h"

class SoundReminder
{
public:
    // With the file that was chosen last, unless that has gone.
    SoundReminder();

    const CString& File() const { return file; }
    void SetFile(const CString& path);

    bool IsPlaying() const { return playing; }
    // False when the file cannot be played.
    bool Play();
    void Stop();
    // To be called a few times a second.
    void Repeat();

private:
    CString file;
    MediaFileGraph player;
    bool playing = false;
};
