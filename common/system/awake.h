// Keeps the computer awake while the user doesn't touch it.
#pragma once

#include <windows.h>

#include <optional>

#include "framework/unfinishedwork.h"

// Windows does not sleep while an object of this class exists. Create and destroy it on the same thread.
class StayAwake
{
public:
    enum Need
    {
        Work,    // The screen may turn off.
        Pictures // The screen stays on, too.
    };

    explicit StayAwake(Need need)
    {
        SetThreadExecutionState(ES_CONTINUOUS | ES_SYSTEM_REQUIRED |
                                (need == Pictures ? ES_DISPLAY_REQUIRED : 0));
    }
    StayAwake(const StayAwake&) = delete;
    ~StayAwake() { SetThreadExecutionState(ES_CONTINUOUS); }
};

// Returns milliseconds since the start of the computer, without the time during which it was asleep.
ULONGLONG AwakeMilliseconds();

// For work that takes long, such as producing a film. While an object exists, Windows doesn't sleep, doesn't
// slow the program down in the background, and doesn't end the session without asking. Create and destroy it
// on the same thread.
class LongJob
{
public:
    // The reason is that of UnfinishedWork. Without one, the session may end at any time.
    explicit LongJob(StayAwake::Need need, const char* reason = nullptr);
    ~LongJob();

private:
    const StayAwake awake;
    std::optional<UnfinishedWork> work;
};
