// Writes a Flash movie that consists of JPEG pictures, without sound.
#pragma once

#include "formats/swfmoviewriter.h"

class SwfExporter
{
public:
    static constexpr int MaxFrames = 16000; // Flash Player stops there, although a file can have more.

    // The background is 0xRRGGBB. The rate must be between 1 and 255.
    bool Open(const CString& path, int width, int height, uint32_t background, int frameRate);
    // Adds a frame that shows this JPEG file in this size at the top left. Repeating the same picture takes
    // two bytes. Also returns false if the movie is full: it can have 65,535 frames and 32,767 pictures.
    bool AddJpegFrame(const CString& jpeg, int width, int height);
    // Gives the file its final name and replaces an existing one. Without this call, the file is deleted.
    [[nodiscard]] bool Close();

private:
    void PlacePicture(int width, int height);

    SwfMovieWriter movie;
    CString picture; // the current one
    int pictureCount = 0;
};
