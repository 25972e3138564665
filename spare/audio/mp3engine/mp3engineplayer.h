// Plays MP3 files one after the other through an output module, or only examines them. Use it on one thread.
// Only the sound card and the console need Windows.
#pragma once

#include "spare/audio/mp3engine/stream/decoderdriver.h"
#include "spare/audio/mp3engine/engineconsole.h"
#include "spare/audio/mp3engine/engineoptions.h"
#include "spare/audio/mp3engine/output/outputmodule.h"
#include "spare/audio/mp3engine/output/resampler.h"
#include "media/engine/output/localfile.h"

class Mp3EnginePlayer
{
public:
    enum Mode
    {
        Play,
        FindOffset,  // finds the first frame that ends after the start time
        CopyTags,    // copies the ID3v2 tags before that frame
        ScanHeaders, // decodes nothing
        Probe        // only adds up the time
    };

    explicit Mp3EnginePlayer(Mp3EngineOptions options, Mode mode = Play);

    // These functions return 0 or -1.
    //
    // "-" stands for stdin. Files that can't be played are skipped when the list is repeated.
    int PlayPlaylist(CStringArray entries);
    // Plays a sound from memory in parts that can be split at any position. Call Begin first and Finish last.
    int Begin();
    int PlayPiece(std::span<const uint8_t> piece);
    int Finish();

    // In the mode FindOffset, returns the position in the last file, or -1 if it could not be opened. If the
    // start is after the end, returns the file's size.
    int64_t ByteOffset() const { return byteOffset; }
    EngineTime PlayedTime() const { return total.time; }

    // Shows a message after the position. The next second replaces it with the format of the sound, unless it
    // stays until the next message.
    void ShowMessage(CString message, bool stays = false);

    std::unique_ptr<OutputModule> output; // null: the sound isn't played
    FilePtr openInput{nullptr, nullptr};  // is read instead of the first entry
    FilePtr tagCopy{nullptr, nullptr};    // for the mode CopyTags
    bool readsTags = true;
    EngineConsole console;
    // Returns the next key, or -1 if none was pressed. Without this function, keys are ignored.
    std::function<int(bool waits)> readKey;

private:
    enum Control
    {
        Continue,
        Next,
        Previous,
        Again,
        Quit
    };
    struct Count
    {
        void Add(Mp3Frame frame);

        uint32_t frames = 0;
        EngineTime time = 0;
    };
    struct File
    {
        EngineTime time = 0; // as far as the tags contain it
        int64_t bytes = 0;
        LameTag tag;
        bool hasReplayGain = false, parsesStreamTags = false, isAtEnd = false;
        Count all, played;
        AudioStatistics loudness;
        bool isCrcWrong = false, wasCrcWrong = false; // this frame and the previous one
        // Above 0, the console shows the bit rate as variable (VBR). Each change of the bit rate adds to this
        // number, and each frame without a change lowers it.
        int vbr = 0;
        uint64_t bitRate = 0, bitRates = 0, bitRateCount = 0;
    };

    int Feed(std::span<const uint8_t> piece, bool isLast);
    // Sets the gain from the options and returns their decibels.
    double SetGain();
    int PlayFile(const CString& path);
    bool OpenInput(const CString& path);
    int DecodeFile();
    // Appends this many bytes of the input, and fewer at its end.
    void ReadMore(std::vector<uint8_t>& bytes, size_t count);
    void ReadFileTags();
    void UseId3Tag(const Id3Tag& tag);
    void UseReplayGain(ReplayGain radio, ReplayGain audiophile);
    void UseLameTag(const MpegFrame& frame);
    bool PlaySilence();
    bool HasPassedStop() const { return options.hasStop && total.time > options.stop; }

    // Called by the decoder driver.
    Flow Input(MpegStream& stream);
    Flow Header(Mp3Frame frame);
    Flow Filter(MpegFrame& frame);
    Flow Output(MpegFrame& frame);
    Flow Error(MpegStream& stream, MpegFrame& frame);
    Flow CountFrame(Mp3Frame frame);
    bool WriteAncillary(BitReader bits);
    void FadeIn(MpegFrame& frame) const;
    bool Configure(int channels, int sampleRate);
    bool SkipTag(MpegStream& stream);

    Flow HandleKeys();
    Flow HandleKey(int key);
    Flow WaitPaused(bool stops);
    Flow Leave(Control newControl);

    void FollowBitRate(Mp3Frame frame);
    void ShowPlaying();
    void ShowSummary();
    CString PositionText() const;

    Mp3EngineOptions options;
    const Mode mode;
    double gain = 1;
    Control control = Continue;
    bool showsPaths = false;
    CString path;
    FilePtr input{nullptr, nullptr}, ancillary{nullptr, nullptr};
    uint32_t ancillaryBits = 1; // starts with a 1 bit, which marks how many bits follow
    std::vector<uint8_t> buffer;
    DecoderDriver driver; // of PlayPiece
    File file;
    Count total;
    EngineTime shownSecond = -1;
    Mp3Frame shownFrame;
    CString lastingMessage;
    int64_t byteOffset = -1;
    PcmFormat wanted, given; // the formats of the decoder and of the output module
    bool isResampling = false;
    Resampler resamplers[2];
};
