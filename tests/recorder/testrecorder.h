// The recorder without its panel: while it lives, dialogs have their look and messages reach the user.
#pragma once

#include "recorder/app/recorderapp.h"

struct TestRecorder : RecorderApp
{
    TestRecorder() { LoadLook(); }
};
