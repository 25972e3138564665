// The web pages of the product. Their addresses are settings. Without one, the starting guide in the
// program's folder is shown in place of the pages that teach something.
#pragma once

#include <functional>

#include "framework/text.h"

enum class WebPage
{
    StartingGuide,
    Help,
    Learning,
    Support,
    UpdateCheck,
    Home
};

// Returns an empty text unless the setting starts with http:// or https://. Anything else could start a
// program.
CString WebAddress(WebPage page);
void OpenWebPage(WebPage page);
// Returns false for a page without an address that the guide can't replace, such as the check for updates.
bool HasWebPage(WebPage page);

// Opens an address or a file. Tests replace it.
extern std::function<void(const CString& address)> OpenInBrowser;
