// Sends recordings through every tool that makes a film, and checks the films with FFmpeg's tools.
#include <gmock/gmock.h>

#include <map>

#include "common/text/strings.h"
#include "recorder/tools/avi/avicompression.h"
#include "recorder/tools/avi/resource.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/wmv/resource.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/media.h"

namespace {

// Each part of a film thus has 50 frames.
constexpr int Seconds = 2, Rate = 25, Frames = Seconds * Rate;
const CSize Wide(640, 360), Narrow(320, 240);

// A recording of the clip inside a film.
struct Part
{
    CSize shape;
    // The number in the first picture. Merges start their second part at 100, so swapped or
    // repeated parts are noticed.
    int firstNumber = 0;
    bool hasSound = true;
};
using Parts = std::vector<Part>;

struct Stream
{
    bool exists = false;
    // Holds the last value read for each key. Keys of packets and frames are overwritten again and
    // again, and those of the stream itself are what the checks use.
    std::map<CString, CString> facts;
    double end = 0, packet = 0;        // the end and the duration of the last packet
    std::vector<bool> marked, decoded; // which frames are key frames, by the file and by the decoder
};

// Reads the streams with one call of FFmpeg's tool.
std::map<CString, Stream> StreamsOf(const CString& path)
{
    std::map<CString, Stream> streams;
    // The start and the type apply to the lines that follow, until a new value replaces them.
    double start = 0;
    CString type;
    for (const CString& line :
         SplitString(Probe(path, "packet=codec_type,dts_time,duration_time,flags:frame=media_type,key_frame:"
                                 "stream=codec_type,width,height,sample_aspect_ratio,duration"),
                     "\n")) {
        const size_t equals = line.find('=');
        // Lines without a value, such as the headings of sections, are skipped.
        if (equals == CString::npos) continue;
        const CString key = line.substr(0, equals), value = line.substr(equals + 1);
        if (key == "codec_type" || key == "media_type") type = value;
        Stream& stream = streams[type];
        stream.exists = true;
        if (key == "dts_time") start = std::atof(value.c_str());
        if (key == "duration_time") {
            // A packet without a stated duration counts as one picture, 0.04 s. If the last one
            // starts at 1.96 s, the stream ends at 2 s.
            stream.packet = value == "N/A" ? 1.0 / Rate : std::atof(value.c_str());
            stream.end = std::max(stream.end, start + stream.packet);
        }
        // The flags of a packet start with K if the file marks it as a key frame.
        if (key == "flags") stream.marked.push_back(value.starts_with('K'));
        if (key == "key_frame") stream.decoded.push_back(value == "1");
        stream.facts[key] = value;
    }
    return streams;
}

// Expects the parts one after another, each with its own shape, centred and as large as the film
// allows. For example, 320 x 240 in a film of 640 x 360 becomes 480 x 360 with borders of 80
// pixels at the left and right.
void CheckPictures(const DecodedClip& film, const Parts& parts)
{
    EXPECT_EQ(film.FrameCount(), Frames * std::ssize(parts));
    for (int first = 0; const auto& [shape, firstNumber, hasSound] : parts) {
        const CRect area = film.PictureArea(first, first + Frames);
        EXPECT_NEAR(double(area.Width()) / area.Height(), double(shape.cx) / shape.cy, 0.03) << "the shape";
        // The picture must reach the edges in at least one direction. The 4 pixels allow for
        // borders blurred by the encoder.
        EXPECT_TRUE(area.Width() >= film.size.cx - 4 || area.Height() >= film.size.cy - 4);
        EXPECT_NEAR(area.left, film.size.cx - area.right, 4);
        EXPECT_NEAR(area.top, film.size.cy - area.bottom, 4);
        std::vector<int> numbers;
        for (int frame = 0; frame < Frames; ++frame) numbers.push_back(film.NumberAt(first + frame, area));
        // The second part of a merge has to show 100 to 149, for example, without a gap or a
        // repeated frame at the joint.
        EXPECT_EQ(numbers, Counting(firstNumber, firstNumber + Frames - 1));
        first += Frames;
    }
}

// Compares a film with the parts it was made of: pictures, key frames, length and sound. The parts
// are given as they should appear in the film, which can differ from the recording, as with
// formats without sound.
void CheckFilm(const CString& path, const Parts& parts)
{
    SCOPED_TRACE(path);
    const double seconds = double(Seconds * parts.size());
    std::vector<double> clicks;
    // Each second of a part with sound has a click in its middle. If only the second of two parts
    // has sound, the clicks are expected at 2500 and 3500 ms.
    for (size_t i = 0; i < parts.size(); ++i)
        for (int second = 0; parts[i].hasSound && second < Seconds; ++second)
            clicks.push_back((double(i) * Seconds + second) * 1000 + 500);

    // Not const, because looking up a stream that the film lacks adds an empty one, whose exists
    // is false.
    std::map<CString, Stream> streams = StreamsOf(path);
    Stream& video = streams["video"];
    CheckPictures(DecodedClip(path, {std::atoi(video.facts["width"].c_str()),
                                     std::atoi(video.facts["height"].c_str())}),
                  parts);
    EXPECT_THAT(video.facts["sample_aspect_ratio"], testing::AnyOf("1:1", "N/A"));
    // Players jump to the marked frames, so these must be decodable alone.
    EXPECT_EQ(video.marked, video.decoded);
    EXPECT_EQ(streams["audio"].exists, !clicks.empty());
    // In these formats, sound starts with an empty packet, and the pictures start behind it.
    const double silence = path.ends_with(".wmv")   ? 0.046 * double(parts.size())
                           : path.ends_with(".flv") ? 0.026
                                                    : 0;
    for (const char* name : {"video", "audio"}) {
        Stream& stream = streams[name];
        if (!stream.exists) continue;
        // A packet of sound can't be cut, so the last one may exceed the film.
        const double tolerance = 0.03,
                     longest = seconds + silence + (name == CString("audio") ? stream.packet : 0);
        // For the sound of a Flash video of 2 s with packets of 0.026 s, this allows 1.97 to 2.082
        // s.
        const auto isFilmLength =
            testing::AllOf(testing::Ge(seconds - tolerance), testing::Le(longest + tolerance));
        EXPECT_THAT(stream.end, isFilmLength) << name;
        // Some formats only state the length of the whole file.
        if (stream.facts["duration"] != "N/A") {
            EXPECT_THAT(std::atof(stream.facts["duration"].c_str()), isFilmLength) << name << ", as stated";
        }
    }
    // Decoding cuts up to 47 ms off the start of Windows Media sound. Players consider that, and this
    // doesn't.
    const double within = path.ends_with(".wmv") ? 50 : 30;
    // A silent film has no sound that could be searched for clicks.
    if (!clicks.empty()) {
        EXPECT_TRUE(AreNear(ClickTimes(path), clicks, within));
    }
}

class MadeFilms : public ToolTest
{
protected:
    // The name only tells the width and whether there is sound, such as 640.wqz or 320silent.wqz.
    // Two parts that agree in both replace each other's file.
    CString Record(const Part& part)
    {
        const CString path = In(Format("%ld%s.wqz", part.shape.cx, part.hasSound ? "" : "silent"));
        EXPECT_TRUE((TestRecording{.seconds = Seconds,
                                   .width = part.shape.cx,
                                   .height = part.shape.cy,
                                   .rate = Rate,
                                   .firstNumber = part.firstNumber,
                                   .sampleRate = part.hasSound ? 44100 : 0,
                                   .codec = Mp3Sound}
                         .Write(path)));
        return path;
    }

