/*
 * Shows a progress window while two threads load the drawing libraries and the FFmpeg libraries.
 * The constructor puts the window on the screen, and LoadModules then starts both threads, moves
 * the bar as they finish and reports what couldn't be loaded.
 */
#include "editor/app/startup.h"

#include "common/system/waiting.h"
#include "editor/effects/libraries.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/thread.h"
#include "media/engine/libraries.h"

namespace {

constexpr ULONGLONG ShortestShowing = 510; // in milliseconds, so that it doesn't flash

constexpr char DataMissing[] =
    "Data files of this program are missing, or in use by another program. Films would lack callouts, masks "
    "and effects, and show what these hide. Please start the program again. If that doesn't help, copy its "
    "whole folder again.";

bool IsComplete(const DrawingLibraries& loaded)
{
    // A single empty list, such as that of the transitions, makes the whole data count as
    // incomplete.
    const auto areFilled = [](const auto&... lists) { return !(lists.empty() || ...); };
    return areFilled(loaded.effects.entries, loaded.effects.patterns, loaded.effects.typeKeys,
                     loaded.masks.entries, loaded.motions.entries, loaded.captionMotions.entries,
                     loaded.captionStyles.entries, loaded.calloutShapes, loaded.transitions);
}

} // namespace

Startup::Startup() : logo(LoadImageFromResource(IDB_START_UP))
{
    progress.message = "Initializing ...";
    progress.bigLayout = true;
    progress.backgroundImage = logo.get();
    progress.bigTitle = "Vestrel Pro " PRODUCT_VERSION_TEXT;
    progress.titleRect = {70, 22, 430, 62};
    progress.titleFontHeight = 30;
    progress.Create();
    progress.ShowProgress(true, false);
    Report(5);
}

void Startup::Report(int percent)
{
    progress.job->percent = percent;
    progress.Invalidate();
    // Paints at once, because the caller may not handle messages for a while.
    UpdateWindow(progress);
}

void Startup::LoadModules(DrawingLibraries& libraries)
{
    // Both threads start before the first wait, so they load side by side. This one fills the
    // caller's object by reference and must end before the function returns.
    const CThread drawing([&](std::stop_token) { libraries.Load(Places().programFolder); });
    const CThread media([](std::stop_token) { InitFFmpegLibraries(Places().programFolder); });
    progress.message = "Loading modules ...";
    Report(15);
    WaitForHandleWithMessages(media.Handle());
    Report(55);
    WaitForHandleWithMessages(drawing.Handle());
    Report(91);
    // If loading took 200 ms since the start, this waits another 310.
    WaitWithMessages([this] { return GetTickCount64() - shownAt >= ShortestShowing; }, INFINITE);
    // The messages come after both waits, when the results of the threads are final.
    if (const CString fault = FFmpegLibraryFault(); !fault.empty()) AfxMessageBox(fault);
    if (!IsComplete(libraries)) AfxMessageBox(DataMissing);
    progress.job->percent = 100;
}
