#include "editor/app/recentprojects.h"

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/text/textcase.h"
#include "editor/places.h"
#include "framework/wide.h"

namespace {

CString ListPath()
{
    return Places().RecentProjectsPath();
}

CStringArray ListWithout(const CString& path)
{
    CStringArray paths = ReadRecentProjects();
    if (const int known = FindStringInArrayEx(paths, path, true); known >= 0)
        paths.erase(paths.begin() + known);
    return paths;
}

void WriteList(const CStringArray& paths)
{
    CString text;
    for (const CString& path : paths) text += (text.empty() ? "" : "\r\n") + path;
    CreateDirectoryW(WidePath(GetFolderOfPath(ListPath())).c_str(), nullptr);
    std::ignore = WriteTextToFile(ListPath(), text); // the list isn't important enough for a message
}

} // namespace

CStringArray ReadRecentProjects()
{
    CStringArray paths = ReadTextFileToArray(ListPath(), "\r\n");
    std::erase(paths, CString());
    paths.resize(std::min<size_t>(paths.size(), MostRecentProjects));
    return paths;
}

void RememberProject(const CString& path)
{
    CStringArray paths = ListWithout(path);
    paths.insert(paths.begin(), path);
    paths.resize(std::min<size_t>(paths.size(), MostRecentProjects));
    WriteList(paths);
}

void ForgetProject(const CString& path)
{
    WriteList(ListWithout(path));
}
