// Read the properties of a media file from the output of ffmpeg.exe. They fill the same structs as
// media/mediaprobes.h, which reads the file itself, and change nothing if the tool can't read it.
#pragma once

#include "media/mediainfo.h"
#include "spare/media/tooljobs.h"

void ProbeMediaWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio, std::vector<VideoStreamInfo>& video);
void ProbeAudioWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio);

// Parse the output of the tool.
void ParseMediaProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                         std::vector<VideoStreamInfo>& video);
void ParseAudioProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio);
