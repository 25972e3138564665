// Plays a sound at the end of a production, and repeats it until it is stopped.
#pragma once

#include "audio/mediafilegraph.h"

class SoundReminder
{
public:
    // Uses the last file that was selected, if it still exists.
    SoundReminder();

    const CString& File() const { return file; }
    void SetFile(const CString& path);

    bool IsPlaying() const { return playing; }
    // Returns false if the file can't be played.
    bool Play();
    void Stop();
    // Call it a few times per second.
    void Repeat();

private:
    CString file;
    MediaFileGraph player;
    bool playing = false;
};
