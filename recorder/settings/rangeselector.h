// A frame with which the user selects the part of the screen to record. It is moved by its line and resized
// by its handles, or with the arrow keys. A double click takes the whole display. The programs inside it can
// still be used.
#pragma once

#include <functional>

#include "recorder/settings/recordersettings.h"
#include "skin/skindialog.h"

class RangeSelector : public CDialog
{
public:
    explicit RangeSelector(RecorderSettings& settings);

    static constexpr int FrameWidth = 8, SmallestSide = 32;

    // Shows the frame around the stored area. `confirmed` is called when the settings contain the new area.
    void Open(std::function<void()> confirmed);
    // Both hide the frame if it is open. Confirm saves its area, and Cancel keeps the old one.
    void Confirm();
    void Close();

    bool IsOpen() const { return IsWindowVisible(*this); }
    CRect RecordedPart() const; // the area in the frame

private:
    // Shows the size and the keys, and contains the buttons.
    class Label : public SkinDialog
    {
    public:
        explicit Label(RangeSelector& selector);

    private:
        void OnPaint(const CDC& dc) override;
        void OnOK() override { selector.Confirm(); }
        void OnCancel() override { selector.Close(); }
        bool PreTranslateMessage(MSG& message) override { return selector.PreTranslateMessage(message); }

        RangeSelector& selector;
    };

    // The edges that a handle moves: -1 for the left or top one, and 1 for the opposite one. 0, 0 moves the
    // whole frame.
    using Grip = CPoint;

    void OnOK() override { Confirm(); }
    void OnCancel() override { Close(); }
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    // Windows would resize the dialog, and with it the area, on a screen with another scaling.
    LRESULT OnDpiChanged(WPARAM, LPARAM) { return 0; }
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnLButtonDown(UINT keys, CPoint point);
    void TakeWholeDisplay();
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool PreTranslateMessage(MSG& message) override;
    // Moves the edges of the area that belong to the grip.
    void Drag(Grip grip, CRect area, CPoint by);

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
        CPoint from; // in screen coordinates
        CRect area;
    } drag;
};
