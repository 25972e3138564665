/*
 * Builds a list of captioned controls at run time and ties each to a value outside the page. A row
 * has three functions: show copies the value to the control, act takes the user's input and tells
 * whether to report a change, and reset restores the value from when the row was added. Messages
 * from buttons and sliders find their row by its id, call act and show, and then onChange. Its
 * second argument is false while a slider is moving and true when the change is complete.
 */
#include "editor/dialogs/properties/propertylistpage.h"

#include <array>
#include <cmath>

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/text/installedface.h"
#include "editor/dialogs/properties/anchorpickerpopup.h"
#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/dialogs/properties/resource.h"
#include "editor/resource.h"
#include "framework/commondialogs.h"
#include "skin/skinhost.h"

namespace {

// A row's id is FirstRowId plus its index in rows. Buttons beyond LastRowId would not reach
// OnButton.
constexpr int FirstRowId = 20000, LastRowId = 20999;
// These lengths are unscaled; Arrange passes them through Scale.
constexpr int Margin = 12, Gap = 8, RowHeight = 22, LeastPitch = 25, MostPitch = 34, NumberWidth = 48;
constexpr int MostButtonWidth = 160, MostSliderWidth = 420, SliderDrop = 2;

// Values outside the range of their kind are shown as the first one, such as 0 degrees or "Top
// Left". The stored value does not change by this.
void ShowNumber(SkinButton& button, int64_t value, ButtonRowKind kind)
{
    switch (kind) {
    case RowYesNo:
        button.SetCheckQuiet(value == 1);
        return button.SetText(value == 1 ? "Yes" : "No");
    case RowClickCheck:
        button.SetCheckQuiet(value == 1);
        return button.SetText(value == 1 ? "Yes" : "Click");
    case RowRotateClockwise:
        return button.SetText(std::to_string(value >= 0 && value < 360 ? value : 0));
    case RowRotateAnticlockwise:
        return button.SetText(std::to_string(value <= 0 && value > -360 ? value : 0));
    case RowColor: {
        const COLORREF color = COLORREF(value) & 0xFFFFFF;
        return button.SetColors(color, color, color, color);
    }
    case RowAnchor:
        return button.SetText(AnchorNames[value >= 0 && value < 9 ? value : 0]);
    }
}

} // namespace

PropertyListPage::PropertyListPage(HWND parent) : SkinDialog(IDD_PROPERTY_LIST, parent)
{
    noCaption = true;
    OnCommand(IDC_PROPERTY_DEFAULT, &PropertyListPage::ResetToDefaults);
    OnCommand(IDC_PROPERTY_RETURN, &PropertyListPage::OnReturn);
    OnCommandRange(FirstRowId, LastRowId, &PropertyListPage::OnButton);
    OnMessage(UWM_SLIDER_POSITION, &PropertyListPage::OnSliderChanged);
    OnMessage(WM_HSCROLL, &PropertyListPage::OnScroll);
    OnMessage(WM_SIZE, &PropertyListPage::Arrange);
}

bool PropertyListPage::OnInitDialog()
{
    // A page that is created again starts without the rows of its former window.
    rows.clear();
    SkinDialog::OnInitDialog();
    for (const int id : {IDC_PROPERTY_DEFAULT, IDC_PROPERTY_RETURN}) ShowWindow(Item(id), showDefaultButtons);
    // False tells Windows not to give the focus to a control of the page.
    return false;
}

void PropertyListPage::OnPaint(const CDC& dc)
{
    onPanel ? SkinHost::Get().FillSkinBackground(*this, dc) : PaintFrame(dc);
}

PropertyListPage::Row& PropertyListPage::AddRow(const CString& caption, std::unique_ptr<CWnd> control,
                                                const wchar_t* className, DWORD style)
{
    const int id = FirstRowId + int(rows.size());
    // Rows are allocated one by one because their functions keep references to them, which must
    // stay valid when the list grows.
    Row& row = *rows.emplace_back(std::make_unique<Row>(std::move(control)));
    constexpr DWORD child = WS_CHILD | WS_VISIBLE;
    row.caption.Create({.className = L"Static",
                        .text = caption + ":",
                        .style = child | SS_CENTERIMAGE | SS_NOPREFIX,
                        .parent = *this,
                        .id = -1});
    row.control->Create(
        {.className = className, .style = child | WS_TABSTOP | style, .parent = *this, .id = id});
    return row;
}

