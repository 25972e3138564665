// A file that is written as <target>.part and gets its final name when it is complete. So a failure never
// destroys an existing file. After a failed write, all later ones fail, too.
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
        DeletedUnlessComplete, // deleted if incomplete, even if the program is killed
        KeptWhileGrowing,      // can be read while it grows, and remains after the program
        Left                   // continues an existing one, unless another program writes it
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
    // Changes the size and resets an earlier failure.
    bool Resize(int64_t bytes);

    // Reports before each write how much of the expected size has been written. The write fails if the
    // function returns false.
    void Report(const ProgressCallback& progress, int64_t expectedBytes);

    // Gives the file its final name like KeepFinishedFile.
    bool Commit();
    // Returns false if Commit has given it any name.
    bool IsUnfinished() const;

    bool keepUnfinished = false; // otherwise it is deleted unless it is committed
    // The file is the target with a change. If that was downloaded, Windows continues to warn before it
    // starts as a program.
    bool isChangedTarget = false;

private:
    CString target;
    CHandle file;
    std::function<bool(int64_t size)> mayGrow;
    int64_t size = 0;
    bool failed = false;
    bool isOurs = false;
    bool goesWithHandle = false;
};
