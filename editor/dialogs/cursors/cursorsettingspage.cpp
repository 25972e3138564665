/*
 * Edits the look of the cursor and of three marks: the decoration and those for left and right
 * clicks. Commands that concern the cursor's picture go through SelectCursorSource, which sets the
 * picture and enables controls, and then reach TakeValues. The other controls go there directly;
 * it copies their values into `record`, repaints the samples and reports the change. While the
 * recorded cursor is shown, `record` holds little more than its start time, and the controls keep
 * the user's choices.
 */
#include "editor/dialogs/cursors/cursorsettingspage.h"

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "editor/dialogs/cursors/cursorpictures.h"
#include "editor/dialogs/cursors/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/wide.h"
#include "recfile/overlays/cursorpicture.h"
#include "recfile/overlays/recordingoverlays.h"
#include "skin/itemrect.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

// Projects and recordings with larger ones are limited when they are read (cursoreffect.cpp).
constexpr int LargestCursor = 180, LargestMark = 32, SampleSide = 36;

// Returns the name of a picture as a text: "RedArrow" becomes "Red arrow".
static CString NameOfPicture(const CString& path)
{
    CString name;
    for (const char letter : GetFileTitleOfPath(path)) {
        // Each capital after the first letter starts a word, so "USCursor" becomes "U s cursor".
        // Digits and other characters are copied.
        const bool startsWord = !name.empty() && letter >= 'A' && letter <= 'Z';
        if (startsWord) name += ' ';
        name += startsWord ? char(letter - 'A' + 'a') : letter;
    }
    return name;
}

// Each entry of `marks` names a member of `record` and its controls, so that one loop can serve
// the three marks. The colour at its end is offered while the mark is unset.
CursorSettingsPage::CursorSettingsPage(HWND parent, CursorEffectItem effect)
    : LiveDialog(IDD_CURSOR_SETTINGS, parent, std::move(effect)),
      marks{{&CursorEffectItem::decoration, IDC_DECORATION_SHAPE, IDC_DECORATION_COLOR, IDC_DECORATION_SIZE,
             RGB(255, 220, 0)},
            {&CursorEffectItem::leftClick, IDC_LEFT_CLICK_SHAPE, IDC_LEFT_CLICK_COLOR, IDC_LEFT_CLICK_SIZE,
             RGB(230, 40, 40)},
            {&CursorEffectItem::rightClick, IDC_RIGHT_CLICK_SHAPE, IDC_RIGHT_CLICK_COLOR,
             IDC_RIGHT_CLICK_SIZE, RGB(30, 120, 255)}}
{
    title = LoadText(IDS_TITLE_CURSOR);
    // Must be read before the record is changed: TakeValues later clears the record if this is
    // set.
    showCursor = record.asRecorded;
    // Otherwise, the rings around clicks would vanish when the user changes the cursor.
    if (showCursor) record.leftClick = record.rightClick = CursorMark{CursorMark::AsRecorded};
    Field(IDC_SHOW_CURSOR, &showCursor);
    Choice(IDC_SYSTEM_CURSOR, source);
    Choice(IDC_CURSOR_LIST, cursorIndex);
    Choice(IDC_DECORATION_TRANSPARENCY, transparency);
    Control(IDC_CURSOR_SIZE, cursorSize);
    for (MarkControls& controls : marks) {
        Choice(controls.shapeId, (record.*controls.mark).shape);
        Control(controls.colorId, controls.color);
        Control(controls.sizeId, controls.size);
        OnControl(controls.shapeId, CBN_SELCHANGE, &CursorSettingsPage::TakeValues);
    }
    for (const int id : {IDC_SHOW_CURSOR, IDC_SYSTEM_CURSOR, IDC_SELECTED_CURSOR, IDC_IMPORTED_CURSOR})
        OnCommand(id, &CursorSettingsPage::SelectCursorSource);
    OnControl(IDC_CURSOR_LIST, CBN_SELCHANGE, &CursorSettingsPage::SelectCursorSource);
    OnControl(IDC_DECORATION_TRANSPARENCY, CBN_SELCHANGE, &CursorSettingsPage::TakeValues);
    OnCommand(IDC_IMPORT_CURSOR, &CursorSettingsPage::ImportCursor);
    OnMessage(UWM_SLIDER_POSITION, &CursorSettingsPage::TakeValues);
    OnMessage(UWM_COLOR_ACCEPTED, &CursorSettingsPage::TakeValues);
}

