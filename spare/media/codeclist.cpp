/*
 * CodecNameList keeps the names in the order of their lines. The position of a name is the index
 * that CodecIdFromIndex counts through FFmpeg's descriptors, so a missing line shifts the names
 * after it.
 */
#include "spare/media/codeclist.h"

#include "common/text/strings.h"
#include "framework/file.h"

AVCodecID CodecIdFromIndex(int index)
{
    const AVCodecDescriptor* codec = nullptr;
    // Stopping at the end matters, because a further call with null would start again at the first
    // codec.
    for (int place = 0; place < index; ++place)
        if (codec = avcodec_descriptor_next(codec); !codec) break;
    return codec ? codec->id : AV_CODEC_ID_NONE;
}

void CodecNameList::Load(const CString& path)
{
    names.clear();
    for (const CString& line : SplitString(ReadWholeFile(path).value_or(CString()), "\n")) {
        // Without an opening brace, npos + 1 wraps to 0, which the check below rejects.
        const size_t begin = line.find('{') + 1, end = line.find('}', begin);
        const bool isComment = line.find("/*") != CString::npos || line.find("*/") != CString::npos;
        if (begin > 0 && end != CString::npos && end > begin && !isComment)
            names.push_back(line.substr(begin, end - begin));
    }
}

AVCodecID CodecNameList::CodecIdFromName(const CString& name) const
{
    for (size_t i = 0; i < names.size(); ++i)
        if (!av_strcasecmp(names[i].c_str(), name.c_str())) return CodecIdFromIndex(int(i));
    return AV_CODEC_ID_NONE;
}
