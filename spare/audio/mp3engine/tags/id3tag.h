// Reads the fields of an ID3 tag. Their names are those of version 2.4. Nothing here needs Windows.
#pragma once

#include "audio/mp3/id3fields.h"

class Id3Tag
{
public:
    using Bytes = std::span<const uint8_t>;

    // Reads a tag of version 2, which comes before the frames. Skips compressed and encrypted fields.
    static Id3Tag Parse(Bytes tag);
    // Takes the last 128 bytes of a file. The result is empty if they are no tag.
    static Id3Tag ParseVersion1(Bytes tag);

    bool IsEmpty() const { return fields.empty(); }
    // These functions return nothing if the field is missing.
    Bytes Field(std::string_view name) const;
    CString Text(std::string_view name) const; // for fields that start with T
    CString Genre() const;
    CString Comment() const; // the first one without a description

private:
    std::vector<Id3Field> fields;
};
