// Sets the text and the picture that are laid over a recording. They are loaded when it opens. "Cancel" and
// Esc save them; only the button in its caption discards them. No command opens it.
#pragma once

#include "common/drawing/images.h"
#include "spare/editor/production/profiles/profileforms.h"

class UserInfoOverlayDialog : public ProfileFormOf<IDD_USER_INFO>
{
public:
    explicit UserInfoOverlayDialog(HWND parent = nullptr);

    void LoadSettings() override;
    bool SaveSettings() override;

private:
    bool OnInitDialog() override;
    void OnTextCorner() { TakeCorner(IDC_USER_TEXT_CORNER, IDC_USER_TEXT_X, IDC_USER_TEXT_Y); }
    void OnImageCorner() { TakeCorner(IDC_USER_IMAGE_CORNER, IDC_USER_IMAGE_X, IDC_USER_IMAGE_Y); }
    void TakeCorner(int list, int x, int y);
    void ChooseTextFont();
    LRESULT OnSlider(WPARAM, LPARAM position);
    void OnTransparencyTyped();
    void SelectImage();
    void ShowImage();
    CRect PreviewRect() const;
    void OnPaint(const CDC& dc) override;
    void PickColor(UINT keys, CPoint point);
    void OnCancel() override;

    LOGFONTW font{};
    ImagePtr image;
};
