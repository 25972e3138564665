// Sets the look of a clip on a video track: its crop, colours, motion, mask and style as a picture in
// picture. The dialog also shows the picture, either to crop it or with all settings applied.
#pragma once

#include <array>

#include "editor/dialogs/clip/colorpalettepage.h"
#include "editor/dialogs/clip/itempopuppage.h"
#include "editor/dialogs/pictures/pictureviewpanel.h"

class ImagePropertiesDialog : public SkinDialog
{
public:
    // The clip must be part of the sequence. The pictures show it at the time `ms`.
    ImagePropertiesDialog(const DrawingLibraries& libraries, const Sequence& sequence, Element clip,
                          int64_t ms);

    const TimelineItem& Clip() const { return item; } // with the current settings of the dialog
    // May call ShowEffects, if those of the clip's track have moved with its picture.
    std::function<void()> onChange;
    void ShowEffects(const EffectSet& moved) { effects = moved; }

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
    ProjectContent ContentWithShapeOfCrop() const;

    const DrawingLibraries& libraries;
    // The clip remains where it was when the dialog was opened, because only the project moves it to the
    // place for its new crop.
    ProjectContent content;
    const Element clip;
    TimelineItem& item; // part of the content
    const FloatRect firstCrop;
    EffectSet& effects; // of its track
    const int64_t ms;
    ULONGLONG motionStart = 0;

    CTabCtrl tabs;
    PropertyListPage frameRows;
    LibraryGrid motionGrid;
    ItemPopupPage maskPage;
    ColorPalettePage pipPage;
    PictureViewPanel cropView, resultView;
};
