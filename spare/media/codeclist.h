// Lists the codecs in the order of the libraries, and maps the user's names to them.
#pragma once

#include "media/engine/ffmpeg.h"

// Index 0 is no codec, and 1 is MPEG-1 video. Returns AV_CODEC_ID_NONE for an invalid index.
AVCodecID CodecIdFromIndex(int index);

class CodecNameList
{
public:
    // Reads one line for each codec from index 0 on, with its name in braces. Other lines and those with a
    // comment mark ("/*" or "*/") are ignored.
    void Load(const CString& path);
    // The comparison is not case-sensitive.
    AVCodecID CodecIdFromName(const CString& name) const;

private:
    CStringArray names;
};
