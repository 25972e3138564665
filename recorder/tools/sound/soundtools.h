// The tools for sound.
#pragma once

#include "recorder/tools/tool.h"

// Each tool shows its own messages and dialogs, then returns an empty text.
CString RecordAudio(const ToolCall& call);
CString DubSelected(const ToolCall& call);
CString ChangeVolume(const ToolCall& call);
CString ChooseBackgroundMusic(const ToolCall& call);
