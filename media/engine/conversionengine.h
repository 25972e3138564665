// Converts video and sound files as a command line says: "-i", input, options, output. An engine runs one job
// at a time, on its caller's thread; any number of engines may run at once. Results are 0 or a negative code.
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

    // Runs a whole conversion. The arguments do not begin with a program's name. Outputs appear when they are
    // complete; a job that fails leaves none, unless it recorded from a device.
    int Main(const CStringArray& arguments);
    // Why the last call failed.
    const CString& Message() const { return message; }

    // The last conversion gave what could be read of an input that is cut short or has unreadable parts.
    bool SourceWasDamaged() const { return sourceWasDamaged; }

    // Other threads may set these. A stopped job completes what it has written so far. Whoever starts a job
    // clears the flag: the job itself never does, so that a quick stop is not lost.
    std::atomic<bool> stopRequested = false;
    bool stopIsFailure = false; // then a stopped job writes no file, and an older one stays
    // A pause. What a recording device delivers meanwhile is left out; other jobs go on slowly.
    std::atomic<bool> throttle = false;
    // Called on the job's thread with microseconds of the conversion's time. The total is 0 while nobody
    // knows it.
    std::function<void(int64_t done, int64_t total)> progressCallback;
    // Called on the job's thread when a conversion has ended, with what Main returns.
    std::function<void(int result)> endCallback;

    // Push mode: the caller's pictures and sound take the place of those of a file, which only says what the
    // output is like: its streams, their sizes and rates. An output of that name is written over.
    int StartPushMode(const CString& input, const CString& output);
    // The same with a whole command line.
    int StartPushMode(const CStringArray& arguments);
    // The encoder of an output stream, for the size and format that it wants; null when there is none.
    const AVCodecContext* PushEncoder(int stream) const;
    // The stream's next picture.
    int PushFrame(int stream, const uint8_t* const planes[], const int lineSizes[]);
    // The last picture stands a frame longer, if another one follows.
    int SkipFrame(int stream);
    // Sound, for each frame of the encoder all samples of one channel and then those of the next. What does
    // not fill a frame waits for more.
    int PushFrame(int stream, const uint8_t* samples, size_t size);
    // A picture or sound in the encoder's own format, which it keeps without a copy. Only the last sound may
    // be shorter than the encoder's frames.
    int PushFrame(int stream, const AVFrame& frame);
    int FinishPushMode();

private:
    template<class Work>
    int Run(Work work);
    void Transcode(ConversionJob& job);
    void TakeSteps(ConversionJob& job);
    EncodedStream& PushedStream(int stream, int type) const;
    static int Interrupt(void* engine);

    CString message;
    bool sourceWasDamaged = false;
    std::atomic<int64_t> openingSince = 0;
    std::unique_ptr<ConversionJob> pushJob;
    std::vector<std::vector<uint8_t>> waitingSound; // by stream
};
