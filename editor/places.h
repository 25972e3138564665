// The folders of the editor. They are set at the start and then only read.
#pragma once

#include "framework/text.h"

struct EditorPlaces
{
    // Also creates the folder for temporary files.
    void SetFolders(const CString& program, const CString& writable);
    // Keeps films and projects in the user's own folders, unless there are older ones in the writable folder.
    void KeepResultsForUser();

    CString DataFile(const CString& name) const { return programFolder + "\\Datas\\" + name; }
    CString TempFolder() const { return writableFolder + "\\Temp"; }
    // Returns a path for a recording of the editor, with the current time in its name. The file doesn't exist
    // yet.
    CString NewClipPath(const CString& extension) const;
    const CString& ClipFolder() const { return clipFolder; }
    const CString& OutputFolder() const { return outputFolder; }
    const CString& ProjectsFolder() const { return projectsFolder; }
    CString RecentProjectsPath() const { return writableFolder + "\\Proj\\lstprj.dat"; }
    // If it contains the path of a file in the program's folder, extend FollowMove.
    CString LogConfigPath() const { return writableFolder + "\\LogConfig.dat"; }

    CString programFolder;  // the installed files; may be read-only
    CString writableFolder; // settings, temporary files and the media library
    CString productName;
    // The user's own folder for projects if it can't be used now, for example because its server is away.
    CString missingProjectsFolder;

private:
    CString outputFolder, projectsFolder, clipFolder;
};

EditorPlaces& Places();

// Returns a file name with the current time: "20260131_090503". Later names must come later in the alphabet.
CString NewOutputName();
