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

} // namespace

Startup::Startup() : logo(LoadImageFromResource(IDB_START_UP))
{
    progress.message = "Initializing  ...";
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
    UpdateWindow(progress);
}

void Startup::LoadModules(DrawingLibraries& libraries)
{
    const CThread drawing([&](std::stop_token) { libraries.Load(Places().programFolder); });
    const CThread media([](std::stop_token) { InitFFmpegLibraries(Places().programFolder); });
    progress.message = "Loading Modules  ...";
    Report(15);
    WaitForHandleWithMessages(media.Handle());
    Report(55);
    WaitForHandleWithMessages(drawing.Handle());
    Report(91);
    WaitWithMessages([this] { return GetTickCount64() - shownAt >= ShortestShowing; }, INFINITE);
    if (const CString fault = FFmpegLibraryFault(); !fault.empty()) AfxMessageBox(fault);
    progress.job->percent = 100;
}
