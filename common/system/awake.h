// Keeps the computer awake while the user doesn't touch it.
#pragma once

#include <windows.h>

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