bool CursorSettingsPage::OnInitDialog()
{
    LiveDialog::OnInitDialog();
    const auto setUp = [](SkinSlider& slider, int largest, int value) {
        // The sliders start at 1, so a width of 0 can't be chosen.
        slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
        slider.SetRange(1, largest);
        slider.SetPosition(value);
    };
    setUp(cursorSize, LargestCursor, record.cursorWidth);
    // If a mark was never set, the controls suggest a conspicuous one. It is only used when the user selects
    // a shape.
    for (MarkControls& controls : marks) {
        const CursorMark& mark = record.*controls.mark;
        // The address tells which of the three marks this is, since two marks may have equal
        // values.
        const bool isNew = mark == CursorMark() || mark == CursorMark{CursorMark::AsRecorded},
                   isDecoration = &mark == &record.decoration;
        // An unset decoration is offered at its largest size, but unset click marks at the width
        // they already have.
        setUp(controls.size, LargestMark, isNew && isDecoration ? LargestMark : mark.width);
        controls.color.SetColor(isNew ? controls.offeredColor : mark.color);
        if (isDecoration && !isNew) transparency = record.decorationTransparency;
    }
    for (const CString& path : ShippedCursorPictures()) {
        // The picture is left empty here and loaded by ShippedCursor when it is first needed, so
        // filling the list reads no files.
        shipped.push_back({path, {}});
        SendMessageW(Item(IDC_CURSOR_LIST), CB_ADDSTRING, 0, LPARAM(Wide(NameOfPicture(path)).c_str()));
    }
    if (!record.cursorImage.IsEmpty()) {
        // The record holds the picture but not where it came from, so the shipped ones are
        // compared in turn, which loads them up to the first match. If none is equal, the picture
        // counts as imported.
        size_t known = 0;
        while (known < shipped.size() && ShippedCursor(known) != record.cursorImage) ++known;
        source = known < shipped.size() ? SelectedCursor : ImportedCursor;
        if (source == SelectedCursor)
            cursorIndex = int(known);
        else
            imported = record.cursorImage;
    }
    // Must come after the lists are filled and the choices are set, but before SelectCursorSource.
    // That method reads the controls back and would otherwise replace the choices with the
    // controls' initial state.
    UpdateData(false);
    SelectCursorSource();
    return true;
}

const SharedPixelPicture& CursorSettingsPage::ShippedCursor(size_t index)
{
    // The loaded picture is kept in `shipped`, so later calls return it without reading the file
    // again. The reference is valid as long as that list isn't changed.
    auto& [path, picture] = shipped[index];
    if (!picture) picture = LoadCursorPicture(path);
    return *picture;
}

void CursorSettingsPage::SelectCursorSource()
{
    UpdateData(true);
    // Without a selection in the list, the index -1 becomes a huge size_t and fails the
    // comparison. The picture is then empty, as it is for the system cursor.
    record.cursorImage = source == ImportedCursor ? imported
                         : source == SelectedCursor && size_t(cursorIndex) < shipped.size()
                             ? ShippedCursor(cursorIndex)
                             : SharedPixelPicture();
    // While the recorded cursor is shown, these controls are disabled whatever `counts` says.
    const auto enable = [this](int id, bool counts = true) { EnableWindow(Item(id), counts && !showCursor); };
    for (const int id : {IDC_SYSTEM_CURSOR, IDC_SELECTED_CURSOR, IDC_IMPORTED_CURSOR}) enable(id);
    for (const MarkControls& controls : marks) enable(controls.shapeId);
    enable(IDC_CURSOR_LIST, source == SelectedCursor);
    enable(IDC_IMPORT_CURSOR, source == ImportedCursor);
    enable(IDC_CURSOR_SIZE, !record.cursorImage.IsEmpty()); // recorded cursors keep their size
    TakeValues();
}

void CursorSettingsPage::ImportCursor()
{
    const CString path = ChooseOpenFile(*this, {{"Cursor (*.cur)", "*.cur"},
                                                {"Animated cursor (*.ani)", "*.ani"},
                                                {"Icon (*.ico)", "*.ico"},
                                                {"BMP (*.bmp)", "*.bmp"},
                                                {"PNG (*.png)", "*.png"},
                                                {"JPEG (*.jpg)", "*.jpg"},
                                                {"GIF (*.gif)", "*.gif"}});
    if (path.empty()) return;
    std::optional<PixelPicture> picture =
        AskWithCancel("Loading ...", [=] { return LoadCursorPicture(path); });
    // No value means that the user has cancelled, and the former import stays. The same goes for a
    // file without a picture below.
    if (!picture) return;
    if (picture->IsEmpty()) {
        AfxMessageBox("This file holds no cursor or picture:\n" + path);
        return;
    }
    imported = std::move(*picture);
    SelectCursorSource();
}

