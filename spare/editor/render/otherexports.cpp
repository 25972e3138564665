#include "spare/editor/render/otherexports.h"

#include "editor/render/export/productions.h"

bool RunToAvi(ExportJob& job, const ExportSettings& settings)
{
    return job.RunWork(
        [settings](const Production& production) { production.RenderFilm(settings, OpenAviWriter); });
}

bool RunWithCompanion(ExportJob& job, const ExportSettings& settings)
{
    return job.RunWork([settings](const Production& production) {
        production.RenderFilm(settings, [&](const ExportSettings& complete) {
            return OpenCompanionWriter(complete, *production.items.content, [&] { production.Report(0); });
        });
    });
}
