/*
 * Opens a sound file through AskWithCancel, then keeps the resulting player and forwards pausing,
 * running and the end test to it. Init must succeed before Open. A stopped player moves into a
 * closing thread that also owns the one before it, so waiting for the newest thread waits for all
 * of them.
 */
#include "audio/mediafilegraph.h"

#include <objbase.h>
#include <vfwmsgs.h>
#include <utility>

#include "audio/fileplayback.h"
#include "framework/file.h"
#include "skin/windows/askwithcancel.h"

namespace {

struct OpenedSound
{
    bool exists = false;
    std::unique_ptr<FilePlayback> playback; // null if it can't be played
};

OpenedSound OpenSound(const CString& path)
{
    OpenedSound sound{CanBeRead(path)};
    if (!sound.exists) return sound;
    // The first opener that returns a player wins. If none does, `exists` is still true, so Open
    // can tell an unplayable file from a missing one.
    for (const auto open : {OpenWavPlayback, OpenMp3Playback, OpenGraphPlayback, OpenLibraryPlayback})
        if ((sound.playback = open(path))) break;
    return sound;
}

} // namespace

MediaFileGraph::MediaFileGraph() = default;

MediaFileGraph::~MediaFileGraph()
{
    Release();
}

HRESULT MediaFileGraph::Init()
{
    if (isReady) return S_OK;
    const HRESULT result = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    // S_FALSE counts as success too and needs its own CoUninitialize, but RPC_E_CHANGED_MODE must
    // not be balanced by one.
    ownsApartment = SUCCEEDED(result);
    isReady = ownsApartment || result == RPC_E_CHANGED_MODE; // the other type of apartment also works
    return isReady ? S_OK : result;
}

void MediaFileGraph::Release()
{
    Stop();
    closing.Release();
    path.clear();
    isReady = false;
    if (std::exchange(ownsApartment, false)) CoUninitialize();
}

HRESULT MediaFileGraph::Open(const CString& file)
{
    if (!isReady) return E_UNEXPECTED;
    std::optional<OpenedSound> sound = AskWithCancel("Loading ...", [=] { return OpenSound(file); });
    if (!sound) return E_ABORT;
    if (!sound->exists) return E_FAIL;
    // The old sound stops only now, so that Cancel or a missing file leaves it playing.
    Stop();
    playback = std::move(sound->playback);
    path = playback ? file : "";
    if (!playback) return VFW_E_CANNOT_RENDER;
    playback->Run();
    return S_OK;
}

void MediaFileGraph::Pause()
{
    if (playback) playback->Pause();
}

void MediaFileGraph::Run()
{
    if (playback)
        playback->Run();
    else if (!path.empty())
        Open(path);
}

void MediaFileGraph::Stop()
{
    if (!playback) return;
    playback->Pause();
    // Moving the player out leaves `playback` null. The thread closes its own file before it joins
    // the previous thread, so a file that hangs doesn't delay this one.
    closing = CThread([last = std::shared_ptr<FilePlayback>(std::move(playback)),
                       previous = std::make_shared<CThread>(std::move(closing))](std::stop_token) mutable {
        last.reset();
        previous->Join();
    });
}

void MediaFileGraph::Close()
{
    Stop();
    // An earlier Stop may still be closing its file even if nothing plays now.
    if (closing.Handle()) WaitOrCancel(closing.Handle(), "Closing the sound file ...");
}

bool MediaFileGraph::IsComplete()
{
    return !playback || playback->IsComplete();
}
