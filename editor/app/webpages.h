// The web pages of the product. Their addresses are settings. Without one, the starting guide in the
// program's folder is shown.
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

// Opens an address or a file. Tests replace it.
extern std::function<void(const CString& address)> OpenInBrowser;
