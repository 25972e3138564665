/*
 * Runs the settings window with its column of tabs. The buttons, icons and pages are parallel
 * arrays with the same index. A page gets its window when it is first shown and is merely hidden
 * afterwards, so its controls keep their input while the user visits other tabs. OK reads all
 * opened pages before it saves the first one.
 */
#include "recorder/settings/settingssheet.h"

#include <algorithm>

#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/pages/audiosettingspage.h"
#include "recorder/settings/pages/basesettingspage.h"
#include "recorder/settings/pages/destinationsettingspage.h"
#include "recorder/settings/pages/shortcutsettingspage.h"
#include "recorder/settings/pages/textimagesettingspage.h"
#include "recorder/settings/pages/timestampsettingspage.h"
#include "recorder/settings/pages/timingsettingspage.h"
#include "recorder/settings/resource.h"
#include "skin/skinhost.h"

namespace {

// In the order of SettingsSheet::Tab, like the pages in the constructor. The button IDs must also
// lie within the range that is passed to OnCommandRange.
constexpr struct
{
    int button, icon;
} Tabs[] = {{IDC_TAB_BASIC, IDB_TAB_BASIC},          {IDC_TAB_DESTINATION, IDB_TAB_DESTINATION},
            {IDC_TAB_SHORTCUT, IDB_TAB_SHORTCUT},    {IDC_TAB_TIMESTAMP, IDB_TAB_TIMESTAMP},
            {IDC_TAB_AUDIO, IDB_TAB_AUDIO},          {IDC_TAB_TIMING, IDB_TAB_TIMING},
            {IDC_TAB_TEXT_IMAGE, IDB_TAB_TEXT_IMAGE}};

} // namespace

SettingsSheet::SettingsSheet(RecorderSettings& settings, RangeSelector& selector, Tab firstTab, HWND parent)
    : TypingDialog(IDD_SETTINGS_SHEET, parent), firstTab(firstTab)
{
    title = LoadText(IDS_TITLE_SETTINGS);
    OnCommandRange(IDC_TAB_BASIC, IDC_TAB_TEXT_IMAGE, &SettingsSheet::ChooseTab);
    for (int tab = 0; tab < TabCount; ++tab) {
        icons[tab] = LoadImageFromResource(Tabs[tab].icon);
        // The button gets a plain pointer, while the icons array owns the image. It is declared
        // before the buttons and thus destroyed after them.
        tabs[tab].iconImage = icons[tab].get();
        tabs[tab].quiet = tabs[tab].leftAligned = true;
        Control(Tabs[tab].button, tabs[tab]);
    }
    // These are only the objects. Their windows are created in ShowPage.
    pages = {std::make_unique<BaseSettingsPage>(settings),
             std::make_unique<DestinationSettingsPage>(settings, selector),
             std::make_unique<ShortcutSettingsPage>(settings),
             std::make_unique<TimestampSettingsPage>(settings),
             std::make_unique<AudioSettingsPage>(settings),
             std::make_unique<TimingSettingsPage>(settings),
             std::make_unique<TextImageSettingsPage>(settings)};
}

bool SettingsSheet::OnInitDialog()
{
    TypingDialog::OnInitDialog();
    ShowPage(firstTab);
    SetFocus(tabs[firstTab]);
    // Otherwise Windows would move the focus from the tab to the first control.
    return false;
}

void SettingsSheet::ChooseTab(int buttonId)
{
    for (int tab = 0; tab < TabCount; ++tab)
        if (Tabs[tab].button == buttonId) ShowPage(tab);
}

void SettingsSheet::ShowPage(int shown)
{
    // The page replaces a placeholder in the template, and also takes its place in the tab order.
    const CRect place = ItemRect(*this, IDC_PAGE_PLACE);
    // The placeholder is passed as the window to insert after, so the page comes directly behind
    // it in the z-order, which dialogs use as tab order.
    if (SettingsPageBase& page = *pages[shown]; !page.Exists() && page.Create(*this))
        SetWindowPos(page, Item(IDC_PAGE_PLACE), place.left, place.top, place.Width(), place.Height(),
                     SWP_NOACTIVATE);
    for (int tab = 0; tab < TabCount; ++tab) {
        tabs[tab].Check(tab == shown);
        if (pages[tab]->Exists()) pages[tab]->Show(tab == shown);
    }
}

void SettingsSheet::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect tab = tabs.front().RectInParent();
    // Adding tab.left leaves the same margin on both sides of the buttons: if they reach from 10
    // to 110, the band ends at 120. It starts at 1 to keep the leftmost column that PaintFrame has
    // drawn.
    dc.FillSolidRect(CRect(1, CaptionRect().bottom, tab.right + tab.left, BottomBandRect().top),
                     SkinHost::Get().Look().bottomBandColor);
}

// Saves nothing if any value is invalid. Pages that the user hasn't opened have nothing to save.
void SettingsSheet::OnOK()
{
    for (int tab = 0; tab < TabCount; ++tab) {
        if (!pages[tab]->Exists() || pages[tab]->UpdateData(true)) continue;
        // Noted before ShowPage, because switching pages can change the focus. It is set again
        // once the page with the field is visible.
        const HWND wrongField = GetFocus();
        ShowPage(tab);
        SetFocus(wrongField);
        return;
    }
    bool saved = true;
    // The operator &= doesn't short-circuit, so the remaining pages are saved even if one of them
    // fails.
    for (const auto& page : pages)
        if (page->Exists()) saved &= page->SaveSettings();
    if (!saved) AfxMessageBox(LoadText(IDS_SETTINGS_NOT_SAVED) + TakeWriteFault());
    EndDialog(IDOK);
}

bool SettingsSheet::HasNewText()
{
    return std::ranges::any_of(pages, [](const auto& page) { return page->Exists() && page->HasNewText(); });
}
