// What every room of the editor needs of the running program. Settled at the start, only read afterwards.
#pragma once

#include "framework/text.h"

struct EditorPlaces
{
    // Makes the folder for temporary files, too.
    void SetFolders(const CString& program, const CString& writable);

    CString DataFile(const CString& name) const { return programFolder + "\\Datas\\" + name; }
    CString TempFolder() const { return writableFolder + "\\Temp"; }
    // In the temporary folder, named after this moment; no file has that name yet.
    CString NewClipPath(const CString& extension) const;
    CString OutputFolder() const { return writableFolder + "\\Output"; }
    CString ProjectsFolder() const { return writableFolder + "\\Proj"; }
    CString LogConfigPath() const { return writableFolder + "\\LogConfig.dat"; }
    CString GlobalConfigPath() const { return writableFolder + "\\globalconfig.dat"; }
    CString ProdConfigPath() const { return writableFolder + "\\prodconfig.dat"; }

    CString programFolder;  // what is shipped; it may be read-only
    CString writableFolder; // projects, settings, the media library and all else that the editor writes
    CString productName;
};

EditorPlaces& Places();

// This moment as a name for files: "20260131_090503".
CString NewOutputName();
