/*
 * Writes a file under a temporary name and renames it when its bytes have reached the disk.
 * Appended data goes through WriteAt, which asks the progress function first and remembers a
 * failure until Resize succeeds. Commit ends the writing, and the destructor deletes a file that
 * was not committed, unless it is to be kept.
 */
#include "recfile/writing/partfile.h"

#include <algorithm>

#include "common/files/downloaded.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "framework/writefault.h"

// Unlike FILE_FLAG_DELETE_ON_CLOSE, this can be undone.
static bool DeleteOnClose(HANDLE file, bool deletes)
{
    FILE_DISPOSITION_INFO disposition{deletes};
    return SetFileInformationByHandle(file, FileDispositionInfo, &disposition, sizeof disposition);
}

// With the right to delete the file, others can only open it if they let it be renamed.
PartFile::PartFile(const CString& target, Kind kind)
    : target(target), file(OpenFileHandle(NameFor(target), GENERIC_WRITE | DELETE, FILE_SHARE_READ,
                                          kind == Left ? OPEN_EXISTING : CREATE_ALWAYS)),
      isOurs(file), goesWithHandle(file && kind == DeletedUnlessComplete && DeleteOnClose(file, true))
{
    NoteFailedWrite(bool(file));
    // An existing file that is continued keeps its bytes, so Append starts behind them.
    if (LARGE_INTEGER bytes; file && GetFileSizeEx(file, &bytes)) size = bytes.QuadPart;
}

PartFile::~PartFile()
{
    // The handle doesn't share deletion, so the file must be closed before it can be deleted by
    // name.
    file.Reset();
    if (isOurs && !keepUnfinished) DeleteFileW(WidePath(NameFor(target)).c_str());
}

void PartFile::Report(const ProgressCallback& progress, int64_t expectedBytes)
{
    if (progress)
        mayGrow = [=](int64_t bytes) { return progress(std::min(double(bytes) / expectedBytes, 1.0)); };
}

bool PartFile::Append(const ByteSource& source, int64_t position, int64_t count)
{
    // A source that can't be read counts as a failed write, too, so Commit refuses a file with a
    // gap.
    failed =
        !source.ReadPieces(position, count, [&](std::string_view piece) { return Append(piece); }) || failed;
    return IsGood();
}

bool PartFile::WriteAt(int64_t position, std::string_view bytes)
{
    failed = failed || (mayGrow && !mayGrow(size));
    if (!IsGood() || bytes.empty()) return IsGood();
    // The position goes with the write, in two halves: 5 GiB is 1 in OffsetHigh and 1073741824 in
    // Offset.
    OVERLAPPED place{};
    place.Offset = DWORD(position);
    place.OffsetHigh = DWORD(position >> 32);
    DWORD written = 0;
    const bool isDone = WriteFile(file, bytes.data(), DWORD(bytes.size()), &written, &place);
    failed = !isDone || written != bytes.size();
    if (failed)
        NoteWriteError(isDone ? ERROR_DISK_FULL : CauseOfFailedWrite(position, position + std::ssize(bytes)));
    // Overwriting doesn't shrink the file: with 1000 bytes, 100 bytes at 50 leave 1000, and at 950
    // they make it 1050.
    if (!failed) size = std::max(size, position + std::ssize(bytes));
    return !failed;
}

bool PartFile::Resize(int64_t bytes)
{
    failed = !NoteFailedWrite(SetFilePointerEx(file, {.QuadPart = bytes}, nullptr, FILE_BEGIN) &&
                              SetEndOfFile(file));
    if (!failed) size = bytes;
    return !failed;
}

bool PartFile::IsUnfinished() const
{
    return GetFileAttributesW(WidePath(NameFor(target)).c_str()) != INVALID_FILE_ATTRIBUTES;
}

bool PartFile::Commit()
{
    // Deletion must be called off while the handle is open, otherwise closing it would remove the
    // finished file.
    const bool written =
        IsGood() && NoteFailedWrite(FlushToDisk(file)) && (!goesWithHandle || DeleteOnClose(file, false));
    // Once it is closed, a virus scanner may open it. If that kept its old name for long, the recording would
    // be there twice.
    const bool isNamed = written && RenameOpenFile(file, target);
    file.Reset();
    if (!written) return false;
    if (!isNamed) {
        if (isChangedTarget) CopyDownloadMark(target, NameFor(target));
        if (!KeepFinishedFile(NameFor(target), target)) return false;
    }
    isOurs = false;
    return true;
}
