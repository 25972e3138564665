/*
 * Appends files to a copy of the player, followed by a directory of their names, positions and
 * sizes. The result gets its final name only after the last check.
 */
#include "recfile/editing/selfplayingexe.h"

#include "common/files/paths.h"
#include "recfile/writing/partfile.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/exedirectory.h"

static bool AppendFile(PartFile& target, const CString& path)
{
    const FileSource source(path);
    return source.IsOpen() && target.Size() + source.Size() <= MaxRecordingBytes &&
           target.Append(source, 0, source.Size());
}

bool BuildSelfPlayingExe(const CString& target, const CStringArray& files, const CString& stub,
                         const ProgressCallback& progress)
{
    // The additional byte keeps the share below 1 while the files are copied: 999 of 1000 bytes
    // are 0.999.
    int64_t bytes = FileSource(stub).Size() + 1;
    for (const CString& path : files) bytes += FileSource(path).Size();
    PartFile exe(target);
    exe.Report(progress, bytes);
    if (!AppendFile(exe, stub)) return false;
    ExeDirectory directory;
    for (const CString& path : files) {
        ExeEntry entry{.position = uint32_t(exe.Size())};
        SetFieldText(entry.name, GetFileNameOfPath(path));
        if (!AppendFile(exe, path)) return false;
        // With 1000 bytes before a file of 500, the entry gets position 1000 and size 500.
        entry.bytes = uint32_t(exe.Size()) - entry.position;
        directory.entries.push_back(entry);
    }
    directory.position = exe.Size();
    // The size is checked again because the directory came after the checks in AppendFile.
    return exe.Append(StoreExeDirectory(directory)) && exe.Size() <= MaxRecordingBytes &&
           (!progress || progress(1)) && exe.Commit();
}

std::optional<RecordingPlace> LocateRecording(const CString& path)
{
    return FindRecording(FileSource(path));
}
