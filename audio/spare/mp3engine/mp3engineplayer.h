// Plays MP3 files one after the other into an output module, or only measures them. One thread calls it.
// Nothing here needs Windows but the sound card and the console.
#pragma once

#include "audio/spare/mp3engine/stream/decoderdriver.h"
#include "audio/spare/mp3engine/engineconsole.h"
#include "audio/spare/mp3engine/engineoptions.h"
#include "audio/spare/mp3engine/output/outputmodule.h"
#include "audio/spare/mp3engine/output/resampler.h"
#include "media/engine/output/localfile.h"

class Mp3EnginePlayer
{
public:
    enum Mode
    {
        Play,
        FindOffset,  // of the first frame that does not end before the start time
        CopyTags,    // those of ID3v2 before that frame
        ScanHeaders, // decodes nothing
        Probe        // adds up the time
    };

    explicit Mp3EnginePlayer(Mp3EngineOptions options, Mode mode = Play);

    // These return 0 or -1.
    //
    // "-" stands for the standard input. What cannot be played is left out of the next rounds.
    int PlayPlaylist(CStringArray entries);
    // From memory: a sound that comes in pieces, which may end anywhere. Begin and Finish stand around them.
    int Begin();
    int PlayPiece(std::span<const uint8_t> piece);
    int Finish();

    // In the mode FindOffset, of the last file; -1 when it could not be opened. For a start behind its end,
    // the file's size.
    int64_t ByteOffset() const { return byteOffset; }
    EngineTime PlayedTime() const { return total.time; }

    std::unique_ptr<OutputModule> output; // without one nothing is heard
    FilePtr openInput{nullptr, nullptr};  // is read in the place of the first entry
    FilePtr tagCopy{nullptr, nullptr};    // for the mode CopyTags
    bool readsTags = true;
    EngineConsole console;
    // Gives the next key, or -1 when none was pressed. Without it there are no keys.
    std::function<int(bool waits)> readKey;

private:
    enum Control
    {
        GoOn,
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
        EngineTime time = 0; // as far as the tags tell
        int64_t bytes = 0;
        LameTag tag;
        bool hasReplayGain = false, parsesStreamTags = false, isAtEnd = false;
        Count all, played;
        AudioStatistics loudness;
        bool isCrcWrong = false, wasCrcWrong = false; // of this frame and of the one before
        int vbr = 0;                                  // falls while the bit rate stays
        uint64_t bitRate = 0, bitRates = 0, bitRateCount = 0;
    };

    // From the options, whose decibels it returns.
    double SetGain();
    int PlayFile(const CString& path);
    bool OpenInput(const CString& path);
    int DecodeFile();
    // Adds so many bytes of the input; fewer at its end.
    void ReadMore(std::vector<uint8_t>& bytes, size_t count);
    void ReadFileTags();
    void UseId3Tag(const Id3Tag& tag);
    void UseReplayGain(ReplayGain radio, ReplayGain audiophile);
    void UseLameTag(const MpegFrame& frame);
    bool PlaySilence();
    bool HasPassedStop() const { return options.hasStop && total.time > options.stop; }

    // The driver asks these.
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
    void ShowPlaying(const CString& message = {});
    void ShowSummary();
    CString PositionText() const;

    Mp3EngineOptions options;
    const Mode mode;
    double gain = 1;
    Control control = GoOn;
    CString path;
    FilePtr input{nullptr, nullptr}, ancillary{nullptr, nullptr};
    uint32_t ancillaryBits = 1; // behind a 1 that tells their number
    std::vector<uint8_t> buffer;
    DecoderDriver driver; // of PlayPiece
    File file;
    Count total;
    EngineTime shownSecond = -1;
    Mp3Frame shownFrame;
    int64_t byteOffset = -1;
    PcmFormat wanted, given; // by the decoder and by the output module
    bool isResampling = false;
    Resampler resamplers[2];
};
