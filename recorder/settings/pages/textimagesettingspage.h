// Sets the text and the picture that are drawn over every frame.
#pragma once

#include "framework/thread.h"
#include "recorder/settings/placement.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/controls/colorpickerbutton.h"

class TextImageSettingsPage : public SettingsPageBase
{
public:
    explicit TextImageSettingsPage(RecorderSettings& settings);
    ~TextImageSettingsPage() override { pictureReader.Release(); }

    bool SaveSettings() override;
    void LoadSettings() override;
    bool HasNewText() const override;

private:
    void EnableControls() override;
    void OnPaint(const CDC& dc) override;
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnMouse(UINT keys, CPoint point);

    void SetPlace(int buttonId);
    void ShowPlaces();
    void ShowTransparentColor();
    void SetFont();
    void ChooseImage();
    void ReadPicture();
    CRect PictureRect() const;

    CaptionOverlaySettings caption;
    Placement textPlace, imagePlace;
    std::shared_ptr<Gdiplus::Bitmap> picture;
    CThread pictureReader;
    ColorPickerButton background, transparentColor;
    SkinSlider transparency;
};
