#include "spare/editor/production/dvdmenus/dvdmenutemplate.h"

#include "common/files/inifile.h"
#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "common/text/textvalues.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/production/disc/dvdauthorxml.h"
#include "framework/wide.h"
#include "spare/common/textvalues.h"

namespace {

const CSize ReferencePage(768, 576);
constexpr Pixel PlainBackground = 0xFF282828;
constexpr int MostItems = 33; // a page of a DVD menu can have 36 buttons
constexpr int RightAligned = 2, CaptionMargin = 10;

constexpr struct
{
    bool onRoot;
    const char *name, *prefix, *folder;
} Buttons[]{{true, PlayAllButton, "playallbtn", "MenuButtons"},
            {true, ScenesButton, "menubtn", "MenuButtons"},
            {false, HomeButton, "returnbtn", "ReturnBtn"},
            {false, PrevButton, "privbtn", "PrveBtn"},
            {false, NextButton, "nextbtn", "NextBtn"}};

// Clears the pixels from an edge up to and including the border of the frame.
void ClearThroughRim(PixelImage& picture, const PixelImage& frame, CPoint at, CPoint step)
{
    const CRect whole(0, 0, frame.Width(), frame.Height());
    for (bool inRim = false; PtInRect(&whole, at); at = at + step) {
        const bool isOpaque = Alpha(frame.At(at.x, at.y)) >= 128;
        if (inRim && !isOpaque) return;
        inRim = isOpaque;
        picture.Row(at.y)[at.x] &= ~opaqueBlack;
    }
}

} // namespace

PixelRect MaskToFrame(PixelImage& picture, const PixelImage& frame)
{
    picture = picture.Copy(true);
    for (int x = 0; x < frame.Width(); ++x) {
        ClearThroughRim(picture, frame, {x, 0}, {0, 1});
        ClearThroughRim(picture, frame, {x, frame.Height() - 1}, {0, -1});
    }
    for (int y = 0; y < frame.Height(); ++y) {
        ClearThroughRim(picture, frame, {0, y}, {1, 0});
        ClearThroughRim(picture, frame, {frame.Width() - 1, y}, {-1, 0});
    }
    PixelRect opening;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            if (Alpha(picture.At(x, y))) opening = opening.Joined(PixelRect::At(x, y, 1, 1));
    return opening;
}

DvdMenuTemplate::DvdMenuTemplate(const DvdMenu& menu) : menu(menu), settings(ReadTextFile(menu.templatePath))
{
    ReadFrames();
}

void DvdMenuTemplate::ReadFrames()
{
    for (int i = 0; i < std::min(Number("Frame", "frame_num"), MostItems); ++i) {
        const CString prefix = Format("frame%d", i);
        Frame frame{Picture("Frame", prefix, "Frames"), Place("Frame", prefix)};
        if (frame.picture.IsValid() && !IsRectEmpty(&frame.place)) frames.push_back(std::move(frame));
    }
}

int DvdMenuTemplate::PageCount() const
{
    return frames.empty() ? 1 : 1 + int((menu.titles.size() + frames.size() - 1) / frames.size());
}

int DvdMenuTemplate::FirstTitle(int page) const
{
    return int(std::min(std::max(page - 1, 0) * frames.size(), menu.titles.size()));
}

// Drawing.

std::vector<DvdButton> DvdMenuTemplate::DrawMenuPage(PixelImage& target, int page) const
{
    target.Clear(PlainBackground);
    if (menu.background) DrawScaled(target, target.Bounds(), *menu.background);
    std::vector<DvdButton> buttons;
    if (!menu.withButtons) return buttons;
    DrawThumbnails(target, page, buttons);
    for (const auto& [onRoot, name, prefix, folder] : Buttons) {
        if (onRoot != (page == 0)) continue;
        const CRect place = DrawButton(target, onRoot ? "RootMenu" : "Buttons", prefix, folder);
        if (IsRectEmpty(&place)) continue;
        if (onRoot) DrawCaption(target, prefix, place);
        if (CString(name) != NextButton || page < PageCount() - 1) buttons.push_back({name, place});
    }
    return buttons;
}

