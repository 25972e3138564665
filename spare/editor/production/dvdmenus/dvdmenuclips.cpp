#include "spare/editor/production/dvdmenus/dvdmenuclips.h"

#include "common/files/fileaccess.h"
#include "common/text/numbers.h"
#include "editor/production/disc/xmlfile.h"
#include "framework/wide.h"
#include "spare/media/directencoder.h"
#include "media/engine/conversionengine.h"
#include "media/engine/libraries.h"

namespace {

constexpr int ClipBitRate = 4'000'000, MenuFrames = 12;

// The picture as an MPEG stream in the work folder. The destructor deletes it.
struct StillClip
{
    explicit StillClip(const CString& workFolder) : path(workFolder + "\\" + NewGuidString() + ".mpg") {}
    ~StillClip() { ForceDeleteFile(path); }

    bool Encode(const CString& picture, const MediaEncoderParams& params, int frames) const
    {
        const ImagePtr image = LoadImageFromFile(picture);
        BitmapPixels pixels;
        if (!image || !CopyBitmapPixels(*image, PixelFormat32bppRGB, pixels) || InitFFmpegLibraries() != 0)
            return false;
        const EncoderFrame frame{reinterpret_cast<const BYTE*>(pixels.bytes.data()), pixels.width,
                                 pixels.height, pixels.stride};
        DirectEncoder encoder;
        int result = encoder.OpenVideoEncoder(AV_CODEC_ID_MPEG1VIDEO, params, path);
        for (int i = 0; i < frames && result >= 0; ++i) result = encoder.EncodeVideoFrame(frame);
        return result >= 0 && encoder.CloseVideoEncoder() >= 0;
    }

    const CString path;
};

} // namespace

bool MakeMenuClip(const CString& workFolder, const CString& picture, const CString& sound,
                  const CString& output, const TvStandard& standard, const CString& aspect)
{
    const StillClip clip(workFolder);
    if (!clip.Encode(picture, {25, standard.width, standard.height, ClipBitRate}, MenuFrames)) return false;
    CStringArray arguments{"-y", "-i", sound};
    if (GetFileSizeByName(sound) == 0)
        arguments = {"-y", "-f", "lavfi", "-i", "anullsrc=r=48000:cl=stereo:d=0.48"};
    arguments.insert(arguments.end(), {"-i", clip.path, "-map", "1:v", "-map", "0:a:0", "-target",
                                       Format("%s-dvd", standard.name), "-aspect", aspect, output});
    return ConversionEngine().Main(arguments) >= 0;
}

bool MakePictureClip(const CString& workFolder, const CString& picture, float frameRate, const CString& sound,
                     const CString& output)
{
    const StillClip clip(workFolder);
    if (!clip.Encode(picture, {frameRate, 720, 536, ClipBitRate}, 1)) return false;
    if (GetFileSizeByName(sound) == 0)
        return CopyFileW(WidePath(clip.path).c_str(), WidePath(output).c_str(), FALSE);
    return ConversionEngine().Main({"-y", "-i", sound, "-i", clip.path, output}) >= 0;
}

bool WriteSpumuxXml(const CString& path, const SpumuxValues& values, const std::vector<DvdButton>& buttons)
{
    pugi::xml_document document;
    if (!LoadXml(document, path)) return false;
    const pugi::xml_node root = document.child("subpictures");
    pugi::xml_node subpicture = root.first_child().first_child();
    if (subpicture.type() != pugi::node_element) return false;

    root.attribute("format") = values.format.c_str();
    for (const auto& [name, value] : {std::pair("start", values.start),
                                      {"image", values.image},
                                      {"highlight", values.highlight},
                                      {"select", values.select},
                                      {"force", values.force}})
        subpicture.attribute(name) = value.c_str();
    if (values.image.empty()) subpicture.remove_attribute("image");
    subpicture.remove_children();
    for (int number = 0; const auto& [name, place] : buttons) {
        pugi::xml_node button = subpicture.append_child("button");
        ++number;
        button.append_attribute("name") = (name.empty() ? std::to_string(number) : name).c_str();
        // Coordinates must be even, so that both fields of an interlaced picture are affected equally.
        for (const auto& [edge, value] : {std::pair("x0", place.left),
                                          {"y0", place.top & ~1},
                                          {"x1", place.right},
                                          {"y1", (place.bottom + 1) & ~1}})
            button.append_attribute(edge) = value;
    }
    return SaveXml(document, path);
}
