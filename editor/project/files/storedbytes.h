// Reads the records of a project's file without trusting any of them.
#pragma once

#include <optional>

#include "recfile/stored/bytesource.h"

class RecordReader : private MemorySource, public ByteReader
{
public:
    // The bytes must outlive the reader.
    explicit RecordReader(std::string_view bytes)
        : MemorySource(bytes), ByteReader(static_cast<const MemorySource&>(*this))
    {
    }
    RecordReader(const RecordReader&) = delete;

    bool AtEnd() const { return BytesLeft() == 0; }
    // Returns the number of records, or fails and returns 0 if the bytes left can't hold so many.
    int Count(int64_t count, size_t recordSize)
    {
        return ByteReader::Count(count, size_t(BytesLeft()) / recordSize);
    }
    // Milliseconds that can be added to others: at most some thirty years.
    int64_t Time(int64_t ms, int64_t least = 0)
    {
        Require(ms >= least && ms <= 1'000'000'000'000);
        return Failed() ? 0 : ms;
    }

    // Returns nothing if something was wrong or bytes are left over.
    template<class Value>
    std::optional<Value> Result(Value value) const
    {
        // Rejects NaN, which differs from itself: the project would always look changed.
        const Value& same = value;
        if (Failed() || !AtEnd() || value != same) return {};
        return value;
    }
};
