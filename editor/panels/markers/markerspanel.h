// The page for markers, which mark positions in the project and can be used to split clips.
#pragma once

#include "editor/panels/recordlistpage.h"

class MarkersPanel : public RecordListPage
{
public:
    explicit MarkersPanel(PageHost& host);

private:
    CString CellText(int row, int column) const override;
    void AddMarker() { FocusRow(project.AddMarkerAtPosition()); }
    void RemoveAllMarkers();
    void RenameMarker();
    void GoToCurrentMarker();
    void Split(int command);

    const std::vector<MarkerItem>& markers;
};
