// Keeps a sound device on a thread of its own, so that a driver that hangs holds nobody for more than a few
// seconds. Such a device counts as lost, and is left behind at the end.
#pragma once

#include "audio/capture/soundsource.h"
#include "framework/thread.h"

class GuardedSource : public SoundSource
{
public:
    explicit GuardedSource(std::unique_ptr<SoundSource> device);
    ~GuardedSource() override { Close(); }

    // A slow device is given the benefit of the doubt. It is lost if it then refuses.
    bool Open() override;
    Samples Read() override;
    bool IsLost() const override;
    Samples Close() override;

private:
    struct Feed;

    const std::shared_ptr<Feed> feed;
    CThread worker;
};
