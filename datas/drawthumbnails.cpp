// DrawThumbnails TARGET SOURCE...: draws the thumbnails of effects, masks, motions and other entries into the
// target, which becomes the product's folder Datas. The sources are the lists and pictures of these
// libraries. Each must be below a folder with the name Datas.
#include <cstdio>
#include <filesystem>

#include "common/drawing/imagefiles.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/libraries.h"
#include "editor/effects/overlays/pictureitem.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "framework/gdiplussession.h"
#include "framework/wide.h"

namespace {

namespace fs = std::filesystem;

constexpr int width = 384, height = 216; // saved at half this size
constexpr Pixel backdrop = 0xFF46505E;

fs::path BelowDatas(const std::wstring& path)
{
    return path.substr(path.rfind(L"Datas") + 6);
}

// Copies the sources to the names that they have in the product, so that the libraries can load them.
CString Stage(const fs::path& folder, std::span<wchar_t*> sources)
{
    for (const wchar_t* source : sources) {
        fs::path name = BelowDatas(source).replace_extension();
        const fs::path copy =
            folder / "Datas" / (name.has_extension() ? name : name.replace_extension(".dat"));
        fs::create_directories(copy.parent_path());
        CopyFileW(source, copy.c_str(), FALSE);
    }
    return Narrow(folder.native());
}

class Thumbnails
{
public:
    Thumbnails(const fs::path& target, const CString& staged)
        : target(target), staged(staged), landscape(Sample("TransFrom")), window(Sample("TransTo"))
    {
        libraries.Load(staged);
    }

    bool DrawAll()
    {
        for (size_t id = 0; id < libraries.effects.entries.size(); ++id) DrawEffect(int(id));
        for (size_t i = 0; i < libraries.transitions.size(); ++i) DrawTransition(int(i));
        for (const Mask& mask : libraries.masks.entries) DrawMask(mask);
        for (const MotionPreset& motion : libraries.motions.entries) DrawMotion(motion, false);
        for (const MotionPreset& motion : libraries.captionMotions.entries) DrawMotion(motion, true);
        for (const CaptionStyleEntry& look : libraries.captionStyles.entries) DrawLook(look);
        return failures == 0 && libraries.effects.entries.size() == effectCount;
    }

private:
    PixelImage Sample(const CString& name) const
    {
        const SharedImage picture = LoadPicture(staged + "\\Datas\\Transitions\\" + name + ".dat");
        return picture ? Scaled(*picture, width, height) : PixelImage();
    }

    void DrawEffect(int id)
    {
        // Small points and letters are drawn in the final size, because scaling would make them invisible.
        const bool isFine = id == EffectId::Sparkle || id == EffectId::Stardust || id == EffectId::Clock;
        PixelImage frame = isFine ? Scaled(landscape, width / 2, height / 2) : landscape.Copy();
        const PixelRect area = EffectLibrary::IsZoom(id) ? PixelRect{35, 42, 85, 92} : PixelRect{};
        libraries.effects.ApplyEffect(id, SettingsToShow(id), frame, frame.Bounds().Part(area), 2000);
        Save(libraries.effects.entries[id], frame);
    }

    // Returns the default settings, except for effects that would hardly be visible with them.
    EffectParams SettingsToShow(int id) const
    {
        EffectParams params = DefaultEffectParams(id);
        params.picturePath = staged + "\\Datas\\Effect\\DefaultImdr.dat";
        if (id == EffectId::RadialBlur) params.Store(RadialBlurSettings{.length = 80});
        if (id == EffectId::FineSketch) params.Store(SketchSettings{.penSize = 6, .contrast = -10});
        if (id == EffectId::LightSpot)
            params.Store(LightSpotSettings{.opacity = 70, .x = 30, .y = 35, .size = 30});
        if (id == EffectId::ReplaceColor)
            params.Store(ReplaceColorSettings{.from = 0xFF5B6F94, .to = 0xFFE08A2E}); // the mountains
        if (id == EffectId::Clock) {
            ClockSettings clock = params.As<ClockSettings>();
            clock.font = ToStored(TextFont{{.height = 20, .weight = FW_BOLD}, "Arial"});
            clock.textColor = 0xFFFFFF;
            params.Store(clock);
        }
        return params;
    }

