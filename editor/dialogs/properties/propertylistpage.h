// A list of settings that is created at run time. Each row has a caption and a control. If there are too many
// rows, they continue in further columns.
//
// The page changes the owner's values directly, so they must exist as long as the rows.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/overlays/textfont.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

// Gives a row access to its number: a variable of any numeric type, or two functions.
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
    RowClickCheck,          // A click sets it, and only "Default" resets it.
    RowRotateClockwise,     // 0, 90, 180, 270
    RowRotateAnticlockwise, // 0, -90, -180, -270
    RowColor,               // a COLORREF
    RowAnchor,              // 0 to 8, row by row from the top left
};

class PropertyListPage : public SkinDialog
{
public:
    explicit PropertyListPage(HWND parent = nullptr);

    // Call these after Create. They return the id of the row's control.
    int AddSliderRow(const CString& caption, int minimum, int maximum, RowNumber value,
                     bool fractions = false, const char* unit = "");
    int AddButtonRow(const CString& caption, RowNumber value, ButtonRowKind kind);
    // If the function returns a colour, Windows' dialog also offers that.
    int AddFontRow(const CString& caption, TextFont* font, std::function<uint32_t*()> colorOf = {});
    int AddImageFileRow(const CString& caption, CString* path);
    // Adds a button that shows the name of the selected entry. Clicking it asks for another one.
    int AddChoiceRow(const CString& caption, RowNumber index, std::function<CString(int)> nameOf,
                     std::function<int(int)> choose);
    void EnableRow(int id, bool enable);
    void KeepOnReset(int id); // "Default" doesn't change this row.
    void ClearRows();
    // Call it when the values have been changed elsewhere.
    void ShowValues();

    // Called when a value has changed. The id is 0 after "Default". `final` is false while a slider is
    // dragged, and true at the end. Don't clear the rows in this function.
    std::function<void(int id, bool final)> onChange;
    // In onChange, returns whether the change was made by pressing an arrow key once, without holding it.
    bool WasTapped() const { return wasTapped; }
    std::function<void()> onReturn; // called after the rows have been removed
    // Returns the picture for picking colours. Without it, Windows' colour dialog is used.
    std::function<ImagePtr()> pickImage;

    // Set these before you call Create.
    bool showDefaultButtons = false; // "Default" resets each row to its initial value.
    bool onPanel = false;            // uses the colour of the task pane

private:
    struct Row
    {
        std::unique_ptr<CWnd> control;
        std::function<void()> show, reset;
        std::function<bool()> act; // handles the control; returns whether the value has changed
        CWnd caption, number;
        CString longestNumber;
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    bool PreTranslateMessage(MSG& message) override;
    Row& AddRow(const CString& caption, std::unique_ptr<CWnd> control, const wchar_t* className, DWORD style);
    int Finish(Row& row);
    Row* FindRow(int id);
    void Arrange();
    void OnButton(int id);
    LRESULT OnSliderChanged(WPARAM id, LPARAM);
    LRESULT OnScroll(WPARAM wParam, LPARAM lParam);
    void EndDragging(HWND slider);
    void ResetToDefaults();
    void OnReturn();
    bool ChooseNumber(const RowNumber& value, ButtonRowKind kind, const CWnd& button);

    std::vector<std::unique_ptr<Row>> rows;
    bool isDragging = false, wasTapped = false;
};
