// The pages that the task pane has. Buttons and menu items of all others stand grey.
#pragma once

#include <memory>
#include <span>

#include "editor/panels/pagehost.h"
#include "framework/dialog.h"

struct PageEntry
{
    PageNumber number;
    // Mostly a TaskPage, but any dialog with the template of a child will do.
    std::unique_ptr<CDialog> (*make)(PageHost& host);
    // Its window is made at the start, so that it hears the project's notices before it is first shown.
    bool listensFromStart = false;
};

std::span<const PageEntry> PageTable();
const PageEntry* FindPage(PageNumber number); // null when there is none
