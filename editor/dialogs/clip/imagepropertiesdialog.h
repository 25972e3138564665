// How a clip of a video track looks: its frame and colours, its motion, its mask and its style as a picture
// in picture. Beside the settings stands the picture to crop, or what comes of them.
#pragma once

#include <array>

#include "editor/dialogs/clip/colorpalettepage.h"
#include "editor/dialogs/clip/itempopuppage.h"
#include "editor/dialogs/pictures/pictureviewpanel.h"

class ImagePropertiesDialog : public SkinDialog
{
public:
    // The clip must be one of the sequence; the pictures show it at the time.
    ImagePropertiesDialog(const DrawingLibraries& libraries, const Sequence& sequence, Element clip,
                          int64_t ms);

    const TimelineItem& Clip() const { return item; } // always as the dialog shows it
    std::function<void()> onChange;

private:
    bool OnInitDialog() override;
    void CreateTabs();
    void AddFrameRows();
    void Arrange();
    void ShowTab();
    std::array<CWnd*, 4> Pages() { return {&frameRows, &motionGrid, &maskPage, &pipPage}; }

    void OnCropped();
    void OnMotionChosen();
    void PlayMotion();
    void Changed();
    void ShowPictures();

    const DrawingLibraries& libraries;
    ProjectContent film;
    TimelineItem& item; // in the film
    const int64_t ms;
    ULONGLONG motionStart = 0;

    CTabCtrl tabs;
    PropertyListPage frameRows;
    LibraryGrid motionGrid;
    ItemPopupPage maskPage;
    ColorPalettePage pipPage;
    PictureViewPanel cropView, resultView;
};
