/*
 * Joins ranges by running one RangeCopy for each Add into a shared RecordingWriter. Call Begin,
 * then Add for each range, then Finish. The first failure aborts the writer and makes every later
 * Add fail until Begin is called again.
 */
#include "recfile/recordingjoiner.h"

#include "common/files/fileaccess.h"
#include "recfile/partfile.h"
#include "recfile/writing/rangecopy.h"

void RecordingJoiner::Begin(const CString& path)
{
    // Must come before failed is cleared, because Abort sets it.
    Abort();
    output = path;
    failed = false;
}

bool RecordingJoiner::Add(const CString& source, int64_t startMs, int64_t endMs)
{
    RangeCopy range(writer);
    // Only the first range starts the output; later ones find the writer open.
    failed = failed || range.Open(source, startMs, endMs) != RecordingError::None ||
             !(writer.IsOpen() || range.StartOutput(output)) || !range.CopyFrames(progress) ||
             !range.CopySound();
    if (failed) Abort();
    return !failed;
}

bool RecordingJoiner::Finish()
{
    if (!writer.IsOpen()) return false;
    // Taken before Close, which clears the path.
    const CString sound = writer.audioFilePath;
    if (writer.Close()) return true;
    // The sources are still there: half a copy is not worth recovering, and it fills the disk.
    ForceDeleteFile(PartFile::NameFor(output));
    if (!sound.empty()) ForceDeleteFile(sound);
    return false;
}

void RecordingJoiner::Abort()
{
    writer.Abort();
    failed = true;
}

bool CopyRecordingRangeByPath(const CString& output, const CString& source, int64_t startMs, int64_t endMs)
{
    RecordingJoiner joiner;
    joiner.Begin(output);
    return joiner.Add(source, startMs, endMs) && joiner.Finish();
}
