// One production of a disc, on an export job's worker: the title video, the DVD folder, the image and the
// burning, each when the one before it has ended.
#pragma once

#include "editor/render/exportsettings.h"
#include "framework/geometry.h"

struct Production;
class DvdAuthoringJob;

// Adds to the choices for a disc what the export job needs to make its film.
ExportSettings WithTitleVideo(ExportSettings choices);

class DvdStep
{
public:
    static constexpr double VideoPart = 0.5; // of the progress

    // The files are named by this moment.
    explicit DvdStep(const ExportSettings& settings);

    // Throws as the production does. When a tool fails, the title video is kept and the message names it.
    void Run(const Production& production) const;

    // A DVD's pixels are not square.
    CSize ScreenShape() const { return {settings.dvdAspect == 0 ? 1600 : 1200, 900}; }
    // The image when the user has asked for one, else the DVD folder.
    CString Result() const { return settings.dvdMakeImage ? Image() : folder; }
    // The first that a player of films can open.
    CString TitleFile() const { return folder + "\\VIDEO_TS\\VTS_01_1.VOB"; }

private:
    void Author(DvdAuthoringJob& job) const;
    CString Image() const;
    CString KeepVideo() const;

    ExportSettings settings; // its output is the title video
    CString folder;
};
