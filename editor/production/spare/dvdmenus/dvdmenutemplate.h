// Draws the pages of a DVD's menu from a template: a settings file whose places lie on a page of 768 x 576,
// and a folder of pictures. A picture that is missing is left out, and its button with it.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"
#include "editor/production/spare/dvdmenus/dvdmenuclips.h"

struct DvdMenu
{
    CSize size;
    CString templatePath, pictureFolder;
    SharedImage background; // may be null
    bool withButtons = true;
    std::vector<SharedImage> titles; // a picture of each
};

class DvdMenuTemplate
{
public:
    explicit DvdMenuTemplate(const DvdMenu& menu);

    // The root menu, and as many pages of scenes as the titles fill. Without frames there are none of these.
    int PageCount() const;
    // Those that a page of scenes lists.
    int FirstTitle(int page) const;
    int EndTitle(int page) const { return FirstTitle(page + 1); }

    // Gives the buttons that act on it.
    std::vector<DvdButton> DrawMenuPage(PixelImage& target, int page) const;
    // The section's free texts; one that is given takes the place of theirs.
    void DrawTextItems(PixelImage& target, const CString& section, const CString& text = {}) const;

private:
    struct Frame
    {
        PixelImage picture;
        CRect place;
    };

    void ReadFrames();
    void DrawThumbnails(PixelImage& target, int page, std::vector<DvdButton>& buttons) const;
    // Empty without its picture.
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

// Makes a picture in the frame's size transparent around the frame's opening.
void MaskToFrame(PixelImage& picture, const PixelImage& frame);
