#include "audio/mediafilegraph.h"

#include <objbase.h>
#include <vfwmsgs.h>
#include <utility>

#include "audio/fileplayback.h"
#include "framework/file.h"

MediaFileGraph::MediaFileGraph() = default;

MediaFileGraph::~MediaFileGraph()
{
    Release();
}

HRESULT MediaFileGraph::Init()
{
    if (isReady) return S_OK;
    const HRESULT result = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    ownsApartment = SUCCEEDED(result);
    isReady = ownsApartment || result == RPC_E_CHANGED_MODE; // the other type of apartment also works
    return isReady ? S_OK : result;
}

void MediaFileGraph::Release()
{
    Stop();
    path.clear();
    isReady = false;
    if (std::exchange(ownsApartment, false)) CoUninitialize();
}

HRESULT MediaFileGraph::Open(const CString& file)
{
    if (!isReady) return E_UNEXPECTED;
    if (!CanBeRead(file)) return E_FAIL;
    Stop();
    path = file;
    for (const auto open : {OpenWavPlayback, OpenMp3Playback, OpenGraphPlayback, OpenLibraryPlayback})
        if ((playback = open(path))) {
            playback->Run();
            return S_OK;
        }
    path.clear();
    return VFW_E_CANNOT_RENDER;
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
    playback.reset();
}

bool MediaFileGraph::IsComplete()
{
    return !playback || playback->IsComplete();
}
