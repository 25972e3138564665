/*
 * Writes a finished recording again with some of its parts exchanged. Open fills the head, the
 * blocks and, unless everything is encrypted, the sounds; the caller may change them before Save.
 * Save writes a new file and commits it only if all steps succeed. Copied sounds are read from the
 * old file while the new one is written, so the old one stays open until then.
 */
#include "recfile/writing/recordingrewrite.h"

#include "framework/writefault.h"
#include "recfile/writing/encryptedcopy.h"
#include "recfile/writing/execopy.h"

namespace {

// Joins the first bytes of a source and a text to a single source, so that unchanged data needn't
// be loaded into memory. It only refers to the first source, which must outlive it.
class WithNewEnd : public ByteSource
{
public:
    WithNewEnd(const ByteSource& start, int64_t startBytes, std::string_view end)
        : start(start), startBytes(startBytes), end(end)
    {
    }
    int64_t Size() const override { return startBytes + end.Size(); }

private:
    bool Fetch(int64_t position, void* buffer, size_t count) const override
    {
        // The part of the request that lies before the seam. With startBytes 100, a request for 30
        // bytes at 90 takes 10 from the start and 20 from position 0 of the end. At 120, the clamp
        // gives 0 and everything comes from position 20 of the end.
        const int64_t first = std::clamp<int64_t>(startBytes - position, 0, int64_t(count));
        return (first == 0 || start.Read(position, buffer, first)) &&
               (first == int64_t(count) ||
                end.Read(position + first - startBytes, static_cast<char*>(buffer) + first,
                         int64_t(count) - first));
    }

    const ByteSource& start;
    const int64_t startBytes;
    const MemorySource end;
};

} // namespace

RecordingRewrite::Sound RecordingRewrite::Copied(const ByteSource& source, const SoundSegment& segment)
{
    return {segment.info, [&source, segment](PartFile& file) {
                return file.Append(source, segment.position, segment.info.dataBytes);
            }};
}

bool RecordingRewrite::Open(const CString& newPath, const CString& newPassword)
{
    path = newPath;
    password = newPassword;
    if (old.Open(path, password) != RecordingError::None) return false;
    head = old.head;
    blocks = ReadBlocks(old, head);
    if (old.encrypted) return head.header.totalBytes > 0;
    for (const SoundSegment& segment : ListSoundSegments(old, head)) {
        if (segment.info.segment == 0)
            samples = Copied(old, segment);
        else
            soundFiles.push_back(Copied(old, segment));
    }
    // A total of 0 means that the recording was never completed, so there is no reliable end to
    // rewrite.
    return head.header.totalBytes > 0;
}

// The additional video segments are between the two kinds of sound.
bool RecordingRewrite::WriteSounds(PartFile& file)
{
    int64_t start = file.Size();
    if (samples && !samples->append(file)) return false;
    head.audio = samples ? samples->info : soundFiles.empty() ? AudioStreamInfo() : soundFiles.front().info;
    // If there are sound files but no samples, segment 0 is still counted and gets a size of 0.
    // The files are therefore numbered from 1 in both cases: samples and two files give a count of
    // 3.
    head.header.audioCount = samples || !soundFiles.empty() ? 1 : 0;
    if (head.header.audioCount) PlaceSound(head.audio, head, 0, file.Size() - start);

    // The position must come from the old head, because it refers to the old file, while head
    // already describes the new sound.
    file.Append(old, FurtherVideoPosition(old.head), head.header.furtherVideoBytes);
    start = file.Size();
    for (Sound& sound : soundFiles) {
        // The info is stored directly before its data, so its place must be set before it is
        // appended.
        PlaceSound(sound.info, head, head.header.audioCount++, sound.info.dataBytes);
        if (!file.Append(BytesOf(sound.info)) || !sound.append(file)) return false;
    }
    head.header.furtherAudioBytes = int32_t(file.Size() - start);
    return file.IsGood();
}

bool RecordingRewrite::WriteRecording(PartFile& file)
{
    // In a self-playing file, the recording doesn't start at 0, so its sizes and the place of the
    // head are relative to this base.
    const int64_t base = file.Size(), oldEnd = old.head.header.totalBytes;
    if (!file.Append(old, 0, SoundPosition(old.head)) || !WriteSounds(file)) return false;
    file.Append(StoreBlocks(blocks));
    head.header.quizBytes = int32_t(blocks.quiz.size());
    // Taken before the trailer is appended, which therefore doesn't count as part of the
    // recording.
    head.header.totalBytes = int32_t(file.Size() - base);
    if (trailer)
        file.Append(*trailer);
    else if (oldEnd < old.Size())
        file.Append(old, oldEnd, old.Size() - oldEnd);
    // The old head was copied along with the start and is overwritten last, because the sizes are
    // only known now.
    const auto stored = StoreHead(head, password);
    return stored && file.WriteAt(base, *stored);
}

bool RecordingRewrite::WriteEncrypted(PartFile& file)
{
    const int64_t start = BlocksPosition(old.head), oldEnd = old.head.header.totalBytes;
    CString end = StoreBlocks(blocks);
    head.header.quizBytes = int32_t(blocks.quiz.size());
    head.header.totalBytes = int32_t(start + std::ssize(end));
    end += trailer.value_or("");
    const auto keep = [&](std::string_view piece) { return !end.append(piece).empty(); };
    if (!trailer && oldEnd < old.Size() && !old.ReadPieces(oldEnd, old.Size() - oldEnd, keep)) return false;
    // Sounds can't be replaced in this case, so it refuses to save if the caller has set any
    // rather than dropping them silently.
    return !samples && soundFiles.empty() &&
           AppendEncrypted(file, WithNewEnd(old, start, end), head, password);
}

// An estimate for the progress and an early refusal. For recordings that aren't encrypted, it
// leaves out the blocks, the trailer and the further video.
int64_t RecordingRewrite::ExpectedBytes() const
{
    if (old.encrypted) return old.whole.Size();
    int64_t bytes = old.place.position + SoundPosition(old.head) + (samples ? samples->info.dataBytes : 0);
    for (const Sound& sound : soundFiles) bytes += sound.info.dataBytes;
    return bytes;
}

bool RecordingRewrite::Save(const ProgressCallback& progress)
{
    if (ExpectedBytes() > MaxRecordingBytes) {
        NoteWriteError(RecordingIsFull);
        return false;
    }
    PartFile file(path);
    file.isChangedTarget = true;
    file.Report(progress, ExpectedBytes());
    if (!CopyAround(file, old, old.encrypted ? player : "",
                    [&] { return old.encrypted ? WriteEncrypted(file) : WriteRecording(file); }))
        return false;
    old.whole = {}; // Windows can't replace an open file
    // The estimate may have been too low, so the real size is checked before the old file is
    // replaced.
    return file.Size() <= MaxRecordingBytes && file.Commit();
}
