/*
 * Writes a recording while it is being made. Frame records and loose pictures gather in memory and
 * go to the file in blocks, while the frame index waits for the next commit. A background thread
 * commits twice a second: records first, then their index entries, then the header that counts
 * them. Completing stops this thread, commits once more and appends sound, music and blocks before
 * the file gets its final name. One mutex guards the state that the callers and the thread share.
 */
#include "recfile/writing/growingfile.h"

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/writefault.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"

constexpr size_t BlockBytes = 1 << 20;
constexpr std::chrono::milliseconds CommitInterval(500);
constexpr ULONGLONG Patience = 5000; // in milliseconds, for other programs that read the sound

GrowingFile::GrowingFile(const CString& path, const RecordingHead& first, int indexRoom)
    : file(path, PartFile::KeptWhileGrowing), head(first)
{
    // Reserves four bytes per index entry, so the frame records begin behind the room for the
    // index.
    head.video.dataBytes = indexRoom * 4;
    if (!file.IsGood() || !file.Resize(SoundPosition(head)) || !file.WriteAt(0, BytesOf(head))) return;
    file.keepUnfinished = true;
    flusher = CThread([this](std::stop_token stop) {
        std::condition_variable_any never;
        std::unique_lock guard(lock);
        // A timeout returns false and leads to a commit; a stop request returns true and ends the
        // thread. The lock is free only during the wait.
        while (!never.wait_for(guard, stop, CommitInterval, [&] { return stop.stop_requested(); }))
            if (!index.empty()) Commit();
    });
}

bool GrowingFile::IsGood() const
{
    const std::lock_guard guard(lock);
    return file.IsGood() && !failed;
}

int64_t GrowingFile::Size() const
{
    const std::lock_guard guard(lock);
    // Records that are still in memory count as well, so this is the position where the next
    // record will begin.
    return file.Size() + records.size();
}

void GrowingFile::SetSound(std::shared_ptr<SoundPart> part)
{
    const std::lock_guard guard(lock);
    sound = std::move(part);
    // If the path is too long, the name is enough, because the file is next to the recording.
    const CString& path = sound->Path();
    SetFieldText(head.header.soundPart,
                 path.size() < sizeof head.header.soundPart ? path : GetFileNameOfPath(path));
}

void GrowingFile::SetMusic(std::shared_ptr<SoundPart> part)
{
    const std::lock_guard guard(lock);
    music = std::move(part);
}

void GrowingFile::Append(const PackedFrame* frame)
{
    const std::lock_guard guard(lock);
    // A failure is permanent: later frames are dropped, so that no gap appears between the stored
    // ones.
    failed = failed || !frame || !file.IsGood();
    if (failed) return;
    if (frame->key < 0 && IsFilmPicture(frame->data)) head.video.compression = FilmCompression;
    // The offset must be calculated before the record is added. It counts from the start of the
    // video data, including what is still in memory.
    index += BytesOf(int32_t(file.Size() + records.size() - VideoDataPosition));
    AppendFrameRecord(records, head.video, frame->key, frame->data, frame->marks);
    if (records.size() >= BlockBytes) WriteRecords();
}

void GrowingFile::AppendPicture(std::string_view picture, bool isKeys)
{
    const std::lock_guard guard(lock);
    // Each picture stores the position of the one before it. From the last position in the header,
    // the whole chain can be followed backwards.
    const LoosePicture facts{.before = lastPicture, .isKeys = isKeys, .bytes = int32_t(picture.size())};
    lastPicture = int32_t(file.Size() + records.size());
    records.append(BytesOf(facts)).append(picture);
}

void GrowingFile::WriteRecords()
{
    file.Append(records);
    records.clear();
}

// Writes the header last, so that it never refers to missing data.
void GrowingFile::Commit()
{
    if (sound) {
        head.audio = sound->Info();
        // The sound is still in its own file, so the header must claim no sound bytes here.
        head.audio.dataBytes = 0;
    }
    WriteRecords();
    // New entries follow those already committed: after 100 frames, they begin 400 bytes into the
    // index.
    file.WriteAt(VideoDataPosition + 4ll * head.video.frameCount, index);
    RecordingHead next = head;
    SetFrameCount(next, head.video.frameCount + int(index.size() / 4));
    next.video.dataBytes = uint32_t(file.Size() - VideoDataPosition);
    next.header.lastPicture = lastPicture;
    index.clear();
    if (file.WriteAt(0, BytesOf(next))) head = next;
}

