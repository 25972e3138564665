// The files of one project on the disk: the ".umproj" file and, with the same name, its companions.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"

struct OpenReport
{
    // What the user is to be told; empty when all is well.
    CString Message() const;

    bool opened = false;
    CStringArray unreadFiles;    // missing (the project file only), held by others or damaged
    CStringArray missingSources; // their items are kept
};

class ProjectFiles
{
public:
    // With an empty path nothing is ever written.
    explicit ProjectFiles(CString path = {}) : path(std::move(path)) {}

    const CString& Path() const { return path; }
    CString Name() const; // without folder and extension
    CString Folder() const;
    CString CompanionPath(std::string_view extension) const;

    // A companion that cannot be read leaves its list empty. It is never written over: before its first
    // writing it is put aside, with ".damaged" behind its name.
    OpenReport Read(ProjectContent& content, std::vector<ClipboxRecord>& clipBox);
    // All files are written beside the old ones before the first takes its place; when the program is killed
    // after that, Read finds the others and the next Write puts them in theirs. A project that has no file
    // yet gets all of them.
    bool Write(const ProjectContent& content, unsigned parts,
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
};
