// The base of pages that list the project's records of one kind. The list stores no texts: row n shows record
// n, and the selected row is the project's selection. So the page always matches the timeline and the
// preview.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "editor/panels/taskpage.h"
#include "editor/project/liveedit.h"
#include "skin/lists/skinlistctrl.h"

class RecordListPage : public TaskPage
{
protected:
    struct Column
    {
        CString title;
        int width; // pixels at 100% scaling; the last column fills the remaining width
    };
    struct Layout
    {
        ElementKind kind;
        std::vector<Column> columns;
        int menuId;                     // of the context menu
        int openCommand, deleteCommand; // for a double click or Enter, and for Del
        bool selectsSeveral = false;
        int hintPicture; // shown with the hint if the list is empty
        CString hint;
    };
    RecordListPage(int templateId, PageHost& host, const CString& name, Layout layout);

    virtual CString CellText(int row, int column) const = 0;

    // Tells the user and returns false if the track is locked.
    bool MayChange() const { return MayChangeRecords(layout.kind); }
    // Returns the selected row. If there is none, or the track is locked, tells the user and returns -1.
    int RowToChange() const;
    // Deletes all selected rows, or tells the user why that isn't possible.
    void DeleteSelected();
    // Moves the keyboard focus to a new row.
    void FocusRow(int row);

    // Shows the dialog's record in the preview while it is open. OK adds one step to the undo history.
    // Otherwise, all uncommitted changes are reverted and the result is false.
    template<class Record>
    bool EditLive(LiveDialog<Record>&& dialog, std::vector<Record> ProjectContent::*records, int row)
    {
        return RunWithPreview(project, dialog, [&] {
            project.Preview([&](ProjectContent& content) { (content.*records)[row] = dialog.record; });
        });
    }
    // Moves the play position to the record unless it is already visible, so that the user sees the changes.
    void BringIntoView(int row);

    SkinGridList list;

private:
    bool OnInitDialog() override;
    void Arrange(const CRect& content) override;
    void Refill(unsigned parts, bool replaced) override;
    void OnPaint(const CDC& dc) override;
    bool PreTranslateMessage(MSG& message) override;
    LRESULT OnCellText(const NMLVDISPINFOW& request);
    void FollowSelection();
    void OnSelectionChanged();
    void TakeSelection();
    void OnListClick();
    void OnListKey();
    void OnListDoubleClick();
    LRESULT OnContextMenu(WPARAM window, LPARAM lParam);

    const Layout layout;
    const ImagePtr hintPicture;
    bool isTakingSelection = false; // The page itself is changing the project's selection.
};
