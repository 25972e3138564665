#include "editor/places.h"

#include <windows.h>

#include "common/files/settings.h"
#include "editor/resource.h"
#include "framework/wide.h"

void EditorPlaces::Settle(const CString& program, const CString& writable)
{
    programFolder = program;
    writableFolder = writable;
    CreateDirectoryW(WidePath(TempFolder()).c_str(), nullptr);
    // The user's own settings begin as the shipped ones.
    CopyFileW(WidePath(program + "\\LogConfig.dat").c_str(), WidePath(LogConfigPath()).c_str(), TRUE);
    productName = ReadProfileString(LogConfigPath(), "LogConfig", "ProductName");
    if (productName.empty()) productName = PRODUCT_NAME;
}

EditorPlaces& Places()
{
    static EditorPlaces places;
    return places;
}
