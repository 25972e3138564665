/*
 * Looks up a page's address in the settings and hands it to Windows to open. An empty result of
 * WebAddress means that there is no usable address: OpenWebPage then opens the local guide
 * instead.
 */
#include "editor/app/webpages.h"

#include "common/files/settings.h"
#include "common/system/process.h"
#include "editor/places.h"
#include "framework/app.h"

std::function<void(const CString&)> OpenInBrowser = [](const CString& address) {
    if (!OpenWithWindows(address)) AfxMessageBox("Windows could not open this page:\n" + address);
};

CString WebAddress(WebPage page)
{
    // In the order of WebPage, because its value is the index.
    constexpr const char* keys[]{"ThUrl", "HelpUrl", "LearningUrl", "SupportUrl", "UpdateUrl", "HomeUrl"};
    const CString settings = Places().LogConfigPath();
    CString address = ReadProfileString(settings, "LogConfig", keys[int(page)]);
    if (!address.starts_with("http://") && !address.starts_with("https://")) return {};
    constexpr std::string_view language = "{LangSel}";
    // Replaces the first placeholder only: with a LangSel of 2, "?id={LangSel}" becomes "?id=2".
    if (const size_t place = address.find(language); place != CString::npos)
        address.replace(place, language.size(),
                        std::to_string(ReadProfileInt(settings, "LogConfig", "LangSel")));
    return address;
}

bool HasWebPage(WebPage page)
{
    // Depends on the order of WebPage: the three values before Support can do with the guide.
    return page < WebPage::Support || !WebAddress(page).empty();
}

void OpenWebPage(WebPage page)
{
    const CString address = WebAddress(page);
    OpenInBrowser(address.empty() ? Places().programFolder + "\\StartingGuide.html" : address);
}
