#include "framework/controls.h"

#include <cstring>

#include "framework/wide.h"

int CComboBox::Add(std::string_view text)
{
    return int(Send(CB_ADDSTRING, 0, LPARAM(Wide(text).c_str())));
}

CString CComboBox::EntryText(int index) const
{
    const LRESULT length = Send(CB_GETLBTEXTLEN, index);
    if (length == CB_ERR) return {};
    std::wstring text(length + 1, L'\0');
    text.resize(Send(CB_GETLBTEXT, index, LPARAM(text.data())));
    return Narrow(text);
}

int CListBox::Add(std::string_view text)
{
    return int(Send(LB_ADDSTRING, 0, LPARAM(Wide(text).c_str())));
}

int CListCtrl::InsertColumn(int index, std::string_view title, int format, int width, int subItem)
{
    std::wstring wide = Wide(title);
    LVCOLUMNW column{};
    column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT | LVCF_SUBITEM;
    column.pszText = wide.data();
    column.cx = width;
    column.fmt = format;
    column.iSubItem = subItem < 0 ? index : subItem;
    return int(Send(LVM_INSERTCOLUMNW, index, LPARAM(&column)));
}

int CListCtrl::InsertRow(int row, const CStringArray& texts, LPARAM data, int image)
{
    std::wstring wide = Wide(texts.empty() ? std::string_view() : texts[0]);
    LVITEMW item{};
    item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_IMAGE;
    item.iItem = row;
    item.iImage = image;
    item.lParam = data;
    item.pszText = wide.data();
    const int inserted = int(Send(LVM_INSERTITEMW, 0, LPARAM(&item)));
    for (size_t column = 1; column < texts.size(); ++column)
        SetCellText(inserted, int(column), texts[column]);
    return inserted;
}

CString CListCtrl::CellText(int row, int column) const
{
    std::wstring text(256, L'\0');
    for (;;) {
        LVITEMW item{};
        item.iSubItem = column;
        item.pszText = text.data();
        item.cchTextMax = int(text.size());
        const size_t length = Send(LVM_GETITEMTEXTW, row, LPARAM(&item));
        // The control truncates the text if the buffer is too small.
        if (length + 1 < text.size()) return Narrow({item.pszText, length});
        text.resize(text.size() * 4);
    }
}

void CListCtrl::SetCellText(int row, int column, std::string_view text)
{
    std::wstring wide = Wide(text);
    LVITEMW item{};
    item.iSubItem = column;
    item.pszText = wide.data();
    Send(LVM_SETITEMTEXTW, row, LPARAM(&item));
}

LPARAM CListCtrl::RowData(int row) const
{
    LVITEMW item{};
    item.mask = LVIF_PARAM;
    item.iItem = row;
    Send(LVM_GETITEMW, 0, LPARAM(&item));
    return item.lParam;
}

void CListCtrl::SetRowData(int row, LPARAM data)
{
    LVITEMW item{};
    item.mask = LVIF_PARAM;
    item.iItem = row;
    item.lParam = data;
    Send(LVM_SETITEMW, 0, LPARAM(&item));
}

void CListCtrl::Select(int row, bool selected)
{
    LVITEMW item{};
    item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    item.state = selected ? item.stateMask : 0;
    Send(LVM_SETITEMSTATE, row, LPARAM(&item));
}

CRect CListCtrl::RowRect(int row, int part) const
{
    CRect rect(part, 0, 0, 0);
    return Send(LVM_GETITEMRECT, row, LPARAM(&rect)) ? rect : CRect();
}

HTREEITEM CTreeCtrl::Add(std::string_view text, HTREEITEM parentItem, LPARAM data, HTREEITEM after)
{
    std::wstring wide = Wide(text);
    TVINSERTSTRUCTW insert{};
    insert.hParent = parentItem;
    insert.hInsertAfter = after;
    insert.item.mask = TVIF_TEXT | TVIF_PARAM;
    insert.item.pszText = wide.data();
    insert.item.lParam = data;
    return HTREEITEM(Send(TVM_INSERTITEMW, 0, LPARAM(&insert)));
}

CString CTreeCtrl::ItemText(HTREEITEM treeItem) const
{
    std::wstring text(1024, L'\0');
    TVITEMW item{};
    item.mask = TVIF_TEXT;
    item.hItem = treeItem;
    item.pszText = text.data();
    item.cchTextMax = int(text.size());
    return Send(TVM_GETITEMW, 0, LPARAM(&item)) ? Narrow(item.pszText) : CString();
}

void CTreeCtrl::SetItemText(HTREEITEM treeItem, std::string_view text)
{
    std::wstring wide = Wide(text);
    TVITEMW item{};
    item.mask = TVIF_TEXT;
    item.hItem = treeItem;
    item.pszText = wide.data();
    Send(TVM_SETITEMW, 0, LPARAM(&item));
}

LPARAM CTreeCtrl::ItemData(HTREEITEM treeItem) const
{
    TVITEMW item{};
    item.mask = TVIF_PARAM;
    item.hItem = treeItem;
    Send(TVM_GETITEMW, 0, LPARAM(&item));
    return item.lParam;
}

void CTreeCtrl::SetItemData(HTREEITEM treeItem, LPARAM data)
{
    TVITEMW item{};
    item.mask = TVIF_PARAM;
    item.hItem = treeItem;
    item.lParam = data;
    Send(TVM_SETITEMW, 0, LPARAM(&item));
}

CRect CTreeCtrl::ItemRect(HTREEITEM item, bool textOnly) const
{
    CRect rect;
    std::memcpy(static_cast<RECT*>(&rect), &item,
                sizeof item); // the control reads the item where it writes the rectangle
    return Send(TVM_GETITEMRECT, textOnly, LPARAM(&rect)) ? rect : CRect();
}

void CSliderCtrl::SetRange(int low, int high)
{
    Send(TBM_SETRANGEMIN, FALSE, low);
    Send(TBM_SETRANGEMAX, TRUE, high);
}

int CTabCtrl::Add(std::string_view title)
{
    std::wstring wide = Wide(title);
    TCITEMW item{};
    item.mask = TCIF_TEXT;
    item.pszText = wide.data();
    return int(Send(TCM_INSERTITEMW, Send(TCM_GETITEMCOUNT), LPARAM(&item)));
}

SYSTEMTIME CDateTimeCtrl::Time() const
{
    SYSTEMTIME time{};
    Send(DTM_GETSYSTEMTIME, 0, LPARAM(&time));
    return time;
}

bool CToolTipCtrl::CreateFor(HWND owner)
{
    return Create(
        {.className = TOOLTIPS_CLASSW, .style = WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX, .parent = owner});
}

void CToolTipCtrl::SetTip(HWND control, std::string_view text)
{
    std::wstring wide = Wide(text);
    TOOLINFOW tool{};
    tool.cbSize = sizeof tool;
    tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
    tool.hwnd = GetParent(control);
    tool.uId = UINT_PTR(control);
    tool.lpszText = wide.data();
    TOOLINFOW known = tool;
    known.lpszText = nullptr;
    const bool isKnown = Send(TTM_GETTOOLINFOW, 0, LPARAM(&known));
    Send(isKnown ? TTM_UPDATETIPTEXTW : TTM_ADDTOOLW, 0, LPARAM(&tool));
}
