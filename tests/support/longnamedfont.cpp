/*
 * Gets the bytes of an installed font from GDI, overwrites its name and registers the result as a
 * private font of this process. The constructor writes the file before it adds it, and the
 * destructor removes it with the same path and flag.
 */
#include "tests/support/longnamedfont.h"

#include "framework/dc.h"
#include "framework/file.h"
#include "framework/font.h"
#include "framework/wide.h"

static CString BigEndian(const CString& text)
{
    CString bytes;
    for (const wchar_t unit : Wide(text)) bytes += {char(unit >> 8), char(unit)};
    return bytes;
}

// The names have the same length, so that the new one can replace the old one in the file.
static CString Renamed(const CString& face, int weight, const CString& name)
{
    const CClientDC dc(nullptr);
    const CFont font = MakeFont({.face = face, .weight = weight});
    const SelectGuard guard(dc, font);
    // The first call has no buffer and only returns the size.
    CString file(GetFontData(dc, 0, 0, nullptr, 0), '\0');
    GetFontData(dc, 0, 0, file.data(), DWORD(file.size()));
    // Both names have 15 UTF-16 units, so 30 bytes replace 30 and no offset in the file shifts.
    const CString from = BigEndian(face), to = BigEndian(name);
    for (size_t at = 0; (at = file.find(from, at)) != file.npos; at += to.size())
        file.replace(at, from.size(), to);
    return file;
}

LongNamedFont::LongNamedFont(int weight)
    : name(weight > 400 ? "筆記デジタル教科書体 NP-B" : "筆記デジタル教科書体 NP-R"),
      path(WidePath(folder.path + "\\font.ttf"))
{
    std::ignore = ReplaceWholeFile(Narrow(path), Renamed("Liberation Mono", weight, name));
    AddFontResourceExW(path.c_str(), FR_PRIVATE, nullptr);
}

LongNamedFont::~LongNamedFont()
{
    RemoveFontResourceExW(path.c_str(), FR_PRIVATE, nullptr);
}
