// Draws the pages of a DVD menu from a template, which is a settings file with positions on a page of 768 x
// 576 pixels, and a folder of pictures. Missing pictures and their buttons are skipped.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"
#include "spare/editor/production/dvdmenus/dvdmenuclips.h"

struct DvdMenu
{
    CSize size;
    CString templatePath, pictureFolder;
    SharedImage background; // may be null
    bool withButtons = true;
    std::vector<SharedImage> titles; // one picture for each
};

class DvdMenuTemplate
{
public:
    explicit DvdMenuTemplate(const DvdMenu& menu);

    // Counts the root menu and the pages with scenes. Without frames, there are no scenes.
    int PageCount() const;
    // Returns the first title on a page with scenes.
    int FirstTitle(int page) const;
    int EndTitle(int page) const { return FirstTitle(page + 1); }

    // Returns the buttons of the page.
    std::vector<DvdButton> DrawMenuPage(PixelImage& target, int page) const;
    // Draws the free texts of the section. `text` replaces them if it isn't empty.
    void DrawTextItems(PixelImage& target, const CString& section, const CString& text = {}) const;

private:
    struct Frame
    {
        PixelImage picture;
        CRect place;
    };

    void ReadFrames();
    void DrawThumbnails(PixelImage& target, int page, std::vector<DvdButton>& buttons) const;
    // Returns an empty rectangle if the picture is missing.
    CRect DrawButton(PixelImage& target, const char* section, const CString& prefix,
                     const char* folder) const;
    void DrawCaption(PixelImage& target, const CString& prefix, CRect place) const;
    void DrawLabel(PixelImage& target, const CString& section, const CString& prefix, const CString& text,
                   const CRect& place, Gdiplus::StringAlignment alignment) const;

    CString Value(const CString& section, const CString& key) const;
    int Number(const CString& section, const CString& key) const;
    CRect Place(const CString& section, const CString& prefix) const;
    PixelImage Picture(const char* section, const CString& prefix, const char* folder) const;

    const DvdMenu& menu;
    const CString settings;
    std::vector<Frame> frames;
};

// Makes a picture transparent around the opening of the frame, and returns the place of the opening. Both
// pictures must have the same size.
PixelRect MaskToFrame(PixelImage& picture, const PixelImage& frame);
