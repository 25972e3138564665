/*
 * Runs the list in which the files to merge are collected and put in order. The caller fills
 * `files` before the dialog opens, OnInitDialog copies them into rows, and from then on the rows
 * alone hold the current state until OnOK reads them back. After a cancel, `files` therefore still
 * has its former content.
 */
#include "recorder/tools/cutting/filelistdialog.h"

#include "common/files/filedialogs.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/tools/resource.h"
#include "skin/lists/listrows.h"

FileListDialog::FileListDialog(HWND parent, const CString& pattern)
    : SkinDialog(IDD_FILE_LIST, parent), pattern(pattern)
{
    title = LoadText(IDS_TITLE_MERGE);
    upButton.glyph = FlatButton::ArrowUp;
    downButton.glyph = FlatButton::ArrowDown;
    upButton.stepsTwice = downButton.stepsTwice = true;
    Control(IDC_FILE_LIST, list);
    Control(IDC_FILE_UP, upButton);
    Control(IDC_FILE_DOWN, downButton);
    OnCommand(IDC_ADD_FILES, &FileListDialog::Add);
    OnCommand(IDC_REMOVE_FILE, &FileListDialog::Remove);
    OnCommand(IDC_FILE_UP, &FileListDialog::MoveUp);
    OnCommand(IDC_FILE_DOWN, &FileListDialog::MoveDown);
}

bool FileListDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    list.AddColumn(LoadText(IDS_COLUMN_FILE), list.ClientRect().Width());
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    AddToList(files);
    return true;
}

void FileListDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

void FileListDialog::Add()
{
    AddToList(ChooseOpenFiles(*this, {{pattern, pattern}}));
}

// The files may come from several folders. Those that are already in the list keep their places. But a file
// that is chosen alone is meant, for example a logo for both ends of the film.
void FileListDialog::AddToList(const CStringArray& paths)
{
    // This copy doesn't grow during the loop, so only rows from before the call count as present.
    // When the list opens again with a logo, a film and the same logo, both logos come back.
    const CStringArray present = ListedFiles();
    for (const CString& path : paths)
        if (paths.size() == 1 || std::ranges::find(present, path) == present.end()) list.AddRow({path});
    // The former count is the row of the first new file: after 3 rows, that is row 3. If nothing
    // was added, the selection stays.
    if (list.Count() > int(present.size())) SelectListRow(int(present.size()), list);
}

CStringArray FileListDialog::ListedFiles() const
{
    CStringArray paths;
    for (int row = 0; row < list.Count(); ++row) paths.push_back(list.CellText(row, 0));
    return paths;
}

void FileListDialog::Remove()
{
    if (list.Selected() < 0) {
        AfxMessageBox(IDS_SELECT_AN_ITEM);
        return;
    }
    list.RemoveRow(list.Selected());
    if (list.Count()) SelectListRow(0, list);
}

void FileListDialog::MoveUp()
{
    MoveSelectedRowUp(list);
}

void FileListDialog::MoveDown()
{
    MoveSelectedRowDown(list);
}

void FileListDialog::OnOK()
{
    // Returns without EndDialog, so the dialog stays open and more files can be added.
    if (list.Count() < 2) {
        AfxMessageBox(IDS_TWO_FILES_NEEDED);
        return;
    }
    files = ListedFiles();
    EndDialog(IDOK);
}
