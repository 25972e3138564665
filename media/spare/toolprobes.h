// What a media file holds, from what ffmpeg.exe says of it. They fill the same records as the probes that
// read the file themselves (media/mediaprobes.h), and change nothing when the tool cannot read it.
#pragma once

#include "media/mediainfo.h"
#include "media/spare/tooljobs.h"

void ProbeMediaWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio, std::vector<VideoStreamInfo>& video);
void ProbeAudioWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio);

// Read the text that the tool has written.
void ParseMediaProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                         std::vector<VideoStreamInfo>& video);
void ParseAudioProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio);
