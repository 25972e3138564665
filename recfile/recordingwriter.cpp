/*
 * Writes a recording from frames and sound that may come from different threads. Open, OpenLike or
 * Continue create a RecordingOutput, the Add methods pass frames to it, and Close completes the
 * file while Abort discards it. Sound goes to a SoundPart with its own file and may begin before
 * or after the output; whichever comes second connects the two. The lock guards the pointers to
 * both, but is not held while frames or samples are written.
 */
#include "recfile/recordingwriter.h"

#include <tuple>

#include "audio/captureparams.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "recfile/recordingfile.h"
#include "recfile/writing/newblocks.h"
#include "recfile/writing/rangecopy.h"
#include "recfile/writing/recordingoutput.h"

static RecordingHead MakeHead(const CaptureParams& params)
{
    RecordingHead head;
    SetFieldText(head.header.headText, params.headerText);
    SetFieldText(head.header.originalName, params.originalName);
    // Limits the sides for this product only. The width and height themselves stay as given, so
    // that Start can refuse them.
    const auto side = [](int pixels) { return std::clamp(pixels, 0, MaxFrameSide); };
    head.video = {.width = params.width,
                  .height = params.height,
                  .frameBytes = FrameStride(side(params.width)) * side(params.height),
                  .compression = params.compression,
                  .frameRate = params.frameRate,
                  .cursorPresent = params.cursorPresent,
                  .keysPresent = params.keysPresent};
    return head;
}

RecordingWriter::RecordingWriter() = default;

RecordingWriter::~RecordingWriter()
{
    // Completes an open recording. Call Abort before if it is not to be kept.
    std::ignore = Close();
}

// The copy of the pointer keeps the output alive for the caller even if another thread closes the
// writer meanwhile.
std::shared_ptr<RecordingOutput> RecordingWriter::Output() const
{
    const std::lock_guard guard(lock);
    return output;
}

std::shared_ptr<SoundPart> RecordingWriter::Sound() const
{
    const std::lock_guard guard(lock);
    return sound;
}

// Success doesn't clear an earlier error; Start does that.
bool RecordingWriter::Note(RecordingError error)
{
    if (error != RecordingError::None) lastError = error;
    return error == RecordingError::None;
}

void RecordingWriter::SetBlocks(const CString& file, const TimeStampSettings* stamp)
{
    const std::lock_guard guard(lock);
    settingsFile = file;
    // Without a stamp, the default settings replace those of an earlier call.
    timeStamp = stamp ? *stamp : TimeStampSettings();
}

bool RecordingWriter::BeginAudio(int sampleRate, int channels, int codec, int kilobitsPerSecond)
{
    if (sampleRate <= 0 || channels < 1 || channels > 2 || (codec != PcmSound && codec != Mp3Sound))
        return false;
    const auto part = std::make_shared<SoundPart>(isDraft);
    return part->Begin(TempFolderOr(tempFolder), programFolder, DescribeSound(sampleRate, channels, codec),
                       kilobitsPerSecond) &&
           TakeSound(part);
}

bool RecordingWriter::TakeSound(const std::shared_ptr<SoundPart>& part)
{
    {
        const std::lock_guard guard(lock);
        // Only one sound is kept, so a new one deletes that of an earlier BeginAudio.
        if (sound) sound->Delete();
        sound = part;
        audioFilePath = part->Path();
        if (output) output->SetSound(part);
    }
    // The lock is released by now, because copying the sound takes it again.
    return CopyContinuedSound();
}

bool RecordingWriter::WriteAudio(const void* samples, size_t bytes)
{
    const auto part = Sound();
    if (!part) return false;
    // Sound without a recording has no such limit.
    if (const auto open = Output(); open && !open->HasRoomForSound(bytes))
        return Note(RecordingError::TooLong);
    return part->Write(samples, bytes) || Note(RecordingError::WriteFailed);
}

void RecordingWriter::SetMusic(const RecordingWriter& music)
{
    const auto part = music.Sound();
    const auto open = Output();
    if (!part || !open) return;
    // The music must be complete before the file takes it.
    part->End();
    open->file.SetMusic(part);
}

void RecordingWriter::EndAudio()
{
    const std::lock_guard guard(lock);
    if (sound) sound->End();
    // With an open recording, the part stays until Close or Abort.
    if (!output) sound = nullptr;
}

bool RecordingWriter::Open(const CaptureParams& params)
{
    // Completes a recording that is still open, and doesn't discard it.
    std::ignore = Close();
    if (params.continueFile && FileExists(params.outputPath)) return Continue(params.outputPath);
    const RecordingHead head = MakeHead(params);
    std::unique_lock guard(lock);
    StoredBlocks blocks = BlocksFromSettings(settingsFile, {params.width, params.height});
    blocks.timeStamp = timeStamp;
    // Start takes the lock itself.
    guard.unlock();
    return Start(params.outputPath, head, std::move(blocks));
}

bool RecordingWriter::OpenLike(const CString& recording, const CaptureParams& params, bool withCaption,
                               bool marksClicks)
{
    RecordingFile file;
    // If the model can't be read, the blocks come from the settings, as in Open.
    if (file.Open(recording) != RecordingError::None) return Open(params);
    std::ignore = Close();
    RecordingHead head = MakeHead(params);
    SetFieldText(head.header.headText, FieldText(file.head.header.headText));
    StoredBlocks all = ReadBlocks(file, file.head);
    // Takes over only the player and its picture. All other blocks stay empty unless they are set
    // below.
    StoredBlocks blocks{.player = all.player, .playerPicture = std::move(all.playerPicture)};
    if (marksClicks) blocks.player.playControls[PlayerWindowBlock::ClickReminder] = 1;
    if (withCaption) {
        blocks.caption = all.caption;
        blocks.timeStamp = all.timeStamp; // The caption leaves room for it.
        blocks.captionPicture = std::move(all.captionPicture);
    }
    return Start(params.outputPath, head, std::move(blocks));
}

