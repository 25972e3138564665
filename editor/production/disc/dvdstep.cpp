#include "editor/production/disc/dvdstep.h"

#include <ctime>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/places.h"
#include "editor/production/disc/dvdauthoringjob.h"
#include "editor/production/disc/dvdauthorxml.h"
#include "editor/production/disc/dvdformats.h"
#include "editor/render/export/productions.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "framework/writefault.h"

namespace {

// Players read at most 10080 kbit/s, which includes sound and container data.
constexpr int PeakVideoBitrate = 9600;
constexpr double AuthoringAt = 0.55, ImageAt = 0.6, BurningAt = 0.7;

// Returns a name that no folder or image has. So a failed job only deletes its own files.
CString NewDatedFolder(const CString& parent)
{
    for (std::time_t moment = std::time(nullptr);; ++moment) {
        char name[32];
        std::strftime(name, sizeof name, "%Y%m%d-%H%M%S", std::localtime(&moment));
        const CString folder = parent + (parent.ends_with('\\') ? "" : "\\") + name;
        if (CountMatchingFiles(folder + "*") == 0) return folder;
    }
}

} // namespace

ExportSettings WithTitleVideo(ExportSettings settings)
{
    const TvStandard& standard = TvStandards[settings.dvdTvStandard];
    settings.formatMode = FormatMode::Catalogue;
    settings.SetPicturesAndSound(standard.frameRate, {standard.width, standard.height}, 48000, 2);
    const int bitrate = std::min(DvdVideoBitrates[settings.dvdQuality], PeakVideoBitrate);
    settings.options = {
        "-target", Format("%s-dvd", standard.name), "-aspect",  DvdAspects[settings.dvdAspect],
        "-b:v",    Format("%dk", bitrate),          "-maxrate", Format("%dk", PeakVideoBitrate),
        "-b:a",    Format("%dk", DvdAudioBitrate)};
    return settings;
}

DvdStep::DvdStep(const ExportSettings& chosen) : settings(chosen), folder(NewDatedFolder(chosen.outputFolder))
{
    // Beside the result, because its disk is the one whose free space the user has seen.
    settings.outputPath = DraftPath(GetFolderOfPath(folder) + "\\film.vob");
}

CString DvdStep::Image() const
{
    return (settings.dvdMakeImage ? folder : settings.outputPath) + ".iso";
}

void DvdStep::Run(const Production& production) const
{
    Production film = production;
    film.onProgress = [&](double done, const Picture* frame) {
        return production.onProgress(done * VideoPart, frame);
    };
    CreateDirectoryW(WidePath(settings.outputFolder).c_str(), nullptr);
    film.RenderFilm(settings);
    // If a later step fails because the disk has disappeared, the video can't be renamed any more. With the
    // name of a draft, the next start would delete it.
    const CString video = UnusedPath(folder + ".vob");
    if (!KeepFinishedFile(settings.outputPath, video)) FailToWrite(video);

    // Finished results are kept even if a later step fails, and so is what another program has put there.
    CString unfinished;
    const CString xml = DraftPath(GetFolderOfPath(folder) + "\\author.xml");
    const auto clearAway = [&] {
        if (!unfinished.empty())
            IsFolder(unfinished) ? DeleteFolderTree(unfinished) : ForceDeleteFile(unfinished);
        if (!settings.dvdMakeImage) ForceDeleteFile(Image()); // a temporary one
        ForceDeleteFile(xml);
    };
    double done = AuthoringAt;
    DvdAuthoringJob job([&] { production.Report(done); }, GetFolderOfPath(folder));
    try {
        WriteAuthorXml(xml, video);
        if (!CreateDirectoryW(WidePath(folder).c_str(), nullptr)) FailToWrite(folder);
        unfinished = folder;
        job.RunDvdAuthor(folder, xml);
        unfinished.clear();
        done = ImageAt;
        if (settings.dvdMakeImage || settings.dvdBurn) {
            if (FileExists(Image())) FailToWrite(Image(), "a file with this name exists.");
            unfinished = Image();
            job.MakeIsoImage(Image(), settings.dvdLabel, {folder});
            unfinished.clear();
        }
        done = BurningAt;
        if (settings.dvdBurn) Burn(production, job);
    } catch (const ExportFailure& failure) {
        clearAway();
        throw ExportFailure{failure.message + "\nThe video has been kept as \"" + video + "\"."};
    } catch (const ExportStopped&) {
        clearAway();
        ForceDeleteFile(video);
        throw;
    }
    clearAway();
    ForceDeleteFile(video);
}

// The user may only notice now that the burner is empty, so a failure doesn't cost the film.
void DvdStep::Burn(const Production& production, DvdAuthoringJob& job) const
{
    production.awaitAnswer(); // Stopping it later would spoil the disc.
    production.Report(BurningAt);
    for (;;) {
        try {
            return job.BurnDisc(settings.dvdDrive, {Image()});
        } catch (const ExportFailure& failure) {
            const bool triesAgain = production.ask(
                failure.message + "\nPlease connect the burner and insert a blank disc.\nTry again?");
            production.Report(BurningAt); // ends here if the production was stopped meanwhile
            if (triesAgain) continue;
            CString image = Image();
            if (!settings.dvdMakeImage) {
                const CString kept = UnusedPath(folder + ".iso");
                if (KeepFinishedFile(image, kept)) image = kept;
            }
            throw ExportFailure{failure.message + "\nThe image of the disc has been kept as \"" + image +
                                "\". To burn it, choose \"Burn disc image\" in its menu in the Explorer."};
        }
    }
}

void DvdStep::WriteAuthorXml(const CString& xml, const CString& video) const
{
    const DvdItemRecord title{.file = GetFileNameOfPath(video),
                              .aspect = DvdAspects[settings.dvdAspect],
                              .format = TvStandards[settings.dvdTvStandard].name};
    TakeWriteError(); // of earlier work
    if (WriteDvdAuthorXml(DvdAuthoringJob::TemplatePath(), {}, {title}, xml)) return;
    const unsigned writeError = TakeWriteError();
    NoteWriteError(writeError); // for the message
    if (writeError) FailToWrite(folder);
    throw ExportFailure{"The project of the DVD could not be made of \"" + DvdAuthoringJob::TemplatePath() +
                        "\"."};
}