    // Converts through the tool's own dialogs and expects exactly the message of success, followed
    // by the losses the user must be told about.
    CString Convert(const CString& source, int command, const CString& target, const CString& losses = {})
    {
        // The answer for the file dialog has to be ready before the command runs.
        choices = {{In(target)}};
        EXPECT_EQ(Said(IDS_CONVERTED) + losses, Use(command, source, [&] {
                      // Only this conversion shows a dialog of its own, which must be confirmed
                      // before the work starts.
                      if (command == ID_CONVERT_TO_WMV)
                          UsedDialog(IDC_WMV_CONVERT).PressAndContinue(IDC_WMV_CONVERT);
                  }));
        return result;
    }

    CString Merge(int command, const CStringArray& sources, const CString& target)
    {
        // The dialogs take these in order: first the files to add to the list, then the name of
        // the merged film.
        choices = {sources, {In(target)}};
        EXPECT_EQ(Said(IDS_MERGED), Use(command, "", [] {
                      const UsedDialog list(IDC_ADD_FILES);
                      list.Press(IDC_ADD_FILES);
                      list.Press(IDOK);
                  }));
        return result;
    }
};

} // namespace

TEST_F(MadeFilms, OfEveryConversionKeepShapeLengthAndSound)
{
    const std::pair<int, CString> conversions[] = {{ID_CONVERT_TO_MP4, "a.mp4"},
                                                   {ID_CONVERT_TO_AVI, "a.avi"},
                                                   {ID_CONVERT_TO_WMV, "a.wmv"},
                                                   {ID_CONVERT_TO_FLV, "a.flv"},
                                                   {ID_CONVERT_TO_3GP, "a.3gp"}};
    for (const Part& part : {Part{Wide}, {Narrow, 0, false}}) {
        const CString recording = Record(part);
        // Serves as the source for the conversions from film to film below.
        const CString film = Convert(recording, ID_CONVERT_TO_MP4, "film.mp4");
        for (const auto& [command, target] : conversions) {
            CheckFilm(Convert(recording, command, target), {part});
            // The previewer also converts films.
            EXPECT_TRUE(ConvertRecording(film, In(target), [](double) { return true; }));
            CheckFilm(In(target), {part});
        }
        // This format loses the sound, so the film is checked as a silent one. The loss is only
        // mentioned if the recording had sound.
        CheckFilm(
            Convert(recording, ID_CONVERT_TO_SWF, "a.swf", part.hasSound ? Said(IDS_SWF_HAS_NO_SOUND) : ""),
            {{part.shape, 0, false}});
    }
}