bool GrowingFile::Complete(const StoredBlocks& blocks, int64_t sizeLimit, int neededFrames)
{
    // The thread needs the lock to leave its wait, so it must be stopped before the lock is taken
    // here.
    flusher = {};
    const std::lock_guard guard(lock);
    Commit();
    if (head.video.frameCount > 0)
        return head.video.frameCount >= neededFrames &&
               CompleteRecording(file, head, sound ? sound->Path() : "", blocks, sizeLimit, music.get());
    // Without a single frame there is nothing to recover, so neither the file nor its sound is
    // kept.
    file.keepUnfinished = false;
    if (sound) sound->Delete();
    return false;
}

void GrowingFile::Discard()
{
    flusher = {};
    const std::lock_guard guard(lock);
    file.keepUnfinished = false;
    failed = true;
}

// Returns false if the sound exists but can't be read.
static bool AppendSound(PartFile& file, RecordingHead& head, const CString& soundFile, int64_t room)
{
    // The header loses its sound first, so that each early return leaves a recording without
    // sound.
    AudioStreamInfo sound = std::exchange(head.audio, {});
    if (soundFile.empty()) return true;
    FileSource source(soundFile);
    // Tries again every 20 ms for up to five seconds while the file exists but can't be opened.
    for (const ULONGLONG end = GetTickCount64() + Patience;
         !source.IsOpen() && FileExists(soundFile) && GetTickCount64() < end; Sleep(20))
        source = FileSource(soundFile);
    if (!source.IsOpen()) return !FileExists(soundFile);
    int64_t bytes = std::min(source.Size(), room - int64_t(sizeof sound));
    if (bytes <= 0 || sound.channels < 1 || sound.channels > 2) return true;
    head.audio = sound;
    if (sound.codecKind == PcmSound) {
        // Keeps whole 16-bit samples for all channels: in stereo, 1003 bytes become 1000.
        bytes -= bytes % (2 * sound.channels);
        PlaceSound(head.audio, head, 0, bytes);
        head.header.audioCount = 1;
    } else {
        // Other codecs get an empty first stream in the header. The real stream follows as the
        // second one, with its own description before its data.
        PlaceSound(head.audio, head, 0, 0);
        PlaceSound(sound, head, 1, bytes);
        head.header.audioCount = 2;
        head.header.furtherAudioBytes = int32_t(sizeof sound + bytes);
        file.Append(BytesOf(sound));
    }
    return file.Append(source, 0, bytes);
}

static bool AppendMusic(PartFile& file, RecordingHead& head, const SoundPart& music, int64_t sizeLimit)
{
    const FileSource source(music.Path());
    AudioStreamInfo info = music.Info();
    MarkAsMusic(info, true);
    if (file.Size() + int64_t(sizeof info) + source.Size() > sizeLimit) {
        NoteWriteError(RecordingIsFull);
        return false;
    }
    // Music is never the first stream. Without other sound, an empty stream takes that place.
    if (head.header.audioCount == 0) {
        head.audio = info;
        PlaceSound(head.audio, head, head.header.audioCount++, 0);
    }
    PlaceSound(info, head, head.header.audioCount++, source.Size());
    head.header.furtherAudioBytes += int32_t(sizeof info + source.Size());
    return source.IsOpen() && file.Append(BytesOf(info)) && file.Append(source, 0, source.Size());
}

bool CompleteRecording(PartFile& file, RecordingHead head, const CString& soundFile,
                       const StoredBlocks& blocks, int64_t sizeLimit, const SoundPart* music)
{
    const int64_t framesEnd = VideoDataPosition + head.video.dataBytes;
    const CString stored = StoreBlocks(blocks);
    if (!file.Resize(framesEnd)) return false;
    // The size of the blocks is subtracted first, so that truncated sound still leaves room for
    // them.
    const int64_t room = sizeLimit - std::ssize(stored);
    const bool hasSound = AppendSound(file, head, soundFile, room - framesEnd) &&
                          (!music || AppendMusic(file, head, *music, room));
    file.Append(stored);
    head.header.totalBytes = int32_t(file.Size());
    // The sound is now inside the recording, so the header must no longer name the separate file.
    SetFieldText(head.header.soundPart, "");
    head.header.lastPicture = 0;
    if (!hasSound || !file.WriteAt(0, BytesOf(head))) {
        // The header on the disk is still the old one, so cutting off the additions restores the
        // state after the frames.
        file.Resize(framesEnd);
        return false;
    }
    const bool isReplaced = file.Commit();
    // The separate sound is deleted only when the recording is finished; until then, a recovery
    // may need it.
    if (!soundFile.empty() && !file.IsUnfinished()) ForceDeleteFile(soundFile);
    return isReplaced;
}
