#include "recorder/settings/pages/textimagesettingspage.h"

#include "common/files/filedialogs.h"
#include "common/files/mediatypes.h"
#include "framework/app.h"
#include "framework/commondialogs.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/configblocks.h"
#include "recorder/settings/positionsizedialog.h"
#include "recorder/settings/resource.h"
#include "skin/painting/picture.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"

TextImageSettingsPage::TextImageSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_TEXT_IMAGE_PAGE, settings)
{
    Field(IDC_SHOW_TEXT, &caption.showText);
    Field(IDC_CAPTION_TEXT, &caption.text, 0, LongestCaption);
    Field(IDC_TEXT_FILL, &caption.fillBackground);
    Field(IDC_SHOW_IMAGE, &caption.showImage);
    Field(IDC_IMAGE_FILE, &caption.imageFile);
    Field(IDC_CHANGE_INTERVAL, &caption.changeInterval, 1, 86400);
    Control(IDC_TEXT_BACKGROUND, background);
    Field(IDC_TEXT_BACKGROUND, &caption.backgroundColor);
    Control(IDC_TRANSPARENT_COLOR, transparentColor);
    Control(IDC_TRANSPARENCY, transparency);
    for (const int id : {IDC_SHOW_TEXT, IDC_TEXT_FILL, IDC_SHOW_IMAGE})
        OnCommand(id, &TextImageSettingsPage::EnableControls);
    for (const int id : {IDC_SET_TEXT_PLACE, IDC_SET_IMAGE_PLACE})
        OnCommandRange(id, id, &TextImageSettingsPage::SetPlace);
    transparentColor.SetDefaultText("None");
    OnMessage(UWM_COLOR_ACCEPTED, &TextImageSettingsPage::ShowTransparentColor);
    OnCommand(IDC_TEXT_FONT, &TextImageSettingsPage::SetFont);
    OnCommand(IDC_CHOOSE_IMAGE, &TextImageSettingsPage::ChooseImage);
    OnMessage(WM_SETCURSOR, &TextImageSettingsPage::OnSetCursor);
    OnMessage(WM_LBUTTONDOWN, &TextImageSettingsPage::OnMouse);
    OnMessage(WM_MOUSEMOVE, &TextImageSettingsPage::OnMouse);
}

void TextImageSettingsPage::LoadSettings()
{
    caption = settings.caption;
    textPlace = PlacementOfTenths(caption.textX, caption.textY, caption.textWidth, caption.textHeight);
    imagePlace = PlacementOfTenths(caption.imageX, caption.imageY, caption.imageWidth, caption.imageHeight);
    transparentColor.SetColor(caption.transparentColor);
    SetUpPercentSlider(transparency, caption.transparency, Item(IDC_TRANSPARENCY_NUMBER));
    if (!caption.imageFile.empty()) ReadPicture();
    ShowPlaces();
    ShowTransparentColor();
}

void TextImageSettingsPage::ReadPicture()
{
    pictureReader = CThread([this, path = caption.imageFile, post = Poster()](std::stop_token stop) {
        post([this, stop, read = std::shared_ptr(LoadImageFromFile(path))] {
            if (stop.stop_requested()) return;
            picture = read;
            Invalidate();
        });
    });
}

bool TextImageSettingsPage::SaveSettings()
{
    caption.textX = Tenths(textPlace.x);
    caption.textY = Tenths(textPlace.y);
    caption.textWidth = Tenths(textPlace.width);
    caption.textHeight = Tenths(textPlace.height);
    caption.imageX = Tenths(imagePlace.x);
    caption.imageY = Tenths(imagePlace.y);
    caption.imageWidth = Tenths(imagePlace.width);
    caption.imageHeight = Tenths(imagePlace.height);
    caption.transparentColor = transparentColor.GetColor();
    caption.transparency = transparency.Position();
    const CaptionOverlaySettings before = std::exchange(settings.caption, caption);
    if (!settings.SaveUserInfoSettings()) {
        settings.caption = before; // Recordings take the caption from the file.
        return false;
    }
    return WriteConfigBlock(settings.BlocksPath(), caption);
}

bool TextImageSettingsPage::HasNewText() const
{
    return ItemText(IDC_CAPTION_TEXT) != settings.caption.text;
}

