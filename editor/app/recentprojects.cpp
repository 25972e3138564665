/*
 * Keeps a list of project paths in a text file, one per line with the latest first, and reads it
 * anew for each operation. The public functions first call FinishRemembering, so that a change
 * still under way in the background normally reaches the file before the next one reads it.
 */
#include "editor/app/recentprojects.h"

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/text/textcase.h"
#include "editor/places.h"
#include "framework/thread.h"
#include "framework/wide.h"

namespace {

// It is never destroyed, because that would wait for a disk that doesn't respond.
CThread& Remembering()
{
    static CThread& thread = *new CThread;
    return thread;
}

CString ListPath()
{
    return Places().RecentProjectsPath();
}

CStringArray ReadList()
{
    CStringArray paths = ReadTextFileToArray(ListPath(), "\r\n");
    // Goes before the cut, so that blank lines don't take the places of projects.
    std::erase(paths, CString());
    paths.resize(std::min<size_t>(paths.size(), MostRecentProjects));
    return paths;
}

CStringArray ListWithout(const CString& path)
{
    CStringArray paths = ReadList();
    if (const int known = FindStringInArrayEx(paths, path, true); known >= 0)
        paths.erase(paths.begin() + known);
    return paths;
}

void WriteList(const CStringArray& paths)
{
    CString text;
    for (const CString& path : paths) text += (text.empty() ? "" : "\r\n") + path;
    // Creates the last folder of the path, not its parents. If it exists, the call fails without
    // harm.
    CreateDirectoryW(WidePath(GetFolderOfPath(ListPath())).c_str(), nullptr);
    std::ignore = WriteTextToFile(ListPath(), text); // the list isn't important enough for a message
}

void AddToList(const CString& path)
{
    // Taking out the old entry first moves a known project to the top instead of listing it twice.
    // A new path makes eleven of ten, and the oldest drops out.
    CStringArray paths = ListWithout(path);
    paths.insert(paths.begin(), path);
    paths.resize(std::min<size_t>(paths.size(), MostRecentProjects));
    WriteList(paths);
}

// Changes take effect in their order.
void FinishRemembering()
{
    Remembering().JoinOrGiveUp(1000);
}

} // namespace

CStringArray ReadRecentProjects()
{
    FinishRemembering();
    return ReadList();
}

void RememberProject(const CString& path)
{
    FinishRemembering();
    AddToList(path);
}

void RememberProjectInBackground(const CString& path)
{
    FinishRemembering();
    // The path is captured by value, because the thread may outlive the caller's string.
    Remembering() = CThread([=](std::stop_token) { AddToList(path); });
}

void ForgetProject(const CString& path)
{
    FinishRemembering();
    WriteList(ListWithout(path));
}
