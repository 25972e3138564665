// Shows fields for texts about the project and its author. They are not stored.
#pragma once

#include "skin/skindialog.h"

class ProjectInfoDialog : public SkinDialog
{
public:
    explicit ProjectInfoDialog(HWND parent = nullptr);

    struct ProjectInfo
    {
        CString name, title, type, creationTime, keyWords, description;
        CString creator, partner, publisher, phone, email, webSite, copyrights, others;
    } info;
};
