#include "editor/render/frames/compositor.h"

#include <cmath>

#include "editor/effects/libraries.h"
#include "editor/effects/overlays/pictureitem.h"
#include "editor/effects/overlays/shapepath.h"
#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/pixels/sparememory.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/shownpictures.h"

namespace {

constexpr FloatRect WholeFrame{0, 0, 100, 100};

// A clip's picture while effects are applied. Uses the pixels of the source until they must be changed.
class WorkPicture
{
public:
    // Rotating a picture with non-square pixels would distort it.
    WorkPicture(const Picture& picture, const PictureProperties& props, bool needsSquarePixels)
        : source(picture.Pixels())
    {
        const int width = picture.WidthInSquarePixels();
        if (width != source->Width() && (needsSquarePixels || props.rotation % 360))
            source = std::make_shared<const PixelImage>(Scaled(*source, width, source->Height()));
        const PixelRect whole = source->Bounds();
        const PixelRect crop = FloatRect::Of(whole).Part(props.crop).Pixels().Common(whole);
        image = const_cast<PixelImage&>(*source).Part(crop.IsEmpty() ? whole : crop);
        pictureSide = std::max(whole.Width(), whole.Height());
        if (props.flip == 1 || props.flip == 2) Writable().Flip(props.flip == 1, props.flip == 2);
        if (props.rotation % 360) {
            image = Rotated(image, props.rotation);
            source = nullptr;
        }
        if (props.brightness || props.contrast || props.hue || props.saturation)
            AdjustColors(Writable(), props.brightness, props.contrast, props.hue, props.saturation);
    }

    const PixelImage& Image() const { return image; }
    PixelImage& Writable()
    {
        if (source) image = image.Copy();
        source = nullptr;
        return image;
    }
    // Returns the longer side of the picture before it was cropped.
    int PictureSide() const { return pictureSide; }

    // Fills the picture with a part of it. This is faster than to change a copy of the whole source.
    void Enlarge(const PixelRect& part)
    {
        image = Scaled(image.Part(part), image.Width(), image.Height());
        source = nullptr;
    }

private:
    SharedImage source; // keeps the pixels that the image uses
    PixelImage image;
    int pictureSide;
};

bool ChangesPixels(PictureProperties props)
{
    if (props.crop.IsEmpty() || props.crop == WholeFrame) props.crop = {};
    props.placement = {};
    return props != PictureProperties{};
}

// A style keeps the colours of a border or shadow that is switched off, and has several values for "none".
bool IsNeutral(const PictureStyle& style, const DrawingLibraries& libraries)
{
    // Names every member, so that no new one is forgotten.
    const auto& [motion, mask, keyColor, keyLevel, shadow, border, turns, flipHorizontal, flipVertical] =
        style;
    return !libraries.motions.Find(motion) && !libraries.masks.Picture(mask.name) && keyLevel <= 0 &&
           border.distance <= 0 && shadow.distance <= 0 && !turns && !flipHorizontal && !flipVertical;
}

// The user selects effects on the original picture. So effects that move pixels come last, because otherwise
// a zoom could move a password out of its blurred area.
std::vector<const EffectEntry*> EffectsInOrder(const std::vector<EffectEntry>& effects, int64_t recordMs)
{
    std::vector<const EffectEntry*> acting;
    for (const EffectEntry& entry : effects)
        if (entry.Covers(recordMs)) acting.push_back(&entry);
    std::ranges::stable_partition(
        acting, [](const EffectEntry* entry) { return !EffectLibrary::MovesPixels(entry->effectId); });
    return acting;
}

class Compositor
{
public:
    Compositor(const ProjectContent& content, const DrawingLibraries& libraries,
               const DrawingSource& drawings, int64_t time, CSize size)
        : content(content), libraries(libraries), drawings(drawings), time(time),
          ms(time / 1000), frame{0, 0, size.cx, size.cy}, mainPictures(content.sequence)
    {
        // Lines break at the same words in every size only if the width decides.
        scale = float(size.cx) / FrameSizeOf(content.sequence).cx;
    }

