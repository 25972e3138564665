/*
 * Plays files in two ways behind one interface. StreamPlayback pulls samples from a reader
 * whenever the wave output asks for a refill, while GraphPlayback lets a DirectShow graph render
 * the whole file. The functions at the end open the reader or graph first and return null if that
 * fails, so a player that reaches the caller is ready for Run.
 */
#include "audio/fileplayback.h"

#include <dshow.h>

#include "audio/directshow/filters.h"
#include "audio/filmsoundreader.h"
#include "audio/mp3/systemmp3reader.h"
#include "audio/wav/wavreader.h"
#include "audio/waveoutput.h"
#include "framework/wide.h"

namespace {

class StreamPlayback : public FilePlayback
{
public:
    // `read` returns a vector with the next samples, or an empty one at the end.
    template<class Read>
    StreamPlayback(const PcmFormat& format, Read read)
    {
        // The callback owns a copy of `read`, and with it a share of the reader, which therefore
        // lives as long as the callback. It is mutable because `read` may advance its own
        // position.
        output.refillCallback = [read](AudioBlock& block) mutable {
            const auto samples = read();
            block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
            // An empty vector is the only sign of the end, so a reader must not return one in the
            // middle of a file.
            return samples.empty() ? -1 : 1;
        };
        output.OpenOutput(format);
        // Pausing comes before the start of the stream, so that nothing is heard until Run.
        output.Pause();
        output.StartStream();
    }

    void Run() override { output.Resume(); }
    void Pause() override { output.Pause(); }
    bool IsComplete() override { return output.IsFinished(); }

private:
    WaveOutput output;
};

class GraphPlayback : public FilePlayback
{
public:
    // The thread that opens the graph may end before it.
    GraphPlayback() { CoIncrementMTAUsage(&apartment); }
    ~GraphPlayback() override
    {
        // This is null if Open failed before it got the interface.
        if (control) control->Stop();
        // The members would otherwise be released only after this destructor's body, when the
        // apartment that their objects need may already be gone.
        control.Reset();
        events.Reset();
        graph.Reset();
        if (apartment) CoDecrementMTAUsage(apartment);
    }

    bool Open(const CString& path)
    {
        ComPtr<IBasicAudio> sound;
        long volume = 0;
        // Without an audio renderer, the graph has no volume control.
        if (FAILED(CreateObject(CLSID_FilterGraph, graph)) ||
            FAILED(graph->RenderFile(Wide(path).c_str(), nullptr)) ||
            FAILED(graph->QueryInterface(IID_IBasicAudio, &sound)) || FAILED(sound->get_Volume(&volume)) ||
            FAILED(graph->QueryInterface(IID_IMediaControl, &control)) ||
            FAILED(graph->QueryInterface(IID_IMediaEvent, &events)))
            return false;
        // Keeps a film's video window from appearing by itself. A failure doesn't matter, as a
        // file with sound alone has no pictures to hide.
        if (ComPtr<IVideoWindow> pictures; SUCCEEDED(graph->QueryInterface(IID_IVideoWindow, &pictures)))
            pictures->put_AutoShow(0);
        return SUCCEEDED(control->Pause());
    }

    void Run() override { control->Run(); }
    void Pause() override { control->Pause(); }
    IFilterGraph* Graph() override { return graph.Get(); }

    bool IsComplete() override
    {
        long code = 0;
        // The timeout of 0 makes this return at once when the queue is empty. Events are removed
        // as they are read, so `hasEnded` has to remember the end for later calls.
        for (LONG_PTR first = 0, second = 0; events->GetEvent(&code, &first, &second, 0) == S_OK;) {
            // Playback that was aborted by an error also counts as complete, so nobody waits for
            // it forever.
            hasEnded = hasEnded || code == EC_COMPLETE || code == EC_ERRORABORT;
            events->FreeEventParams(code, first, second);
        }
        return hasEnded;
    }

private:
    CO_MTA_USAGE_COOKIE apartment = nullptr;
    ComPtr<IGraphBuilder> graph;
    ComPtr<IMediaControl> control;
    ComPtr<IMediaEvent> events;
    bool hasEnded = false;
};

} // namespace

std::unique_ptr<FilePlayback> OpenWavPlayback(const CString& path)
{
    const auto reader = std::make_shared<WavReader>();
    if (!reader->Open(path)) return nullptr;
    // exchange returns the old position and stores the next one, so the calls read from frame 0,
    // 10240, 20480 and so on.
    return std::make_unique<StreamPlayback>(reader->Layout().format, [reader, next = int64_t{0}]() mutable {
        constexpr int64_t frames = 10240;
        return reader->Read(std::exchange(next, next + frames), frames);
    });
}

std::unique_ptr<FilePlayback> OpenMp3Playback(const CString& path)
{
    const auto reader = std::make_shared<SystemMp3Reader>();
    if (!reader->Open(path)) return nullptr;
    // This reader is asked without a position, so the lambda has no state of its own to advance.
    return std::make_unique<StreamPlayback>(reader->Format(), [reader] { return reader->Read(); });
}

std::unique_ptr<FilePlayback> OpenGraphPlayback(const CString& path)
{
    auto playback = std::make_unique<GraphPlayback>();
    if (!playback->Open(path)) return nullptr;
    return playback;
}

std::unique_ptr<FilePlayback> OpenLibraryPlayback(const CString& path)
{
    const auto sound = std::make_shared<FilmSoundReader>();
    if (!sound->Open(path)) return nullptr;
    // The pieces start at 0, 200 and 400 ms without gaps. FilmSoundReader seeks whenever a piece
    // doesn't start where the last one ended, so only the first call does.
    return std::make_unique<StreamPlayback>(FilmSoundReader::Format, [sound, next = int64_t{0}]() mutable {
        constexpr int64_t pieceMs = 200;
        return sound->Read(std::exchange(next, next + pieceMs), pieceMs);
    });
}
