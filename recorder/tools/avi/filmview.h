// Plays a film or recording with its sound inside a dialog.
#pragma once

#include "common/drawing/images.h"
#include "common/system/latestjob.h"
#include "framework/wnd.h"
#include "recorder/tools/framestepplayer.h"

class FrameReader;

class FilmView : public CWnd
{
public:
    FilmView();

    // Shows the first picture. Returns false if the file has no pictures.
    bool Open(const CString& path, bool withSound = true);
    bool Play(const CString& path);
    void Run(int64_t milliseconds = 0);
    void Pause();
    // Returns to the first picture.
    void Stop();
    // Closes the file. This and seeking don't wait for the threads that read it.
    void Close();

private:
    void OnTimer();
    void Fetch();
    void OnPaint();

    FrameStepPlayer player;
    std::shared_ptr<FrameReader> pictures;
    std::shared_ptr<Gdiplus::Bitmap> picture;
    BackgroundPtr<LatestJob> fetcher = MakeBackground<LatestJob>();
};
