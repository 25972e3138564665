// Plays one sound file. WAV and MP3 need no additional libraries, and play at the right speed even without a
// sound card. DirectShow plays other files or, if it can't, the FFmpeg libraries.
//
// Files are opened and closed on other threads, because a disk or a sound card may not respond. Make all
// calls on the thread that called Init.
#pragma once

#include <windows.h>
#include <memory>

#include "framework/text.h"
#include "framework/thread.h"

class FilePlayback;

class MediaFileGraph
{
public:
    MediaFileGraph();
    ~MediaFileGraph();

    HRESULT Init();
    // Stops playing and reverts Init.
    void Release();

    // Plays the file from its start and replaces the previous one. The file's content determines its type,
    // not its name. A missing file changes nothing, and neither does Cancel, which returns E_ABORT. After any
    // other failure, nothing is played.
    HRESULT Open(const CString& path);
    void Pause();
    // Continues after a pause, or starts again after Stop.
    void Run();
    // Another thread closes the file.
    void Stop();
    // Also waits until the file is closed, so that the caller can replace it. If its disk doesn't respond, a
    // window lets the user cancel.
    void Close();
    // Returns true at the end of the file, and if nothing is playing.
    bool IsComplete();

private:
    bool isReady = false, ownsApartment = false;
    CString path;
    std::unique_ptr<FilePlayback> playback;
    CThread closing; // the stopped files
};
