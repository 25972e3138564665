// The commands New, Open, Save and Save as, with their questions and messages.
#pragma once

#include <functional>
#include <stop_token>

#include "editor/effects/pixels/filestamp.h"
#include "editor/project/timelineproject.h"
#include "framework/wnd.h"

class ProjectCommands
{
public:
    ProjectCommands(TimelineProject& project, const CWnd& owner) : project(project), owner(owner) {}

    // Called before a project is closed.
    std::function<void()> finishRecordings = [] {};
    // Adds files to the clip box.
    std::function<void(const CStringArray&)> addRecordings = [](const CStringArray&) {};
    // The recordings of an earlier run that were found after the start. They follow the user from the new
    // project into the first one that is opened.
    CStringArray recovered;

    void NewProject();
    void OpenProject();
    void OpenProjectFile(const CString& path);
    void SaveProject();
    void SaveProjectAs();

    // Every change is saved on a worker thread. Call this before long work or another program takes over. It
    // waits for the disk and returns whether everything is saved.
    bool FinishSaving();
    // Does the same, and asks the user if it fails.
    bool MayLeaveProject();
    // Some files of the project may have been missing when it was opened. If the user has renamed them since,
    // adds their records. Call it when the user returns to the window.
    void LookForMissingFiles();
    // Continues with the present files if others have replaced films, and tells the user. Call it at the same
    // time.
    void LookForReplacedFilms();
    // Does the same, but waits for the result unless the user cancels. Call it before a production.
    void SettleReplacedFilms();
    // Removes the folders of projects that were never changed.
    static void RemoveEmptyProjectFolders();

private:
    CStringArray UnusedRecovered() const;
    // What the last search has found. As long as the size and the date of a film are the same, it isn't read
    // again, because a project may have hundreds on a slow disk.
    struct SeenFilm
    {
        SourceMark known; // that of its clips
        FileStamp stamp;
        ReplacedSource present; // without streams if it wasn't replaced
    };
    struct Search
    {
        ReplacedSources replaced;
        std::map<CString, SeenFilm> seen;
    };
    using Marks = std::map<CString, SourceMark>;
    Marks MarksOfFilms() const;
    // The result is incomplete after a stop.
    static Search Compare(const Marks& films, const std::map<CString, SeenFilm>& former,
                          const std::stop_token& stop);
    void Take(const Search& search);
    void TakeReplaced(const ReplacedSources& replaced);
    // Calls the function again when the user may have finished a drag or closed a menu.
    void LookAgain(void (ProjectCommands::*look)());

    TimelineProject& project;
    const CWnd& owner;
    CStringArray agreedPaths; // to other computers, of the open project
    bool isLooking = false;   // for replaced films
    std::stop_source looking; // stops that
    std::map<CString, SeenFilm> seenFilms;
    std::map<CString, SourceMark> toldFilms;
};
