// Saves a project on a worker thread, so that no edit waits for the disk. Edits in quick succession are saved
// together. If another program holds a file, the saver tries again by itself before it reports a failure, and
// goes on trying afterwards.
//
// Use it on the window's thread.
#pragma once

#include <memory>

#include "editor/project/files/projectfiles.h"
#include "framework/thread.h"

class ProjectSaver
{
public:
    explicit ProjectSaver(ProjectFiles files = ProjectFiles());
    ProjectSaver& operator=(ProjectSaver&& other);
    ~ProjectSaver() { End(); }

    using Content = std::shared_ptr<const ProjectContent>;
    using ClipBox = std::shared_ptr<const std::vector<ClipboxRecord>>;
    // Saves these parts. If an earlier content is still waiting, this one replaces it. The windows get
    // UWM_SAVE_REPORT when there is a message for the user.
    void Save(Content content, ClipBox clipBox, unsigned parts, std::vector<HWND> views);

    // The next content also contains the records of these files, which were missing when the project was
    // opened. Maps their paths to their bytes.
    void TakeFiles(const std::map<CString, CString>& found);

    // Returns an event that is set when everything is on the disk or could not be saved. After a failure,
    // this starts another attempt.
    HANDLE Finish();
    // Replaces no more files. Without this, even a destroyed saver does so when its disk responds.
    void Cancel();
    bool IsSaved() const;
    unsigned LastError() const; // why the last attempt failed

    // The path changes if the project continues as another version.
    CString Path() const;
    // If the user has moved or renamed folders since the last call, returns their old and new paths.
    std::vector<std::pair<CString, CString>> TakeMoves();
    // Returns a message for the user, or an empty text if there is no new one.
    CString TakeReport();

private:
    struct Job;
    void End();

    std::shared_ptr<Job> job; // The worker also owns it, because it may hang in a network drive.
    CThread worker;
};
