// Keeps the computer awake while nobody touches it.
#pragma once

#include <windows.h>

// While one lives, Windows does not go to sleep. It begins and ends on one thread.
class StayAwake
{
public:
    enum Need
    {
        Work,    // the screen may go off
        Pictures // of the screen: it stays on
    };

    explicit StayAwake(Need need)
    {
        SetThreadExecutionState(ES_CONTINUOUS | ES_SYSTEM_REQUIRED |
                                (need == Pictures ? ES_DISPLAY_REQUIRED : 0));
    }
    StayAwake(const StayAwake&) = delete;
    ~StayAwake() { SetThreadExecutionState(ES_CONTINUOUS); }
};
