#include "spare/media/toolprobes.h"

#include <cmath>
#include <cstdlib>
#include <cstring>

#include "common/text/strings.h"
#include "common/text/time.h"

namespace {

int64_t TimeBehind(const CString& text, const char* mark)
{
    const size_t place = text.find(mark);
    if (place == CString::npos) return 0;
    const size_t begin = place + std::strlen(mark);
    return std::llround(ParseDuration(text.substr(begin, text.find(',', begin) - begin)) * 1000);
}

// Example: "mp3, 44100 Hz, stereo, s16p, 128 kb/s".
AudioStreamInfo ParseSound(int stream, const CString& text)
{
    CStringArray pieces = SplitString(text, ", ");
    pieces.resize(4);
    AudioStreamInfo info;
    info.streamIndex = stream;
    for (const auto& [name, kind] : {std::pair{"mp3", 1}, {"aac", 2}, {"mpa", 3}})
        if (pieces[0].starts_with(name)) info.codecKind = kind;
    info.sampleRate = std::atoi(pieces[1].c_str());
    info.channels = pieces[2].starts_with("stereo") ? 2 : 1;
    // Examples: "5.1(side)", "6 channels".
    int front = 0, low = 0;
    if (std::sscanf(pieces[2].c_str(), "%d.%d", &front, &low) > 0) info.channels = front + low;
    info.bits = std::atoi(pieces[3].c_str() + pieces[3].starts_with('s'));
    return info;
}

// Example: "h264 (High), yuv420p(tv, bt709), 1280x720 [SAR 1:1 DAR 16:9], 113 kb/s, 25 fps".
VideoStreamInfo ParsePictures(int stream, const CString& text)
{
    VideoStreamInfo info;
    info.streamIndex = stream;
    for (const CString& piece : SplitString(text, ", ")) {
        int width = 0, height = 0;
        if (std::sscanf(piece.c_str(), "%dx%d", &width, &height) == 2 && width > 0) {
            info.width = width;
            info.height = height;
        }
        if (piece.ends_with(" fps") || (piece.ends_with(" tbr") && info.frameRate == 0))
            info.frameRate = float(std::atof(piece.c_str()));
    }
    return info;
}

} // namespace

void ParseMediaProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                         std::vector<VideoStreamInfo>& video)
{
    const size_t begin = text.find("Duration: ");
    if (begin == CString::npos) return;
    // Excludes the streams of the output, which have the same form.
    const CString input = text.substr(begin, text.find("Output #", begin) - begin);
    info.startMs = TimeBehind(input, ", start: ");
    info.sourceRangeMs = info.lengthMs = TimeBehind(input, "Duration: ");
    for (const CString& line : SplitString(input, "\n")) {
        int stream = 0;
        if (std::sscanf(line.c_str(), " Stream #0:%d", &stream) != 1) continue;
        const auto behind = [&](const char* mark) {
            const size_t place = line.find(mark);
            return place == CString::npos ? CString() : Trim(line.substr(place + std::strlen(mark)));
        };
        if (const CString sound = behind(": Audio: "); !sound.empty())
            audio.push_back(ParseSound(stream, sound));
        if (const CString pictures = behind(": Video: "); !pictures.empty())
            video.push_back(ParsePictures(stream, pictures));
    }
}

void ParseAudioProbeText(const CString& text, MediaInfo& info, std::vector<AudioStreamInfo>& audio)
{
    std::vector<VideoStreamInfo> covers;
    ParseMediaProbeText(text, info, audio, covers);
}

void ProbeMediaWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio, std::vector<VideoStreamInfo>& video)
{
    ParseMediaProbeText(DescribeWithTool(folders, path), info, audio, video);
}

void ProbeAudioWithTool(const ToolFolders& folders, const CString& path, MediaInfo& info,
                        std::vector<AudioStreamInfo>& audio)
{
    ParseAudioProbeText(DescribeWithTool(folders, path), info, audio);
}
