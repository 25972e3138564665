// Plays a film with its sound inside a dialog.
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

    // Plays from the start. Returns false if the file has no pictures.
    bool Play(const CString& path);
    // Returns to the first picture.
    void Stop();
    // Closes the file.
    void Close();

private:
    void PlaySound(const CString& path, int64_t milliseconds);
    void OnTimer();
    void Fetch(int64_t milliseconds);
    void OnPaint();

    WaveOutput sound; // also the clock of a silent film
    std::shared_ptr<MediaReader> pictures;
    std::shared_ptr<Gdiplus::Bitmap> picture;
    LatestJob fetcher;
};
