// The interface through which the frame editor reads and cuts a recording or a film. Every thread can use it.
#pragma once

#include <mutex>

#include "common/drawing/images.h"
#include "recorder/tools/longwork.h"

class CutSource
{
public:
    // Selects the type by the extension of the file.
    static std::unique_ptr<CutSource> Open(const CString& path);
    virtual ~CutSource() = default;

    ImagePtr Picture(int frame)
    {
        const std::lock_guard guard(lock);
        return ReadPicture(frame);
    }
    // Writes the frames from `first` up to `end`, which is excluded.
    virtual bool WriteRange(int first, int end, const CString& target,
                            const ProgressCallback& onProgress) const = 0;

    int64_t Milliseconds(int frame) const { return int64_t(frame * 1000.0 / frameRate); }

    int frameCount = 0; // 0 if it can't be read
    double frameRate = 1;
    CString fault;           // a detailed message for the user, if there is one
    CStringArray extensions; // for the output file

private:
    virtual ImagePtr ReadPicture(int frame) = 0;

    std::mutex lock;
};
