// Writes a recording. Frames come from one thread, sound from the same or another one.
//
// Until Close the file is called <path>.part, and is a silent recording of all but the last second whenever
// the program ends: RecoverUnfinishedRecordings completes it. One writer makes any number of recordings in
// turn. Programs that encode the pictures elsewhere use only its sound.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>

#include "common/drawing/images.h"
#include "recfile/recordingformat.h"

struct CaptureParams;
struct StoredBlocks;
class RangeCopy;
class RecordingOutput;
class SoundPart;

class RecordingWriter
{
public:
    RecordingWriter();
    ~RecordingWriter(); // closes

    // The player's window and the caption overlay from the recorder's settings, for all recordings opened
    // from now on. Without it they have no overlay and a normal window with controls.
    void SetBlocks(const CString& settingsFile, const TimeStampSettings* timeStamp = nullptr);

    // Before or after Open. Starts the file audioFilePath: bare samples, or MP3 when its encoder is there.
    bool BeginAudio(int sampleRate, int channels, int codec = PcmSound, int kilobitsPerSecond = 128);
    // Samples of 16 bits with their channels in turn.
    bool WriteAudio(const void* samples, size_t bytes);
    // Completes the sound file. Unless a recording takes it in, it stays and is the caller's.
    void EndAudio();

    // Takes path, head text, rate, size, compression and whether frames have cursor and keys. A recording
    // that is continued keeps its size and rate.
    bool Open(const CaptureParams& params);
    bool IsOpen() const;

    // All three wait while eight frames are still being packed. After a failure lastError says why, no
    // further frame is taken, and Close still completes what there is. On black, in the recording's size. 1,
    // 0 for a failure, -1 without a picture.
    int AddFrame(Gdiplus::Bitmap* picture);
    // Rows of 4 bytes a pixel in the recording's size, the first row on top.
    bool AddFrame(const void* pixels, int stride, const CursorState& cursor = {}, int key = -1);
    // The last picture once more; black as the first one.
    bool AddRepeat(const CursorState& cursor = {}, int key = -1);

    // After Open: the index that frames name. The same picture gets the same one. When there is no room or
    // the picture cannot be read, a cursor gets 0, which should be the arrow, and keys get -1.
    int AddCursorPicture(HCURSOR cursor);
    int AddKeyPicture(Gdiplus::Bitmap& picture);

    int FrameCount() const;
    int64_t BytesWritten() const; // with the sound

    // The file takes its name, over an older one. After false the unfinished files are left for the recovery.
    // Without an open recording, or without a frame, there is no file and it is false.
    bool Close();
    // Deletes the unfinished file and its sound.
    void Abort();

    CString programFolder; // of the MP3 encoder; empty: the program's own
    CString tempFolder;    // of the sound file; empty: the user's
    CString audioFilePath;
    std::atomic<RecordingError> lastError = RecordingError::None;

    int64_t sizeLimit = MaxRecordingBytes;
    int frameLimit = 262144; // the room of the index

private:
    friend class RangeCopy;

    std::shared_ptr<RecordingOutput> Output() const;
    std::shared_ptr<SoundPart> Sound() const;
    bool TakeSound(const std::shared_ptr<SoundPart>& part);
    bool Note(RecordingError error);
    bool Start(const CString& path, const RecordingHead& head, StoredBlocks blocks);
    bool Continue(const CString& path);
    bool CopyContinuedSound();

    mutable std::mutex lock; // of the members below; the two objects have their own
    std::shared_ptr<RecordingOutput> output;
    std::shared_ptr<SoundPart> sound;
    CString settingsFile;
    TimeStampSettings timeStamp;
    std::unique_ptr<RangeCopy> continued; // whose sound has still to be taken over
};

// Completes the recordings that a program left unfinished in the folder, and returns their paths. It never
// replaces a file. `settingsFile` is that of SetBlocks. Files whose names, without extensions, the function
// refuses are left alone.
CStringArray RecoverUnfinishedRecordings(
    const CString& folder, const CString& settingsFile = {},
    const std::function<bool(std::string_view title)>& isOurs = [](std::string_view) { return true; });
