#include "spare/recfile/framechunks.h"

#include "framework/file.h"
#include "recfile/recordingfile.h"

std::optional<FrameChunk> ReadFrameChunk(const CString& path, int frame)
{
    RecordingFile file;
    FrameRecords records;
    if (file.Open(path) != RecordingError::None || !records.Open(file, file.head.video)) return {};
    const std::optional<FrameRecord> record = records.Read(frame);
    FrameChunk chunk;
    if (!record || !records.ReadData(*record, chunk.packed)) return {};
    chunk.marks = records.ReadMarks(frame);
    return chunk;
}

bool ExtractFrameChunk(const CString& path, int frame, const CString& outputPath)
{
    const std::optional<FrameChunk> chunk = ReadFrameChunk(path, frame);
    return chunk && ReplaceWholeFile(outputPath, chunk->packed);
}
