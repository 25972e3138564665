#include "spare/editor/dialogs/formdialog.h"

#include "common/files/settings.h"
#include "editor/resource.h"
#include "framework/app.h"

namespace {

CString StoredKey(const FormField& field)
{
    return Format("%s%s", field.kind == FormField::Radio ? "ad" : "", field.key);
}

struct StoredText
{
    CString operator()(const CString& text) const { return text; }
    CString operator()(int number) const { return Format("%d", number); }
    CString operator()(const ColorPickerButton& button) const { return Format("%d", int(button.GetColor())); }
};

} // namespace

FormDialog::FormDialog(Form described, HWND parent)
    : SkinDialog(described.templateId, parent), form(std::move(described)), values(form.fields.size())
{
    title = form.title;
    for (size_t i = 0; i < values.size(); ++i) {
        Bind(form.fields[i], values[i]);
        Parse(form.fields[i], form.fields[i].initial, values[i]);
    }
}

void FormDialog::Bind(const FormField& field, Value& value)
{
    using enum FormField::Kind;
    if (field.kind == Color) return Control(field.control, value.emplace<ColorPickerButton>());
    if (field.kind == Index) return Choice(field.control, value.emplace<int>());
    const Member member = field.kind == Text     ? Member(&value.emplace<CString>())
                          : field.kind == Number ? Member(&value.emplace<int>())
                                                 : Member(&value.emplace<bool>());
    if (!field.control) return;
    field.highest ? Field(field.control, member, 0, field.highest) : Field(field.control, member);
}

void FormDialog::Parse(const FormField& field, const CString& text, Value& value) const
{
    const int number = std::atoi(text.c_str());
    switch (field.kind) {
    case FormField::Text:
        std::get<CString>(value) = text;
        break;
    case FormField::Number:
        std::get<int>(value) = field.highest ? std::clamp(number, 0, field.highest) : number;
        break;
    case FormField::Index: {
        const bool beyond = Exists() && number >= SendMessageW(Item(field.control), CB_GETCOUNT, 0, 0);
        std::get<int>(value) = number < 0 || beyond ? 0 : number;
        break;
    }
    case FormField::Check:
    case FormField::Radio:
        std::get<bool>(value) = number != 0;
        break;
    case FormField::Color:
        std::get<ColorPickerButton>(value).SetColor(COLORREF(number));
    }
}

size_t FormDialog::IndexOf(int control) const
{
    return std::ranges::find(form.fields, control, &FormField::control) - form.fields.begin();
}

size_t FormDialog::IndexOf(std::string_view key) const
{
    const auto hasKey = [key](const FormField& field) { return field.key && field.key == key; };
    return std::ranges::find_if(form.fields, hasKey) - form.fields.begin();
}

bool FormDialog::OnInitDialog()
{
    noCaption = Style() & WS_CHILD;
    if (!GetTopWindow(*this)) showBottomBand = false;
    SkinSliders();
    return SkinDialog::OnInitDialog();
}

void FormDialog::SkinSliders()
{
    sliders.clear();
    for (HWND child = GetTopWindow(*this); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsClass(child, TRACKBAR_CLASSW)) continue;
        sliders.emplace_back().Subclass(child);
        sliders.back().CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    }
}

void FormDialog::LoadSettings()
{
    if (form.settingsPath.empty()) return;
    for (size_t i = 0; i < values.size(); ++i) {
        const FormField& field = form.fields[i];
        if (!field.key) continue;
        CString text = ReadProfileString(form.settingsPath, form.section, StoredKey(field));
        if (text.empty() && field.kind == FormField::Radio)
            text = ReadProfileString(form.settingsPath, form.section, field.key);
        Parse(field, text, values[i]);
    }
    if (Exists()) UpdateData(false);
}

bool FormDialog::SaveSettings()
{
    if (Exists() && !UpdateData(true)) return false;
    if (form.settingsPath.empty()) return true;
    std::vector<ProfileValue> stored;
    for (size_t i = 0; i < values.size(); ++i)
        if (form.fields[i].key)
            stored.push_back({StoredKey(form.fields[i]), std::visit(StoredText(), values[i])});
    if (stored.empty() || WriteProfileStrings(form.settingsPath, form.section, stored)) return true;
    AfxMessageBox(IDS_IT_FAILED);
    return false;
}
