/*
 * Each function hands its work to the job. The two that render films differ in the function that
 * opens the writer.
 */
#include "spare/editor/render/otherexports.h"

#include "common/text/numbers.h"
#include "editor/places.h"
#include "editor/render/export/productions.h"
#include "framework/wide.h"

bool RunToAvi(ExportJob& job, const ExportSettings& settings)
{
    return job.RunWork(
        [settings](const Production& production) { production.RenderFilm(settings, OpenAviWriter); });
}

CString StartAudioExportToWorkFolder(ExportJob& job)
{
    const CString folder = Places().TempFolder() + "\\AVDC", path = folder + "\\" + NewGuidString() + ".mp3";
    // The result isn't checked, because the call also fails if the folder already exists.
    CreateDirectoryW(WidePath(folder).c_str(), nullptr);
    return job.StartAudioExport(path) ? path : CString();
}

bool RunWithCompanion(ExportJob& job, const ExportSettings& settings)
{
    // The settings are captured by value, so the work doesn't depend on the caller's object.
    return job.RunWork([settings](const Production& production) {
        production.RenderFilm(settings, [&](const ExportSettings& complete) {
            return OpenCompanionWriter(complete, *production.items.content, [&] { production.Report(0); });
        });
    });
}
