// Writes a film of pictures that the program composes itself.
//
// What the film is like (its format, size and rate) comes from a sample: a short file that the caller has
// converted as the film shall be. The sample must stay until the film is finished.
#pragma once

#include "media/engine/conversionengine.h"
#include "media/frameconversion.h"

class MediaEncoder
{
public:
    // Loads the FFmpeg libraries from the folder, or from the program's own one, unless that was done before.
    int InitLibraries(const CString& folder = {});

    // 0, or a negative code; all later calls then fail too. A file of that name is written over in the end.
    int Start(const CString& output);
    // The film's next picture, in any size: 0 or a negative code. The same one may come again.
    int EncodeFrame(const EncoderFrame& picture);
    // Completes the file. 1, or 0 when there is none.
    int Finish();

    CString pushInputPath; // the sample

private:
    ConversionEngine engine;
    FrameScaler scaler;
    FramePtr frame;
};