    SharedPicture Compose(const std::vector<Layer>& layers)
    {
        const bool covered = !layers.empty() && FillsFrameAsItIs(layers.front());
        const bool fits = covered && layers.front().picture->Width() == frame.Width() &&
                          layers.front().picture->Height() == frame.Height();
        std::vector<const CalloutItem*> callouts = CalloutsAt(time);
        const std::vector<const CaptionItem*> captions = CaptionsAt(time);
        if (fits && layers.size() == 1 && callouts.empty() && captions.empty() &&
            layers.front().picture->Overlays().empty())
            return layers.front().picture;

        canvas = PixelImage(frame.Width(), frame.Height());
        if (!canvas.IsValid()) return PictureOf({});
        if (!covered)
            ForEachRow(frame, [this](int y) { std::fill_n(canvas.Row(y), frame.Width(), opaqueBlack); });
        if (fits) {
            layers.front().picture->CopyTo(canvas);
            DrawOverlays(canvas, {frame}, layers.front().picture->Overlays());
        }
        for (const Layer& layer : layers)
            if (!fits || &layer != &layers.front()) DrawLayer(layer);
        std::erase_if(callouts, [this](auto* callout) { return std::ranges::count(inTransition, callout); });
        for (const CalloutItem* callout : callouts) DrawCalloutItem(canvas, *callout, time);
        for (const CaptionItem* caption : captions) DrawCaption(canvas, *caption, ms);
        return PictureOf(std::move(canvas));
    }

private:
    // `trackOf` returns the track to which a record belongs.
    template<class Record>
    std::vector<const Record*> ShownAt(int64_t at, const std::vector<Record>& all, const auto& trackOf) const
    {
        std::vector<const Record*> shown;
        int track = -1;
        int64_t recordMs = at / 1000;
        for (const Record& record : all) {
            // Most records belong to the same track as the one before.
            if (const int own = trackOf(record); own != track)
                recordMs = RecordMsAt(content.sequence, track = own, at);
            if (record.Covers(recordMs)) shown.push_back(&record);
        }
        return shown;
    }
    std::vector<const CalloutItem*> CalloutsAt(int64_t at) const
    {
        return ShownAt(at, content.callouts, [this](const CalloutItem& callout) {
            return TrackBelowCallout(content.sequence, callout);
        });
    }
    std::vector<const CaptionItem*> CaptionsAt(int64_t at) const
    {
        return ShownAt(at, content.captions,
                       [this](const CaptionItem& caption) { return mainPictures.TrackOf(caption); });
    }

    const Track& TrackOf(const Layer& layer) const { return content.sequence.tracks[layer.track]; }
    const TimelineItem& ItemOf(const Layer& layer) const { return TrackOf(layer).items[layer.item]; }

    // Percentages are rounded, so that an edge can be a little before its pixel. A picture that is larger or
    // smaller than its place by one pixel would be blurred.
    PixelRect PlaceOf(int track, const TimelineItem& item) const
    {
        const auto pixel = [](float edge) { return int(std::floor(edge + 0.01f)); };
        const auto [x, y, width, height] =
            FloatRect::Of(frame).Part(PlacementOf(content.sequence, track, item));
        return {pixel(x), pixel(y), pixel(x + width), pixel(y + height)};
    }

    bool FillsFrameAsItIs(const Layer& layer) const
    {
        const TimelineItem& item = ItemOf(layer);
        return PlaceOf(layer.track, item) == frame && !layer.picture->HasAlpha() &&
               ms < item.TransitionStartMs() && !ChangesPixels(item.pictureProps) &&
               IsNeutral(item.pictureSettings, libraries) &&
               ShownAt(time, TrackOf(layer).effectSet.entries, [&](auto&) { return layer.track; }).empty();
    }

