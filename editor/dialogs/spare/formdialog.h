// A dialog or page that a table describes: its title, the controls that hold values, and the keys of a
// settings file under which these are kept. The values stay in the object from one run to the next.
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
        Radio, // kept under its key with "ad" before it; the key alone is read where that one is missing
        Color
    } kind;
    int control;               // 0: none shows it
    const char* key = nullptr; // null: it is not kept, and no caller asks for it
    CString initial;           // as a settings file would have it
    int highest = 0;           // of a number that lies between 0 and this
};

struct Form
{
    int templateId;
    CString title;
    CString settingsPath, section; // without a path nothing is kept
    std::vector<FormField> fields;
};

class FormDialog : public SkinDialog
{
public:
    explicit FormDialog(Form form, HWND parent = nullptr);

    // A missing or senseless key gives 0 or an empty text, not the initial value.
    virtual void LoadSettings();
    // False, after a message, when a control holds no valid value or the file cannot be written.
    virtual bool SaveSettings();

    // The value of a key: a CString, an int, a bool or a ColorPickerButton.
    template<class Type>
    Type& Setting(std::string_view key)
    {
        return std::get<Type>(values.at(IndexOf(key)));
    }

protected:
    bool OnInitDialog() override;

private:
    using Value = std::variant<CString, int, bool, ColorPickerButton>;

    size_t IndexOf(std::string_view key) const;
    void Bind(const FormField& field, Value& value);
    void Parse(const FormField& field, const CString& text, Value& value) const;
    void SkinSliders();

    const Form form;
    std::vector<Value> values; // one for each field
    std::deque<SkinSlider> sliders;
};

// The class of a dialog that is nothing but its line in a table.
template<Form (*table)(int templateId), int id>
class FormOf : public FormDialog
{
public:
    explicit FormOf(HWND parent = nullptr) : FormDialog(table(id), parent) {}
};
