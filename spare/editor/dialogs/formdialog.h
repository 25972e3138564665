// A dialog or page that is described by a table: its title, the controls with values, and their keys in a
// settings file. The object keeps the values, so they are shown again the next time.
#pragma once

#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

struct FormField
{
    enum Kind
    {
        Text,
        Number,
        Index, // of the selected entry of a combo box
        Check,
        Radio, // stored with "ad" before the key; older files have only the key
        Color
    } kind;
    int control;               // 0: no control
    const char* key = nullptr; // null: not stored
    CString initial;           // in the format of a settings file
    int highest = 0;           // of a number that is limited to 0 up to this value
};

struct Form
{
    int templateId;
    CString title;
    CString settingsPath, section; // without a path, nothing is stored
    std::vector<FormField> fields;
};

class FormDialog : public SkinDialog
{
public:
    explicit FormDialog(Form form, HWND parent = nullptr);

    // A missing or invalid key results in 0 or an empty text, not in the initial value.
    virtual void LoadSettings();
    // Shows a message and returns false if a control has an invalid value or the file can't be written.
    virtual bool SaveSettings();

    // Returns the value of a control, or that of a key without a control. It is a CString, an int, a bool or
    // a ColorPickerButton.
    template<class Type>
    Type& Setting(const auto& controlOrKey)
    {
        return std::get<Type>(values.at(IndexOf(controlOrKey)));
    }

protected:
    bool OnInitDialog() override;

private:
    using Value = std::variant<CString, int, bool, ColorPickerButton>;

    size_t IndexOf(int control) const;
    size_t IndexOf(std::string_view key) const;
    void Bind(const FormField& field, Value& value);
    void Parse(const FormField& field, const CString& text, Value& value) const;
    void SkinSliders();

    const Form form;
    std::vector<Value> values; // one for each field
    std::deque<SkinSlider> sliders;
};

// The class of a dialog that needs nothing more than its line in a table.
template<Form (*table)(int templateId), int id>
class FormOf : public FormDialog
{
public:
    explicit FormOf(HWND parent = nullptr) : FormDialog(table(id), parent) {}
};
