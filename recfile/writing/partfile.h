// A file that is written as <target>.part and takes its name only when it is complete, so a failure never
// costs the older one. After a failed write all fail.
#pragma once

#include <functional>

#include "framework/handles.h"
#include "framework/progresscallback.h"
#include "recfile/stored/bytesource.h"

class PartFile
{
public:
    enum Kind
    {
        DeletedUnlessComplete, // of no use until it is complete: it goes even when the program is killed
        KeptWhileGrowing,      // can be read while it grows, and outlives the program
        Left                   // takes up a lasting one, unless somebody still writes it
    };

    explicit PartFile(const CString& target, Kind kind = DeletedUnlessComplete);
    PartFile(const PartFile&) = delete;
    ~PartFile();

    static CString NameFor(const CString& target) { return target + ".part"; }

    bool IsGood() const { return file && !failed; }
    int64_t Size() const { return size; }

    bool Append(std::string_view bytes) { return WriteAt(size, bytes); }
    bool Append(const ByteSource& source, int64_t position, int64_t count);
    bool WriteAt(int64_t position, std::string_view bytes);
    // Cuts or lengthens it, and forgets an earlier failure.
    bool Resize(int64_t bytes);

    // Before each write it is told how much of that size is there, from 0 to 1. When it says no, the write
    // fails.
    void Report(const ProgressCallback& progress, int64_t expectedBytes);

    bool Commit();

    bool keepUnfinished = false; // else it goes with this object unless it is committed

    // The call that writes: tests put one here whose disk is full.
    static inline auto WriteCall = &WriteFile;

private:
    CString target;
    CHandle file;
    std::function<bool(int64_t size)> mayGrow;
    int64_t size = 0;
    bool failed = false;
    bool isOurs = false;
    bool goesWithHandle = false;
};
