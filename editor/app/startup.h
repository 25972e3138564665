// The window that is shown while the editor starts, and the functions that load its data.
#pragma once

#include "common/drawing/images.h"
#include "skin/windows/progressdialog.h"

struct DrawingLibraries;

class Startup
{
public:
    Startup();

    // Loads on a worker thread while the window works. Tells the user if media libraries are missing.
    void LoadModules(DrawingLibraries& libraries);

private:
    void Report(int percent);

    const ULONGLONG shownAt = GetTickCount64();
    const ImagePtr logo;
    ProgressDialog progress;
};
