// Accesses a sound device on its own thread, so that a driver that hangs blocks others only for a few
// seconds. The device then counts as lost, and its thread is abandoned at the end. A device that was removed,
// or that another program uses, is opened when it is available again.
#pragma once

#include "audio/capture/soundsource.h"
#include "framework/thread.h"

class GuardedSource : public SoundSource
{
public:
    explicit GuardedSource(std::unique_ptr<SoundSource> device);
    ~GuardedSource() override { Close(); }

    // Waits for the first samples, because the user speaks as soon as the recording begins. Some devices need
    // seconds for them. If this fails, the device or its driver doesn't respond.
    bool Open() override;
    Samples Read() override;
    bool IsLost() const override;
    Samples Close() override;

private:
    struct Feed;

    const std::shared_ptr<Feed> feed;
    CThread worker;
};
