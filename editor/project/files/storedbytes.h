// Reads the records of a project's file, which may be damaged.
#pragma once

#include <utility>
#include <vector>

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
    // Returns whether everything was read without a failure.
    bool IsComplete() const { return !Failed() && AtEnd(); }
    // Checks a time in milliseconds. It can be at most about two months, so that the end of each clip and
    // record is a usable time, too.
    int64_t Time(int64_t ms, int64_t least = 0)
    {
        Require(ms >= least && ms <= 5'000'000'000);
        return Failed() ? 0 : ms;
    }
};

// Replaces the list by that many records, or by those before the first damage.
template<class Record, class Read>
void ReadList(RecordReader& in, int64_t count, std::vector<Record>& list, Read read)
{
    list.clear();
    in.Require(count >= 0);
    for (; count > 0 && !in.Failed(); --count) {
        Record record = read(in);
        // Rejects NaN, because it differs from itself and the project would always seem to have changed.
        const Record& same = record;
        in.Require(record == same);
        if (!in.Failed()) list.push_back(std::move(record));
    }
}
