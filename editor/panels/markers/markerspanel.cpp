/*
 * Lists the project's markers as rows and turns the commands on them into changes of the project
 * or into splits of clips. The constructor describes the list to the base class and binds the
 * commands, and CellText supplies the text of the cells. A row number is also the index into
 * markers, which refers to the project's own records and is read-only here. Edits therefore go
 * through project.Change, with the row as the link between the list and the record.
 */
#include "editor/panels/markers/markerspanel.h"

#include "editor/dialogs/markers/markerpropertiesdialog.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "framework/app.h"

MarkersPanel::MarkersPanel(PageHost& host)
    : RecordListPage(IDD_MARKERS, host, "Markers",
                     {.kind = ElementKind::Marker,
                      .columns = {{LoadText(IDS_COLUMN_NAME), 200},
                                  {LoadText(IDS_COLUMN_START_TIME), 100},
                                  {LoadText(IDS_COLUMN_MEMO), 100}},
                      .menuId = IDR_MARKER_MENU,
                      .openCommand = ID_PROPERTIES,
                      .deleteCommand = ID_DELETE_MARKER,
                      .selectsSeveral = true,
                      .hintPicture = IDB_MARKERS_TILE,
                      .hint = "Mark the moments that you want to find again.\n\n"
                              "Move the play-head there and click \"Add\"."}),
      markers(project.Content().markers)
{
    MenuButton(IDR_MARKER_MENU, IDS_TIP_MARKER_MENU);
    Tool(ID_ADD_MARKER_ROW, IDB_ADD, "Add", "Add a marker at the play-head");
    Tool(ID_PROPERTIES, IDB_EDIT, "Properties", "Name and memo of the marker");
    Tool(ID_SPLIT_ALL_BY_SELECTED, IDB_SPLIT, "Split", "Split all tracks at the selected markers");
    Tool(ID_DELETE_MARKER, IDB_REMOVE, "Delete", "Delete the marker");

    OnCommand(ID_ADD_MARKER_ROW, &MarkersPanel::AddMarker);
    OnCommand(ID_DELETE_MARKER, &MarkersPanel::DeleteSelected);
    OnCommand(ID_DELETE_ALL_MARKERS, &MarkersPanel::RemoveAllMarkers);
    OnCommand(ID_PROPERTIES, &MarkersPanel::RenameMarker);
    OnCommand(ID_GO_TO_MARKER, &MarkersPanel::GoToCurrentMarker);
    // Split needs the id to tell the four commands apart, so each is bound as a range of one. That
    // way the ids don't have to be consecutive.
    for (const int id :
         {ID_SPLIT_TRACK_BY_SELECTED, ID_SPLIT_TRACK_BY_ALL, ID_SPLIT_ALL_BY_SELECTED, ID_SPLIT_ALL_BY_ALL})
        OnCommandRange(id, id, &MarkersPanel::Split);
}

CString MarkersPanel::CellText(int row, int column) const
{
    // Start times are kept in milliseconds but shown in seconds, so 12340 becomes "12.34".
    // Dividing by 1000.0 rather than 1000 keeps the fraction.
    const MarkerItem& marker = markers[row];
    return column == 0 ? marker.name : column == 1 ? Format("%.2f", marker.startMs / 1000.0) : marker.note;
}

void MarkersPanel::RemoveAllMarkers()
{
    project.Change([](ProjectContent& content) { content.markers.clear(); });
}

void MarkersPanel::RenameMarker()
{
    const int row = RowToChange();
    if (row < 0) return;
    // The project's record is replaced only after OK, so cancelling leaves it as it was.
    MarkerPropertiesDialog dialog(*this, markers[row]);
    if (dialog.DoModal() == IDOK)
        project.Change([&](ProjectContent& content) { content.markers[row] = dialog.marker; });
}

void MarkersPanel::GoToCurrentMarker()
{
    if (RequireSelection(list.Selected(), markers.size()))
        project.GoToStartOf({ElementKind::Marker, list.Selected()});
}

// Splits at all markers on all tracks in a single undo step.
void MarkersPanel::Split(int command)
{
    // The command carries two independent choices. ID_SPLIT_TRACK_BY_ALL, for example, gives
    // allTracks = false and allMarkers = true.
    const bool allTracks = command == ID_SPLIT_ALL_BY_SELECTED || command == ID_SPLIT_ALL_BY_ALL;
    const bool allMarkers = command == ID_SPLIT_TRACK_BY_ALL || command == ID_SPLIT_ALL_BY_ALL;
    if (!allMarkers && !RequireSelection(list.Selected(), markers.size())) return;
    const Track* const current = project.GetCurrentTrack();
    if (!allTracks && (!current || current->items.empty())) {
        AfxMessageBox(IDS_SELECT_VIDEO_OR_AUDIO);
        return;
    }
    // A null track gets past the check above only if allTracks is true, and then this condition
    // stops before it dereferences the pointer.
    if (!allTracks && current->locked) {
        AfxMessageBox(IDS_TRACK_IS_LOCKED);
        return;
    }
    // Collects all times first, because SplitAt must get them in one call to make one undo step.
    // If only the second of two markers at 1000 and 4000 ms is selected, the list is {4000}. The
    // track index -1 stands for all tracks.
    std::vector<int64_t> times;
    for (int row = 0; row < int(markers.size()); ++row)
        if (allMarkers || IsItemSelected(list, row)) times.push_back(markers[row].startMs);
    if (!project.SplitAt(allTracks ? -1 : project.CurrentTrackIndex(), times))
        AfxMessageBox("Nothing was split: no marker is inside a clip, or the clip's track is locked.");
}
