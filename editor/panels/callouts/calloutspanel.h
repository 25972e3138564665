// The page for callouts. It adds and removes them, and changes their shape, look, text and duration. They are
// moved and resized in the preview and on the timeline.
#pragma once

#include "editor/effects/libraries.h"
#include "editor/panels/recordlistpage.h"

class CalloutsPanel : public RecordListPage
{
public:
    explicit CalloutsPanel(PageHost& host);

private:
    CString CellText(int row, int column) const override;
    bool IsLive(int command) const override;
    void PrepareMenu(HMENU menu) const override;
    void ShowToolMenu(int tool);

    void AddCallout();
    CString MakeDefaultName(const CalloutShape& shape, int64_t startMs) const;
    void DeleteAllCallouts();

    void OnCalloutCommand(int command);
    void ChangeLook(int command, CalloutItem& callout) const;
    void SelectShape(int row);
    void EditByShape(int row);
    void EditProperties(int row);
    void Preview(int row, const CalloutItem& callout);
    void Store(int row, const CalloutItem& callout);

    const std::vector<CalloutItem>& callouts; // of the project
    const std::vector<CalloutShape>& shapes;
    int currentShape = 0; // for new callouts
};
