// The page for transitions. It shows the storyboard of a video track, and above it the selected transition
// between the pictures of both clips.
#pragma once

#include "editor/dialogs/transitions/transitionview.h"
#include "editor/panels/taskpage.h"
#include "editor/panels/transitions/storyboard.h"
#include "editor/render/frames/stillframes.h"

class TransitionChooserDialog;

class TransitionsPanel : public TaskPage
{
public:
    explicit TransitionsPanel(PageHost& host);

    // Only tests and unused code call this.

    const TransitionView& View() const { return view; }

private:
    bool OnInitDialog() override;
    void Arrange(const CRect& content) override;
    void Refill(unsigned parts, bool replaced) override;
    void OnPaint(const CDC& dc) override;

    int TrackToShow() const;
    const TimelineItem* SelectedClip() const;
    void ShowTrack();
    void FollowSelection();
    void OnMarkerSelected();
    LRESULT OnShowTrackPage(WPARAM trackType, LPARAM);
    void ShowPictures();
    void OnStill(const StillRequest& request, SharedImage still);

    bool RequireUnlockedClip() const;
    void SetTransition();
    void PreviewChoice(const TransitionChooserDialog& choice, const std::vector<TimelineItem>& before);
    void PreviewTransition();
    void RemoveTransition();

    const std::vector<LibraryEntry>& types;
    int track = -1;
    Storyboard storyboard;
    TransitionView view;
    StillRequest last, next; // the pictures before and after the selected marker
    SharedImage lastPicture;
    StillFrames stills;
};
