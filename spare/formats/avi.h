// Reads and writes AVI files with the FFmpeg libraries.
#pragma once

#include "common/drawing/images.h"
#include "media/mediaencoder.h"
#include "media/mediainfo.h"
#include "media/mediareader.h"

// Returns milliseconds, or 0 if the file can't be read.
int GetAviDuration(const CString& path);

class AviFile
{
public:
    // Also returns false for a file without pictures.
    bool Open(const CString& path);
    void Close();

    int streamCount = 0;
    VideoStreamInfo video; // sets size, frameRate, frameCount and endMs

    // Returns null if there is no frame with this number.
    ImagePtr GetFrame(int number);

private:
    MediaReader reader;
};

// Writes pictures without sound. The first one sets the size.
class AviWriter
{
public:
    // Those of MediaEncoder. By default, the pictures are compressed as Motion JPEG.
    CStringArray options{"-c:v", "mjpeg", "-q:v", "2"};

    bool Open(const CString& path, int frameMs);
    bool AddFrame(Gdiplus::Bitmap& picture);
    // Gives the file its final name and replaces an existing one.
    [[nodiscard]] bool Close();

private:
    CString path;
    int frameMs = 0;
    std::unique_ptr<MediaEncoder> encoder;
    BitmapPixels pixels;
};
