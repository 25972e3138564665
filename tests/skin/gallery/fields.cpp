// Edit boxes, combo boxes and list boxes.
#include "skin/skindialog.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/resource.h"

namespace {

class FieldSection : public SkinDialog
{
public:
    explicit FieldSection(HWND gallery) : SkinDialog(IDD_GALLERY_FIELDS, gallery)
    {
        noCaption = true;
        Field(IDC_FIELD_FOCUSED, &name);
        Field(IDC_FIELD_READ_ONLY, &locked);
        Field(IDC_FIELD_NUMBER, &frames);
        Field(IDC_FIELD_TEXT, &notes);
        for (int line = 1; line <= 12; ++line) notes += Format("Line %d\r\n", line);
        for (const int id : {IDC_FIELD_COMBO_LIST, IDC_FIELD_COMBO, IDC_FIELD_COMBO_LONG,
                             IDC_FIELD_COMBO_DISABLED, IDC_FIELD_LIST})
            Choice(id, first);
        Create();
        SetFocus(Item(IDC_FIELD_FOCUSED));
    }

private:
    CString name = "Intro 介绍", locked = "C:\\Videos", notes;
    int frames = 25, first = 0;
};

const GallerySection section("Fields", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<FieldSection>(gallery);
});

} // namespace