    void DrawLayer(const Layer& layer)
    {
        const TimelineItem& item = ItemOf(layer);
        const bool leaving = ms >= item.TransitionStartMs() && item.Covers(ms);
        PixelImage beneath = leaving ? canvas.Copy() : PixelImage();
        PixelRect reach = DrawClip(canvas, layer.track, item, *layer.picture, time);
        // A callout is above all clips, so it is drawn again if this one may have covered it.
        std::erase_if(inTransition,
                      [&](auto* callout) { return !ReachOf(*callout, time).Common(reach).IsEmpty(); });
        if (beneath.IsValid()) DrawTransition(layer, reach, std::move(beneath));
    }

    // Returns the largest centred part of the place in which a picture has its shape again after an effect
    // has turned it by 90 degrees.
    static PixelRect PlaceOfTurned(const PixelRect& place)
    {
        if (place.IsEmpty()) return place;
        const double width = place.Width(), height = place.Height(),
                     scale = std::min(width, height) / std::max(width, height);
        const int across = std::max(int(std::lround(height * scale)), 1),
                  down = std::max(int(std::lround(width * scale)), 1);
        return PixelRect::At(place.left + (place.Width() - across) / 2,
                             place.top + (place.Height() - down) / 2, across, down);
    }

    MotionState MotionOf(const TimelineItem& item, int64_t atMs) const
    {
        return {libraries.motions.Find(item.pictureSettings.motionName),
                float(atMs - item.startMs + item.motionOffsetMs) / overlayMotionMs};
    }

    // Draws the clip as it looks at that time. Returns the part of the target that may have changed.
    PixelRect DrawClip(PixelImage& target, int track, const TimelineItem& item, const Picture& picture,
                       int64_t at) const
    {
        const int64_t atMs = at / 1000;
        const auto effects = EffectsInOrder(content.sequence.tracks[track].effectSet.entries,
                                            RecordMsAt(content.sequence, track, at));
        WorkPicture work(picture, item.pictureProps, !effects.empty());
        const int width = work.Image().Width(), height = work.Image().Height();
        const std::vector<PictureOverlay> overlays =
            DrawHiddenOverlays(work, picture.Overlays(), effects, track, item);
        for (const EffectEntry* entry : effects) {
            if (!work.Image().IsValid()) break;
            drawings(entry->params.picturePath); // waits for it, so that the effect finds it in the cache
            const PixelRect whole = work.Image().Bounds(), part = whole.Part(entry->rect);
            // Callouts keep their places during a zoom. One that glides would have to move them, or they
            // would no longer cover what they hide.
            if (EffectLibrary::IsZoom(entry->effectId) && !part.Common(whole).IsEmpty())
                work.Enlarge(part.Common(whole));
            else
                libraries.effects.ApplyEffect(entry->effectId, entry->params, work.Writable(), part, atMs,
                                              work.PictureSide());
        }

        const bool isTurned =
            width != height && work.Image().Width() == height && work.Image().Height() == width;
        const PixelRect rect = PlaceOf(track, item);
        MovedOverlay place = ApplyMotion(MotionOf(item, atMs), isTurned ? PlaceOfTurned(rect) : rect, frame);
        place.opacity = place.opacity * AlphaOfPercent(100 - item.pictureProps.transparency) / 255;
        DrawPictureItem(target, place, work.Image(), item.pictureSettings, libraries.masks, scale);
        DrawOverlays(target, place, overlays);
        return ReachOfPictureItem(place.rect, item.pictureSettings, scale);
    }

    // The overlays of a clip that covers the whole frame belong to the frame.
    FloatRect AreaOfOverlays(const PixelRect& place) const
    {
        return FloatRect::Of(place.Common(frame) == frame ? frame : place);
    }

