// Runs ffmpeg.exe, the command-line tool in the program's folder. Each call starts a process and waits for
// its end while the caller's windows keep working. The token stops the process. The output gets its final
// name when it is complete, and replaces an existing file. The functions return false if there is no output.
// Times are in milliseconds.
#pragma once

#include <optional>
#include <stop_token>

#include "common/drawing/images.h"

// Converts a part of the input to the output's format. A start and length of 0 stand for the whole.
[[nodiscard]] bool TranscodeRangeWithTool(const CString& toolFolder, const CString& input, int64_t start,
                                          int64_t length, const CString& output, std::stop_token stop = {});

// Copies exactly this part of the input, or only its sound.
[[nodiscard]] bool CutWithTool(const CString& toolFolder, const CString& input, const CString& output,
                               int64_t start, int64_t length, bool audioOnly = false,
                               std::stop_token stop = {});

// Mixes all inputs. The output is as long as the first one.
[[nodiscard]] bool MixAudioWithTool(const CString& toolFolder, const CStringArray& inputs,
                                    const CString& output, std::stop_token stop = {});

// Combines the pictures and the sound of several files, by copying or encoding them.
[[nodiscard]] bool MuxCopyWithTool(bool copy, const CString& toolFolder, const CStringArray& inputs,
                                   const CString& output, std::stop_token stop = {});

// Joins the bytes of the inputs. That works for films in formats such as MPEG.
[[nodiscard]] bool ConcatenateFiles(const CStringArray& inputs, const CString& output);

struct ToolFolders
{
    CString tool, temporary;
};

// Writes pictures from that time on as JPEG files: one with the given name, or "1.dat", "2.dat" and so on
// in the temporary folder. For a recording, writes one BMP file. Returns the time that was reached, or
// nothing.
std::optional<int64_t> RunFrameGrabTool(const ToolFolders& folders, const CString& input,
                                        const CString& output, int64_t time, int count = 1,
                                        std::stop_token stop = {});

// Returns whether the file has a picture that the tool can read.
bool GrabFrameWithTool(const ToolFolders& folders, const CString& input);

// Writes the picture at that time. Thumbnails have 60 x 60 pixels.
[[nodiscard]] bool GrabFrameToFile(const ToolFolders& folders, const CString& input, const CString& output,
                                   int64_t time);
ImagePtr GrabFrameImageWithTool(const ToolFolders& folders, const CString& input, int64_t time);
CBitmap GrabFrameBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time);
ImagePtr MakeThumbnailWithTool(const ToolFolders& folders, const CString& input, int64_t time);
CBitmap MakeThumbnailBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time);

// Returns the tool's description of a file.
CString DescribeWithTool(const ToolFolders& folders, const CString& input);

bool IsVideoFileExtension(const CString& path);
