// Shows a transition between two pictures. It stops in the middle until it is played.
#pragma once

#include "editor/effects/transitions/transitioneffect.h"
#include "framework/wnd.h"

class TransitionView : public CWnd
{
public:
    TransitionView();

    // A null picture is shown as black. The first picture sets the shape.
    void SetPictures(SharedImage first, SharedImage second);
    // Takes an index in the library. An invalid one shows the first picture.
    void SetType(int index);
    void Play();
    bool IsPlaying() const { return playing; }
    const PixelImage& Shown() const { return shown; }

    bool onPanel = false; // uses the colour of the task pane

private:
    CRect PictureRect() const;
    void ShowFirst();
    void Rest();
    void Step();
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }

    SharedImage from, to;
    int typeIndex = -1;
    bool playing = false;
    PixelImage shown;
    TransitionEffect effect;
};
