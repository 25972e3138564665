// The codecs of the libraries by their place in the libraries' own order, and names of the user's for them.
#pragma once

#include "media/engine/ffmpeg.h"

// Place 0 is no codec, 1 is MPEG-1 video. AV_CODEC_ID_NONE also for a place that has none.
AVCodecID CodecIdFromIndex(int index);

class CodecNameList
{
public:
    // A line for each codec from place 0 on, with its name between braces. Other lines and those with a
    // comment sign ("/*" or "*/") do not count.
    void Load(const CString& path);
    // In any case of letters.
    AVCodecID CodecIdFromName(const CString& name) const;

private:
    CStringArray names;
};
