// The project file from which dvdauthor makes a DVD folder.
//
// The disc has two registers: g0 is 1 while all titles play one after another, g1 is the number of the menu
// that the viewer saw last.
#pragma once

#include "framework/text.h"

// A page of the menu, or a title.
struct DvdItemRecord
{
    CString file;           // an MPEG program stream
    CString aspect, format; // "16:9", "pal"
    CString audioLang, subpictureLang;
    int firstTitle = 0, endTitle = 0; // those that a page lists, from 0
};

// The first page is the root menu; without any the titles simply play. False when there is no title, the
// template is damaged or lacks a node, or the file could not be written.
bool WriteDvdAuthorXml(const CString& templatePath, const std::vector<DvdItemRecord>& menus,
                       const std::vector<DvdItemRecord>& titles, const CString& path);

// The names of the buttons, by which dvdauthor finds them in the subpictures of a page.
CString TitleButtonName(int title);
inline constexpr const char *PlayAllButton = "button1", *ScenesButton = "button2";
inline constexpr const char *HomeButton = "home", *PrevButton = "prev", *NextButton = "next";
