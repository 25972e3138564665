#include "editor/app/projectcommands.h"

#include <ctime>

#include "common/files/downloaded.h"
#include "common/files/filedialogs.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/app/recentprojects.h"
#include "editor/panels/mediafiles.h"
#include "editor/places.h"
#include "editor/project/files/missingfonts.h"
#include "editor/project/files/sourcemark.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/production/outputpaths.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/userwork.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr DWORD AskAgainMs = 300;
constexpr char DiskMessage[] = "Loading ..."; // shown while a disk doesn't respond

const FileFilters ProjectFilter{{"Project (*.umproj)", "*.umproj"}};

// Returns the path of a project, whose folder has the same name.
CString ProjectPathIn(const CString& folder)
{
    return folder + "\\" + GetFileNameOfPath(folder) + ".umproj";
}

CString UntitledFolder()
{
    const std::time_t now = std::time(nullptr);
    char moment[32];
    std::strftime(moment, sizeof moment, "%Y-%m-%d_%H%M%S", std::localtime(&now));
    return Places().ProjectsFolder() + "\\" + LoadText(IDS_UNTITLED) + moment;
}

// Adds a number if another project was created in the same second, perhaps on another computer that uses the
// same documents.
CString MakeUntitledFolder()
{
    const CString name = UntitledFolder();
    CreateDirectoryW(WidePath(Places().ProjectsFolder()).c_str(), nullptr);
    CString folder = name;
    for (int number = 2;
         !CreateDirectoryW(WidePath(folder).c_str(), nullptr) && GetLastError() == ERROR_ALREADY_EXISTS;
         ++number)
        folder = Format("%s_%d", name.c_str(), number);
    return folder;
}

