/*
 * Runs external disc programs one at a time and waits for each to end. The methods for the single
 * steps only assemble arguments and pass them to Run, which checks that the program exists, starts
 * it with a log, and polls it. A failing exit code becomes an ExportFailure with the end of that
 * log. The caller's function is called during the wait and can end the program by throwing. No
 * results are kept between calls, so the caller is responsible for the order of the steps.
 */
#include "editor/production/disc/dvdauthoringjob.h"

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "common/text/strings.h"
#include "editor/places.h"
#include "editor/render/export/exportwriter.h"

namespace {

constexpr DWORD LookIntervalMs = 50, DyingMs = 5000;

// Reads only the end of the log, so the first of these lines may be cut off.
CString LastWords(const CString& log)
{
    constexpr int64_t bytes = 400;
    constexpr size_t count = 3;
    const CStringArray lines =
        SplitAnyOfToList(TextOfBytes(ReadTextFileFrom(log, GetFileSizeByName(log) - bytes)), "\r\n", true);
    CString words;
    // Taking the minimum first keeps the unsigned subtraction from wrapping: 10 lines start at
    // index 7, and 2 lines at 0.
    for (size_t i = lines.size() - std::min(lines.size(), count); i < lines.size(); ++i)
        if (!lines[i].empty()) words += "\n" + lines[i];
    return words;
}

} // namespace

struct DvdAuthoringJob::Tool
{
    CString Path() const { return Places().programFolder + "\\" + folder + "\\" + name; }
    CString Missing() const
    {
        return FileExists(Path()) ? CString() : "The program \"" + Path() + "\" is missing.";
    }

    const char *folder, *name, *log;
};

// Each tool has its own log name, so one tool's log doesn't overwrite another's.
const DvdAuthoringJob::Tool DvdAuthoringJob::DvdAuthor{"author", "dvdauthor.exe", "daucmdtemp.dat"};
const DvdAuthoringJob::Tool DvdAuthoringJob::Spumux{"author", "Spumux.exe", "spmcmdtemp.dat"};
const DvdAuthoringJob::Tool DvdAuthoringJob::MkIsoFs{"cdrtools", "mkisofs.exe", "mkisocmdtemp.dat"};
const DvdAuthoringJob::Tool DvdAuthoringJob::CdRecord{"cdrtools", "cdrecord.exe", "brncmdtemp.dat"};

CString DvdAuthoringJob::MissingTool(bool makeImage, bool burn)
{
    // Burning requires mkisofs even if no image is requested. The first needed tool that is
    // missing is reported.
    for (const auto& [tool, needed] :
         {std::pair(&DvdAuthor, true), {&MkIsoFs, makeImage || burn}, {&CdRecord, burn}})
        if (const CString missing = tool->Missing(); needed && !missing.empty()) return missing;
    return {};
}

CString DvdAuthoringJob::TemplatePath()
{
    return Places().programFolder + "\\author\\authortemp.dat";
}

void DvdAuthoringJob::RunDvdAuthor(const CString& folder, const CString& xml)
{
    Run(DvdAuthor, {"-o", NameFor(folder), "-x", NameFor(xml)});
}

void DvdAuthoringJob::MakeIsoImage(const CString& image, const CString& label, const CStringArray& folders)
{
    // The limit counts bytes, so a label with multibyte letters may keep fewer than 32 letters.
    const CString volume(label.empty() ? "DVD" : WholeCharacters(label, LongestLabel));
    CStringArray arguments{"-dvd-video", "-J", "-R", "-V", volume, "-o", NameFor(image)};
    for (const CString& folder : folders) arguments.push_back(NameFor(folder));
    Run(MkIsoFs, arguments);
}

void DvdAuthoringJob::BurnDisc(const CString& drive, const CStringArray& files, bool eject, bool verbose)
{
    if (files.empty())
        throw ExportFailure{"There is nothing to burn."}; // The tool would only eject the disc.
    CStringArray arguments;
    if (verbose) arguments.push_back("-v");
    if (eject) arguments.push_back("-eject");
    arguments.insert(arguments.end(), {"dev=" + drive, "driveropts=burnfree"});
    for (const CString& file : files) arguments.push_back(NameFor(file));
    Run(CdRecord, arguments);
}

void DvdAuthoringJob::RunSpumux(const CString& definition, const CString& input, const CString& output)
{
    // Spumux reads the film from its standard input and writes to its standard output, so both are
    // redirections and not arguments.
    Run(Spumux, {"-P", "-s", "0", definition}, input, output);
}

CString DvdAuthoringJob::NameFor(const CString& path) const
{
    // Only files directly in the work folder are shortened, because Run starts the tool there.
    // With the folder C:\Disc, C:\Disc\a.mpg becomes a.mpg, but C:\Disc\sub\a.mpg stays whole.
    return !workFolder.empty() && GetFolderOfPath(path) == workFolder ? GetFileNameOfPath(path) : path;
}

void DvdAuthoringJob::Run(const Tool& tool, const CStringArray& arguments, const CString& input,
                          const CString& output)
{
    // Gives the caller a chance to cancel before anything is started.
    whileWaiting();
    if (const CString missing = tool.Missing(); !missing.empty()) throw ExportFailure{missing};
    const CString log = Places().TempFolder() + "\\" + tool.log;
    const CString current = workFolder.empty() ? "" : workFolder + "\\"; // it may be the root of a drive
    const CHandle process = RunRedirected(tool.Path(), arguments, {log, input, output, current});
    if (!process) throw ExportFailure{"The program \"" + tool.Path() + "\" could not be started."};
    try {
        while (WaitForSingleObject(process, LookIntervalMs) == WAIT_TIMEOUT) whileWaiting();
    } catch (...) {
        // TerminateProcess doesn't wait for the end of the process. The wait that follows is
        // limited, so a hanging process can't block the caller for ever.
        TerminateProcess(process, 1);
        WaitForSingleObject(process, DyingMs); // afterwards, its files can be deleted
        throw;
    }
    // Starts as a failure, in case the exit code can't be read.
    DWORD code = 1;
    GetExitCodeProcess(process, &code);
    if (code != 0)
        throw ExportFailure{Format("%s has failed (code %d).", tool.name, int(code)) + LastWords(log)};
}
