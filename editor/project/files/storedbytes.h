// Reads the records of a project's file, which may be damaged.
#pragma once

#include <optional>

#include "recfile/stored/bytesource.h"

class RecordReader : private MemorySource, public ByteReader
{
public:
    // The bytes must exist longer than the reader.
    explicit RecordReader(std::string_view bytes)
        : MemorySource(bytes), ByteReader(static_cast<const MemorySource&>(*this))
    {
        AllowAnyLength(); // The user may have written as much.
    }
    RecordReader(const RecordReader&) = delete;

    bool AtEnd() const { return BytesLeft() == 0; }
    // Returns the number of records, or fails and returns 0 if the bytes left can't hold so many.
    int Count(int64_t count, size_t recordSize)
    {
        return ByteReader::Count(count, size_t(BytesLeft()) / recordSize);
    }
    // Checks a time in milliseconds. It can be at most about thirty years, so that adding times can't
    // overflow.
    int64_t Time(int64_t ms, int64_t least = 0)
    {
        Require(ms >= least && ms <= 1'000'000'000'000);
        return Failed() ? 0 : ms;
    }

    // Returns nothing if there was a failure or bytes are left.
    template<class Value>
    std::optional<Value> Result(Value value) const
    {
        // Rejects NaN, because it differs from itself and the project would always seem to have changed.
        const Value& same = value;
        if (Failed() || !AtEnd() || value != same) return {};
        return value;
    }
};
