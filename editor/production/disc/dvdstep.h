// Produces a disc on the worker thread of an export job, in this order: the title's video, the DVD folder,
// the image, and the burnt disc.
#pragma once

#include "editor/render/exportsettings.h"

class DvdAuthoringJob;
struct Production;

// Adds the settings for the video that the export job will create.
ExportSettings WithTitleVideo(ExportSettings choices);

class DvdStep
{
public:
    static constexpr double VideoPart = 0.5; // of the progress

    // Returns how many times the film is in the output folder at the end of the production: as the title's
    // video, in the DVD folder, and in the image, which burning needs, too.
    static int CopiesOnDisk(const ExportSettings& settings)
    {
        return settings.dvdMakeImage || settings.dvdBurn ? 3 : 2;
    }

    // The files are named after the current time.
    explicit DvdStep(const ExportSettings& settings);

    // Throws an ExportFailure. If a tool has failed, the video is kept, and the message contains its path.
    // Before it gives up burning, it asks whether to try again, and then keeps the image, too.
    void Run(const Production& production) const;

    // Returns the image if the user wants one, and otherwise the DVD folder.
    CString Result() const { return settings.dvdMakeImage ? Image() : folder; }
    // Returns the first file that a media player can open.
    CString TitleFile() const { return folder + "\\VIDEO_TS\\VTS_01_1.VOB"; }

private:
    void Burn(const Production& production, DvdAuthoringJob& job) const;
    void WriteAuthorXml(const CString& xml, const CString& video) const;
    CString Image() const;

    ExportSettings settings; // the output is the title's video
    CString folder;
};