void TextImageSettingsPage::EnableControls()
{
    const bool text = IsChecked(IDC_SHOW_TEXT);
    EnableItems({IDC_CAPTION_TEXT, IDC_TEXT_PLACE, IDC_SET_TEXT_PLACE, IDC_TEXT_FONT, IDC_TEXT_FILL}, text);
    background.Enable(text && IsChecked(IDC_TEXT_FILL));
    const bool image = IsChecked(IDC_SHOW_IMAGE);
    EnableItems({IDC_IMAGE_FILE, IDC_CHOOSE_IMAGE, IDC_IMAGE_PLACE, IDC_SET_IMAGE_PLACE, IDC_TRANSPARENCY,
                 IDC_TRANSPARENCY_NUMBER, IDC_TRANSPARENT_COLOR},
                image);
    EnableItems({IDC_CHANGE_INTERVAL}, text || image);
    Invalidate();
}

void TextImageSettingsPage::SetPlace(int buttonId)
{
    Placement& place = buttonId == IDC_SET_TEXT_PLACE ? textPlace : imagePlace;
    PositionSizeDialog dialog(place, *this);
    if (dialog.DoModal() == IDOK) place = dialog.placement;
    ShowPlaces();
}

void TextImageSettingsPage::ShowPlaces()
{
    for (const auto& [id, place] : {std::pair(IDC_TEXT_PLACE, textPlace), {IDC_IMAGE_PLACE, imagePlace}}) {
        const CString size = place.width + place.height > 0
                                 ? Format(", Width %.1f, Height %.1f", place.width, place.height)
                                 : "";
        SetItemText(id, Format("X %.1f, Y %.1f", place.x, place.y) + size);
    }
}

// The automatic colour of the picker stands for none.
void TextImageSettingsPage::ShowTransparentColor()
{
    SetItemText(IDC_TRANSPARENT_COLOR, transparentColor.GetColor() >> 24 ? "None" : "");
}

void TextImageSettingsPage::SetFont()
{
    const std::optional<ChosenFont> chosen = ChooseFontFrom(*this, {caption.font, caption.fontColor});
    if (!chosen) return;
    caption.font = chosen->font;
    caption.fontColor = chosen->color;
}

void TextImageSettingsPage::ChooseImage()
{
    const CString path = ChooseOpenFile(*this, {{"Pictures (*.bmp, *.png, *.jpg, *.gif)", PictureTypes}});
    if (path.empty()) return;
    std::optional<ImagePtr> chosen =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return LoadImageFromFile(path); });
    if (!chosen) return;
    if (!*chosen) {
        AfxMessageBox(IDS_NOT_A_PICTURE);
        return;
    }
    pictureReader.Release();
    picture = std::move(*chosen);
    SetItemText(IDC_IMAGE_FILE, path);
    Invalidate();
}

// Returns the centre of the preview, reduced to fit. Returns an empty rectangle if there is no picture.
CRect TextImageSettingsPage::PictureRect() const
{
    if (!picture || !IsChecked(IDC_SHOW_IMAGE)) return {};
    const CRect preview = ItemRect(*this, IDC_PREVIEW).Shrunk(1);
    const double width = picture->GetWidth(), height = picture->GetHeight();
    const double scale = std::min({1.0, preview.Width() / width, preview.Height() / height});
    const CSize size(int(width * scale), int(height * scale));
    return {preview.Center() - CPoint(size.cx / 2, size.cy / 2), size};
}

void TextImageSettingsPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const SkinLook& look = SkinHost::Get().Look();
    const CRect preview = ItemRect(*this, IDC_PREVIEW);
    dc.FillSolidRect(preview, look.fieldColor);
    dc.FrameRect(preview, look.buttonEdgeColor);
    if (const CRect rect = PictureRect(); !rect.IsEmpty()) DrawPicture(dc, *picture, rect);
}

LRESULT TextImageSettingsPage::OnSetCursor(WPARAM, LPARAM)
{
    CPoint point;
    GetCursorPos(&point);
    if (!PictureRect().Contains(point - WindowRect().TopLeft())) return Default();
    SetCursor(LoadCursorW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(IDC_COLOR_PICKER_CURSOR)));
    return TRUE;
}

// Reads the colour from the picture itself, because the screen shows it smoothed.
void TextImageSettingsPage::OnMouse(UINT keys, CPoint point)
{
    const CRect rect = PictureRect();
    if (!(keys & MK_LBUTTON) || !rect.Contains(point)) return;
    Gdiplus::Color color;
    picture->GetPixel((point.x - rect.left) * picture->GetWidth() / rect.Width(),
                      (point.y - rect.top) * picture->GetHeight() / rect.Height(), &color);
    transparentColor.SetColor(color.ToCOLORREF());
    ShowTransparentColor();
}
