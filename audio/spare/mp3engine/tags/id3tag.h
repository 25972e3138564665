// The fields of an ID3 tag, under the names of its version 2.4. Nothing here needs Windows.
#pragma once

#include "audio/mp3/id3fields.h"

class Id3Tag
{
public:
    using Bytes = std::span<const uint8_t>;

    // Of version 2, as it stands before the frames. What is compressed or encrypted is left out.
    static Id3Tag Parse(Bytes tag);
    // The last 128 bytes of a file. Empty without a tag.
    static Id3Tag ParseVersion1(Bytes tag);

    bool IsEmpty() const { return fields.empty(); }
    // Each is empty when the tag lacks the field.
    Bytes Field(std::string_view name) const;
    CString Text(std::string_view name) const; // of a field that begins with T
    CString Genre() const;
    CString Comment() const; // the first one that has no description

private:
    std::vector<Id3Field> fields;
};