    // Overlays are drawn above the effects. But if the user has put a blur or a shape on one, it becomes a
    // part of the picture before, so that it is hidden, too. Returns the others.
    std::vector<PictureOverlay> DrawHiddenOverlays(WorkPicture& work, std::vector<PictureOverlay> overlays,
                                                   const std::vector<const EffectEntry*>& effects, int track,
                                                   const TimelineItem& item) const
    {
        const FloatRect area = AreaOfOverlays(PlaceOf(track, item));
        const ShownPlace shown(content.sequence, track, item);
        const PictureStyle& style = item.pictureSettings;
        std::erase_if(overlays, [&](const PictureOverlay& overlay) {
            const FloatRect part = area.Part(overlay.place);
            const float across = 100.f / float(frame.Width()), down = 100.f / float(frame.Height());
            const FloatRect own =
                shown.ToPicture({part.x * across, part.y * down, part.width * across, part.height * down});
            const auto hidesIt = [&](const EffectEntry* effect) {
                const FloatRect hidden = PartHiddenBy(*effect);
                return !hidden.IsEmpty() && hidden.x < own.x + own.width && own.x < hidden.x + hidden.width &&
                       hidden.y < own.y + own.height && own.y < hidden.y + hidden.height;
            };
            if (!std::ranges::any_of(effects, hidesIt)) return false;
            // The style will turn and flip it together with the picture.
            PixelImage image = overlay.image->Copy();
            for (int turns = style.quarterTurns; turns > 0 && turns < 4; ++turns)
                image = image.TurnedClockwise();
            image.Flip(style.flipHorizontal, style.flipVertical);
            DrawScaled(work.Writable(), FloatRect::Of(work.Image().Bounds()).Part(own).Pixels(), image);
            return true;
        });
        return overlays;
    }

    // They stay upright and complete, whatever part of the picture is visible.
    void DrawOverlays(PixelImage& target, const MovedOverlay& place,
                      const std::vector<PictureOverlay>& overlays) const
    {
        const FloatRect whole = AreaOfOverlays(place.rect);
        const Transform turn = Transform::Turn(place.angle, whole.Center());
        const auto rounded = [](float value) { return int(std::lround(value)); };
        for (const auto& [image, percent] : overlays) {
            const FloatRect part = whole.Part(percent);
            DrawTransformed(target,
                            PixelRect::At(rounded(part.x), rounded(part.y), std::max(rounded(part.width), 1),
                                          std::max(rounded(part.height), 1)),
                            turn, *image, place.opacity);
        }
    }

    // Changes to the start of the next clip. Both pictures may move, so they take their callouts along: one
    // may cover a secret. The transition of the last clip, and of one before a gap, shows what is below it.
    void DrawTransition(const Layer& layer, PixelRect reach, PixelImage after)
    {
        constexpr int steps = 100;
        const TimelineItem& item = ItemOf(layer);
        const std::vector<const CalloutItem*> callouts = CalloutsOn(layer.track, time);
        for (const CalloutItem* callout : callouts) DrawCalloutItem(canvas, *callout, time);
        const std::optional<int64_t> next = FirstTimeOfNext(content.sequence, layer.track, layer.item);
        if (next && layer.following) {
            reach = reach.Joined(
                DrawClip(after, layer.track, TrackOf(layer).items[layer.item + 1], *layer.following, *next));
            bool isInReach = true;
            const auto include = [&](const PixelRect& place) { isInReach &= place.Common(reach) == place; };
            for (const Layer& above : layer.aboveFollowing)
                include(DrawClip(after, above.track, ItemOf(above), *above.picture, *next));
            isInReach &= !DrawNewCaptions(after, layer.track, *next);
            const auto drawCallouts = [&](const Layer& clip) {
                for (const CalloutItem* callout : CalloutsOn(clip.track, *next)) {
                    DrawCalloutItem(after, *callout, *next);
                    if (!std::ranges::count(callouts, callout)) include(ReachOf(*callout, *next));
                }
            };
            drawCallouts(layer);
            std::ranges::for_each(layer.aboveFollowing, drawCallouts);
            if (!isInReach) reach = frame;
        }
        inTransition.insert(inTransition.end(), callouts.begin(), callouts.end());
        reach = reach.Common(frame);
        const int64_t start = item.TransitionStartMs();
        const int type = item.itemTransition->typeIndex;
        if (type >= 0 && type < transitionCount)
            RenderTransition(canvas, reach, after.Part(reach), type + 1,
                             int((ms - start) * steps / (item.EndMs() - start)), steps);
    }

