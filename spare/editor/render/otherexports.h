// Exports the film in ways for which the editor has no command. Our own formats are written as by
// ExportJob::Run.
#pragma once

#include <functional>

#include "editor/render/export/exportwriter.h"
#include "editor/render/exportjob.h"

// Writes an AVI file without sound. Its compression is Microsoft Video 1, unless the settings have options.
// Returns like ExportJob::Run.
bool RunToAvi(ExportJob& job, const ExportSettings& settings);
// Passes the frames to the companion program, which encodes them. Returns like ExportJob::Run.
bool RunWithCompanion(ExportJob& job, const ExportSettings& settings);

// Exports the sound to a new MP3 file in the folder for temporary files. Returns its path, or an empty text
// if nothing was started.
CString StartAudioExportToWorkFolder(ExportJob& job);

std::unique_ptr<ExportWriter> OpenAviWriter(const ExportSettings& settings);
// The function is called while the writer waits for the companion program. It may throw.
std::unique_ptr<ExportWriter> OpenCompanionWriter(const ExportSettings& settings,
                                                  const ProjectContent& content,
                                                  std::function<void()> whileWaiting);
