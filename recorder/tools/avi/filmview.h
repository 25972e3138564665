// Plays a film with its sound in a control of a dialog.
#pragma once

#include "audio/waveoutput.h"
#include "common/drawing/images.h"
#include "common/system/latestjob.h"
#include "framework/wnd.h"

class MediaReader;

class FilmView : public CWnd
{
public:
    FilmView();

    // From its start. False for a file that has no pictures.
    bool Play(const CString& path);
    // Stands at the first picture.
    void Stop();
    // Lets go of the file.
    void Close();

private:
    void PlaySound(const CString& path, int64_t milliseconds);
    void OnTimer();
    void Fetch(int64_t milliseconds);
    void OnPaint();

    WaveOutput sound; // the clock, also for a silent film
    std::shared_ptr<MediaReader> pictures;
    std::shared_ptr<Gdiplus::Bitmap> picture;
    LatestJob fetcher;
};
