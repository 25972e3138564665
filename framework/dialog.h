// A dialog from a template: modal, modeless or a child of another window. The constructor names the controls
// that have objects and the members that stand in controls.
#pragma once

#include <cmath>
#include <variant>

#include "framework/wnd.h"

class CDialog : public CWnd
{
public:
    explicit CDialog(int templateId, HWND parent = nullptr) : templateId(templateId), parent(parent) {}

    // Runs the dialog over its parent, or over the program's window when it has none, and returns what
    // EndDialog got.
    int DoModal();
    // Makes the window and returns at once. A template of a child becomes part of its parent.
    bool Create() { return CreateFrom(0, 0); }
    bool Create(HWND newParent)
    {
        parent = newParent;
        return Create();
    }
    void EndDialog(int result);

    // Copies between the members and their controls. Saving says no, and tells the user, where a number is
    // none or too small or large.
    bool UpdateData(bool save);

protected:
    // An object for a control of the template.
    void Control(int id, CWnd& control) { controls.push_back({id, &control}); }
    // A member that a control shows: text or a number in an edit box, a yes or no in a check box.
    using Member = std::variant<CString*, int*, double*, bool*>;
    void Field(int id, Member member) { fields.push_back({id, member}); }
    // A number that must lie between two others.
    void Field(int id, Member number, double low, double high) { fields.push_back({id, number, low, high}); }
    // The selected entry of a combo box or list, or the checked one of a group of radio buttons; -1 is none.
    void Choice(int id, int& index) { fields.push_back({.id = id, .member = &index, .choice = true}); }

    // The controls and members are in place. False when the focus was set here. A first WM_SIZE follows.
    virtual bool OnInitDialog() { return true; }
    virtual void OnOK();
    virtual void OnCancel();

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // A modal dialog that is not shown by itself, such as one whose window is another one.
    bool startHidden = false;

private:
    struct Bound
    {
        int id;
        CWnd* control;
    };
    struct Exchange
    {
        int id;
        Member member;
        double low = -HUGE_VAL, high = HUGE_VAL;
        bool choice = false;
    };

    bool CreateFrom(DWORD removeStyle, DWORD addStyle);
    bool Initialize();
    static void FollowModalDialogs(HWND top);
    void FillLists();
    void ShowMember(const Exchange& field);
    bool SaveMember(const Exchange& field);
    static INT_PTR CALLBACK DialogProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    int templateId;
    HWND parent;
    std::vector<Bound> controls;
    std::vector<Exchange> fields;
    bool modal = false;
    bool ended = false;
    int result = 0;
};
