// The base of dialogs that edit a copy of a record and notify their owner of every change. The owner shows it
// in the preview.
#pragma once

#include "editor/dialogs/pictures/besidepreview.h"
#include "framework/resources.h"
#include "skin/typingdialog.h"

template<class Record>
class LiveDialog : public TypingDialog
{
public:
    Record record;
    std::function<void()> onChange;

protected:
    LiveDialog(int templateId, HWND parent, Record record)
        : TypingDialog(templateId, parent), record(std::move(record))
    {
    }

    bool OnInitDialog() override
    {
        TypingDialog::OnInitDialog();
        PlaceBesidePreview(*this);
        return true;
    }
    void Changed() const
    {
        if (onChange) onChange();
    }
};
