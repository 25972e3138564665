// The base of what takes samples from a sample grabber. The graph must end before it: nothing counts the
// references. The derived class answers SampleCB or BufferCB, whichever the grabber was told to call.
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
