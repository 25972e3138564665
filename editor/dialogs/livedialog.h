// The base of dialogs that edit a copy of a record and notify their owner of every change. The owner shows it
// in the preview.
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
