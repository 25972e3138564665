// A file that is embedded in an output, such as a font for its subtitles. It has no packets.
#pragma once

#include "media/engine/input/inputstream.h"
#include "media/engine/output/outputstream.h"

class Attachment : public OutputStream
{
public:
    // Reads it from a file, or copies it from an input.
    Attachment(OutputFile& file, AVStream* stream, const FileOptions& options, const CString& name);
    Attachment(OutputFile& file, AVStream* stream, const FileOptions& options, const InputStream& source);

    void Open() override {}
    CString Origin() const override { return origin; }
    CString Conversion() const override { return conversion; }
    InputFile* MissingInput() override { return nullptr; }

private:
    const CString origin, conversion;
};
