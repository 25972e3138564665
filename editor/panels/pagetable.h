// The table of the task pane's pages. Buttons and menu items of missing pages are disabled.
#pragma once

#include <memory>
#include <span>

#include "editor/panels/pagehost.h"
#include "framework/dialog.h"

struct PageEntry
{
    PageNumber number;
    // Usually creates a TaskPage, but any dialog with a child template is possible.
    std::unique_ptr<CDialog> (*make)(PageHost& host);
    // Creates the window at the start, so that it gets the project's notifications before it is shown.
    bool listensFromStart = false;
};

std::span<const PageEntry> PageTable();
const PageEntry* FindPage(PageNumber number); // null if there is none
