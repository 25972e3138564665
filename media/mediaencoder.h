// Writes a film of pictures that the program composes itself.
//
// Its format follows from its name, its encoder and quality from the options, its size and rate from the
// members or from a sample. The colours are converted and tagged so that a player shows those that went in.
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
    // The last picture once more, without converting it again.
    int RepeatFrame();
    // Completes the file. 1, or 0 when there is none.
    int Finish();

    // Why the last call failed.
    const CString& Message() const { return engine.Message(); }

    // The caller sets these before it starts.
    int width = 0, height = 0;
    double frameRate = 25;
    // In their place: a short film of that size and rate, which must stay until the film is finished.
    CString pushInputPath;
    // Those of an output in FFmpeg's command line, such as "-c:v", "wmv2", "-b:v", "1000k". Without any the
    // film gets the format's usual encoder at its best quality.
    CStringArray options;
    // The file grows under its own name, and what was written stays whatever happens.
    bool inPlace = false;

private:
    ConversionEngine engine;
    FrameScaler scaler;
    FramePtr frame;
    int lastStream = 0;
};
