// The work of an export job on its worker thread. Each function creates a file, or throws an ExportFailure
// and leaves none.
#pragma once

#include <functional>
#include <stop_token>

#include "editor/project/renderitems.h"
#include "editor/render/export/exportwriter.h"

struct DrawingLibraries;

struct Production
{
    // Replaces the default writer for all formats except our own ones.
    using OtherWriter = std::function<std::unique_ptr<ExportWriter>(const ExportSettings&)>;

    void RenderFilm(const ExportSettings& settings, const OtherWriter& other = {}) const;
    void JoinRecordings(const CString& path) const;
    void SaveFrame(const CString& path, int64_t ms) const;
    // Calls onProgress, and throws if it returns false.
    void Report(double done, const Picture* frame = nullptr) const;
    // Call it when only the final name of the file is missing. An older one isn't replaced while the user is
    // asked whether to stop.
    void BeforeKeep(const CString& path) const;

    RenderItems items; // from time 0 on
    const DrawingLibraries& libraries;
    // Called frequently with the progress from 0 to 1, and the current frame or null. It waits during a
    // pause. If it returns false, the work ends with an ExportStopped.
    std::function<bool(double done, const Picture* frame)> onProgress;
    std::stop_token stop; // also ends calls that wait for a source
    // Asks the user a question with "Yes" and "No", and waits for the answer. Esc means "No", so that must
    // not delete what is finished.
    std::function<bool(const CString& question)> ask;
    // Returns when the user isn't being asked whether to stop.
    std::function<void()> awaitAnswer;
    // Called after the film is complete, with the paths of sources that it lacks something of.
    std::function<void(const CStringArray& paths)> onDamagedSources;
};

struct ExportStopped
{
};

// A production never replaces one of its own source files, however the path is spelt.
constexpr const char* SourceFileMessage =
    "This file is used on the timeline. Please choose another name.\n"; // followed by the path
bool IsSourceFile(const ProjectContent& content, const CString& path);

// Returns whether the first track has clips and all of them are recordings.
bool CanJoinRecordings(const Sequence& sequence);
