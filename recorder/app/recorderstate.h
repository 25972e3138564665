// What the recorder is doing, as its panel, tray icon and keys follow it.
#pragma once

enum class RecorderState
{
    Idle,
    Preparing,
    Recording,
    Paused,
    Saving,
    Previewing
};

inline bool IsUnderWay(RecorderState state)
{
    return state == RecorderState::Recording || state == RecorderState::Paused;
}