// The Add methods end here, after they have set the functions and created all windows of the row,
// since Arrange measures and moves these and show writes to them. The returned id is the one for
// KeepOnReset, EnableRow and onChange.
int PropertyListPage::Finish(Row& row)
{
    // Moves the page's own buttons to the end of the tab order.
    for (const int id : {IDC_PROPERTY_DEFAULT, IDC_PROPERTY_RETURN})
        SetWindowPos(Item(id), HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    Arrange();
    row.show();
    return GetDlgCtrlID(*row.control);
}

int PropertyListPage::AddSliderRow(const CString& caption, int minimum, int maximum, RowNumber value,
                                   bool fractions, const char* unit)
{
    Row& row = AddRow(caption, std::make_unique<SkinSlider>(), TRACKBAR_CLASSW, TBS_NOTICKS | TBS_BOTH);
    row.number.Create(
        {.className = L"Static", .style = WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE, .parent = *this, .id = -1});
    auto& slider = static_cast<SkinSlider&>(*row.control);
    // A trackbar has only whole positions, so fractions count in hundredths: 0.25 is position 25.
    const int steps = fractions ? 100 : 1;
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    // A maximum below the minimum gives a range with a single position.
    slider.SetRange(minimum * steps, std::max(minimum, maximum) * steps);
    slider.SetNotifyId(GetDlgCtrlID(slider));
    const auto text = [=](double number) { return Format("%.*f%s", fractions ? 2 : 0, number, unit); };
    row.longestNumber = text(maximum);
    // Rounds because products can fall just short: 0.29 * 100 is slightly less than 29 and would
    // be cut to 28.
    const auto position = [=] { return int(std::lround(value.get() * steps)); };
    row.show = [=, &slider, &row] {
        // While the user drags, the position already matches the value, so the slider is not set
        // again under the mouse.
        if (slider.Position() != position()) slider.SetPosition(position());
        row.number.SetText(text(value.get()));
    };
    row.act = [=, &slider] {
        // A value between two positions keeps its precision until the slider really moves: 0.254
        // belongs to position 25 and is not rounded to 0.25 here.
        if (slider.Position() == position()) return false;
        value.set(double(slider.Position()) / steps);
        return true;
    };
    row.reset = [value, first = value.get()] { value.set(first); };
    return Finish(row);
}

int PropertyListPage::AddButtonRow(const CString& caption, RowNumber value, ButtonRowKind kind)
{
    const DWORD style = kind == RowYesNo ? BS_CHECKBOX : kind == RowClickCheck ? BS_RADIOBUTTON : 0;
    Row& row = AddRow(caption, std::make_unique<FlatButton>(), L"Button", style);
    auto& button = static_cast<SkinButton&>(*row.control);
    button.dropArrow = kind == RowAnchor;
    button.stepsTwice = kind == RowRotateClockwise || kind == RowRotateAnticlockwise;
    row.show = [=, &button] { ShowNumber(button, int64_t(value.get()), kind); };
    row.act = [=, this, &button] { return ChooseNumber(value, kind, button); };
    row.reset = [value, first = value.get()] { value.set(first); };
    return Finish(row);
}

// Finds the next value for the kind of button, with a dialog or popup for colours and anchors. If
// the user cancels that, chosen stays empty, nothing is stored and the result is false.
bool PropertyListPage::ChooseNumber(const RowNumber& value, ButtonRowKind kind, const CWnd& button)
{
    const int64_t old = int64_t(value.get());
    std::optional<int64_t> chosen;
    if (kind == RowYesNo) {
        chosen = old != 1;
    } else if (kind == RowClickCheck) {
        // A click can only switch this on. Another click stores 1 again but is not reported as a
        // change.
        chosen = 1;
    } else if (kind == RowColor) {
        chosen = PickColor(*this, COLORREF(old) & 0xFFFFFF, pickImage ? pickImage() : nullptr);
    } else if (kind == RowAnchor) {
        const CRect place = button.WindowRect();
        AnchorPickerPopup popup(*this, CPoint(place.left, place.bottom + 1), int(old));
        if (popup.DoModal() == IDOK) chosen = popup.selection;
    } else {
        const int turn = kind == RowRotateClockwise ? 90 : -90;
        // Clockwise goes through 0, 90, 180, 270 and back to 0, and anticlockwise does the same
        // with negative angles. An old value of a full turn or more counts as 0, so 400 becomes
        // 90.
        const int64_t next = (std::abs(old) >= 360 ? 0 : old) + turn;
        chosen = std::abs(next) >= 360 ? 0 : next;
    }
    if (chosen) value.set(double(*chosen));
    return chosen && *chosen != old;
}

// The row keeps the pointer to the font, which therefore has to outlive it. The same holds for the
// path in AddImageFileRow.
int PropertyListPage::AddFontRow(const CString& caption, TextFont* font, std::function<uint32_t*()> colorOf)
{
    Row& row = AddRow(caption, std::make_unique<FlatButton>(), L"Button", 0);
    row.show = [font, &row] { row.control->SetText(InstalledFace(font->Usable().face, font->weight)); };
    row.act = [=, this] {
        // Asked for again at each click, so the address may differ between clicks. Null means that
        // there is no colour to choose.
        uint32_t* const color = colorOf ? colorOf() : nullptr;
        const auto chosen = ChooseFontFrom(*this, {ToLogFont(font->Usable()), color ? *color : 0}, color);
        if (!chosen) return false;
        *font = FromLogFont(chosen->font);
        if (color) *color = chosen->color;
        return true;
    };
    row.reset = [font, first = *font] { *font = first; };
    return Finish(row);
}

int PropertyListPage::AddImageFileRow(const CString& caption, CString* path)
{
    Row& row = AddRow(caption, std::make_unique<FlatButton>(), L"Button", 0);
    row.show = [path, &row] { row.control->SetText(path->empty() ? "..." : GetFileNameOfPath(*path)); };
    row.act = [path, this] {
        const CString chosen = ChooseOpenFile(*this, {{"BMP (*.bmp)", "*.bmp"}});
        if (!chosen.empty()) *path = chosen;
        // Cancel returns an empty path and changes nothing. Choosing the same file again is
        // reported as a change.
        return !chosen.empty();
    };
    row.reset = [path, first = *path] { *path = first; };
    return Finish(row);
}

int PropertyListPage::AddChoiceRow(const CString& caption, RowNumber index,
                                   std::function<CString(int)> nameOf, std::function<int(int)> choose)
{
    Row& row = AddRow(caption, std::make_unique<FlatButton>(), L"Button", 0);
    row.show = [=, &row] { row.control->SetText(nameOf(int(index.get()))); };
    row.act = [=] {
        // The callback gets the present index and has to return it unchanged if the user cancels,
        // so that no change is reported.
        const int old = int(index.get()), chosen = choose(old);
        index.set(chosen);
        return chosen != old;
    };
    row.reset = [index, first = index.get()] { index.set(first); };
    return Finish(row);
}

// Gives the row an empty reset, so ResetToDefaults leaves its value alone. The id must belong to
// an existing row, as in EnableRow.
void PropertyListPage::KeepOnReset(int id)
{
    FindRow(id)->reset = [] {};
}

void PropertyListPage::EnableRow(int id, bool enable)
{
    Row& row = *FindRow(id);
    // Only slider rows have created their number window.
    for (CWnd* part : {&row.caption, row.control.get(), &row.number})
        if (part->Exists()) part->Enable(enable);
}

void PropertyListPage::ClearRows()
{
    // The page takes the focus from a control that is about to be destroyed, as otherwise no
    // window would have it.
    if (IsChild(*this, GetFocus())) SetFocus(*this);
    rows.clear();
    // A slider that no longer exists cannot end its movement.
    isDragging = false;
}

void PropertyListPage::ShowValues()
{
    for (const auto& row : rows) row->show();
}

// Puts the page's own buttons at the bottom right and distributes the rows over the rest, column
// by column. It uses as few columns as the smallest pitch allows.
void PropertyListPage::Arrange()
{
    CRect area = ClientRect().Shrunk(Scale(Margin), Scale(Gap));
    if (showDefaultButtons) {
        int right = area.right, height = 0;
        for (const int id : {IDC_PROPERTY_RETURN, IDC_PROPERTY_DEFAULT}) {
            CWnd& button = *FromHandle(Item(id));
            const CSize size = button.WindowRect().Size();
            button.Move(CRect(CPoint(right - size.cx, area.bottom - size.cy), size));
            right -= size.cx + Scale(Gap);
            height = size.cy;
        }
        area.bottom -= height + Scale(Gap);
    }
    if (rows.empty()) return;
    const CClientDC dc(*this);
    // Text has to be measured in the page's font, not in the default font of the device context.
    const SelectGuard font(dc, GetFont());
    int captionWidth = 0, numberWidth = Scale(NumberWidth);
    for (const auto& row : rows) {
        captionWidth = std::max<int>(captionWidth, dc.TextSize(row->caption.GetText()).cx);
        numberWidth = std::max<int>(numberWidth, dc.TextSize(row->longestNumber).cx + Scale(Gap / 2));
    }
    // At least one row counts as fitting, which avoids a division by zero on a very low page.
    const int count = int(rows.size()), fitting = std::max(1, area.Height() / Scale(LeastPitch));
    // Both divisions round up. If 12 rows fit, 30 rows take 3 columns of 10 lines, and at a height
    // of 300 the pitch is 30.
    const int columns = (count + fitting - 1) / fitting, lines = (count + columns - 1) / columns;
    const int pitch = std::clamp(area.Height() / lines, Scale(LeastPitch), Scale(MostPitch));
    const int width = area.Width() / columns, height = Scale(RowHeight);
    for (int i = 0; i < count; ++i) {
        Row& row = *rows[i];
        CPoint at(area.left + i / lines * width, area.top + i % lines * pitch + (pitch - height) / 2);
        const auto place = [&](CWnd& part, int partWidth) {
            // On a narrow page the computed width can be negative.
            part.Move(CRect(at, CSize(std::max(partWidth, 0), height)));
            at.x += partWidth + Scale(Gap);
        };
        const int rest = width - captionWidth - Scale(2 * Gap);
        // The gap leaves room for the last letter, which can be wider than its measured width.
        const int indent = captionWidth - dc.TextSize(row.caption.GetText()).cx;
        row.caption.Move(
            CRect(at + CPoint(indent, 0), CSize(captionWidth - indent + Scale(Gap / 2), height)));
        at.x += captionWidth + Scale(Gap);
        if (row.number.Exists()) {
            // The number's width is reserved first, and the slider gets the rest up to its limit.
            place(*row.control, std::min(rest - numberWidth, Scale(MostSliderWidth)));
            place(row.number, numberWidth);
            // Sliders are aligned to their top edge.
            row.control->Move(row.control->RectInParent().Moved(0, Scale(SliderDrop)));
        } else {
            place(*row.control, std::min(rest, Scale(MostButtonWidth)));
        }
    }
}

PropertyListPage::Row* PropertyListPage::FindRow(int id)
{
    // An id below FirstRowId becomes a huge unsigned number, so one comparison rejects ids on both
    // sides of the range.
    return size_t(id - FirstRowId) < rows.size() ? rows[id - FirstRowId].get() : nullptr;
}

void PropertyListPage::OnButton(int id)
{
    Row* const row = FindRow(id);
    if (!row || !row->act()) return;
    row->show();
    if (onChange) onChange(id, true);
}

LRESULT PropertyListPage::OnSliderChanged(WPARAM id, LPARAM)
{
    Row* const row = FindRow(int(id));
    if (!row || !row->act()) return 0;
    row->show();
    const auto isPressed = [](int key) { return GetKeyState(key) < 0; };
    // Becomes true at the first step of a movement if an arrow key is down. A second step before
    // the end makes it false again, so it tells a single tap from a held key or a drag.
    wasTapped = !isDragging && std::ranges::any_of(std::array{VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN}, isPressed);
    isDragging = true;
    if (onChange) onChange(int(id), false);
    return 0;
}

// Applies the value when the user releases the slider.
LRESULT PropertyListPage::OnScroll(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) == TB_ENDTRACK) EndDragging(HWND(lParam));
    return 0;
}

