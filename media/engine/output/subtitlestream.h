// A subtitle stream that is encoded.
#pragma once

#include "media/engine/input/inputstream.h"
#include "media/engine/output/outputstream.h"

class SubtitleStream : public OutputStream
{
public:
    SubtitleStream(OutputFile& file, AVStream* stream, const AVCodec* codec, const FileOptions& options,
                   InputStream& source);

    void Open() override;
    CString Origin() const override { return "Stream " + source.Name(); }
    CString Conversion() const override
    {
        return Format(" (%s -> %s)", source.CodecName().c_str(), codec->name);
    }
    InputFile* MissingInput() override;
    void Encode(const AVSubtitle& subtitle);

private:
    void WriteSubtitle(AVSubtitle subtitle, int64_t time);

    // Must outlive this object. It also holds a plain pointer to this object, which therefore must
    // stay at its address.
    InputStream& source;
    const AVCodec* const codec;
    CodecContextPtr encoder;
    // Once Open has opened the encoder, only the options it didn't use are left.
    Dictionary codecOptions;
    // Empty until Open, then reused for each subtitle.
    std::vector<uint8_t> buffer;
};
