// The project's cursor effects. Each says how the cursor of recordings is drawn until the next one begins.
#pragma once

#include "editor/panels/recordlistpage.h"

class CursorEffectsPanel : public RecordListPage
{
public:
    explicit CursorEffectsPanel(PageHost& host);

private:
    CString CellText(int row, int column) const override;
    void AddEffect();
    void EditSelected();
    void DeleteAll();
};
