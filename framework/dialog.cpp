#include "framework/dialog.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "framework/app.h"
#include "framework/inputpause.h"
#include "framework/resources.h"
#include "framework/typednumber.h"
#include "framework/wide.h"

namespace {

// An old template starts with its style. A new one starts with a version, and the style follows later.
constexpr size_t StyleOfOld = 0, ExStyleOfOld = 4, ExStyleOfNew = 8, StyleOfNew = 12;

std::vector<HWND> RadioGroup(HWND dialog, HWND first)
{
    std::vector<HWND> group{first};
    for (HWND next = GetWindow(first, GW_HWNDNEXT); next; next = GetWindow(next, GW_HWNDNEXT)) {
        if (GetWindowLongPtrW(next, GWL_STYLE) & WS_GROUP) break;
        if (GetParent(next) == dialog && SendMessageW(next, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            group.push_back(next);
    }
    return group;
}

// Returns the topmost owner of the window and all windows that it owns.
std::vector<HWND> Family(HWND window)
{
    std::vector<HWND> windows;
    const auto add = [](HWND found, LPARAM list) -> BOOL {
        reinterpret_cast<std::vector<HWND>*>(list)->push_back(found);
        return TRUE;
    };
    if (window) EnumThreadWindows(GetWindowThreadProcessId(window, nullptr), add, LPARAM(&windows));
    const HWND top = GetAncestor(window, GA_ROOTOWNER);
    std::erase_if(windows, [top](HWND other) { return GetAncestor(other, GA_ROOTOWNER) != top; });
    return windows;
}

void TellSize(HWND window)
{
    if (CRect client; GetClientRect(window, &client))
        SendMessageW(window, WM_SIZE, IsZoomed(window) ? SIZE_MAXIMIZED : SIZE_RESTORED,
                     MAKELPARAM(client.right, client.bottom));
}

template<class Number>
bool ReadNumber(const CString& typed, double low, double high, Number& number)
{
    const CString text = PlainNumber(typed);
    const size_t first = text.find_first_not_of(' '), last = text.find_last_not_of(' ');
    if (first == CString::npos) return false;
    Number read{};
    const auto [end, error] = std::from_chars(text.data() + first, text.data() + last + 1, read);
    if (error != std::errc() || end != text.data() + last + 1) return false;
    if (!(read >= low && read <= high)) return false;
    number = read;
    return true;
}

// The user doesn't count bytes, of which a letter has up to four.
CString TextForTooLong(const CString& text, size_t mostBytes)
{
    const std::string_view rest = std::string_view(text).substr(WholeCharacters(text, mostBytes).size());
    const auto startsLetter = [](char byte) { return (byte & 0xC0) != 0x80; };
    const int letters = int(std::ranges::count_if(rest, startsLetter));
    return Format("This text is too long to be stored. Please shorten it by %d letter%s.", letters,
                  letters == 1 ? "" : "s");
}

} // namespace

bool CDialog::CreateFrom(DWORD removeStyle, DWORD addStyle)
{
    const std::span<const std::byte> stored = LoadResourceBytes(templateId, RT_DIALOG);
    if (stored.size() < 18 || Exists()) return false;
    std::vector<std::byte> copy(stored.begin(), stored.end());
    WORD words[2];
    std::memcpy(words, copy.data(), sizeof words);
    const bool isNew = words[0] == 1 && words[1] == 0xFFFF;
    DWORD style, exStyle;
    std::byte* const stylePlace = copy.data() + (isNew ? StyleOfNew : StyleOfOld);
    std::byte* const exStylePlace = copy.data() + (isNew ? ExStyleOfNew : ExStyleOfOld);
    std::memcpy(&style, stylePlace, sizeof style);
    std::memcpy(&exStyle, exStylePlace, sizeof exStyle);
    style = (style & ~removeStyle) | addStyle;
    if (style & WS_CHILD) exStyle |= WS_EX_CONTROLPARENT; // lets Tab reach the controls of a page
    std::memcpy(stylePlace, &style, sizeof style);
    std::memcpy(exStylePlace, &exStyle, sizeof exStyle);

    ended = false;
    return CreateDialogIndirectParamW(GetModuleHandleW(nullptr),
                                      reinterpret_cast<const DLGTEMPLATE*>(copy.data()), parent,
                                      DialogProcedure, LPARAM(this)) != nullptr;
}

INT_PTR CALLBACK CDialog::DialogProcedure(HWND window, UINT message, WPARAM, LPARAM lParam)
{
    if (message != WM_INITDIALOG) return FALSE;
    CDialog* const dialog = reinterpret_cast<CDialog*>(lParam);
    dialog->Subclass(window);
    return dialog->Initialize();
}

bool CDialog::Initialize()
{
    // Text is only typed into controls. An input method would take the space bar from the dialog.
    ImmAssociateContext(*this, nullptr);
    for (const Bound& bound : controls) bound.control->Subclass(Item(bound.id));
    FillLists();
    UpdateData(false);
    const HWND self = *this;
    const bool wantsFocus = OnInitDialog();
    // The first WM_SIZE came before the window was connected to this object, so repeat it.
    TellSize(self);
    return wantsFocus;
}

// Adds the initial entries of combo boxes and lists. They are in a resource of type ITEMS, which has the id
// of each control and its entries, separated by line breaks.
void CDialog::FillLists()
{
    const std::span<const std::byte> bytes = LoadResourceBytes(templateId, L"ITEMS");
    std::string_view data(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    while (data.size() > sizeof(WORD)) {
        WORD id;
        std::memcpy(&id, data.data(), sizeof id);
        data.remove_prefix(sizeof id);
        const HWND control = Item(id);
        const UINT add = IsClass(control, L"ListBox") ? LB_ADDSTRING : CB_ADDSTRING;
        std::string_view entries = data.substr(0, data.find('\0'));
        data.remove_prefix(std::min(entries.size() + 1, data.size()));
        while (!entries.empty()) {
            const std::string_view entry = entries.substr(0, entries.find('\n'));
            SendMessageW(control, add, 0, LPARAM(Wide(entry).c_str()));
            entries.remove_prefix(std::min(entry.size() + 1, entries.size()));
        }
    }
}

int CDialog::DoModal()
{
    HWND owner = parent ? GetAncestor(parent, GA_ROOT) : ownerless ? nullptr : CWinApp::OwnerForDialogs();
    const HWND top = GetAncestor(owner, GA_ROOTOWNER);
    std::vector<HWND> locked = Family(owner);
    // Those of a minimised program are only hidden until it comes back.
    std::erase_if(locked, [=](HWND other) {
        const bool isHidden = !IsWindowVisible(other) && !IsIconic(top);
        return !IsWindowEnabled(other) || (other != owner && other != top && isHidden);
    });
    const HWND givenParent = std::exchange(parent, owner);
    modal = true;
    result = -1;
    // Otherwise, the window that has captured the mouse would still get the clicks.
    if (const HWND capture = GetCapture()) SendMessageW(capture, WM_CANCELMODE, 0, 0);
    for (const HWND other : locked) EnableWindow(other, FALSE);
    // A modal child window would disable its own parent.
    if (CreateFrom(WS_CHILD, WS_POPUP)) {
        FollowModalDialogs(top);
        if (!ended && !startHidden) Show();
        while (!ended && Exists() && CWinApp::PumpMessage()) {
        }
    }
    // Enables the owner first. Otherwise, Windows would activate another program.
    for (const HWND other : locked) EnableWindow(other, TRUE);
    if (Exists() && GetActiveWindow() == *this && owner) SetActiveWindow(owner);
    Destroy();
    modal = false;
    parent = givenParent;
    FollowModalDialogs(top);
    return result;
}

// A disabled window can't be restored from the taskbar. So the window under a modal dialog is enabled while
// it is minimised.
void CDialog::FollowModalDialogs(HWND top)
{
    if (!top || GetAncestor(top, GA_ROOTOWNER) != top) return;
    for (const HWND other : Family(top)) {
        const CDialog* const dialog = dynamic_cast<CDialog*>(FromHandle(other));
        if (other == top || !dialog || !dialog->modal || dialog->ended) continue;
        EnableWindow(top, IsIconic(top));
        if (GetActiveWindow() == top && !IsIconic(top) && IsWindowEnabled(other)) SetActiveWindow(other);
    }
}

void CDialog::EndDialog(int newResult)
{
    result = newResult;
    ended = true;
    if (modal) {
        PostMessageW(*this, WM_NULL, 0, 0); // ends the wait for a message in the loop
    } else {
        Destroy();
    }
}

void CDialog::OnOK()
{
    if (UpdateData(true) && !(Style() & WS_CHILD)) EndDialog(IDOK);
}

void CDialog::OnCancel()
{
    if (!(Style() & WS_CHILD)) EndDialog(IDCANCEL);
}

LRESULT CDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_SIZE) FollowModalDialogs(*this);
    // Windows would post IDCANCEL, which could arrive after the pause.
    if (message == WM_CLOSE && InputPause::Includes(*this)) return 0;
    if (message == WM_COMMAND && (wParam == IDOK || wParam == IDCANCEL) && !Find(message, wParam, lParam)) {
        if (InputPause::Includes(*this)) return 0; // also for the taskbar, which can close a disabled window
        wParam == IDOK ? OnOK() : OnCancel();
        return 0;
    }
    const HWND self = *this;
    const LRESULT answer = CWnd::WindowProc(message, wParam, lParam);
    // When the scaling changes, Windows also moves the controls. The dialog's own layout must run after
    // that.
    if (message == WM_DPICHANGED || message == WM_DPICHANGED_AFTERPARENT) TellSize(self);
    return answer;
}

bool CDialog::UpdateData(bool save)
{
    for (const Exchange& field : fields) {
        if (!save) {
            ShowMember(field);
        } else if (!SaveMember(field)) {
            const bool isNumber = !std::holds_alternative<CString*>(field.member);
            if (isNumber && !IsWindowEnabled(Item(field.id))) continue; // the last valid one is kept
            AfxMessageBox(std::holds_alternative<CString*>(field.member)
                              ? TextForTooLong(ItemText(field.id), size_t(field.high))
                          : std::isinf(field.low)
                              ? "Please enter a number."
                              : Format("Please enter a number from %.15g to %.15g.", field.low, field.high));
            SetFocus(Item(field.id));
            SendMessageW(Item(field.id), EM_SETSEL, 0, -1);
            return false;
        }
    }
    return true;
}

void CDialog::ShowMember(const Exchange& field)
{
    const HWND control = Item(field.id);
    if (field.choice) {
        const int index = *std::get<int*>(field.member);
        if (IsClass(control, L"Button")) {
            const std::vector<HWND> group = RadioGroup(*this, control);
            for (size_t i = 0; i < group.size(); ++i) SendMessageW(group[i], BM_SETCHECK, int(i) == index, 0);
        } else {
            SendMessageW(control, IsClass(control, L"ListBox") ? LB_SETCURSEL : CB_SETCURSEL, index, 0);
        }
    } else if (bool* const* yes = std::get_if<bool*>(&field.member)) {
        SendMessageW(control, BM_SETCHECK, **yes, 0);
    } else if (COLORREF* const* color = std::get_if<COLORREF*>(&field.member)) {
        SendMessageW(control, UWM_SET_COLOR, **color, 0);
    } else if (CString* const* text = std::get_if<CString*>(&field.member)) {
        if (IsClass(control, L"ComboBox") &&
            (GetWindowLongPtrW(control, GWL_STYLE) & CBS_DROPDOWNLIST) == CBS_DROPDOWNLIST) {
            const LRESULT entry = SendMessageW(control, CB_FINDSTRINGEXACT, -1, LPARAM(Wide(**text).c_str()));
            SendMessageW(control, CB_SETCURSEL, entry, 0); // it can only show one of its entries
        } else {
            SetItemText(field.id, **text);
        }
    } else if (int* const* number = std::get_if<int*>(&field.member)) {
        SetItemText(field.id, Format("%d", **number));
    } else {
        SetItemText(field.id, Format("%.15g", *std::get<double*>(field.member)));
    }
}

bool CDialog::SaveMember(const Exchange& field)
{
    const HWND control = Item(field.id);
    if (field.choice) {
        int& index = *std::get<int*>(field.member);
        if (!IsClass(control, L"Button")) {
            index =
                int(SendMessageW(control, IsClass(control, L"ListBox") ? LB_GETCURSEL : CB_GETCURSEL, 0, 0));
            return true;
        }
        index = -1;
        const std::vector<HWND> group = RadioGroup(*this, control);
        for (size_t i = 0; i < group.size(); ++i)
            if (SendMessageW(group[i], BM_GETCHECK, 0, 0) == BST_CHECKED) index = int(i);
        return true;
    }
    if (bool* const* yes = std::get_if<bool*>(&field.member)) {
        **yes = SendMessageW(control, BM_GETCHECK, 0, 0) == BST_CHECKED;
        return true;
    }
    if (COLORREF* const* color = std::get_if<COLORREF*>(&field.member)) {
        **color = COLORREF(SendMessageW(control, UWM_GET_COLOR, 0, 0));
        return true;
    }
    const CString text = ItemText(field.id);
    if (CString* const* member = std::get_if<CString*>(&field.member)) {
        if (double(text.size()) > field.high) return false;
        **member = text;
        return true;
    }
    if (int* const* number = std::get_if<int*>(&field.member))
        return ReadNumber(text, field.low, field.high, **number);
    return ReadNumber(text, field.low, field.high, *std::get<double*>(field.member));
}