TEST_F(MadeFilms, OfEveryCompressionKeepShapeLengthAndSound)
{
    for (const Part& part : {Part{Wide}, {Narrow, 0, false}}) {
        const CString film = Convert(Record(part), ID_CONVERT_TO_AVI, "a.avi");
        // Each compressor writes to the same destination, so the film is checked before the next
        // one replaces it.
        for (int compressor = 0; compressor < std::ssize(AviCompressors()); ++compressor) {
            SCOPED_TRACE(AviCompressors()[compressor].name);
            const AviCompression job{film, In("b.avi"), compressor, part.hasSound};
            EXPECT_EQ(job.Run([](double) { return true; }), AviCompression::Complete);
            CheckFilm(job.destination, {part});
        }
    }
}

TEST_F(MadeFilms, OfEveryMergeKeepShapeLengthAndSound)
{
    // The first part may be the wider or the narrower one, and the sound may be missing in the
    // second, the first or both. A silent part must keep its time, or the clicks behind it would
    // come too early.
    const Parts merges[] = {{{Wide}, {Narrow, 100}},
                            {{Narrow}, {Wide, 100}},
                            {{Wide}, {Narrow, 100, false}},
                            {{Wide, 0, false}, {Narrow, 100}},
                            {{Wide, 0, false}, {Narrow, 100, false}}};
    for (const Parts& parts : merges) {
        // The position in the array tells which merge failed.
        SCOPED_TRACE(&parts - merges);
        CStringArray recordings, films;
        for (const Part& part : parts) {
            recordings.push_back(Record(part));
            // The films get the names 0.avi and 1.avi, as the size is read before the new one is
            // added.
            films.push_back(Convert(recordings.back(), ID_CONVERT_TO_AVI, Format("%zu.avi", films.size())));
        }
        CheckFilm(Merge(ID_MERGE_AVI, films, "all.avi"), parts);
        // The merged recording is converted first, because FFmpeg's tools check films.
        CheckFilm(Convert(Merge(ID_MERGE_RECORDINGS, recordings, "all.wqz"), ID_CONVERT_TO_MP4, "all.mp4"),
                  parts);
    }
    // Films in this format are joined without encoding them, so only equal ones can be merged.
    for (const Parts& parts : {Parts{{Wide}, {Wide, 100}}, {{Narrow, 0, false}, {Narrow, 100, false}}}) {
        // Both parts have the same width and sound here, so the second recording replaces the
        // first. That is why each is converted before the next is recorded.
        CStringArray films;
        for (const Part& part : parts)
            films.push_back(Convert(Record(part), ID_CONVERT_TO_WMV, Format("%zu.wmv", films.size())));
        CheckFilm(Merge(ID_MERGE_WMV, films, "all.wmv"), parts);
    }
}
