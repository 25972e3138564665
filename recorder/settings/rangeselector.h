// The frame with which the user chooses the part of the screen to record. It is dragged by its line and sized
// by its grips; the programs inside it can be used meanwhile.
#pragma once

#include <functional>

#include "recorder/settings/recordersettings.h"
#include "skin/skindialog.h"

class RangeSelector : public CDialog
{
public:
    explicit RangeSelector(RecorderSettings& settings);

    static constexpr int FrameWidth = 8, SmallestSide = 32;

    // Shows the frame around the stored range. `confirmed` is called when the record has the new one.
    void Open(std::function<void()> confirmed);
    // Both hide a frame that is open: with its range taken and saved, or with the old one left as it was.
    void Confirm();
    void Close();

private:
    // Tells the size, and has the buttons.
    class Label : public SkinDialog
    {
    public:
        explicit Label(RangeSelector& selector);

    private:
        void OnPaint(const CDC& dc) override;
        void OnOK() override { selector.Confirm(); }
        void OnCancel() override { selector.Close(); }

        RangeSelector& selector;
    };

    // Which edges a grip moves: -1 the left or upper one, 1 the opposite one. Neither: the whole frame.
    using Grip = CPoint;

    void OnOK() override { Confirm(); }
    void OnCancel() override { Close(); }
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    // On a screen of another scale Windows would resize the dialog, and with it the range.
    LRESULT OnDpiChanged(WPARAM, LPARAM) { return 0; }
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    CRect Area() const { return WindowRect().Shrunk(FrameWidth); }
    CRect GripRect(Grip grip) const;
    Grip GripAt(CPoint point) const;
    void Place(const CRect& area);

    RecorderSettings& settings;
    std::function<void()> onConfirmed;
    Label label{*this};
    struct
    {
        Grip grip;
        CPoint from; // on the screen
        CRect area;
    } drag;
};
