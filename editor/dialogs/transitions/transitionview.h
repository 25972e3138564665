// A transition between two pictures. It stands half way until it is played.
#pragma once

#include "editor/effects/transitions/transitioneffect.h"
#include "framework/wnd.h"

class TransitionView : public CWnd
{
public:
    TransitionView();

    // A missing picture is black. The first one gives the shape.
    void SetPictures(SharedImage first, SharedImage second);
    // An index of the library; with any other the first picture shows.
    void SetType(int index);
    void Play();
    bool IsPlaying() const { return playing; }
    const PixelImage& Shown() const { return shown; }

    bool onPanel = false; // with the colour of the task pane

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
