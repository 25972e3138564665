/*
 * Edits the text and picture that are laid over a video, with a preview in which a click picks the
 * transparent colour. Most values pass between controls and settings through the base class; the
 * font and its colour have no controls and are handled here by key. The path of the picture leads
 * from its edit control through ShowImage to the image, which both painting and colour picking use
 * by way of PreviewRect. Slider and edit control for the transparency update each other.
 */
#include "spare/editor/production/profiles/userinfooverlaydialog.h"

#include "common/files/filedialogs.h"
#include "common/text/textvalues.h"
#include "framework/commondialogs.h"
#include "framework/font.h"
#include "skin/itemrect.h"

UserInfoOverlayDialog::UserInfoOverlayDialog(HWND parent) : FormOf(parent)
{
    using Self = UserInfoOverlayDialog;
    OnControl(IDC_USER_TEXT_CORNER, CBN_SELCHANGE, &Self::OnTextCorner);
    OnControl(IDC_USER_IMAGE_CORNER, CBN_SELCHANGE, &Self::OnImageCorner);
    OnCommand(IDC_USER_FONT, &Self::ChooseTextFont);
    OnMessage(UWM_SLIDER_POSITION, &Self::OnSlider);
    OnControl(IDC_USER_TRANSPARENCY, EN_CHANGE, &Self::OnTransparencyTyped);
    OnCommand(IDC_USER_SELECT_IMAGE, &Self::SelectImage);
    OnControl(IDC_USER_IMAGE_FILE, EN_KILLFOCUS, &Self::ShowImage);
    // Both messages have the same handler, so the colour follows the mouse while the button is
    // held down.
    OnMessage(WM_LBUTTONDOWN, &Self::PickColor);
    OnMessage(WM_MOUSEMOVE, &Self::PickColor);
    OnCommand(IDC_USER_CANCEL, &Self::OnCancel);
}

bool UserInfoOverlayDialog::OnInitDialog()
{
    FormDialog::OnInitDialog();
    // Comes after the base class has set up the window, so that LoadSettings also fills the
    // controls and the preview.
    LoadSettings();
    return true;
}

void UserInfoOverlayDialog::LoadSettings()
{
    FormDialog::LoadSettings();
    // An interval that is present but empty counts as 1.
    if (CString& interval = Setting<CString>(IDC_USER_INTERVAL); interval.empty()) interval = '1';
    // The font of the dialog serves as the starting value and must be set before the stored one is
    // applied to it.
    GetObjectW(DialogFont(96), sizeof font, &font);
    ParseLogFont(Setting<CString>("ZiTi"), font);
    // Without a window, only the values are loaded. Otherwise the controls must be filled before
    // ShowImage, because it takes the path from the edit control.
    if (!Exists()) return;
    UpdateData(false);
    ShowImage();
}

bool UserInfoOverlayDialog::SaveSettings()
{
    // The base class saves the settings but doesn't know the font member, so its text must be
    // stored before the call. If it can't be formatted, the previous text stays.
    if (const CString text = FormatLogFont(font); !text.empty()) Setting<CString>("ZiTi") = text;
    return FormDialog::SaveSettings();
}

// The row of the list is used as two bits: 1 means right and 2 means bottom. On a screen of 1920 x
// 1080, row 0 gives 0, 0, row 1 gives 1920, 0, row 2 gives 0, 1080, and row 3 gives 1920, 1080.
void UserInfoOverlayDialog::TakeCorner(int list, int x, int y)
{
    const LRESULT corner = SendMessageW(Item(list), CB_GETCURSEL, 0, 0);
    SetDlgItemInt(*this, x, corner & 1 ? GetSystemMetrics(SM_CXSCREEN) : 0, TRUE);
    SetDlgItemInt(*this, y, corner & 2 ? GetSystemMetrics(SM_CYSCREEN) : 0, TRUE);
}

void UserInfoOverlayDialog::ChooseTextFont()
{
    // A reference to the setting itself, so the assignment below is enough to have the colour
    // saved later. After a cancelled choice, font and colour stay as they were.
    int& color = Setting<int>("ZiTiyanse");
    const auto chosen = ChooseFontFrom(*this, {font, COLORREF(color)});
    if (!chosen) return;
    font = chosen->font;
    color = int(chosen->color);
}

LRESULT UserInfoOverlayDialog::OnSlider(WPARAM, LPARAM position)
{
    // Changing the text sends EN_CHANGE, so OnTransparencyTyped then sets the slider to the same
    // position.
    return SetDlgItemInt(*this, IDC_USER_TRANSPARENCY, UINT(position), FALSE);
}

void UserInfoOverlayDialog::OnTransparencyTyped()
{
    // Empty or invalid text is read as 0 and moves the slider to its position 0.
    SendMessageW(Item(IDC_USER_SLIDER), TBM_SETPOS, TRUE,
                 GetDlgItemInt(*this, IDC_USER_TRANSPARENCY, nullptr, FALSE));
}

void UserInfoOverlayDialog::SelectImage()
{
    const CString path = ChooseOpenFile(*this, {{"BMP (*.bmp)", "*.bmp"},
                                                {"PNG (*.png)", "*.png"},
                                                {"JPEG (*.jpg)", "*.jpg"},
                                                {"GIF (*.gif)", "*.gif"}});
    if (path.empty()) return;
    SetItemText(IDC_USER_IMAGE_FILE, path);
    ShowImage();
}

// Also runs when the edit control loses the focus, so a typed path takes effect on leaving it. If
// there is no image afterwards, the repainting leaves the preview empty.
void UserInfoOverlayDialog::ShowImage()
{
    image = LoadImageFromFile(ItemText(IDC_USER_IMAGE_FILE));
    Invalidate();
}

// Shows the top left part of the picture at its original size.
CRect UserInfoOverlayDialog::PreviewRect() const
{
    // PickColor relies on this empty rectangle: it contains no point, so the image isn't accessed
    // when there is none.
    if (!image) return {};
    const CRect area = ItemRect(*this, IDC_USER_PREVIEW);
    // In an area of 200 x 150, a picture of 300 x 100 is shown with 200 x 100 pixels from its top
    // left corner.
    return area.Common(CRect(area.TopLeft(), CSize(int(image->GetWidth()), int(image->GetHeight()))));
}

void UserInfoOverlayDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect rect = PreviewRect();
    if (!RectVisible(dc, &rect) || !image) return;
    // Source and target have the same size in pixels, so the picture isn't scaled, whatever
    // resolution its file specifies. PickColor depends on this.
    Gdiplus::Graphics(dc).DrawImage(image.get(), GdiplusRect(rect), 0, 0, rect.Width(), rect.Height(),
                                    Gdiplus::UnitPixel);
}

void UserInfoOverlayDialog::PickColor(UINT keys, CPoint point)
{
    const CRect rect = PreviewRect();
    // The button is checked because WM_MOUSEMOVE also arrives without it.
    if (!(keys & MK_LBUTTON) || !rect.Contains(point)) return;
    Gdiplus::Color color;
    // One pixel on the screen is one of the picture, so subtracting the corner is enough: with the
    // corner at 10, 20, a click at 15, 27 reads pixel 5, 7.
    image->GetPixel(point.x - rect.left, point.y - rect.top, &color);
    Setting<ColorPickerButton>(IDC_USER_KEY_COLOR).SetColor(color.ToCOLORREF());
}

// This button saves too, and the dialog stays open if that fails. IDCANCEL therefore doesn't tell
// the caller that the changes were dropped.
void UserInfoOverlayDialog::OnCancel()
{
    if (SaveSettings()) EndDialog(IDCANCEL);
}