bool RecordingWriter::Start(const CString& path, const RecordingHead& head, StoredBlocks blocks)
{
    lastError = RecordingError::None;
    // Checks now instead of after an hour of recording.
    const bool isBlocked = FileExists(path) && !CanBeReplaced(path);
    if (path.empty() || isBlocked || !IsUsableVideo(head.video)) return Note(RecordingError::WriteFailed);
    // The output is made completely before other threads can see it through the member.
    const auto made = std::make_shared<RecordingOutput>(path, head, std::move(blocks), frameLimit, sizeLimit);
    if (!made->file.IsGood()) return Note(RecordingError::WriteFailed);
    made->TakeFilm(takesFilm);
    const std::lock_guard guard(lock);
    output = made;
    // Connects sound that began before the recording was opened.
    if (sound) output->SetSound(sound);
    return true;
}

// Copies the frames of the old file into a new output for the same path. Its sound has to wait for
// the format of the new one, so the RangeCopy is kept in continued until TakeSound, or at the
// latest Close, copies it.
bool RecordingWriter::Continue(const CString& path)
{
    auto old = std::make_unique<RangeCopy>(*this);
    if (!Note(old->Open(path, 0, INT32_MAX)) || !old->StartOutput(path)) return false;
    if (!old->CopyFrames({})) {
        Abort();
        return false;
    }
    Output()->inheritedFrames = FrameCount();
    const float rate = Output()->video.frameRate;
    // Ends the cursor effects of the old part where the new frames begin: after 300 frames at 15
    // per second, a default effect starts at 20000 milliseconds.
    Output()->SetCursorEffect({.startMs = ConvertRecordingTime(FrameCount(), false, rate)});
    continued = std::move(old);
    // If the sound began before Open, its format is known already and nothing would trigger the
    // copy before Close.
    if (Sound() && !CopyContinuedSound()) {
        Abort();
        return false;
    }
    return true;
}

// Waits until the format of the new sound is known.
bool RecordingWriter::CopyContinuedSound()
{
    std::unique_lock guard(lock);
    // Moving the pointer out under the lock makes sure that the sound is copied only once. The
    // copy itself runs unlocked, as it calls methods of this writer that lock.
    const std::unique_ptr<RangeCopy> old = std::move(continued);
    guard.unlock();
    return !old || old->CopySound(*this, RangeCopy::AllSounds);
}

bool RecordingWriter::IsOpen() const
{
    return bool(Output());
}

int RecordingWriter::AddFrame(Gdiplus::Bitmap* picture)
{
    if (!picture) return -1;
    const auto open = Output();
    // The result is 1 for an added frame and 0 for a failure, besides the -1 for a missing
    // picture.
    return open && Note(open->AddPicture(*picture));
}

bool RecordingWriter::AddFrame(const void* pixels, int stride, const CursorState& cursor, int key)
{
    const auto open = Output();
    return open && pixels &&
           Note(open->AddPixels(static_cast<const uint8_t*>(pixels), stride, 4, {cursor, key}));
}

bool RecordingWriter::AddRepeat(const CursorState& cursor, int key)
{
    const auto open = Output();
    return open && Note(open->AddRepeat({cursor, key}));
}

int RecordingWriter::AddCursorPicture(HCURSOR cursor)
{
    const auto open = Output();
    std::optional<StoredCursor> stored = StoreCursor(cursor);
    // Every failure becomes 0, also a negative number from AddCursor, whereas AddKeyPicture
    // returns -1.
    return open && stored ? std::max(0, open->AddCursor(std::move(*stored))) : 0;
}

int RecordingWriter::AddKeyPicture(Gdiplus::Bitmap& picture)
{
    const auto open = Output();
    CString png = EncodePng(picture);
    return open && !png.empty() ? open->AddKey(std::move(png)) : -1;
}

int RecordingWriter::FrameCount() const
{
    const auto open = Output();
    return open ? open->FrameCount() : 0;
}

int64_t RecordingWriter::BytesWritten() const
{
    // Without a recording, the size of the sound is what counts.
    if (const auto open = Output()) return open->BytesWritten();
    const auto part = Sound();
    return part ? part->Info().dataBytes : 0;
}

bool RecordingWriter::Close()
{
    // Copies the old sound now if no new one has begun since Continue.
    if (!CopyContinuedSound()) {
        Abort(); // the old file still has all of its sound
        return false;
    }
    std::unique_lock guard(lock);
    // Taking the output away under the lock lets only one of several calls complete it; the others
    // return false.
    const auto closed = std::exchange(output, nullptr);
    if (!closed) return false;
    if (const auto part = std::exchange(sound, nullptr)) part->End();
    // The output is responsible for the sound from here on, so a later Abort must not find the
    // path and delete the file.
    audioFilePath.clear();
    // Completing runs without the lock, so that other threads find the writer closed instead of
    // waiting.
    guard.unlock();
    return closed->Complete() || Note(RecordingError::WriteFailed);
}

// After a successful Close, the output and the path are empty, so a later call, such as that of a
// destructor, leaves the finished file alone.
void RecordingWriter::Abort()
{
    const std::lock_guard guard(lock);
    continued = nullptr;
    if (const auto open = std::exchange(output, nullptr)) open->Discard();
    if (const auto part = std::exchange(sound, nullptr)) part->End();
    if (!audioFilePath.empty()) ForceDeleteFile(std::exchange(audioFilePath, {}));
}
