// A small window with a column of buttons. Each button sends a command to another window and closes the list.
// A click outside or Esc closes it without a command.
#pragma once

#include "framework/dialog.h"

class CommandListPopup : public CDialog
{
public:
    explicit CommandListPopup(HWND parent = nullptr);

    struct Entry
    {
        CString text;
        int command;
    };
    // The owner sets these before it calls DoModal.
    std::vector<Entry> entries;
    HWND target = nullptr;
    CPoint position; // in screen coordinates

protected:
    virtual void SendToTarget(int command) { SendMessageW(target, WM_COMMAND, command, 0); }

private:
    bool OnInitDialog() override;
    void OnOK() override {} // Enter doesn't close it.
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return DLGC_WANTARROWS; }
    LRESULT OnShowWindow(WPARAM wParam, LPARAM);
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    CRect ButtonRect(int index) const;
    int ButtonAt(CPoint point) const;
    void Mark(int index);
    void Choose(int index);

    CPoint mouse;
    int marked = -1; // highlighted by the mouse or the arrow keys
};
