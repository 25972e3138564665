// Appends a range of a recording to the output of a writer.
#pragma once

#include <span>

#include "framework/progresscallback.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/framecodec.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"

class Mp3Track;
class RecordingReader;

// Returns whether the text and the picture that the player draws over these recordings are the same, so that
// a recording that contains parts of all of them can have them, too.
bool HaveSameCaption(const CStringArray& recordings);
// Returns whether they change their place during the recording.
bool MovesCaption(const CString& recording);
// Returns whether the player marks the mouse clicks of any of these recordings.
bool AnyMarksClicks(const CStringArray& recordings);

class RangeCopy
{
public:
    // Which sounds of a recording are copied. All of them together become a single one.
    enum Sounds
    {
        AllSounds,
        OwnSound,
        Music
    };

    explicit RangeCopy(RecordingWriter& writer);
    ~RangeCopy();

    // Fails if the range has no frames.
    RecordingError Open(const CString& source, int64_t startMs = 0, int64_t endMs = INT32_MAX);
    // Opens the writer with the source's size, rate, head text and blocks.
    bool StartOutput(const CString& path);
    // Copies the range at the rate of the output.
    bool CopyFrames(const ProgressCallback& progress);
    // Copies these frames of the source in this order. -1 stands for a black frame. Consecutive ones and
    // repeated ones are copied without decoding them, if the output has their size.
    static constexpr int Black = -1;
    bool CopyFrames(std::span<const int> frames, const ProgressCallback& progress);
    // Appends the sound to that of a writer, usually the one with the frames. Makes it exactly as long as the
    // frames after CopyFrames.
    bool CopySound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress = {});
    // Does the same for all ranges of a writer. MP3 sound with the same format is copied without decoding it.
    static bool SpliceSounds(const std::vector<std::unique_ptr<RangeCopy>>& ranges, RecordingWriter& target,
                             Sounds sounds, const ProgressCallback& progress);

    // After CopyFrames and SpliceSounds: returns whether anything was unreadable, for example frames that
    // were replaced by the last good picture. Single changed bytes of the sound may go unnoticed.
    bool FoundDamage() const { return foundDamage || soundIsDamaged; }

    // Set it before StartOutput if the output contains parts of recordings with different captions. They
    // become part of the pictures then.
    bool drawsCaption = false;
    // Set it before StartOutput if AnyMarksClicks is true for all recordings of the output. The player then
    // marks all clicks, except where the output gets a cursor effect for those recordings that have no marks.
    bool marksClicks = false;

private:
    bool CopyPacked(std::span<const int> frames, RecordingOutput& output, const ProgressCallback& progress);
    bool CopyEach(std::span<const int> frames, RecordingOutput& output, const ProgressCallback& progress);
    bool OpenDrawing();
    RecordingError AddFrame(int frame, RecordingOutput& output);
    RecordingError AddDrawn(int frame, RecordingOutput& output);
    RecordingError AddDecoded(int frame, const FrameMarks& marks, RecordingOutput& output);
    RecordingError AddNext(int frame, const FrameMarks& marks, RecordingOutput& output);
    RecordingError AddBlack(bool isRepeated, RecordingOutput& output);
    void TakeCursorEffect(int frame, RecordingOutput& output);
    bool DecodeSound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress);
    bool BeginSound(RecordingWriter& target, const AudioStreamInfo& source, Sounds sounds) const;
    double OutputSeconds(int frame) const;
    // Keeps the format of the first range with sound.
    bool AddTo(Mp3Track& track, Sounds sounds, std::optional<AudioStreamInfo>& format);
    std::optional<SoundSegment> Find(Sounds sounds) const;
    void SearchSound(const std::stop_token& stop);
    FrameMarks MarksOf(int frame, RecordingOutput& output);

    RecordingWriter& writer;
    CString path;
    RecordingFile file;
    std::optional<FrameDecoder> decoder;      // until the frames are copied
    std::unique_ptr<RecordingReader> drawing; // also; if they are drawn with their cursor and caption
    StoredBlocks blocks;
    bool foundDamage = false, soundIsDamaged = false;
    // The best properties of the sounds that follow each other. The first one must not decide for all.
    struct
    {
        int sampleRate = 0, channels = 0;
        bool isPacked = false;
    } bestSound;
    int first = 0, end = 0;               // frames of the source
    int firstWritten = 0, endWritten = 0; // frames of the output

    std::optional<int> lastCopied;                       // frame of the source, or Black
    bool isDamaged = false;                              // from there to the next key frame
    bool hasLists = false;                               // The following ones have been filled.
    std::vector<int> cursors;                            // indexes in the output
    std::vector<std::optional<int>> keys;                // the same, for those that frames have used
    std::optional<const CursorEffectItem*> cursorEffect; // of the last frame
};
