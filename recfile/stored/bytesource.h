// Reads stored bytes without trusting any length that they contain. Nothing in this folder needs
// Windows.
#pragma once

#include <algorithm>
#include <cstdint>
#include <type_traits>

#include "framework/text.h"

class ByteSource
{
public:
    virtual ~ByteSource() = default;
    virtual int64_t Size() const = 0;

    bool Holds(int64_t position, int64_t count) const
    {
        return position >= 0 && count >= 0 && count <= Size() - position;
    }
    // Returns false unless all bytes exist.
    bool Read(int64_t position, void* buffer, int64_t count) const
    {
        return Holds(position, count) && (count == 0 || Fetch(position, buffer, size_t(count)));
    }
    // Passes a long range to the function in parts, until the function returns false.
    template<class Take>
    bool ReadPieces(int64_t position, int64_t count, Take take) const
    {
        if (!Holds(position, count)) return false;
        CString piece;
        for (const int64_t end = position + count; position < end; position += std::ssize(piece)) {
            piece.resize(size_t(std::min<int64_t>(end - position, 1 << 20)));
            if (!Fetch(position, piece.data(), piece.size()) || !take(piece)) return false;
        }
        return true;
    }

private:
    virtual bool Fetch(int64_t position, void* buffer, size_t count) const = 0;
};

// The bytes still belong to the caller.
class MemorySource : public ByteSource
{
public:
    explicit MemorySource(std::string_view bytes) : bytes(bytes) {}
    int64_t Size() const override { return int64_t(bytes.size()); }

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override
    {
        return bytes.copy(static_cast<char*>(buffer), count, size_t(position)) == count;
    }

    std::string_view bytes;
};

// Reads one value after the other. After the first failure it returns only zeros and empty texts, so it is
// enough to check Failed() once at the end.
class ByteReader
{
public:
    explicit ByteReader(const ByteSource& source, int64_t position = 0) : source(source), position(position)
    {
    }

    template<class Record>
    Record Get()
    {
        Record record{};
        failed = failed || !source.Read(position, &record, sizeof record);
        position += sizeof record;
        return failed ? Record{} : record;
    }
    CString Bytes(int64_t count)
    {
        failed = failed || count > std::min(longest, allowance) || !source.Holds(position, count);
        if (failed) return {};
        allowance -= count;
        CString bytes(size_t(count), '\0');
        failed = !source.Read(position, bytes.data(), count);
        position += count;
        return bytes;
    }
    // Reads a length and that many bytes.
    template<class Length = int32_t>
    CString Counted()
    {
        return Bytes(Get<Length>());
    }
    // Returns the number of records that follow, or fails and returns 0 if it is too high.
    int Count(int64_t count, size_t most)
    {
        failed = failed || count < 0 || count > int64_t(most);
        return failed ? 0 : int(count);
    }
    void MoveTo(int64_t newPosition) { position = newPosition; }
    // Marks the reading as failed if the condition is false.
    void Require(bool holds) { failed = failed || !holds; }
    bool Failed() const { return failed; }
    // Returns 0 after a failure.
    int64_t BytesLeft() const { return failed ? 0 : std::max<int64_t>(source.Size() - position, 0); }

protected:
    // For bytes that are in memory already, and of which none is read twice.
    void AllowAnyLength() { longest = allowance = source.Size(); }

private:
    const ByteSource& source;
    int64_t position;
    int64_t longest = 50 << 20;
    int64_t allowance = 4 * longest; // A file can refer to the same bytes again and again.
    bool failed = false;
};

// Convert values to bytes for writing.
template<class Record>
std::string_view BytesOf(const Record& record)
{
    static_assert(std::is_trivially_copyable_v<Record>);
    return {reinterpret_cast<const char*>(&record), sizeof record};
}
template<class Length = int32_t>
void AppendCounted(CString& target, std::string_view bytes)
{
    target.append(BytesOf(Length(bytes.size()))).append(bytes);
}