    std::vector<const CalloutItem*> CalloutsOn(int track, int64_t at) const
    {
        std::vector<const CalloutItem*> callouts = CalloutsAt(at);
        std::erase_if(callouts, [&](const CalloutItem* callout) {
            return TrackBelowCallout(content.sequence, *callout) != track;
        });
        return callouts;
    }

    // Draws the captions that begin with this track's next clip. Returns whether there was any. Two texts at
    // the same place would be unreadable, so a caption that is still visible there stands for the new one,
    // unless only the new one hides what is below it.
    bool DrawNewCaptions(PixelImage& target, int track, int64_t at) const
    {
        const std::vector<const CaptionItem*> visible = CaptionsAt(time);
        std::vector<const CaptionItem*> captions = CaptionsAt(at);
        std::erase_if(captions, [&](const CaptionItem* caption) {
            const auto standsForIt = [&](const CaptionItem* other) {
                return other == caption || (other->style.displayRect == caption->style.displayRect &&
                                            OpacityOfBox(other->style) >= OpacityOfBox(caption->style));
            };
            // A solid box may hide something on the next clip, which some transitions move.
            const bool isSolid = IsCover(*caption) && OpacityOfBox(caption->style) == 100;
            return mainPictures.TrackOf(*caption) != track ||
                   (!isSolid && std::ranges::any_of(visible, standsForIt));
        });
        for (const CaptionItem* caption : captions) DrawCaption(target, *caption, at / 1000);
        return !captions.empty();
    }
    static int OpacityOfBox(const CaptionStyle& style)
    {
        return style.backColor < 0 ? 0 : 100 - style.transparency;
    }

    struct MovedCallout
    {
        FloatRect rect; // empty if its clip isn't visible
        int angle = 0;
        float scale = 1;
    };
    // A callout moves with the clip on which it lies, because it may cover a secret. But a title that begins
    // after the clip has left the frame stays at its place.
    MovedCallout MovedWithClip(const CalloutItem& callout, int64_t at) const
    {
        if (callout.rect.IsEmpty()) return {FloatRect::Of(frame)};
        const MovedCallout unmoved{FloatRect::Of(frame).Part(callout.rect)};
        const int track = TrackBelowCallout(content.sequence, callout);
        const Track* row = content.sequence.GetTrack(track);
        const TimelineItem* clip = row ? row->FindItemAt(at / 1000) : nullptr;
        if (!clip || !MotionOf(*clip, 0).preset ||
            !ShownPlace(content.sequence, track, *clip).Covers(callout.rect.Center()))
            return unmoved;
        const PixelRect place = PlaceOf(track, *clip);
        const MotionState first = MotionOf(*clip, callout.startMs);
        if (first.time >= 1 && ApplyMotion(first, place, frame).rect.Common(frame).IsEmpty()) return unmoved;

        const MovedOverlay moved = ApplyMotion(MotionOf(*clip, at / 1000), place, frame);
        if (moved.rect.IsEmpty()) return {};
        const FloatRect from = FloatRect::Of(place), to = FloatRect::Of(moved.rect);
        const double quarters = 90.0 * clip->pictureSettings.quarterTurns;
        const Transform move = Transform::Turn(-quarters, from.Center())
                                   .Then(Transform::Stretch(from, to))
                                   .Then(Transform::Turn(quarters + moved.angle, to.Center()));
        const float across = std::hypot(move.alongX.x, move.alongX.y),
                    down = std::hypot(move.alongY.x, move.alongY.y);
        const FloatPoint center = move(unmoved.rect.Center());
        const float width = unmoved.rect.width * across, height = unmoved.rect.height * down;
        return {{center.x - width / 2, center.y - height / 2, width, height}, moved.angle, across};
    }

