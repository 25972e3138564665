// Sets the name, duration and area of an effect. The area can be typed, or dragged on the picture of the
// clip.
#pragma once

#include "editor/dialogs/effects/zoompandialog.h"
#include "editor/dialogs/pictures/pictureviewpanel.h"

class EffectPropertiesDialog : public SkinDialog
{
public:
    // The picture shows the project at this time.
    EffectPropertiesDialog(HWND parent, const DrawingLibraries& libraries, EffectEntry entry,
                           ProjectContent content, int64_t ms);

    EffectEntry entry; // with the current settings of the dialog
    std::function<void()> onChange;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    void OnNameTyped();
    void OnDurationTyped();
    LRESULT OnDurationSlider(WPARAM, LPARAM tenths);
    void OnAreaTyped();
    void OnAreaDragged();
    void OnKeepAspect();
    void OnZoomChanged();
    // Notifies the owner and updates all controls except the one in which the user is typing.
    void Changed();
    void ShowEntry();
    bool IsTypingIn(int id) const { return !showing && GetFocus() == Item(id); }

    const CString typeKey;
    const ProjectContent content;
    const int64_t ms;
    int x = 0, y = 0, width = 0, height = 0;
    double seconds = 0;
    bool showing = true;
    SkinSlider durationSlider;
    int shownTenths = 0;
    ZoomPanDialog zoomPanel;
    PictureViewPanel view;
};
