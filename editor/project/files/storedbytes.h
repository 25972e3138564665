// Putting records into the bytes of a file, and taking them out without trusting anything.
#pragma once

#include <cstdint>
#include <cstring>
#include <optional>

#include "framework/text.h"

template<class Record>
void AppendRecord(CString& bytes, const Record& record)
{
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

// Its length in 32 bits, then the text.
inline void AppendText(CString& bytes, std::string_view text)
{
    AppendRecord(bytes, int32_t(text.size()));
    bytes += text;
}

// After the first thing that is wrong it gives only zeros and empty texts, so a reader asks once, at its end.
class RecordReader
{
public:
    explicit RecordReader(std::string_view bytes) : rest(bytes) {}

    void Require(bool holds)
    {
        if (holds) return;
        damaged = true;
        rest = {};
    }
    bool IsDamaged() const { return damaged; }
    bool AtEnd() const { return rest.empty(); }

    std::string_view Bytes(int64_t count)
    {
        Require(count >= 0 && count <= int64_t(rest.size()));
        const std::string_view taken = rest.substr(0, size_t(count));
        rest.remove_prefix(taken.size());
        return taken;
    }
    template<class Record>
    Record Read()
    {
        Record record{};
        const std::string_view bytes = Bytes(sizeof record);
        if (!damaged) std::memcpy(&record, bytes.data(), sizeof record);
        return record;
    }
    CString Text() { return CString(Bytes(Read<int32_t>())); }
    // A number of records that must still follow.
    int Count(int64_t count, size_t recordSize)
    {
        Require(count >= 0 && count <= int64_t(rest.size() / recordSize));
        return damaged ? 0 : int(count);
    }
    // Milliseconds that can be added to others: at most some thirty years.
    int64_t Time(int64_t ms, int64_t least = 0)
    {
        Require(ms >= least && ms <= 1'000'000'000'000);
        return damaged ? 0 : ms;
    }

    // Nothing when something was wrong or bytes are left over.
    template<class Value>
    std::optional<Value> Result(Value value) const
    {
        // A number that is none differs from itself, and the project would look changed for ever.
        const Value& same = value;
        if (damaged || !AtEnd() || value != same) return {};
        return value;
    }

private:
    std::string_view rest;
    bool damaged = false;
};
