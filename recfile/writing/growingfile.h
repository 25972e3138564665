// The file of a recording while it is made. Twice a second it becomes a valid silent recording of all frames
// so far. Any thread may call it.
#pragma once

#include "recfile/writing/partfile.h"
#include "recfile/writing/framepacker.h"
#include "recfile/writing/soundpart.h"

struct StoredBlocks;

class GrowingFile
{
public:
    GrowingFile(const CString& path, const RecordingHead& head, int indexRoom);

    bool IsGood() const;
    int64_t Size() const;
    // The head names it from now on.
    void SetSound(std::shared_ptr<SoundPart> sound);
    // Null ends the recording as a failed write does.
    void Append(const PackedFrame* frame);
    // Of a cursor or of keys, for the recovery. The frames that show it come later.
    void AppendPicture(std::string_view picture, bool isKeys);

    // With the frames that could be written. Unless it succeeds, the file stays for the recovery.
    // It stays unfinished when fewer than the needed frames have reached the disk.
    bool Complete(const StoredBlocks& blocks, int64_t sizeLimit, int neededFrames);
    void Discard();

private:
    void WriteRecords();
    void Commit();

    mutable std::mutex lock;
    PartFile file;
    RecordingHead head; // as the file has it
    int32_t lastPicture = 0;
    std::shared_ptr<SoundPart> sound;
    CString records, index; // that wait to be written
    bool failed = false;
    CThread flusher;
};

// Appends the sound that the head names and the blocks, and gives the file its name. Sound that would pass
// the limit is cut. After a failure the file is as it was.
bool CompleteRecording(PartFile& file, RecordingHead head, const CString& soundFile,
                       const StoredBlocks& blocks, int64_t sizeLimit);
