// A dialog that edits its own copy of a record, and says so at every change: its owner shows that in the
// preview.
#pragma once

#include "editor/dialogs/pictures/besidepreview.h"
#include "framework/resources.h"
#include "skin/skindialog.h"

template<class Record>
class LiveDialog : public SkinDialog
{
public:
    Record record;
    std::function<void()> onChange;

protected:
    LiveDialog(int templateId, HWND parent, Record record)
        : SkinDialog(templateId, parent), record(std::move(record))
    {
    }

    bool OnInitDialog() override
    {
        SkinDialog::OnInitDialog();
        PlaceBesidePreview(*this);
        return true;
    }
    void Changed() const
    {
        if (onChange) onChange();
    }
};
