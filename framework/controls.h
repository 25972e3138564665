// Wraps the standard controls of Windows. The skinned controls derive from these classes.
#pragma once

#include <windows.h>
#include <commctrl.h>

#include "framework/wnd.h"

class CButton : public CWnd
{
public:
    bool IsChecked() const { return Send(BM_GETCHECK) == BST_CHECKED; }
    void Check(bool checked) { Send(BM_SETCHECK, checked ? BST_CHECKED : BST_UNCHECKED); }
};

class CStatic : public CWnd
{
};

// Wraps a combo box. The list box is similar.
class CComboBox : public CWnd
{
public:
    int Add(std::string_view text);
    void Clear() { Send(CB_RESETCONTENT); }
    int Count() const { return int(Send(CB_GETCOUNT)); }
    int Selected() const { return int(Send(CB_GETCURSEL)); }
    void Select(int index) { Send(CB_SETCURSEL, index); }
    CString EntryText(int index) const;
};

class CListBox : public CWnd
{
public:
    int Add(std::string_view text);
    void Clear() { Send(LB_RESETCONTENT); }
    int Count() const { return int(Send(LB_GETCOUNT)); }
    int Selected() const { return int(Send(LB_GETCURSEL)); }
    void Select(int index) { Send(LB_SETCURSEL, index); }
};

// While an object of this class exists, a list or tree is not repainted. It is repainted once at the end.
class RedrawPause
{
public:
    explicit RedrawPause(const CWnd& control) : control(control) { control.Send(WM_SETREDRAW, FALSE); }
    RedrawPause(const RedrawPause&) = delete;
    ~RedrawPause()
    {
        control.Send(WM_SETREDRAW, TRUE);
        InvalidateRect(control, nullptr, FALSE);
    }

private:
    const CWnd& control;
};

// Wraps a list view with rows and columns.
class CListCtrl : public CWnd
{
public:
    void AddColumn(std::string_view title, int width, int format = LVCFMT_LEFT)
    {
        InsertColumn(ColumnCount(), title, format, width);
    }
    // Without a subitem, the column shows the texts of its own index.
    int InsertColumn(int index, std::string_view title, int format, int width, int subItem = -1);
    // Adds a row with the texts of its columns and returns its index.
    int AddRow(const CStringArray& texts, LPARAM data = 0, int image = 0)
    {
        return InsertRow(Count(), texts, data, image);
    }
    int InsertRow(int row, const CStringArray& texts, LPARAM data = 0, int image = 0);
    CString CellText(int row, int column) const;
    void SetCellText(int row, int column, std::string_view text);
    int Count() const { return int(Send(LVM_GETITEMCOUNT)); }
    int ColumnCount() const { return int(SendMessageW(Header(), HDM_GETITEMCOUNT, 0, 0)); }
    HWND Header() const { return HWND(Send(LVM_GETHEADER)); }
    void Clear() { Send(LVM_DELETEALLITEMS); }
    void RemoveRow(int row) { Send(LVM_DELETEITEM, row); }
    // Returns the first selected row after `after`, or -1.
    int Selected(int after = -1) const { return int(Send(LVM_GETNEXTITEM, after, LVNI_SELECTED)); }
    void Select(int row, bool selected = true);
    CRect RowRect(int row, int part = LVIR_BOUNDS) const;

    // Only tests and unused code call these.

    bool DeleteColumn(int index) { return Send(LVM_DELETECOLUMN, index); }
    LPARAM RowData(int row) const;
    void SetRowData(int row, LPARAM data);
};

class CTreeCtrl : public CWnd
{
public:
    HTREEITEM Add(std::string_view text, HTREEITEM parentItem = TVI_ROOT, LPARAM data = 0,
                  HTREEITEM after = TVI_LAST);
    void SetItemText(HTREEITEM item, std::string_view text);
    LPARAM ItemData(HTREEITEM item) const;
    void SetItemData(HTREEITEM item, LPARAM data);
    HTREEITEM Next(HTREEITEM item, UINT relation) const
    {
        return HTREEITEM(Send(TVM_GETNEXTITEM, relation, LPARAM(item)));
    }
    HTREEITEM Selected() const { return Next(nullptr, TVGN_CARET); }
    // Returns an empty rectangle for an item that isn't visible.
    CRect ItemRect(HTREEITEM item, bool textOnly) const;
    void Remove(HTREEITEM item) { Send(TVM_DELETEITEM, 0, LPARAM(item)); }

    // Only tests and unused code call this.

    CString ItemText(HTREEITEM item) const;
};

class CSliderCtrl : public CWnd
{
public:
    void SetRange(int low, int high);
    int Position() const { return int(Send(TBM_GETPOS)); }
    void SetPosition(int position) { Send(TBM_SETPOS, TRUE, position); }
};

class CTabCtrl : public CWnd
{
public:
    int Add(std::string_view title);
    int Selected() const { return int(Send(TCM_GETCURSEL)); }
    void Select(int index) { Send(TCM_SETCURSEL, index); }
};

// Wraps a date and time picker, which uses the user's own format.
class CDateTimeCtrl : public CWnd
{
public:
    SYSTEMTIME Time() const;
    void SetTime(const SYSTEMTIME& time) { Send(DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&time)); }
};

class CProgressCtrl : public CWnd
{
public:
    void SetPosition(int position) { Send(PBM_SETPOS, position); }
};

class CHeaderCtrl : public CWnd
{
};

// Shows tooltips for the controls of a window.
class CToolTipCtrl : public CWnd
{
public:
    bool CreateFor(HWND owner);
    // Sets the tooltip of a control of the owner, or changes it.
    void SetTip(HWND control, std::string_view text);
};
