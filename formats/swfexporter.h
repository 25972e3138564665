// Writes a Flash movie of JPEG pictures, without sound.
#pragma once

#include "formats/swfmoviewriter.h"

class SwfExporter
{
public:
    // The background is 0xRRGGBB; the rate lies between 1 and 255.
    bool Open(const CString& path, int width, int height, uint32_t background, int frameRate);
    // These bytes as the next frame, in this size from the top left corner. The same one again takes
    // two bytes. False also when the movie is full: it has room for 65,535 frames and 32,767 pictures.
    bool AddJpegFrame(const CString& jpeg, int width, int height);
    // The file takes its name now, over an older one. Without this call, nothing is left of it.
    bool Close();

private:
    void PlacePicture(int width, int height);

    SwfMovieWriter movie;
    CString picture; // that is shown
    int pictureCount = 0;
};
