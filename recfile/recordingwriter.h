// Writes a recording. One thread adds the frames, and the same or another one adds the sound.
//
// Until Close, the file is called <path>.part. If the program ends unexpectedly, it is a silent recording
// without the last second, which RecoverUnfinishedRecordings completes. A writer can make several recordings,
// one after the other. Programs that encode pictures differently use only its sound.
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
    ~RecordingWriter(); // calls Close

    // Reads the player's window and the caption overlay from the recorder's settings. They apply to all
    // recordings that are opened later. By default, there is no overlay, and a normal window with controls.
    void SetBlocks(const CString& settingsFile, const TimeStampSettings* timeStamp = nullptr);

    // Creates the file audioFilePath with uncompressed samples, or MP3 if its encoder is available. Call it
    // before or after Open.
    bool BeginAudio(int sampleRate, int channels, int codec = PcmSound, int kilobitsPerSecond = 128);
    // Takes interleaved 16-bit samples.
    bool WriteAudio(const void* samples, size_t bytes);
    // The MP3 sound of another writer becomes the background music. Call it before Close.
    void SetMusic(const RecordingWriter& music);

    // Uses the path, head text, rate, size and compression of the parameters, and whether frames have a
    // cursor and keys. A recording that is continued keeps its size and rate.
    bool Open(const CaptureParams& params);
    // Takes the head text, the settings of the player's window and, if wanted, the caption overlay of a
    // recording. If it can't be read, this is the same as Open. `marksClicks` switches the marks of mouse
    // clicks on, even if the recording has none.
    bool OpenLike(const CString& recording, const CaptureParams& params, bool withCaption, bool marksClicks);
    bool IsOpen() const;

    // These functions wait while eight frames are being packed. After a failure, lastError has the reason and
    // no more frames are accepted, but Close still completes the file. This one takes rows with 4 bytes per
    // pixel in the size of the recording, starting with the top row.
    bool AddFrame(const void* pixels, int stride, const CursorState& cursor = {}, int key = -1);
    // Repeats the last picture. The first one is black.
    bool AddRepeat(const CursorState& cursor = {}, int key = -1);

    // After Open: return the index to pass with the frames. Equal pictures have the same index. If there is
    // no room or the picture can't be read, a cursor gets 0, which should be the arrow, and keys get -1.
    int AddCursorPicture(HCURSOR cursor);
    int AddKeyPicture(Gdiplus::Bitmap& picture);

    int FrameCount() const;
    int64_t BytesWritten() const; // including the sound

    // Gives the file its final name and replaces an existing one. If it returns false, the unfinished files
    // are kept for the recovery. It also returns false, and creates no file, without an open recording or a
    // frame.
    [[nodiscard]] bool Close();
    // Deletes the unfinished file and its sound.
    void Abort();

    CString programFolder; // with the MP3 encoder; empty: the program's own folder
    CString tempFolder;    // for the sound file; empty: the user's
    CString audioFilePath;
    bool isDraft = false; // set it before BeginAudio if nobody recovers the recording after an interruption
    std::atomic<RecordingError> lastError = RecordingError::None;

    // Set it before Open if the pictures are those of a film and not of the screen. They may then lose a
    // little quality, because films would be too large otherwise.
    bool takesFilm = false;
    int64_t sizeLimit = MaxRecordingBytes;
    static constexpr int MaxFrames = 262144; // the capacity of the index
    int frameLimit = MaxFrames;

    // Only tests and unused code call these.

    // Draws the picture on black in the size of the recording, with bars if it has another shape. Returns 1,
    // 0 after a failure, and -1 for null.
    int AddFrame(Gdiplus::Bitmap* picture);
    // Completes the sound file. If no recording uses it, the file remains and belongs to the caller.
    void EndAudio();

private:
    friend class RangeCopy;

    std::shared_ptr<RecordingOutput> Output() const;
    std::shared_ptr<SoundPart> Sound() const;
    bool TakeSound(const std::shared_ptr<SoundPart>& part);
    bool Note(RecordingError error);
    bool Start(const CString& path, const RecordingHead& head, StoredBlocks blocks);
    bool Continue(const CString& path);
    bool CopyContinuedSound();

    mutable std::mutex lock; // protects the following members; the two objects have their own locks
    std::shared_ptr<RecordingOutput> output;
    std::shared_ptr<SoundPart> sound;
    CString settingsFile;
    TimeStampSettings timeStamp;
    std::unique_ptr<RangeCopy> continued; // Its sound has not been copied yet.
};

// Completes the recordings in the folder that a program left unfinished, and returns their paths. It never
// replaces a file. `settingsFile` is that of SetBlocks. The function gets the names without extensions, and
// files for which it returns false are skipped. With `empty`, files without any picture are deleted and added
// to that list. `onFailure` gets each file that could not be completed. It can call TakeWriteError for the
// cause.
CStringArray RecoverUnfinishedRecordings(
    const CString& folder, const CString& settingsFile = {},
    const std::function<bool(std::string_view title)>& isOurs = [](std::string_view) { return true; },
    CStringArray* empty = nullptr,
    const std::function<void(const CString& unfinished)>& onFailure = [](const CString&) {});
