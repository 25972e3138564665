// The files of a project: the ".umproj" file, and others with the same name and different extensions.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"

struct OpenReport
{
    // Returns a message for the user, or an empty text if there was no problem.
    CString Message() const;

    bool opened = false;
    CStringArray unreadFiles;    // missing, in use by other programs, or damaged
    CStringArray missingSources; // their items are kept
};

class ProjectFiles
{
public:
    // With an empty path, nothing is written.
    explicit ProjectFiles(CString path = {}) : path(std::move(path)) {}

    const CString& Path() const { return path; }
    CString Name() const; // without the folder and the extension
    CString Folder() const;
    CString CompanionPath(std::string_view extension) const;

    // If an additional file can't be read, its list is empty. The file is never overwritten: before its first
    // change, it is renamed with ".damaged" at the end.
    OpenReport Read(ProjectContent& content, std::vector<ClipboxRecord>& clipBox);
    // Writes all new files before the first one replaces an old file. If the program is killed after that,
    // Read finds the new files, and the next Write completes the replacement. A project without files gets
    // all of them.
    [[nodiscard]] bool Write(const ProjectContent& content, unsigned parts,
                             const std::vector<ClipboxRecord>* clipBox = nullptr);

private:
    struct File
    {
        CString path, bytes;
    };
    bool PutAsideDamaged(const CString& file);
    bool ReplaceAll(const std::vector<File>& all);

    CString path;
    CStringArray damaged;
    unsigned listedParts = 0; // in the project file
};
