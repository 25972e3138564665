// The folders of the editor. They are set at the start and then only read.
#pragma once

#include "framework/text.h"

struct EditorPlaces
{
    // Also creates the folder for temporary files.
    void SetFolders(const CString& program, const CString& writable);

    CString DataFile(const CString& name) const { return programFolder + "\\Datas\\" + name; }
    CString TempFolder() const { return writableFolder + "\\Temp"; }
    // Returns a path in the temporary folder with the current time in its name. The file doesn't exist yet.
    CString NewClipPath(const CString& extension) const;
    CString OutputFolder() const { return writableFolder + "\\Output"; }
    CString ProjectsFolder() const { return writableFolder + "\\Proj"; }
    CString LogConfigPath() const { return writableFolder + "\\LogConfig.dat"; }

    CString programFolder;  // the installed files; may be read-only
    CString writableFolder; // everything that the editor writes: projects, settings, the media library
    CString productName;
};

EditorPlaces& Places();

// Returns a file name with the current time: "20260131_090503".
CString NewOutputName();
