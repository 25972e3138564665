// A small window with a column of buttons, each of which sends a command to another window and closes the
// list. A press outside or Esc closes it without a command.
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
    // The owner fills these before DoModal.
    std::vector<Entry> entries;
    HWND target = nullptr;
    CPoint position; // on the screen

protected:
    virtual void SendToTarget(int command) { SendMessageW(target, WM_COMMAND, command, 0); }

private:
    bool OnInitDialog() override;
    void OnOK() override {} // Enter does not close it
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
    int marked = -1; // under the mouse, or reached with the arrow keys
};
