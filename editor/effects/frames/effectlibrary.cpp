/*
 * Finds effects by id in a single table and applies them to frames. The table is collected from
 * the five families at the first lookup, and the questions about traits as well as `ApplyEffect`
 * read it through `FindEffectType`. `ApplyEffect` cuts the rectangle to the frame and limits the
 * settings before it calls the routine.
 */
#include "editor/effects/frames/effectlibrary.h"

#include <map>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effecttype.h"
#include "editor/effects/pixels/filters/coloreffects.h"

namespace {

bool HasTrait(int id, EffectTraits trait)
{
    // An id without an entry has no traits.
    const EffectType* type = FindEffectType(id);
    return type && type->traits & trait;
}

} // namespace

const EffectType* FindEffectType(int id)
{
    static const std::map<int, EffectType> types = [] {
        std::map<int, EffectType> all;
        // `emplace` keeps the existing entry, so if two families used the same id, the earlier one
        // would win.
        for (const auto family : {ColorEffects, FilterEffects, LayoutEffects, DrawnEffects, ParticleEffects})
            for (EffectType& type : family()) all.emplace(type.id, std::move(type));
        return all;
    }();
    const auto found = types.find(id);
    return found == types.end() ? nullptr : &found->second;
}

void EffectLibrary::ApplyEffect(int id, const EffectParams& params, PixelImage& frame, const PixelRect& rect,
                                int64_t positionMs, int pictureSide) const
{
    // This also guarantees that the lookup below finds an entry with a routine.
    if (!IsOffered(id) || !frame.IsValid()) return;
    const PixelRect inside = rect.Common(frame.Bounds());
    // A rectangle that was empty from the start still reaches the routine.
    if (UsesRect(id) && inside.IsEmpty() && !rect.IsEmpty()) return; // that part was cropped
    FindEffectType(id)->draw({frame, inside, UsableEffectParams(id, params), *this, positionMs,
                              std::max({pictureSide, frame.Width(), frame.Height()})});
}

bool EffectLibrary::IsOffered(int id)
{
    const EffectType* type = FindEffectType(id);
    return type && type->draw;
}

bool EffectLibrary::IsZoom(int id)
{
    return id == EffectId::Zoom || id == EffectId::CloseUp;
}

bool EffectLibrary::UsesRect(int id)
{
    // Without the `::`, the name would mean this member function instead of the trait.
    return HasTrait(id, ::UsesRect);
}

bool EffectLibrary::MovesPixels(int id)
{
    return HasTrait(id, ::MovesPixels);
}

bool EffectLibrary::IsPlacedBySettings(int id)
{
    return HasTrait(id, ::PlacedBySettings);
}

bool EffectLibrary::Covers(int id)
{
    return HasTrait(id, ::Covers);
}

void AdjustColors(PixelImage& frame, int brightness, int contrast, int hue, int saturation)
{
    // A pair of zeros skips its pass over the frame.
    if (brightness != 0 || contrast != 0) BrightnessContrastEffect(brightness, contrast).Apply(frame);
    if (hue != 0 || saturation != 0) HueSaturationEffect{hue, saturation}.Apply(frame);
}
