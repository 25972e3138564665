// The base of all dialogs from a template. They can be modal, modeless or part of another window. The
// constructor binds the controls of the template to objects and members.
#pragma once

#include <cmath>
#include <variant>

#include "framework/wnd.h"

// Answered by controls in which the user chooses a colour. It is returned or passed in wParam.
constexpr UINT UWM_GET_COLOR = WM_USER + 1007, UWM_SET_COLOR = WM_USER + 1008;

class CDialog : public CWnd
{
public:
    explicit CDialog(int templateId, HWND parent = nullptr) : templateId(templateId), parent(parent) {}

    // Shows the dialog over its parent, or over the program's window if it has none, and returns the value
    // that was passed to EndDialog.
    int DoModal();
    // Creates the window and returns at once. A template with the child style becomes part of its parent.
    bool Create() { return CreateFrom(0, 0); }
    bool Create(HWND newParent)
    {
        parent = newParent;
        return Create();
    }
    void EndDialog(int result);

    // Copies the controls to the members if `save` is true, and the members to the controls otherwise. Saving
    // tells the user about an invalid number and then returns false. It ignores those in disabled controls.
    bool UpdateData(bool save);

protected:
    // Binds an object to a control of the template.
    void Control(int id, CWnd& control) { controls.push_back({id, &control}); }
    // Binds a member to a control: a text or a number to an edit box, a bool to a check box, or a colour to a
    // ColorPickerButton.
    using Member = std::variant<CString*, int*, double*, bool*, COLORREF*>;
    void Field(int id, Member member) { fields.push_back({id, member}); }
    // Binds a number that must lie between two limits, or a text that must not have more than `high` bytes.
    void Field(int id, Member number, double low, double high) { fields.push_back({id, number, low, high}); }
    // Binds the index of the selected entry, or of the checked radio button in a group. -1 means none.
    void Choice(int id, int& index) { fields.push_back({.id = id, .member = &index, .choice = true}); }

    // Called when all controls are bound. Return false if you have set the focus. A first WM_SIZE follows.
    virtual bool OnInitDialog() { return true; }
    virtual void OnOK();
    virtual void OnCancel();

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Set it for a modal dialog that must not show itself, for example because it opens another window.
    bool startHidden = false;
    // Set it for the program's main window, which may be shown while another window of the program is
    // closing.
    bool ownerless = false;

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
