// The state of the recorder. Its panel, tray icon and hot keys depend on it.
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
