// Access to the Windows Imaging Component, which can do more with large pictures and palettes than GDI+.
#pragma once

#include <windows.h>
#include <wincodec.h>
#include <wrl/client.h>

// Must exist as long as the factory and what it has created.
class ComSession
{
public:
    // Fails if the thread already uses COM in another way, which does no harm.
    ComSession() : result(CoInitializeEx(nullptr, COINIT_MULTITHREADED)) {}
    ComSession(const ComSession&) = delete;
    ~ComSession()
    {
        if (SUCCEEDED(result)) CoUninitialize();
    }

private:
    const HRESULT result;
};

// Returns null after a failure.
inline Microsoft::WRL::ComPtr<IWICImagingFactory> NewImagingFactory()
{
    Microsoft::WRL::ComPtr<IWICImagingFactory> factory;
    CoCreateInstance(CLSID_WICImagingFactory, nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&factory));
    return factory;
}
