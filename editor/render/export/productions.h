// What an export job's worker does. Each makes its file, or throws an ExportFailure and leaves none.
#pragma once

#include <functional>

#include "editor/project/renderitems.h"
#include "editor/render/export/exportwriter.h"

struct DrawingLibraries;

struct Production
{
    // Takes the place of the usual writer for all formats but our own.
    using OtherWriter = std::function<std::unique_ptr<ExportWriter>(const ExportSettings&)>;

    void RenderFilm(const ExportSettings& settings, const OtherWriter& other = {}) const;
    void JoinRecordings(const CString& path) const;
    void SaveFrame(const CString& path, int64_t ms) const;
    // Asks onProgress, and throws when that says no.
    void Report(double done, const Picture* frame = nullptr) const;

    RenderItems items; // from 0
    const DrawingLibraries& libraries;
    // Is told often how much is done, from 0 to 1, with the current frame or null. It waits during a pause.
    // False stops the work, which then throws an ExportStopped.
    std::function<bool(double done, const Picture* frame)> onProgress;
};

struct ExportStopped
{
};

// A production never takes the place of a file that it is made of, however the path is spelt.
constexpr const char* SourceFileMessage =
    "This file is used on the timeline. Please choose another name.\n"; // and the path
bool IsSourceFile(const ProjectContent& content, const CString& path);

// The first track shows clips, and all of them are recordings.
bool CanJoinRecordings(const Sequence& sequence);
