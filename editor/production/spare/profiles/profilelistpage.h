// The older wizard's first page: the built-in profiles, the user's own, and "Customize".
#pragma once

#include "editor/production/spare/profiles/profilefiles.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class ProfileListPage : public SkinDialog
{
public:
    ProfileListPage();

    bool IsBuiltInChosen() const { return selectedIndex < int(builtIn.size()); }
    // Adds the profile to the user's, or replaces the one of its name, and tells the user how that went.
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
    int selectedIndex = 0; // the row shown last: a click below the rows leaves none selected
};
