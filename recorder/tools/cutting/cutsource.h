// A recording, a Flash movie or any other film as the frame editor sees it: a row of frames. One thread at a
// time uses it.
#pragma once

#include "common/drawing/images.h"
#include "recorder/tools/longwork.h"

class CutSource
{
public:
    // By the file's extension.
    static std::unique_ptr<CutSource> Open(const CString& path);
    virtual ~CutSource() = default;

    virtual ImagePtr Picture(int frame) = 0;
    // From the first frame up to the end, which is not included.
    virtual bool WriteRange(int first, int end, const CString& target,
                            const ProgressCallback& onProgress) const = 0;

    int64_t Milliseconds(int frame) const { return int64_t(frame * 1000.0 / frameRate); }

    int frameCount = 0; // 0 for what cannot be read
    double frameRate = 1;
    CString fault;           // for the user, where there is more to say than that
    CStringArray extensions; // of what it writes
};
