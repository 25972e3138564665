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
    CStringArray others = ReadRecentProjects();
    if (const int known = FindStringInArrayEx(others, path, true); known >= 0)
        others.erase(others.begin() + known);
    others.resize(std::min<size_t>(others.size(), MostRecentProjects - 1));
    CString text = path;
    for (const CString& other : others) text += "\r\n" + other;
    CreateDirectoryW(WidePath(GetFolderOfPath(ListPath())).c_str(), nullptr);
    std::ignore = WriteTextToFile(ListPath(), text); // the list isn't important enough for a message
}
