// A list of settings that is put together at run time: a caption and one control in each row. Rows that do
// not fit below each other go on in further columns.
//
// The page changes its owner's values in place. They must live as long as their rows.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/overlays/textfont.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

// Where a row's number lies: in a variable of any kind of number, or behind two functions.
struct RowNumber
{
    template<class Number>
    RowNumber(Number* value)
        : get([value] { return double(*value); }), set([value](double number) { *value = Number(number); })
    {
    }
    RowNumber(std::function<double()> get, std::function<void(double)> set)
        : get(std::move(get)), set(std::move(set))
    {
    }

    std::function<double()> get;
    std::function<void(double)> set;
};

enum ButtonRowKind
{
    RowYesNo,
    RowClickCheck,          // a click says yes, and only "Defaut" takes it back
    RowRotateClockwise,     // 0, 90, 180, 270
    RowRotateAnticlockwise, // 0, -90, -180, -270
    RowColor,               // a COLORREF
    RowAnchor,              // 0 to 8, row by row from the top left
};

class PropertyListPage : public SkinDialog
{
public:
    explicit PropertyListPage(HWND parent = nullptr);

    // After Create. Each returns the id of the row's control. A slider with fractions moves in hundredths.
    int AddSliderRow(const CString& caption, int minimum, int maximum, RowNumber value,
                     bool fractions = false, const char* unit = "");
    int AddButtonRow(const CString& caption, RowNumber value, ButtonRowKind kind);
    int AddFontRow(const CString& caption, TextFont* font);
    int AddImageFileRow(const CString& caption, CString* path);
    // One of a list: the button shows its name, and a press asks for another one.
    int AddChoiceRow(const CString& caption, RowNumber index, std::function<CString(int)> nameOf,
                     std::function<int(int)> choose);
    void ClearRows();
    // Somebody else has changed the values.
    void ShowValues();

    // A value has changed; the id is 0 after "Defaut". While a slider is dragged it is not `final`: the last
    // call is. The rows must not be cleared from inside it.
    std::function<void(int id, bool final)> onChange;
    std::function<void()> onReturn; // the rows are gone by then
    // The picture from which colour rows pick. Without one they open Windows' own dialog.
    std::function<ImagePtr()> pickImage;

    // Set these before Create.
    bool showDefaultButtons = false; // "Defaut" gives every row the value that it was added with
    bool onPanel = false;            // with the colour of the task pane

private:
    struct Row
    {
        std::unique_ptr<CWnd> control;
        std::function<void()> show, reset;
        std::function<bool()> act; // the user has moved or pressed it; true when the value has changed
        CWnd caption, number;
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    Row& AddRow(const CString& caption, std::unique_ptr<CWnd> control, const wchar_t* className, DWORD style);
    int Finish(Row& row);
    Row* FindRow(int id);
    void Arrange();
    void OnButton(int id);
    LRESULT OnSliderChanged(WPARAM id, LPARAM);
    LRESULT OnScroll(WPARAM wParam, LPARAM lParam);
    void ResetToDefaults();
    void OnReturn();
    bool ChooseNumber(const RowNumber& value, ButtonRowKind kind, const CWnd& button);

    std::vector<std::unique_ptr<Row>> rows;
    bool isDragging = false;
};
