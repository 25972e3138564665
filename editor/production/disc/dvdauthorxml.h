// Writes the project file from which dvdauthor creates a DVD folder.
//
// The disc uses two registers: g0 is 1 while all titles are played in sequence, and g1 is the number of the
// last visible menu.
#pragma once

#include "framework/text.h"

// A page of the menu, or a title.
struct DvdItemRecord
{
    CString file;           // an MPEG program stream
    CString aspect, format; // "16:9", "pal"
    CString audioLang, subpictureLang;
    int firstTitle = 0, endTitle = 0; // the titles on a page, starting at 0
};

// The first page is the root menu. Without menus, the titles are just played. Returns false if there is no
// title, the template is damaged or incomplete, or the file can't be written.
[[nodiscard]] bool WriteDvdAuthorXml(const CString& templatePath, const std::vector<DvdItemRecord>& menus,
                                     const std::vector<DvdItemRecord>& titles, const CString& path);

// Return the names of the buttons, with which dvdauthor finds them in a page's subpictures.
CString TitleButtonName(int title);
inline constexpr const char *PlayAllButton = "button1", *ScenesButton = "button2";
inline constexpr const char *HomeButton = "home", *PrevButton = "prev", *NextButton = "next";
