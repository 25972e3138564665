// AVI files, by the media libraries.
#pragma once

#include "common/drawing/images.h"
#include "media/mediaencoder.h"
#include "media/mediainfo.h"
#include "media/mediareader.h"

// Milliseconds; 0 when the file cannot be read.
int GetAviDuration(const CString& path);

class AviFile
{
public:
    // False too for a file without pictures.
    bool Open(const CString& path);
    void Close();
    // Null when there is none of this number.
    ImagePtr GetFrame(int number);

    int streamCount = 0;
    VideoStreamInfo video; // size, frameRate, frameCount, endMs

private:
    MediaReader reader;
};

// Motion JPEG without sound, in the size of the first picture.
class AviWriter
{
public:
    bool Open(const CString& path, int frameMs);
    bool AddFrame(Gdiplus::Bitmap& picture);
    // The file takes its name now, over an older one.
    bool Close();

private:
    CString path;
    int frameMs = 0;
    std::unique_ptr<MediaEncoder> encoder;
    BitmapPixels pixels;
};
