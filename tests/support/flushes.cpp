/*
 * Redirects this program's import of FlushFileBuffers to a function that first notes the watched
 * file's content. The state is shared, so one object may exist at a time.
 */
#include "tests/support/flushes.h"

#include "framework/file.h"

// The address of FlushFileBuffers in this program's import table.
extern "C" decltype(&FlushFileBuffers) __imp_FlushFileBuffers;

static decltype(&FlushFileBuffers) flush;
static CString watched, contents;

static BOOL WINAPI NoteAndFlush(HANDLE file)
{
    // Whichever file is flushed, this reads the watched one.
    contents += ReadWholeFile(watched).value_or("nothing") + " ";
    return flush(file);
}

static void SetImport(decltype(&FlushFileBuffers) function)
{
    DWORD old;
    // The import table can be read-only, and writing to it would then crash.
    VirtualProtect(&__imp_FlushFileBuffers, sizeof function, PAGE_READWRITE, &old);
    __imp_FlushFileBuffers = function;
}

RecordedFlushes::RecordedFlushes(const CString& path)
{
    watched = path;
    contents.clear();
    flush = __imp_FlushFileBuffers;
    SetImport(&NoteAndFlush);
}

RecordedFlushes::~RecordedFlushes()
{
    SetImport(flush);
}

const CString& RecordedFlushes::Contents() const
{
    return contents;
}
