// Converts video and sound files as a command line says: "-i", input, options, output. An engine runs one job
// at a time on the calling thread. Results are 0 or a negative code.
#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "framework/text.h"

struct AVCodecContext;
struct AVFrame;
class ConversionJob;
class EncodedStream;

class ConversionEngine
{
public:
    ConversionEngine();
    ConversionEngine(const ConversionEngine&) = delete;
    ~ConversionEngine();

    // Runs a whole conversion. The arguments start without a program name. The outputs appear when they are
    // complete. A failed job leaves no output, unless it recorded from a device.
    int Main(const CStringArray& arguments);
    // Returns why the last call failed.
    const CString& Message() const { return message; }

    // Returns whether the last input was truncated or had unreadable parts. The rest of it was converted,
    // unless the job failed.
    bool SourceWasDamaged() const { return sourceWasDamaged; }

    // Can be set from any thread. A stopped job completes the file with what it has written so far. Reset the
    // flag before you start a job. The job itself doesn't, because it could miss an early stop.
    std::atomic<bool> stopRequested = false;
    bool stopIsFailure = false; // true: a stopped job writes no file and keeps an existing one
    // Pauses the job. Data from a recording device is dropped meanwhile; other jobs continue slowly.
    std::atomic<bool> throttle = false;
    // If it is set, HDR films are converted for ordinary screens. The function fills an empty frame with the
    // pixels and the times of a picture, and returns whether it could.
    std::function<bool(const AVFrame& picture, AVFrame& pixels)> convertHdr;
    bool repairsPictures = false; // see RemoveCombs and KeepShapeOfFilm
    // Called on the job's thread with the converted time in microseconds. The total is 0 if it isn't
    // known.
    std::function<void(int64_t done, int64_t total)> progressCallback;
    // Called on the job's thread when a conversion has ended, with the result of Main.
    std::function<void(int result)> endCallback;

    // Starts a film from the caller's pictures and sound instead of those of a file. The input file only sets
    // the streams of the output, their sizes and rates. An existing output is replaced.
    int StartPushMode(const CString& input, const CString& output);
    // Does the same with a whole command line.
    int StartPushMode(const CStringArray& arguments);
    // Returns an output stream's encoder, which tells the expected size and format, or null.
    const AVCodecContext* PushEncoder(int stream) const;
    // Returns how large the film is so far.
    int64_t WrittenBytes() const;
    // Shows the last picture for one more frame. Another picture must follow.
    int SkipFrame(int stream);
    // Encodes the next picture or sound in the encoder's own format without copying it. Only the last sound
    // may be shorter than a frame of the encoder.
    int PushFrame(int stream, const AVFrame& frame);
    // Calls the function before the output gets its final name.
    int FinishPushMode(const std::function<void()>& beforeKeep = {});

    // Only tests and unused code call these.

    // Encodes the next picture, which it copies.
    int PushFrame(int stream, const uint8_t* const planes[], const int lineSizes[]);
    // Encodes sound. For each frame of the encoder, it has all samples of the first channel, then those of
    // the next one. An incomplete frame waits for more.
    int PushFrame(int stream, const uint8_t* samples, size_t size);

private:
    template<class Work>
    int Run(Work work);
    void Transcode(ConversionJob& job);
    void TakeSteps(ConversionJob& job);
    void NoteDamage(const ConversionJob& job);
    EncodedStream& PushedStream(int stream, int type) const;
    static int Interrupt(void* engine);

    CString message;
    bool sourceWasDamaged = false;
    std::atomic<int64_t> openingSince = 0;
    std::unique_ptr<ConversionJob> pushJob;
    std::vector<std::vector<uint8_t>> waitingSound; // one for each stream
};
