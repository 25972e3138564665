// The first page of the older wizard: the built-in profiles, the user's own ones, and "Customize".
#pragma once

#include "spare/editor/production/profiles/profilefiles.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class ProfileListPage : public SkinDialog
{
public:
    ProfileListPage();

    bool IsBuiltInChosen() const { return selectedIndex < int(builtIn.size()); }
    // Adds the profile to the user's ones or replaces the one with the same name, and shows the result.
    void SaveProfile(const ProductionProfile& profile);

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void FillList(int selectedRow);
    void ShowProfileInfo();
    void OnDelete();
    void SaveUserProfiles(ProductionProfiles changed, int selectedRow);

    const ProductionProfiles builtIn = ReadBuiltInProfiles();
    ProductionProfiles own = ReadUserProfiles();
    const std::vector<ProfileFormat> formats = ReadProfileFormats();
    SkinGridList list;
    int selectedIndex = 0; // the last selected row, because clicking below the rows deselects all
};
