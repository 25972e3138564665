// The records of a recording file (.wqz, .wqn) in their order:
//
// RecordingHead; the frame index and the frame records; the sound as uncompressed samples; further video
// segments and sound files, each after its header; the blocks (stored/storedblocks.h). A production appends
// its quiz.
//
// Their layout must never change, and unnamed bytes are 0. Nothing here needs Windows.
#pragma once

#include <cstring>

#include "media/mediainfo.h"

enum class RecordingError
{
    None,
    NotARecording, // also for a missing file and a damaged header
    NeedsPassword,
    WrongPassword,
    WriteFailed,
    TooLong, // The file or its index is full.
};

enum SoundCodec
{
    PcmSound,
    Mp3Sound,
    AacSound
};

constexpr int64_t MaxRecordingBytes = INT32_MAX;
constexpr int MaxFrameSide = 16384, MaxFrameBytes = 256 << 20;
constexpr int FilmCompression = 3;      // VideoStreamInfo::compression if some pictures are JPEG files
constexpr int MaxOverlayPictures = 127; // applies to cursors and to keys

#pragma pack(push, 1)

struct RecordingHeader
{
    char headText[260] = {};
    uint8_t unused1[284] = {};
    // Shows whether the password was right: only then is it decrypted to this text.
    char checkText[16] = {'V', 'e', 's', 't', 'r', 'e', 'l', 'R', 'e', 'c', 'o', 'r', 'd', 'i', 'n', 'g'};
    int64_t startMs = 0, durationMs = 0;
    uint8_t unused2[168] = {};
    int32_t videoCount = 1;
    int32_t furtherVideoBytes = 0;
    int32_t audioCount = 0; // 1: only uncompressed samples, 2: also a sound file
    int32_t furtherAudioBytes = 0;
    uint8_t unused3[24] = {};
    int32_t totalBytes = 0; // 0 during the recording
    int32_t quizBytes = 0;
    uint8_t unused4[232] = {};
    // A password encrypts everything above, or everything but this mark (see EncryptedBody).
    uint32_t formatMark = 0x31465256;
    // During the recording: the path of the sound, and the position of the latest cursor or key picture.
    char soundPart[260] = {};
    int32_t lastPicture = 0;
    // The name that the recorder has given to the file, without its extension. If the user changes the names,
    // it still shows which files are parts of one recording.
    char originalName[64] = {};
    uint8_t unused5[468] = {};
};

struct RecordingHead
{
    int32_t lead = -1; // not negative if there is a password
    RecordingHeader header;
    VideoStreamInfo video;
    AudioStreamInfo audio;
};

struct CursorState
{
    enum Click : int8_t
    {
        NoClick,
        LeftClick,
        RightClick
    };

    int8_t shape = -1; // index of its picture; -1 if it is hidden
    uint8_t unused1[3] = {};
    int32_t x = 0, y = 0; // the top left corner of the picture in the frame
    int8_t click = NoClick;
    uint8_t unused2[3] = {};

    bool operator==(const CursorState&) const = default;
};

// The header of a cursor or key picture that is stored between the frame records. Pictures that are only in
// the memory of the program would be lost if it were terminated.
struct LoosePicture
{
    static constexpr uint32_t Mark = 0x54434950;

    uint32_t mark = Mark;
    int32_t before = 0; // the position of the previous picture, 0 for none
    int32_t isKeys = 0;
    int32_t bytes = 0;
};

// Windows' LOGFONTA with a name in UTF-8.
struct StoredFont
{
    int32_t height = 0, width = 0, escapement = 0, orientation = 0, weight = 0;
    uint8_t italic = 0, underline = 0, strikeOut = 0, charSet = 0;
    uint8_t outPrecision = 0, clipPrecision = 0, quality = 0, pitchAndFamily = 0;
    char faceName[32] = {};
};

struct PlayerWindowBlock
{
    enum PlayControl
    {
        Loop,
        AutoPlay,
        ExitAtEnd,
        ContextMenu,
        ProgressWindow,
        ClickReminder,
        ShowTime,
        AllowControls,
        ShowControls
    };

    char title[101] = {};
    uint8_t showState = 1; // 0 maximised, 1 normal, 2 full screen
    uint8_t noBorder = 0;
    uint8_t unused1 = 0;
    uint32_t backgroundColor = 0;
    int32_t controlCount = 9;
    uint8_t playControls[9] = {0, 1, 0, 1, 0, 0, 1, 1, 1};
    uint8_t unused2[11] = {};
    int32_t pictureBytes = 0;
};

// Places and sizes are in pixels of the frame.
struct CaptionOverlayBlock
{
    int32_t showText = 0;
    int32_t x = 0, y = 0, width = 0, height = 0;
    StoredFont font;
    uint32_t textColor = 0, backgroundColor = 0;
    uint8_t fillBackground = 0;
    char text[2051] = {};
    int32_t showPicture = 0;
    int32_t pictureX = 0, pictureY = 0;
    int32_t changeInterval = 0;
    int32_t transparency = 0; // percent
    uint32_t transparentColor = 0;
    int32_t pictureBytes = 0;
};

// The place of the time that the recorder draws into the pictures, in tenths of a percent of the frame.
struct TimeStampSettings
{
    int32_t x = 0, y = 0, width = 0, height = 0;
    StoredFont font;
    uint32_t textColor = 0, backgroundColor = 0;
    uint8_t fillBackground = 0;
    uint8_t unused[3] = {};
};

#pragma pack(pop)

static_assert(sizeof(RecordingHeader) == 1824 && offsetof(RecordingHeader, checkText) == 544 &&
              offsetof(RecordingHeader, videoCount) == 744 && offsetof(RecordingHeader, totalBytes) == 784 &&
              offsetof(RecordingHeader, formatMark) == 1024);
static_assert(sizeof(RecordingHead) == 1996 && sizeof(CursorState) == 16 && sizeof(StoredFont) == 60);
static_assert(sizeof(PlayerWindowBlock) == 136 && offsetof(PlayerWindowBlock, playControls) == 112);
static_assert(sizeof(CaptionOverlayBlock) == 2168 && offsetof(CaptionOverlayBlock, showPicture) == 2140);
static_assert(sizeof(TimeStampSettings) == 88);

// The data that a frame has besides its picture.
struct FrameMarks
{
    CursorState cursor;
    int key = -1; // index of the picture of the pressed keys
    bool operator==(const FrameMarks&) const = default;
};

// Read and write texts in fields of a fixed width. Long texts are truncated after a whole character.
template<size_t width>
CString FieldText(const char (&field)[width])
{
    return {field, strnlen(field, width)};
}
template<size_t width>
void SetFieldText(char (&field)[width], std::string_view text)
{
    std::memset(field, 0, width);
    WholeCharacters(text, width - 1).copy(field, width);
}

// Frames have 24 bits per pixel (blue, green, red) and start with the top row.
constexpr int FrameStride(int width)
{
    return (width * 3 + 3) & ~3;
}

// Positions start at the first byte of the recording.
constexpr int64_t VideoDataPosition = sizeof(RecordingHead);
int64_t SoundPosition(const RecordingHead& head);
int64_t FurtherVideoPosition(const RecordingHead& head);
int64_t FurtherAudioPosition(const RecordingHead& head);
int64_t BlocksPosition(const RecordingHead& head);

// Returns whether a reader can handle the size, the rate and the number of frames.
bool IsUsableVideo(const VideoStreamInfo& video);

// Converts a time in milliseconds to the frame that is visible, or a frame to its start time. Converting a
// frame's start time always returns that frame.
int64_t ConvertRecordingTime(int64_t value, bool toFrame, float rate);
