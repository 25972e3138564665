// The window that shows while the editor starts, and the loading behind it.
#pragma once

#include "common/drawing/images.h"
#include "skin/windows/progressdialog.h"

struct DrawingLibraries;

class Startup
{
public:
    Startup();

    // On a worker; the window stays alive. Says so when the media libraries cannot be used.
    void LoadModules(DrawingLibraries& libraries);

private:
    void Report(int percent);

    const ULONGLONG shownAt = GetTickCount64();
    const ImagePtr logo;
    ProgressDialog progress;
};