    // Returns a rectangle that contains the callout.
    PixelRect ReachOf(const CalloutItem& callout, int64_t at) const
    {
        const MovedCallout moved = MovedWithClip(callout, at);
        if (!moved.angle) return moved.rect.Pixels();
        const FloatPoint center = moved.rect.Center();
        const float radius = std::hypot(moved.rect.width, moved.rect.height) / 2;
        return FloatRect{center.x - radius, center.y - radius, 2 * radius, 2 * radius}.Pixels();
    }

    void DrawCalloutItem(PixelImage& target, const CalloutItem& callout, int64_t at) const
    {
        std::string_view path;
        if (callout.shapeKey != textCalloutKey && callout.shapeKey != pictureCalloutKey) {
            // A callout with an unknown shape still shows its text.
            const int shape = IndexOfKey(libraries.calloutShapes, callout.shapeKey);
            if (shape >= 0) path = libraries.calloutShapes[shape].path;
        }
        const MovedCallout moved = MovedWithClip(callout, at);
        CalloutTextStyle style = callout.style;
        if (moved.angle) style.rotation = (std::max(style.rotation, 0) % 360 + moved.angle % 360 + 360) % 360;
        DrawCallout(target, moved.rect, path, style,
                    {callout.text, callout.font, callout.textColor, drawings(callout.imagePath)},
                    scale * moved.scale);
    }

    void DrawCaption(PixelImage& target, const CaptionItem& caption, int64_t atMs) const
    {
        const MotionState motion{libraries.captionMotions.Find(caption.style.motionName),
                                 caption.MotionTimeAt(atMs)};
        libraries.captionStyles.DrawStyledText(target, caption.style, motion, scale);
    }

    const ProjectContent& content;
    const DrawingLibraries& libraries;
    const DrawingSource& drawings;
    const int64_t time, ms;
    const PixelRect frame;
    const MainPictures mainPictures; // of the captions
    float scale;                     // for texts and lines
    PixelImage canvas;
    std::vector<const CalloutItem*> inTransition; // already drawn together with their pictures
};

} // namespace

// Returns a size with the shape of the project's frame and at least as many pixels.
static CSize InSquarePixels(const Sequence& sequence, CSize size)
{
    const CSize own = FrameSizeOf(sequence);
    const double width = double(size.cy) * own.cx / own.cy, height = double(size.cx) * own.cy / own.cx;
    const bool isSquare =
        std::abs(width - size.cx) < 0.02 * size.cx || std::abs(height - size.cy) < 2; // rounded
    if (isSquare) return size;
    return width > size.cx ? CSize(int(std::lround(width)), size.cy)
                           : CSize(size.cx, int(std::lround(height)));
}

SharedPicture ComposeFrame(const ProjectContent& content, const DrawingLibraries& libraries, int64_t time,
                           CSize size, const std::vector<Layer>& layers, const DrawingSource& drawings)
{
    const NeedsAllImages orNoFrame;
    // Texts and turned pictures would be distorted by drawing them in the pixels of a DVD, which aren't
    // square.
    const CSize composed = InSquarePixels(content.sequence, size);
    SharedPicture frame = Compositor(content, libraries, drawings, time, composed).Compose(layers);
    return composed == size ? frame : PictureOf(Scaled(*frame->Pixels(), size.cx, size.cy));
}

CSize FrameSizeOf(const Sequence& sequence)
{
    const VideoStreamInfo& format = sequence.videoFormat;
    return format.width > 0 && format.height > 0 ? CSize(format.width, format.height) : CSize(448, 336);
}
