// Plays one sound file. WAV and MP3 need no library beside the program and keep their time without a sound
// card; other files are played by DirectShow or, where that cannot, through the FFmpeg libraries.
//
// All calls come from the thread that called Init.
#pragma once

#include <windows.h>
#include <memory>

#include "framework/text.h"

class FilePlayback;

class MediaFileGraph
{
public:
    MediaFileGraph();
    ~MediaFileGraph();

    HRESULT Init();
    // Stops, and undoes Init.
    void Release();

    // Plays the file from its start, in the place of the one before. Its content says what it is, not its
    // name. A missing file changes nothing; after any other failure nothing plays.
    HRESULT Open(const CString& path);
    void Pause();
    // On from a pause; after Stop from the start.
    void Run();
    // Lets go of the file, too.
    void Stop();
    // The end has been heard, or nothing plays.
    bool IsComplete();

private:
    bool isReady = false, ownsApartment = false;
    CString path;
    std::unique_ptr<FilePlayback> playback;
};
