#include "spare/media/splitstreams.h"

#include "media/engine/conversionengine.h"

bool SplitStreams(const CString& input, const CString& output, bool videoOnly)
{
    CStringArray arguments{"-y", "-i", input};
    if (videoOnly)
        arguments.insert(arguments.end(), {"-vcodec", "copy", "-an"});
    else
        arguments.insert(arguments.end(), {"-acodec", "copy", "-vn"});
    arguments.push_back(output);
    return ConversionEngine().Main(arguments) == 0;
}
