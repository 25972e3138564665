/*
 * Looks for reasons why a name can't be used for a file. The reason travels as text, and an empty
 * one means that no obstacle was found.
 */
#include "framework/filename.h"

#include <algorithm>

#include "framework/app.h"
#include "framework/resources.h"
#include "framework/wide.h"

CString ObstacleToName(const CString& name)
{
    constexpr char forbidden[] = "\\/:?<>*\"|";
    constexpr int longest = 255;
    if (name.find_first_of(forbidden) != CString::npos)
        return CString("File names cannot contain the following characters: ") + forbidden;
    // They come with text from documents and tables.
    if (std::ranges::any_of(name, [](char c) { return c >= 0 && c < ' '; }))
        return "The name contains a tab or another invisible character. Please type it again.";
    const std::wstring wide = Wide(name), path = L"C:\\" + wide;
    // Counts UTF-16 units, not bytes: 260 of them give an excess of 5.
    if (const int excess = int(wide.size()) - longest; excess > 0)
        return Format("This name is too long for a file. Letters to remove: %d.", excess);
    // Windows removes dots at the end, and reserves names of devices, such as "aux.mp4".
    std::wstring full(path.size() + 1, L'\0');
    // The call returns the length without the final null, or 0 on failure; the empty text then
    // differs from the path.
    full.resize(GetFullPathNameW(path.c_str(), DWORD(full.size()), full.data(), nullptr));
    return full == path ? "" : "Windows can't use this name for a file. Please choose another one.";
}

bool CheckFileName(const CString& name, int textIfEmpty)
{
    // A bare extension such as ".mp4" counts as empty, but ".a.mp4" doesn't, because its last dot
    // is at 2.
    const bool isEmpty = name.empty() || name.rfind('.') == 0;
    const CString obstacle = isEmpty ? LoadText(textIfEmpty) : ObstacleToName(name);
    if (!obstacle.empty()) AfxMessageBox(obstacle);
    return obstacle.empty();
}