    void DrawTransition(int index)
    {
        PixelImage frame = landscape.Copy();
        // At step 42 of 100, the closing iris is still larger than the frame, so nothing of it would be
        // visible.
        const int code = index + 1, closingIris = 34;
        RenderTransition(frame, frame.Bounds(), window, code, code == closingIris ? 70 : 42, 100);
        Save(libraries.transitions[index], frame);
    }

    void DrawMask(const Mask& mask)
    {
        PixelImage frame = PixelImage::Filled(width, height, backdrop);
        DrawPictureItem(frame, {frame.Bounds().Part({6, 6, 94, 94})}, landscape, {.mask = {mask.key}},
                        libraries.masks);
        Save(mask, frame);
    }

    // Draws three moments next to each other, at the times when the motion changes most.
    void DrawMotion(const MotionPreset& motion, bool ofCaption)
    {
        const std::vector<MotionKey>& keys = motion.keys;
        std::array times{0.38f, 0.5f, 0.62f};
        if (keys.size() > 2) {
            const bool late = keys[1].time > 0.5f;
            const float from = late ? keys[1].time : 0, length = late ? 1 - from : keys[1].time;
            times = {from + length * (late ? 0 : 0.3f), from + length * (late ? 0.4f : 0.7f),
                     late ? from + length * 0.75f : keys[2].time * (keys.size() > 3 ? 1 : 0.5f)};
        }
        PixelImage frame = PixelImage::Filled(width, height, 0xFF20252C);
        for (int i = 0; i < 3; ++i) {
            PixelImage cell = frame.Part(PixelRect::At(i * width / 3, 0, width / 3, height).Shrunk(4));
            cell.Clear(backdrop);
            const MotionState moment{&motion, times[i]};
            if (ofCaption)
                libraries.captionStyles.DrawStyledText(cell, Lettering("Aa", 64, {5, 30, 90, 40}), moment);
            else
                DrawPictureItem(cell,
                                ApplyMotion(moment, cell.Bounds().Part({10, 33, 90, 67}), cell.Bounds()),
                                landscape, {}, libraries.masks);
        }
        Save(motion, frame);
    }

    void DrawLook(const CaptionStyleEntry& look)
    {
        PixelImage frame = PixelImage::Filled(width, height, 0xFF6B7686);
        CaptionStyle style = Lettering("Abc", 60, {0, 15, 100, 70});
        style.styleName = look.key;
        libraries.captionStyles.DrawStyledText(frame, style, {}, 2);
        Save(look, frame);
    }

    static CaptionStyle Lettering(const char* text, int size, const FloatRect& rect)
    {
        return {.text = text,
                .font = {{.height = size, .weight = FW_BOLD}, "Arial"},
                .displayRect = rect,
                .transparency = 100,
                .align = 4};
    }

    void Save(const LibraryEntry& entry, const PixelImage& frame)
    {
        const fs::path path = target / BelowDatas(Wide(entry.thumbnail)).replace_extension(".png");
        fs::create_directories(path.parent_path());
        const int tall = height / 2, wide = frame.IsValid() ? frame.Width() * tall / frame.Height() : 0;
        PixelImage small = PixelImage::Filled(width / 2, tall, opaqueBlack);
        DrawScaled(small, PixelRect::At((small.Width() - wide) / 2, 0, wide, tall), frame);
        if (frame.IsValid() && SaveImageAs(*ToBitmap(small), "image/png", Narrow(path.native()))) return;
        std::fprintf(stderr, "DrawThumbnails: no picture of %s\n", entry.title.c_str());
        ++failures;
    }

    const fs::path target;
    const CString staged;
    const PixelImage landscape, window;
    DrawingLibraries libraries;
    int failures = 0;
};

} // namespace

int wmain(int count, wchar_t** arguments)
{
    if (count < 3) return 2;
    const GdiplusSession session;
    const fs::path target = arguments[1];
    const fs::path staging = target.parent_path().parent_path() / "thumbnail-sources";
    return Thumbnails(target, Stage(staging, {arguments + 2, size_t(count - 2)})).DrawAll() ? 0 : 1;
}
