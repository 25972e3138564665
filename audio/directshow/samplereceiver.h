// The base of classes that receive samples from a sample grabber. The graph must be destroyed first, because
// there is no reference counting. Override SampleCB or BufferCB, depending on the grabber's setting.
#pragma once

#include <windows.h>
#include <qedit.h>

class SampleReceiver : public ISampleGrabberCB
{
public:
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        *object = id == IID_IUnknown || id == __uuidof(ISampleGrabberCB) ? this : nullptr;
        return *object ? S_OK : E_NOINTERFACE;
    }
    STDMETHODIMP_(ULONG) AddRef() override { return 2; }
    STDMETHODIMP_(ULONG) Release() override { return 1; }

    STDMETHODIMP SampleCB(double, IMediaSample*) override { return S_OK; }
    STDMETHODIMP BufferCB(double, BYTE*, LONG) override { return S_OK; }
};
