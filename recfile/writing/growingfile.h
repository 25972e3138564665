// The file of a recording in progress. Twice a second, it is updated to a valid silent recording of all
// frames so far. It can be used on any thread.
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
    // Stores the path of the sound in the header from now on.
    void SetSound(std::shared_ptr<SoundPart> sound);
    void SetMusic(std::shared_ptr<SoundPart> music);
    // Null ends the recording like a failed write.
    void Append(const PackedFrame* frame);
    // Stores the picture of a cursor or of keys, so that it isn't lost if the program is killed. Call it
    // before the frames that use the picture.
    void AppendPicture(std::string_view picture, bool isKeys);

    // Completes the file with all frames that could be written. If it fails, the file is kept for the
    // recovery. It stays unfinished if fewer than the needed frames have reached the disk.
    bool Complete(const StoredBlocks& blocks, int64_t sizeLimit, int neededFrames);
    void Discard();

private:
    void WriteRecords();
    void Commit();

    mutable std::mutex lock;
    PartFile file;
    RecordingHead head; // as it is in the file
    int32_t lastPicture = 0;
    std::shared_ptr<SoundPart> sound, music;
    CString records, index; // not written yet
    bool failed = false;
    CThread flusher;
};

// Appends the blocks and the sound that the header refers to, and gives the file its final name. Sound that
// would exceed the limit is truncated, but music makes the function fail. After a failure, the file is
// unchanged.
bool CompleteRecording(PartFile& file, RecordingHead head, const CString& soundFile,
                       const StoredBlocks& blocks, int64_t sizeLimit, const SoundPart* music = nullptr);