// The folder may contain another project of this name, or only other files.
bool MayUseFolder(const CString& folder)
{
    const std::optional<bool> hasProject =
        AskWithCancel(DiskMessage, [=] { return FileExists(ProjectPathIn(folder)); });
    if (!hasProject || !*hasProject) return hasProject && MayReplace(folder);
    return AfxMessageBox(LoadText(IDS_FILE_EXISTS) + "\n" + ProjectPathIn(folder) +
                             "\nThis project will be replaced.",
                         MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

// Each project gets its own folder. The new one shall be beside that of the open project, and not inside it.
CString SuggestedCopy(const ProjectFiles& open)
{
    const bool hasOwnFolder = open.Path() == ProjectPathIn(open.Folder());
    return (hasOwnFolder ? GetFolderOfPath(open.Folder()) : Places().ProjectsFolder()) + "\\" + open.Name() +
           ".umproj";
}

void ReportFailedSave(const CString& path)
{
    const unsigned error = TakeWriteError();
    if (error == ERROR_CANCELLED) return; // The changes are saved as soon as the disk responds.
    NoteWriteError(error);
    AfxMessageBox("The project could not be saved:\n" + path + TakeWriteFault());
}

} // namespace

void ProjectCommands::NewProject()
{
    if (!MayLeaveProject()) return;
    const std::optional<CString> folder = AskWithCancel(DiskMessage, MakeUntitledFolder);
    // At the start, there is no other project to return to. The first change that can be saved then creates
    // the folder.
    if (folder || project.Files().Path().empty())
        project.New(ProjectPathIn(folder ? *folder : UntitledFolder()));
}

void ProjectCommands::OpenProject()
{
    const CStringArray chosen =
        AskForFiles({FileQuestion::Open, owner, ProjectFilter, 0, Places().ProjectsFolder()}).paths;
    if (!chosen.empty()) OpenProjectFile(chosen.front());
}

void ProjectCommands::OpenProjectFile(const CString& path)
{
    if (!MayLeaveProject()) return;
    const std::optional<CStringArray> elsewhere =
        AskWithCancel(DiskMessage, [=] { return ProjectFiles(path).PathsToOtherComputers(); });
    if (!elsewhere || !MayContactOthers(*elsewhere)) return;
    std::optional<StoredProject> stored = AskWithCancel(DiskMessage, [=] { return StoredProject(path); });
    if (!stored) return;
    // The next edit saves the paths.
    const CString question = stored->report.Question();
    if (!question.empty() && AfxMessageBox(question, MB_YESNO | MB_DEFBUTTON2) != IDYES)
        stored = AskWithCancel(DiskMessage, [=] { return StoredProject(path, UnclearPaths::Keep); });
    if (!stored) return;
    const CStringArray unused = UnusedRecovered();
    const OpenReport report = project.Open(std::move(*stored));
    if (report.opened) {
        agreedPaths = *elsewhere;
        toldFilms = report.compared;
        RememberProject(path);
        recovered.clear();
        if (!unused.empty()) addRecordings(unused);
    }
    const CStringArray fonts = report.opened ? MissingFonts(project.Content()) : CStringArray();
    const CString message = Joined({report.Message(), Listed(IDS_FONTS_MISSING, fonts)});
    if (!message.empty()) AfxMessageBox(message);
}

// Returns nothing if the user has begun to work with the project that got them at the start.
CStringArray ProjectCommands::UnusedRecovered() const
{
    CStringArray unused;
    if (project.GetDuration() == 0)
        std::ranges::copy_if(recovered, std::back_inserter(unused), [this](const CString& path) {
            return std::ranges::count(project.ClipBox(), StorablePath(path), &ClipboxRecord::path);
        });
    return unused;
}

void ProjectCommands::SaveProject()
{
    if (!project.Save()) {
        project.TakeSaveReport(); // says the same
        return ReportFailedSave(project.Files().Path());
    }
    RememberProject(project.Files().Path());
    AfxMessageBox(IDS_SAVED);
}

void ProjectCommands::SaveProjectAs()
{
    const CString chosen = ChooseSaveFile(owner, ProjectFilter, SuggestedCopy(project.Files()));
    if (chosen.empty()) return;
    CString path = chosen;
    // A new project gets its own folder. An existing one is replaced where it is, as the dialog has asked.
    const std::optional<bool> exists = AskWithCancel(DiskMessage, [=] { return FileExists(chosen); });
    if (!exists) return;
    if (!*exists) {
        CString folder = GetFolderOfPath(chosen) + "\\" + GetFileTitleOfPath(chosen);
        folder.erase(folder.find_last_not_of(" .") + 1); // as Windows does with the name of a folder
        if (!MayUseFolder(folder)) return;
        path = ProjectPathIn(folder);
    }
    const ProjectFiles former = project.Files();
    if (!project.SaveAs(path)) return ReportFailedSave(path);
    // The user goes on with the copy that has a name.
    if (former.Name().starts_with(LoadText(IDS_UNTITLED))) ForgetProject(former.Path());
    RememberProject(path);
}

bool ProjectCommands::FinishSaving()
{
    return !project.HasUnsavedChanges() || project.FinishSaving();
}

bool ProjectCommands::MayLeaveProject()
{
    finishRecordings();
    bool isSaved = FinishSaving();
    // The notice about a renamed folder may still wait for the end of a question. Afterwards, the new paths
    // of the films would be lost.
    project.FollowMovedFolder();
    isSaved = isSaved && FinishSaving();
    const CString report = project.TakeSaveReport();
    if (!isSaved && AfxMessageBox("The last changes of this project could not be saved:\n" +
                                      project.Files().Path() + TakeWriteFault() + "\nLeave it and lose them?",
                                  MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return false;
    if (isSaved && !report.empty()) AfxMessageBox(report);
    // The disk may not respond.
    if (!isSaved) return true;
    // Every edit is saved, so projects without a name must also appear in the list of recent ones.
    const CString path = project.Files().Path();
    if (AskWithCancel(DiskMessage, [=] { return FileExists(path); }) == true) RememberProject(path);
    return true;
}

void ProjectCommands::LookForMissingFiles()
{
    if (project.MissingFiles().empty()) return;
    CThread([this, path = project.Files().Path(), missing = project.MissingFiles(),
             content = project.Snapshot(), former = project.FormerFolder(), agreed = agreedPaths,
             post = owner.Poster()](std::stop_token) {
        std::map<CString, CString> found;
        for (const CString& file : missing)
            if (const auto bytes = ReadProjectFile(file)) found[file] = *bytes;
        if (found.empty()) return;
        // The question whether to contact further computers is asked when the project is opened again.
        for (const CString& other : ProjectFiles(path).PathsToOtherComputers())
            if (!std::ranges::count(agreed, ComputerOf(other), ComputerOf)) return;
        const auto moved = FindSourcesOf(found, *content, former);
        post([=, this] {
            if (!IsUserAtWork(owner)) return project.TakeFiles(found, moved);
            // The end of a dialog and the return to the window are noticed, unlike that of a menu or a drag.
            if (MayShowDialog(owner)) LookAgain(&ProjectCommands::LookForMissingFiles);
        });
    }).Release();
}

void ProjectCommands::LookAgain(void (ProjectCommands::*look)())
{
    CThread([this, look, post = owner.Poster()](std::stop_token) {
        Sleep(AskAgainMs);
        post([this, look] { (this->*look)(); });
    }).Release();
}

ProjectCommands::Marks ProjectCommands::MarksOfFilms() const
{
    Marks films;
    for (const Track& track : project.GetCurrentSequence().tracks)
        for (const TimelineItem& item : track.items)
            if (item.sourceMark.bytes) films.try_emplace(item.sourcePath, item.sourceMark);
    return films;
}

ProjectCommands::Search ProjectCommands::Compare(const Marks& films,
                                                 const std::map<CString, SeenFilm>& former,
                                                 const std::stop_token& stop)
{
    Search search;
    for (const auto& [path, mark] : films) {
        if (stop.stop_requested()) break;
        SeenFilm film{mark, ReadFileStamp(path)};
        const auto last = former.find(path);
        if (last != former.end() && last->second.known == mark && last->second.stamp == film.stamp) {
            film = last->second;
        } else {
            film.present.mark = ReadSourceMark(path, mark);
            if (!film.present.mark.bytes) continue;
            if (film.present.mark != mark) film.present.streams = BuildItemsFromMedia(path, stop);
        }
        const bool isReplaced = film.present.mark != mark;
        if (isReplaced) search.replaced[path] = film.present;
        // Another program may still hold it.
        if (!isReplaced || !film.present.streams.empty()) search.seen[path] = film;
    }
    return search;
}

void ProjectCommands::LookForReplacedFilms()
{
    const Marks films = MarksOfFilms();
    // An earlier search may still wait for a disk that doesn't respond.
    if (films.empty() || std::exchange(isLooking, true)) return;
    looking = std::stop_source();
    CThread([this, films, former = seenFilms, stop = looking.get_token(),
             post = owner.Poster()](std::stop_token) {
        post([this, stop, search = Compare(films, former, stop)] {
            isLooking = false;
            stop.stop_requested() ? LookForReplacedFilms() : Take(search);
        });
    }).Release();
}

void ProjectCommands::SettleReplacedFilms()
{
    const Marks films = MarksOfFilms();
    if (films.empty()) return;
    looking.request_stop(); // Both would read the same files.
    const auto search = AskWithCancel(DiskMessage, [films, former = seenFilms](const std::stop_token& stop) {
        return Compare(films, former, stop);
    });
    if (search) Take(*search);
}

void ProjectCommands::Take(const Search& search)
{
    seenFilms = search.seen;
    if (!search.replaced.empty()) TakeReplaced(search.replaced);
}

void ProjectCommands::TakeReplaced(const ReplacedSources& replaced)
{
    // A dialog is open, or the recorder, which would record the message. The user is told at the next return.
    if (!MayShowDialog(owner)) return;
    if (IsUserAtWork(owner)) return LookAgain(&ProjectCommands::LookForReplacedFilms);
    ReplacedSources untold = replaced;
    std::erase_if(untold, [this](const auto& film) {
        const auto& [path, source] = film;
        return std::exchange(toldFilms[path], source.mark) == source.mark;
    });
    OpenReport report{.opened = true};
    report.Compare(project.GetCurrentSequence(), untold);
    project.TakeReplaced(replaced);
    if (const CString message = report.Message(); !message.empty()) AfxMessageBox(message);
}

void ProjectCommands::RemoveEmptyProjectFolders()
{
    CThread([folder = Places().ProjectsFolder()](std::stop_token) {
        // This only removes empty folders. Those with other names may be the user's own.
        for (const CString& name : ListSubfolders(folder, LoadText(IDS_UNTITLED) + "*"))
            RemoveDirectoryW(WidePath(folder + "\\" + name).c_str());
    }).Release();
}
