/*
 * Shows the built-in profiles, the user's own ones and a "Customize" row in a single list, and the
 * details of the selected row beside it. The row number is the key to everything: subtracting the
 * number of built-in profiles gives the index of an own one. Selecting a row, by the user or by
 * FillList, leads to ShowProfileInfo through a notification, and this sets the index that the
 * wizard uses to choose its path. Changes are made to a copy of the own profiles, which replaces
 * them after it has been written to the file.
 */
#include "spare/editor/production/profiles/profilelistpage.h"

#include "spare/editor/production/profiles/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "skin/lists/listrows.h"
#include "spare/skin/listrows.h"

ProfileListPage::ProfileListPage() : SkinDialog(IDD_PROFILE_LIST)
{
    noCaption = true;
    Control(IDC_PROFILE_LIST, list);
    OnNotify(IDC_PROFILE_LIST, LVN_ITEMCHANGED, &ProfileListPage::ShowProfileInfo);
    OnCommand(IDC_PROFILE_DELETE, &ProfileListPage::OnDelete);
}

bool ProfileListPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
    list.AddColumn(LoadText(IDS_COLUMN_NAME), list.ClientRect().Width());
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    // Selecting the first row sends LVN_ITEMCHANGED, which fills in the details, so no separate
    // call is needed.
    FillList(0);
    return true;
}

void ProfileListPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

// The order of the rows is what the index calculations rely on. With 3 built-in and 2 own
// profiles, rows 0 to 2 are built-in, 3 and 4 are own, and 5 is "Customize".
void ProfileListPage::FillList(int selectedRow)
{
    list.Clear();
    for (const ProductionProfile& profile : builtIn) list.AddRow({profile.name});
    for (const ProductionProfile& profile : own) list.AddRow({profile.name});
    list.AddRow({LoadText(IDS_CUSTOMIZE)});
    SelectListRow(selectedRow, list);
}

void ProfileListPage::ShowProfileInfo()
{
    // The notification also arrives when a row loses its selection. The details and the last index
    // are kept then.
    if (list.Selected() < 0) return;
    // Must be set before IsBuiltInChosen is called below, because that compares this index.
    selectedIndex = list.Selected();
    // For a built-in row, the unsigned subtraction wraps around, so IsBuiltInChosen is checked as
    // well. With 3 built-in and 2 own profiles, row 4 gives own[1], while row 5 gives 2, which is
    // no own profile, and shows empty details.
    const size_t ownIndex = selectedIndex - builtIn.size();
    const bool isOwn = !IsBuiltInChosen() && ownIndex < own.size();
    const ProductionProfile profile = isOwn               ? own[ownIndex]
                                      : IsBuiltInChosen() ? builtIn[selectedIndex]
                                                          : ProductionProfile();
    // A disabled button would keep the focus, and the keyboard would no longer work in the dialog.
    if (!isOwn && GetFocus() == Item(IDC_PROFILE_DELETE)) SetFocus(list);
    EnableWindow(Item(IDC_PROFILE_DELETE), isOwn);
    SetItemText(IDC_PROFILE_SIZE, profile.size);
    // Format -1 becomes a huge size_t and therefore shows no text, like a number beyond the list.
    SetItemText(IDC_PROFILE_FORMAT,
                size_t(profile.format) < formats.size() ? formats[profile.format].description : "");
    SetItemText(IDC_PROFILE_DESCRIPTION, profile.description);
}

void ProfileListPage::OnDelete()
{
    // Uses the visible selection instead of selectedIndex, so that nothing is deleted if no row is
    // marked. Both -1 and a built-in row wrap around to a huge index, and "Customize" gives
    // own.size(), so one comparison refuses all three.
    const size_t index = list.Selected() - builtIn.size();
    if (index >= own.size()) {
        AfxMessageBox(IDS_SELECT_AN_ITEM);
        return;
    }
    ProductionProfiles changed = own;
    changed.erase(changed.begin() + index);
    // The same row then holds the next own profile, or "Customize" after the last one was deleted,
    // so it is still valid.
    SaveUserProfiles(std::move(changed), selectedIndex);
}

void ProfileListPage::SaveProfile(const ProductionProfile& profile)
{
    if (profile.name.empty()) {
        AfxMessageBox(IDS_NAME_NEEDED);
        return;
    }
    ProductionProfiles changed = own;
    // The search covers all rows, so it also finds names that can't be used. With 3 built-in and 2
    // own profiles, a match in row 4 replaces own[1]. Row 1 wraps around and row 5, "Customize",
    // gives 2, so both are refused. A new name gets index 2, the place where push_back puts it,
    // and is selected in row 5.
    const int row = FindListItem(list, profile.name, true);
    const size_t index = row < 0 ? own.size() : row - builtIn.size();
    if (row < 0)
        changed.push_back(profile);
    else if (index < own.size())
        changed[index] = profile;
    else {
        AfxMessageBox("This name belongs to a built-in profile. Please choose another one.");
        return;
    }
    SaveUserProfiles(std::move(changed), int(builtIn.size() + index));
}

// Writes the file first. If that fails, the profiles in memory and the list still match the old
// file.
void ProfileListPage::SaveUserProfiles(ProductionProfiles changed, int selectedRow)
{
    if (!WriteUserProfiles(changed)) {
        AfxMessageBox(IDS_IT_FAILED);
        return;
    }
    // Must precede FillList, which reads the rows from it.
    own = std::move(changed);
    FillList(selectedRow);
    AfxMessageBox(IDS_IT_IS_OK);
}
