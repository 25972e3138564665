// The page for captions. It adds, removes and times them, opens the dialogs for their text and style, and
// imports and exports them.
#pragma once

#include "editor/dialogs/captions/captiontiming.h"
#include "editor/panels/recordlistpage.h"

class CaptionsPanel : public RecordListPage
{
public:
    explicit CaptionsPanel(PageHost& host);

private:
    CString CellText(int row, int column) const override;

    int64_t UsualDuration() const;
    CaptionItem NewCaption() const;
    bool MayAdd() const;
    void AddCaption();
    void AddCaptionInOrder();
    void DeleteAll();
    void EditSelected();
    void EditStyle(int row);

    void SetStartTime();
    void RemoveStartTime();
    void RemoveAllStartTimes();
    void SetDuration();
    void BatchSetTime();
    int ApplyWithinClips(const CaptionTiming& timing, std::vector<CaptionItem>& changed) const;

    void ImportCaptions();
    void AddRead(std::vector<CaptionItem> added); // from a file
    void ExportCaptions();

    const std::vector<CaptionItem>& captions; // of the project
};
