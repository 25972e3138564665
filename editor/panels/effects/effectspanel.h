// The page for effects and zooms. It shows either their thumbnails, or the settings of the effect that is
// selected on the timeline, together with the picture of the clip and the effect's area.
#pragma once

#include "editor/dialogs/pictures/pictureviewpanel.h"
#include "editor/panels/effects/effectparameterrows.h"
#include "editor/panels/effects/thumbnailchooser.h"
#include "editor/panels/taskpage.h"

class EffectsPanel : public TaskPage
{
public:
    explicit EffectsPanel(PageHost& host);

    // Adds it at the play position.
    void AddEffectOfType(int effectId);

private:
    bool OnInitDialog() override;
    void Arrange(const CRect& content) override;
    void Refill(unsigned parts, bool replaced) override;
    void OnPaint(const CDC& dc) override;
    CRect HeadingRect() const;

    const EffectEntry* SelectedEffect() const;
    CString TitleOf(const EffectEntry& effect) const;
    int64_t PictureTimeOf(const EffectEntry& effect) const;
    void FollowSelection();
    LRESULT OnShowTrackPage(WPARAM trackType, LPARAM);
    void ShowSettings(bool show);
    void ShowArea();
    void OnPositionChanged();

    void OnRowChanged(bool final);
    void OnAreaDragged();
    void CommitChange(bool wasTapped);
    void PreviewEffect(Element element, const EffectEntry& effect);

    int TargetTrack();
    bool MayChangeSelectedEffect();
    void AddChosenEffect();
    void AddEffect();
    void ShowProperties();
    bool EditEffectProperties(Element element);
    void DeleteSelectedEffect();
    void RemoveAllEffects();

    const DrawingLibraries& libraries;
    ThumbnailChooser chooser;
    EffectParameterRows rows;
    PictureViewPanel areaView;
    bool showsSettings = false;
};
