// The name, duration and rectangle of an effect. The rectangle is typed, or dragged on the clip's picture.
#pragma once

#include "editor/dialogs/effects/zoompandialog.h"
#include "editor/dialogs/pictures/pictureviewpanel.h"

class EffectPropertiesDialog : public SkinDialog
{
public:
    // The picture is that of the film at the time.
    EffectPropertiesDialog(HWND parent, const DrawingLibraries& libraries, EffectEntry entry,
                           ProjectContent film, int64_t ms);

    EffectEntry entry; // always as the dialog shows it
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
    // Tells the owner, and all controls but the one in which the user is typing.
    void Changed();
    void ShowEntry();
    bool IsTypingIn(int id) const { return !showing && GetFocus() == Item(id); }

    const ProjectContent film;
    const int64_t ms;
    int x = 0, y = 0, width = 0, height = 0;
    double seconds = 0;
    bool showing = true;
    SkinSlider durationSlider;
    ZoomPanDialog zoomPanel;
    PictureViewPanel view;
};