void DvdMenuTemplate::DrawThumbnails(PixelImage& target, int page, std::vector<DvdButton>& buttons) const
{
    for (int title = FirstTitle(page); title < EndTitle(page); ++title) {
        const auto& [frame, place] = frames[title - FirstTitle(page)];
        if (const SharedImage& picture = menu.titles[title]; picture && picture->IsValid()) {
            PixelImage thumbnail = Scaled(*picture, frame.Width(), frame.Height());
            MaskToFrame(thumbnail, frame);
            DrawScaled(target, PixelRect::Of(place), thumbnail);
        }
        DrawScaled(target, PixelRect::Of(place), frame);
        buttons.push_back({TitleButtonName(title), place});
    }
}

CRect DvdMenuTemplate::DrawButton(PixelImage& target, const char* section, const CString& prefix,
                                  const char* folder) const
{
    const PixelImage picture = Picture(section, prefix, folder);
    if (!picture.IsValid()) return {};
    const CRect place = Place(section, prefix);
    DrawScaled(target, PixelRect::Of(place), picture);
    return place;
}

void DvdMenuTemplate::DrawCaption(PixelImage& target, const CString& prefix, CRect place) const
{
    if (Number("RootMenu", prefix + "_caption_al") == RightAligned) place.right -= CaptionMargin;
    DrawLabel(target, "RootMenu", prefix, Value("RootMenu", prefix + "_caption"), place,
              Gdiplus::StringAlignmentCenter);
}

void DvdMenuTemplate::DrawTextItems(PixelImage& target, const CString& section, const CString& text) const
{
    for (int i = 0; i < std::min(Number(section, "text_num"), MostItems); ++i) {
        const CString prefix = Format("text%d", i), given = Trim(text);
        DrawLabel(target, section, prefix, given.empty() ? Value(section, prefix + "_content") : given,
                  Place(section, prefix), Gdiplus::StringAlignmentNear);
    }
}

void DvdMenuTemplate::DrawLabel(PixelImage& target, const CString& section, const CString& prefix,
                                const CString& text, const CRect& place,
                                Gdiplus::StringAlignment alignment) const
{
    using namespace Gdiplus;
    Bitmap surface(target.Width(), target.Height(), int(target.Stride()), PixelFormat32bppRGB,
                   reinterpret_cast<BYTE*>(target.Row(0)));
    Graphics graphics(&surface);
    graphics.SetTextRenderingHint(TextRenderingHintAntiAlias);
    const FontFamily named(Wide(Value(section, prefix + "_font_name")).c_str());
    // Uses the size at 100% scaling, because the page must not depend on the user's screen.
    const Font font(named.IsAvailable() ? &named : FontFamily::GenericSansSerif(),
                    REAL(Number(section, prefix + "_font_size")) * 96 / 72, FontStyleRegular, UnitPixel);
    Color color;
    color.SetFromCOLORREF(COLORREF(Number(section, prefix + "_font_color")));
    const SolidBrush brush(color);
    StringFormat format;
    format.SetAlignment(alignment);
    format.SetLineAlignment(alignment);
    graphics.DrawString(Wide(text).c_str(), -1, &font,
                        RectF(place.left, place.top, place.Width(), place.Height()), &format, &brush);
}

// Reading the template's values.

CString DvdMenuTemplate::Value(const CString& section, const CString& key) const
{
    return GetIniValue(settings, section, key);
}

int DvdMenuTemplate::Number(const CString& section, const CString& key) const
{
    return std::atoi(Value(section, key).c_str());
}

CRect DvdMenuTemplate::Place(const CString& section, const CString& prefix) const
{
    return ParseScaledRect(Value(section, prefix + "_pos"), ",", ReferencePage, CRect({}, menu.size))
        .value_or(CRect());
}

PixelImage DvdMenuTemplate::Picture(const char* section, const CString& prefix, const char* folder) const
{
    const ImagePtr image =
        LoadImageFromFile(menu.pictureFolder + "\\" + folder + "\\" + Value(section, prefix + "_path"));
    return image ? FromBitmap(*image) : PixelImage();
}