void PropertyListPage::EndDragging(HWND slider)
{
    // The flag is cleared before the callback runs, so the end is reported once even if the
    // callback leads back here. Without a preceding movement nothing is reported.
    if (std::exchange(isDragging, false) && onChange) onChange(GetDlgCtrlID(slider), true);
    // Cleared only after onChange, which can still read it.
    wasTapped = false;
}

// Whoever types fast presses Tab or Ctrl+Z before the arrow key is released, and then the slider never gets
// the end.
bool PropertyListPage::PreTranslateMessage(MSG& message)
{
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    // The codes from VK_PRIOR to VK_DOWN are Page Up, Page Down, End, Home and the arrows, which
    // move a slider. Any other key ends the movement.
    if (isKey && (message.wParam < VK_PRIOR || message.wParam > VK_DOWN)) EndDragging(message.hwnd);
    return SkinDialog::PreTranslateMessage(message);
}

void PropertyListPage::ResetToDefaults()
{
    // All values are restored before one common report. Its id 0 belongs to no row and stands for
    // the whole page.
    for (const auto& row : rows) row->reset();
    ShowValues();
    if (onChange) onChange(0, true);
}

void PropertyListPage::OnReturn()
{
    ClearRows();
    Show(false);
    // Comes last, so the owner finds the page already empty and hidden.
    if (onReturn) onReturn();
}
