// The product's pages on the web. Their addresses are settings; the starting guide in the product's folder
// stands in for those that have none.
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

// Empty unless the setting begins with http:// or https://: anything else could start a program.
CString WebAddress(WebPage page);
void OpenWebPage(WebPage page);

// Shows an address or a file. Tests put a browser of their own here.
extern std::function<void(const CString& address)> OpenInBrowser;
