// The older wizard. It stores options in prodconfig.dat and in named profiles, but produces nothing. No
// command opens it.
#pragma once

#include <array>

#include "spare/editor/production/profiles/optionpages.h"
#include "spare/editor/production/profiles/profilelistpage.h"

class ProductionWizardDialog : public SkinDialog
{
public:
    explicit ProductionWizardDialog(HWND parent = nullptr);

private:
    static constexpr int LastPage = 3;

    bool OnInitDialog() override;
    void ShowPage(int index);
    // Skips the middle pages for a built-in profile, because they don't apply to it.
    void OnNext() { ShowPage(profileListPage.IsBuiltInChosen() ? LastPage : currentPage + 1); }
    void OnPrev() { ShowPage(profileListPage.IsBuiltInChosen() ? 0 : currentPage - 1); }
    void OnOK() override { currentPage == LastPage ? OnComplete() : OnNext(); }
    void OnComplete();
    void OnSave();
    bool SaveAllPages();
    void SaveAsProfile();

    ProfileListPage profileListPage;
    EditConfigPage editConfigPage;
    OthersPage othersPage;
    SaveAsPage saveAsPage;
    const std::array<CDialog*, LastPage + 1> pages{&profileListPage, &editConfigPage, &othersPage,
                                                   &saveAsPage};
    int currentPage = 0;
};
