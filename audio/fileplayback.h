// The ways to play a file in MediaFileGraph. Each function returns a paused player, or null if it can't play
// the file. Destroying the player stops it.
#pragma once

#include <memory>

#include "framework/text.h"

struct IFilterGraph;

class FilePlayback
{
public:
    virtual ~FilePlayback() = default;
    virtual void Run() = 0;
    virtual void Pause() = 0;
    virtual bool IsComplete() = 0;

    // Only tests and unused code call this.

    // Returns the DirectShow graph that plays the file, or null.
    virtual IFilterGraph* Graph() { return nullptr; }
};

std::unique_ptr<FilePlayback> OpenWavPlayback(const CString& path);
std::unique_ptr<FilePlayback> OpenMp3Playback(const CString& path);
std::unique_ptr<FilePlayback> OpenGraphPlayback(const CString& path);
std::unique_ptr<FilePlayback> OpenLibraryPlayback(const CString& path);
