#include "spare/recorder/settings/cursorsettingsdialog.h"

#include "common/drawing/shapes.h"
#include "common/files/filedialogs.h"
#include "common/files/folders.h"
#include "recfile/overlays/cursorpicture.h"
#include "recfile/overlays/recordingoverlays.h"
#include "recorder/resource.h"
#include "spare/recorder/settings/resource.h"
#include "skin/itemrect.h"

namespace {
constexpr int LargestMark = 60, SampleSide = 32;
constexpr COLORREF SampleGround = RGB(236, 236, 236);
} // namespace

CursorSettingsDialog::CursorSettingsDialog(const CString& imageFolder, HWND parent)
    : SkinDialog(IDD_CURSOR_SETTINGS, parent), imageFolder(imageFolder),
      marks{{&CursorEffectItem::decoration, IDC_MARK_SHAPE, IDC_MARK_COLOR, IDC_MARK_SIZE},
            {&CursorEffectItem::leftClick, IDC_LEFT_SHAPE, IDC_LEFT_COLOR, IDC_LEFT_SIZE},
            {&CursorEffectItem::rightClick, IDC_RIGHT_SHAPE, IDC_RIGHT_COLOR, IDC_RIGHT_SIZE}}
{
    title = "Cursor settings";
    Field(IDC_CURSOR_EDITABLE, &isEditable);
    Choice(IDC_CURSOR_RECORDED, source);
    Control(IDC_CURSOR_IMAGES, images);
    for (MarkControls& controls : marks) {
        Choice(controls.shapeId, (effect.*controls.mark).shape);
        Control(controls.colorId, controls.color);
        Control(controls.sizeId, controls.size);
        OnControl(controls.shapeId, CBN_SELCHANGE, &CursorSettingsDialog::TakeValues);
    }
    for (const int id : {IDC_CURSOR_EDITABLE, IDC_CURSOR_RECORDED, IDC_CURSOR_LISTED, IDC_CURSOR_FROM_FILE})
        OnCommand(id, &CursorSettingsDialog::TakeValues);
    OnControl(IDC_CURSOR_IMAGES, CBN_SELCHANGE, &CursorSettingsDialog::TakeValues);
    OnCommand(IDC_CHOOSE_CURSOR, &CursorSettingsDialog::ChooseFile);
    OnMessage(UWM_SLIDER_POSITION, &CursorSettingsDialog::TakeValues);
    OnMessage(UWM_COLOR_ACCEPTED, &CursorSettingsDialog::TakeValues);
}

bool CursorSettingsDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (const CString& name : ListFilesInFolder(imageFolder, "*.*")) images.Add(name);
    images.Select(0);
    for (MarkControls& controls : marks) {
        const CursorMark& mark = effect.*controls.mark;
        controls.color.SetColor(mark.color);
        controls.size.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
        controls.size.SetRange(1, LargestMark);
        controls.size.SetPosition(mark.width);
    }
    UpdateData(false);
    TakeValues();
    return true;
}

void CursorSettingsDialog::ChooseFile()
{
    const CString chosen = ChooseOpenFile(*this, {{"Cursor (*.cur)", "*.cur"}});
    if (!chosen.empty()) file = chosen;
    TakeValues();
}

void CursorSettingsDialog::TakeValues()
{
    UpdateData(true);
    for (const int id : {IDC_CURSOR_RECORDED, IDC_CURSOR_LISTED, IDC_CURSOR_FROM_FILE})
        EnableWindow(Item(id), !isEditable);
    images.Enable(!isEditable && source == ListedCursor);
    EnableWindow(Item(IDC_CHOOSE_CURSOR), !isEditable && source == CursorFile);

    const CString path = source == ListedCursor ? imageFolder + "\\" + images.EntryText(images.Selected())
                         : source == CursorFile ? file
                                                : "";
    effect.cursorImage = path.empty() ? PixelPicture() : LoadCursorPicture(path);
    for (const MarkControls& controls : marks) {
        for (const int id : {controls.shapeId, controls.colorId, controls.sizeId})
            EnableWindow(Item(id), !isEditable);
        CursorMark& mark = effect.*controls.mark;
        mark.color = controls.color.GetColor();
        mark.width = mark.height = controls.size.Position();
    }
    Invalidate();
}

void CursorSettingsDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect preview = ItemRect(*this, IDC_CURSOR_PREVIEW);
    dc.FillSolidRect(preview, SampleGround);
    const CPoint middle = preview.Center();
    if (effect.cursorImage.IsEmpty())
        DrawIcon(dc, middle.x, middle.y, LoadCursorW(nullptr, IDC_ARROW));
    else
        DrawPixelPicture(dc, CRect(middle - CPoint(SampleSide / 2, SampleSide / 2), {SampleSide, SampleSide}),
                         effect.cursorImage.Picture());
    for (const MarkControls& controls : marks) {
        const CursorMark& mark = effect.*controls.mark;
        const CRect slider = ItemRect(*this, controls.sizeId);
        const CRect place(CPoint(preview.right - LargestMark, slider.Center().y - mark.height / 2),
                          CSize(mark.width, mark.height));
        if (mark.shape > 0) DrawShape(dc, mark.color, mark.color, mark.shape - 1, place);
    }
}
