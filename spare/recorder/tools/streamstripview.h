// Shows the streams of a film below each other: pictures as a strip, sound as a waveform. The
// user can scroll, select a stream and mark a part of it. For a recording, only its header is
// shown.
#pragma once

#include "framework/wnd.h"
#include "recorder/tools/framestepplayer.h"
#include "media/mediareader.h"

class StreamStripView : public CWnd
{
public:
    struct Row
    {
        CString title;
        int stream = 0;
        int channels = 0;                 // of a sound; 0 for pictures
        double frameRate = 0;             // of pictures
        int64_t markFrom = 0, markTo = 0; // milliseconds, in either order
    };

    StreamStripView();
    ~StreamStripView() override { Destroy(); }

    bool Create(HWND parent, const CRect& place);
    // Asks for the password if a recording has one. Returns false if the file can't be read.
    bool Open(const CString& path);

    const std::vector<Row>& Rows() const { return rows; }
    int CurrentRow() const { return current; }
    int64_t Start() const { return start; } // the time at the left edge
    void ScrollTo(int64_t milliseconds);

    // Plays the sound and scrolls with it.
    void Play();
    void Stop();

private:
    void OnPaint();
    void PaintPictures(const CDC& dc, const Row& row, const CRect& place);
    void PaintSound(const CDC& dc, const Row& row, const CRect& place);
    LRESULT OnHScroll(WPARAM wParam, LPARAM);
    LRESULT OnVScroll(WPARAM wParam, LPARAM);
    LRESULT OnKeyDown(WPARAM key, LPARAM);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp() { ReleaseCapture(); }
    void Follow();

    CRect RowRect(int row) const;
    int RowsInView() const;
    int64_t TimeAt(int x) const;
    int XOf(int64_t milliseconds) const;
    void SelectRow(int row);
    void SetBars();

    std::vector<Row> rows;
    CStringArray head; // the lines of a recording's header
    int current = 0, top = 0;
    int64_t start = 0, length = 0;
    MediaReader pictures, sound;
    FrameStepPlayer player;
};