void CursorSettingsPage::TakeValues()
{
    UpdateData(true);
    // One slider sets both sides, so the cursor is always drawn in a square.
    record.cursorWidth = record.cursorHeight = cursorSize.Position();
    for (MarkControls& controls : marks) {
        CursorMark& mark = record.*controls.mark;
        const bool hasShape = mark.HasShape();
        controls.color.Enable(hasShape && !showCursor);
        controls.size.Enable(hasShape && !showCursor);
        // The colour and size on offer stay out of the record until the mark has a shape.
        if (!hasShape) continue;
        mark.color = controls.color.GetColor();
        mark.width = mark.height = controls.size.Position();
    }
    const bool isDecorated = record.decoration.HasShape();
    EnableWindow(Item(IDC_DECORATION_TRANSPARENCY), isDecorated && !showCursor);
    if (isDecorated) record.decorationTransparency = transparency;
    // Resets everything but the start time. The controls aren't refreshed, so when the user clears
    // the check box, the choices are read from them again.
    if (showCursor) record = {.startMs = record.startMs};
    record.asRecorded = showCursor;
    Invalidate();
    Changed();
}

void CursorSettingsPage::OnOK()
{
    TakeValues();
    EndDialog(IDOK);
}

// Draws the cursor as in the film, on the background colour of most programs.
void CursorSettingsPage::DrawSample(const CDC& dc, const CRect& place, const CursorEffectItem& effect) const
{
    RecordingOverlays overlays;
    // Converts pixels to units of 96 dpi, so that marks look equally large on each screen. At 150
    // %, a sample of 54 pixels gives 54 * 96 / 144 = 36.
    overlays.frameSize = CSize(MulDiv(place.Width(), 96, Scale(96)), MulDiv(place.Height(), 96, Scale(96)));
    FrameMarks frame;
    frame.cursor.shape = 0;
    // Centres the picture: in a frame of 36, a cursor of 32 starts at 2. Without a picture, the
    // position itself is the centre, 18.
    frame.cursor.x = (overlays.frameSize.cx - (effect.cursorImage.IsEmpty() ? 0 : effect.cursorWidth)) / 2;
    frame.cursor.y = (overlays.frameSize.cy - (effect.cursorImage.IsEmpty() ? 0 : effect.cursorHeight)) / 2;
    // The sample is composed in memory and copied in one step, so that its background doesn't
    // flicker while a slider is moved.
    const CMemoryDC sample(dc, place.Size());
    const CRect whole({}, place.Size());
    sample.FillSolidRect(whole, RGB(236, 236, 236));
    DrawCaptionOverlay(sample, whole, overlays, &effect, frame);
    sample.FrameRect(whole, SkinHost::Get().Look().borderColor);
    BitBlt(dc, place.left, place.top, place.Width(), place.Height(), sample, 0, 0, SRCCOPY);
}

void CursorSettingsPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect preview = ItemRect(*this, IDC_CURSOR_PREVIEW_PLACE);
    if (RectVisible(dc, &preview)) DrawSample(dc, preview, record);
    // Without a picture of its own, the effect has no cursor to draw, so the system's arrow is
    // added on top of the sample. Its upper left corner is at the centre, where the decoration is.
    if (record.cursorImage.IsEmpty())
        DrawIcon(dc, preview.Center().x, preview.Center().y, LoadCursorW(nullptr, IDC_ARROW));
    for (const MarkControls& controls : marks) {
        const int side = Scale(SampleSide);
        // The small samples line up with the right edge of the preview, each level with the size
        // slider of its mark.
        const CRect place(
            CPoint(preview.right - side, ItemRect(*this, controls.sizeId).Center().y - side / 2),
            CSize(side, side));
        // Each mark is passed as the decoration of a temporary effect, so marks for clicks are
        // drawn without a click. The transparency chosen for the decoration isn't passed on and
        // shows only in the large preview.
        if (RectVisible(dc, &place)) DrawSample(dc, place, {.decoration = record.*controls.mark});
    }
}
