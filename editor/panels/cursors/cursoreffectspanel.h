// The page for cursor effects. Each sets the look of the cursor in recordings until the next one starts.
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

    bool hasToldOfFilms = false; // that effects can't change their cursor
};
