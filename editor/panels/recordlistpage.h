// A page whose rows are the project's records of one kind. The list holds no texts: row n is record n, and
// the selected row is the project's selection, so page, timeline and preview cannot disagree.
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
        int width; // in unscaled pixels; the last column gets all that is left, when that is more
    };
    struct Layout
    {
        ElementKind kind;
        std::vector<Column> columns;
        int menuId;                     // of a right click
        int openCommand, deleteCommand; // a double click or Enter, and the Del key
        bool selectsSeveral = false;
        int hintPicture; // with the hint, in place of an empty list
        CString hint;
    };
    RecordListPage(int templateId, PageHost& host, const CString& name, Layout layout);

    virtual CString CellText(int row, int column) const = 0;

    // These tell the user why not: the records' track is locked, or no row is selected (-1).
    bool MayChange() const { return MayChangeRecords(layout.kind); }
    int RowToChange() const;
    void DeleteSelected();
    // For a row that was just made: the keys go on from there.
    void FocusRow(int row);

    // The preview shows the dialog's record while it is open; OK makes that one step of the history.
    // Anything else takes back all that was not committed, and gives false.
    template<class Record>
    bool EditLive(LiveDialog<Record>&& dialog, std::vector<Record> ProjectContent::*records, int row)
    {
        return RunWithPreview(project, dialog, [&] {
            project.Preview([&](ProjectContent& content) { (content.*records)[row] = dialog.record; });
        });
    }
    // Moves the play-head to the record unless it shows already: the user would change it blindly.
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
    void TakeSelection();
    void OnListClick();
    void OnListKey();
    void OnListDoubleClick();
    LRESULT OnContextMenu(WPARAM window, LPARAM lParam);

    const Layout layout;
    const ImagePtr hintPicture;
};
