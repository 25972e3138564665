// Jobs for ffmpeg.exe, the command-line tool in the program's folder. Each runs as a process of its own; the
// call waits for its end while the caller's windows stay alive, and ends it when the token asks for a stop.
// The output takes its name when it is complete, over an older file. False when there is none. Times are
// milliseconds.
#pragma once

#include <optional>
#include <stop_token>

#include "common/drawing/images.h"

// A part of the input in the output's format. A start or length of 0 means the whole.
bool TranscodeRangeWithTool(const CString& toolFolder, const CString& input, int64_t start, int64_t length,
                            const CString& output, std::stop_token stop = {});

// Exactly this part of the input. It may be of its sound alone.
bool CutWithTool(const CString& toolFolder, const CString& input, const CString& output, int64_t start,
                 int64_t length, bool audioOnly = false, std::stop_token stop = {});

// Plays all inputs at once, as long as the first one.
bool MixAudioWithTool(const CString& toolFolder, const CStringArray& inputs, const CString& output,
                      std::stop_token stop = {});

// Puts the pictures and the sound of several files into one, as they are or encoded anew.
bool MuxCopyWithTool(bool copy, const CString& toolFolder, const CStringArray& inputs, const CString& output,
                     std::stop_token stop = {});

// The bytes of the inputs one after another. That joins films of formats such as MPEG.
bool ConcatenateFiles(const CStringArray& inputs, const CString& output);

struct ToolFolders
{
    CString tool, temporary;
};

// Pictures from that time on, as JPEG files: one under that name, or without a name "1.dat", "2.dat" and so
// on in the temporary folder. Of a recording it writes one BMP file. Returns the time of the input
// that it has reached, or null.
std::optional<int64_t> RunFrameGrabTool(const ToolFolders& folders, const CString& input,
                                        const CString& output, int64_t time, int count = 1,
                                        std::stop_token stop = {});

// Whether the file has a picture that the tool can read.
bool GrabFrameWithTool(const ToolFolders& folders, const CString& input);

// One picture of that time. The thumbnails are 60 x 60 pixels.
bool GrabFrameToFile(const ToolFolders& folders, const CString& input, const CString& output, int64_t time);
ImagePtr GrabFrameImageWithTool(const ToolFolders& folders, const CString& input, int64_t time);
CBitmap GrabFrameBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time);
ImagePtr MakeThumbnailWithTool(const ToolFolders& folders, const CString& input, int64_t time);
CBitmap MakeThumbnailBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time);

// What the tool says of a file.
CString DescribeWithTool(const ToolFolders& folders, const CString& input);

bool IsVideoFileExtension(const CString& path);
