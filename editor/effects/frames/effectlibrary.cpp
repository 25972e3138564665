#include "editor/effects/frames/effectlibrary.h"

#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/effects/pixels/filters/coloreffects.h"

namespace {

const EffectRoutines& Routines()
{
    static const EffectRoutines routines = [] {
        EffectRoutines all;
        for (const auto family :
             {ColorRoutines, FilterRoutines, LayoutRoutines, DrawnRoutines, ParticleRoutines})
            all.merge(family());
        return all;
    }();
    return routines;
}

} // namespace

void EffectLibrary::ApplyEffect(int id, const EffectParams& params, PixelImage& frame, const PixelRect& rect,
                                int64_t positionMs) const
{
    if (!IsOffered(id) || !frame.IsValid()) return;
    Routines().at(id)(
        {frame, rect.Common(frame.Bounds()), UsableEffectParams(id, params), *this, positionMs});
}

bool EffectLibrary::IsOffered(int id)
{
    return Routines().contains(id);
}

bool EffectLibrary::UsesRect(int id)
{
    constexpr int ids[]{0,  1,  2,  5,  6,  7,  8,  16, 17, 18, 19, 20, 21,  23,  27,  28,  29,  30,  31,
                        32, 34, 50, 51, 52, 56, 57, 83, 85, 97, 98, 99, 100, 101, 104, 105, 106, 107, 108};
    return std::ranges::count(ids, id) > 0;
}

void AdjustColors(PixelImage& frame, int brightness, int contrast, int hue, int saturation)
{
    if (brightness != 0 || contrast != 0) BrightnessContrastEffect(brightness, contrast).Apply(frame);
    if (hue != 0 || saturation != 0) HueSaturationEffect{hue, saturation}.Apply(frame);
}
