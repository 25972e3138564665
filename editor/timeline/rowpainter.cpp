/*
 * Paints the track headers and rows of a scene. DrawRows goes through the tracks twice, once
 * clipped to the headers and once to the track area. DrawRow gets its elements from ElementsOfRow,
 * and DrawElement paints each as a plate with a picture and label on it. Later painting covers
 * earlier painting, so the order of the calls is part of the result. Finished header icons are
 * kept in `icons` between calls.
 */
#include "editor/timeline/rowpainter.h"

#include "common/drawing/painting.h"
#include "common/files/paths.h"
#include "editor/resource.h"
#include "editor/timeline/hittests.h"
#include "skin/painting/picture.h"

namespace {

// Without DT_NOPREFIX, an ampersand in a name would underline the next letter instead of being
// shown. DT_VCENTER needs DT_SINGLELINE.
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;

int IconOf(TrackType type)
{
    constexpr std::pair<TrackType, int> Icons[]{
        {TrackType::Video, IDB_VIDEO_TRACK},     {TrackType::Audio, IDB_AUDIO_TRACK},
        {TrackType::Text, IDB_TEXT_TRACK},       {TrackType::Cursor, IDB_CURSOR_TRACK},
        {TrackType::Callout, IDB_CALLOUT_TRACK}, {TrackType::Survey, IDB_SURVEY_TRACK}};
    for (const auto& [known, picture] : Icons)
        if (known == type) return picture;
    // DrawHeaderIcon takes 0 as no picture and paints only the ground.
    return 0;
}

// What is written on an element's plate. The text is only a view, mostly into the scene's content,
// so a block must not outlive the scene.
struct Block
{
    COLORREF color;
    const char* letter = nullptr;
    std::string_view text;
};

Block BlockOf(const TimelineScene& scene, const Element& element)
{
    const ProjectContent& content = scene.content;
    const TimelineColors& colors = scene.colors;
    const auto either = [](std::string_view first, std::string_view second) {
        return first.empty() ? second : first;
    };
    switch (element.kind) {
    case ElementKind::Item: {
        const TimelineItem& item = *content.sequence.GetItem(element.track, element.index);
        // When dragged pictures are released, their sounds follow them.
        if (scene.soundSync.IsOutOfSync(item) && scene.soundSyncBefore.IsOutOfSync(item))
            return {colors.outOfSyncSound, "!", "Out of sync with its pictures"};
        // Indexed by the item's kind, so the colours must stay in the order of the ItemKind
        // values.
        const COLORREF byKind[]{colors.film, colors.sound, colors.picture};
        const std::string_view path = item.sourcePath;
        // Without a separator, find_last_of returns npos, and adding 1 gives 0, so the whole path
        // is shown. "clips\intro.mp4" becomes "intro.mp4".
        return {byKind[int(item.itemKind)], nullptr, path.substr(path.find_last_of("\\/") + 1)};
    }
    case ElementKind::EffectEntry: {
        const EffectEntry& entry = content.sequence.tracks[element.track].effectSet.entries[element.index];
        // The cast turns a negative id into a huge number, so one comparison covers both ends of
        // the range. An unknown effect is shown by its stored name.
        const bool isKnown = size_t(entry.effectId) < scene.effects.size();
        return {colors.effect, "E",
                either(entry.label, isKnown ? scene.effects[entry.effectId].title : entry.effectName)};
    }
    case ElementKind::Caption:
        return {colors.caption, "T", content.captions[element.index].style.text};
    case ElementKind::Callout:
        return {colors.callout, "O",
                either(content.callouts[element.index].text, content.callouts[element.index].name)};
    case ElementKind::CursorEffect:
        return {colors.cursor, "C", content.cursorEffects[element.index].asRecorded ? "As recorded" : ""};
    case ElementKind::QuizItem:
        return {colors.quiz, "S"};
    default:
        return {colors.transition};
    }
}

// Fills without smooth edges, which would be too slow for hundreds of clips.
void FillPlate(const CDC& dc, const CRect& rect, COLORREF face, COLORREF edge, int edgeWidth)
{
    // With an edge of 1, a plate up to 4 pixels wide consists of the edge colour alone, because
    // hardly any face would be left.
    if (rect.Width() <= 2 * edgeWidth + 2) return dc.FillSolidRect(rect, edge);
    // The two fills are each one pixel short on different sides. Together they leave out the four
    // corner pixels, which makes the plate look rounded.
    dc.FillSolidRect(rect.Shrunk(1, 0), edge);
    dc.FillSolidRect(rect.Shrunk(0, 1), edge);
    dc.FillSolidRect(rect.Shrunk(edgeWidth), face);
}

void DrawLabel(const CDC& dc, const TimelineScene& scene, const Block& block, CRect room)
{
    const TimelineLayout& layout = scene.layout;
    if (block.letter) {
        CRect badge = room;
        // Also moves the left side of the room, so the text starts after the badge. In a narrow
        // room the badge takes all that is left.
        badge.right = room.left = std::min<int>(room.right, room.left + layout.Scale(14));
        SetTextColor(dc, Mix(block.color, scene.colors.selection, 0.7));
        dc.DrawText(block.letter, badge, OneLine | DT_CENTER);
    }
    room = room.Shrunk(layout.Scale(block.letter ? 2 : 5), 0);
    if (room.Width() < layout.Scale(20) || block.text.empty()) return;
    // Shortens the text before measuring it, because measuring takes longer than drawing.
    const std::string_view line = block.text.substr(0, block.text.find_first_of("\r\n"));
    SetTextColor(dc, scene.colors.text);
    // The width in pixels also limits the length of the text, as letters are wider than one pixel.
    dc.DrawText(WholeCharacters(line, room.Width()), room, OneLine | DT_END_ELLIPSIS);
}

void DrawEndHandle(const CDC& dc, const TimelineScene& scene, const CRect& rect)
{
    const CRect handle = scene.layout.EndHandle(rect).Shrunk(0, 1);
    dc.FillSolidRect(handle, scene.colors.selection);
    const int x = handle.Center().x - 1;
    // The tick fills the middle third: in a handle 30 pixels high, 10 are left free above and
    // below it.
    dc.FillSolidRect(CRect(x, handle.top, x + 2, handle.bottom).Shrunk(0, handle.Height() / 3),
                     scene.colors.tick);
}

// Darkens the part outside the marks.
void DrawMarkedPart(const CDC& dc, const TimelineScene& scene, const CRect& rect)
{
    // The marks must be set, which DrawElement tests before the call.
    const int in = scene.layout.XOf(scene.marks->startMs), out = scene.layout.XOf(scene.marks->endMs);
    for (const CRect& outside :
         {CRect(rect.left, rect.top, in, rect.bottom), CRect(out, rect.top, rect.right, rect.bottom)})
        FillRectAlpha(dc, outside.Common(scene.layout.TrackArea()), scene.colors.row, 150);
    // The end is exclusive, so its line is one pixel before it. For a clip from 100 to 300 with
    // marks at 150 and 250, the lines are at 150 and 249. No line is drawn over the clip's own
    // edge.
    for (const int x : {in, out - 1})
        if (x > rect.left && x < rect.right - 1)
            dc.FillSolidRect(CRect(x, rect.top, x + 1, rect.bottom), scene.colors.accent);
}

void DrawHatch(const CDC& dc, const TimelineScene& scene, const CRect& rect)
{
    FillRectAlpha(dc, rect, scene.colors.row, 110);
    const CPen pen(CreatePen(PS_SOLID, 1, scene.colors.line));
    // Declared after the pen so that it is destroyed first, because a pen must not be deleted
    // while it is selected.
    const SelectGuard selected(dc, pen);
    // The lines slant to the right by the height of the row. Starting one height further left lets
    // them cover the left corner too, and the clipping in DrawRows cuts off what sticks out.
    for (int x = rect.left - rect.Height(); x < rect.right; x += scene.layout.Scale(8)) {
        MoveToEx(dc, x, rect.bottom - 1, nullptr);
        LineTo(dc, x + rect.Height(), rect.top - 1);
    }
}

} // namespace

void RowPainter::DrawRows(const CDC& dc, const TimelineScene& scene)
{
    const TimelineLayout& layout = scene.layout;
    const CRect headers = layout.HeaderColumn(), area = layout.TrackArea();
    // The clipping ends with each call of this function, so the headers and the rows can't paint
    // over each other. Rows outside the part to be repainted are skipped.
    const auto forEachRow = [&](const CRect& region, auto draw) {
        const ClipGuard clip(dc, region);
        for (int track = 0; track < scene.content.sequence.TrackCount(); ++track)
            if (const CRect row = layout.Row(track); RectVisible(dc, &row)) (this->*draw)(dc, scene, track);
    };
    forEachRow(headers, &RowPainter::DrawHeader);
    forEachRow(area, &RowPainter::DrawRow);
    // Must follow the headers, which fill their cells up to this edge.
    dc.FillSolidRect(CRect(headers.right - 1, headers.top, headers.right, headers.bottom), scene.colors.line);
    const ClipGuard clip(dc, area);
    if (!scene.dragOutline.IsEmpty()) dc.FrameRect(scene.dragOutline, scene.colors.accent);
}

void RowPainter::DrawHeader(const CDC& dc, const TimelineScene& scene, int track)
{
    const TimelineLayout& layout = scene.layout;
    const Track& shown = scene.content.sequence.tracks[track];
    const bool current = track == scene.currentTrack;
    const COLORREF ground = current ? scene.colors.currentHeader : scene.colors.header;
    CRect cell = layout.Row(track);
    cell.right = layout.HeaderColumn().right;
    // Fills the cell with the line colour first. The ground then leaves out the lowest pixel row,
    // which remains as the separating line.
    dc.FillSolidRect(cell, scene.colors.line);
    --cell.bottom;
    dc.FillSolidRect(cell, ground);
    if (current) dc.FillSolidRect(CRect(0, cell.top, layout.Scale(3), cell.bottom), scene.colors.accent);

    // Takes unscaled numbers and centres the square vertically in the cell. At a scale of 1, the
    // track's icon reaches from 14 to 34, and the name begins at 40.
    const auto square = [&](int left, int side) {
        return CRect(CPoint(layout.Scale(left), cell.Center().y - layout.Scale(side) / 2),
                     CSize(layout.Scale(side), layout.Scale(side)));
    };
    DrawHeaderIcon(dc, IconOf(shown.trackType), square(14, 20), ground);
    CRect name(layout.Scale(40), cell.top, cell.right - layout.Scale(4), cell.bottom);
    if (shown.locked) {
        const CRect lock = square(98, 16);
        DrawHeaderIcon(dc, IDB_TRACK_LOCKED, lock, ground);
        // The name must end before the lock, or it would be written across it.
        name.right = lock.left;
    }
    SetTextColor(dc, current ? scene.colors.text : scene.colors.quietText);
    dc.DrawText(shown.trackName, name, OneLine | DT_END_ELLIPSIS);
}

void RowPainter::DrawHeaderIcon(const CDC& dc, int picture, const CRect& rect, COLORREF ground)
{
    // The first use of a key creates an empty bitmap, which is filled below. The ground is part of
    // the key because the icon is painted onto it, so a current track needs another bitmap than
    // the others. The width is enough for the size, as the callers pass squares.
    CBitmap& icon = icons[{picture, rect.Width(), ground}];
    if (!icon) {
        CMemoryDC memory(dc, rect.Size());
        const CRect whole(CPoint(), rect.Size());
        memory.FillSolidRect(whole, ground);
        // If there is no image, the plain ground is stored, so loading isn't tried again at each
        // painting.
        if (const ImagePtr image = picture ? LoadImageFromResource(picture) : nullptr)
            DrawPicture(memory, *image, whole);
        icon = memory.TakeBitmap();
    }
    BitBlt(dc, rect.left, rect.top, rect.Width(), rect.Height(), CBitmapDC(dc, icon), 0, 0, SRCCOPY);
}

void RowPainter::DrawRow(const CDC& dc, const TimelineScene& scene, int track)
{
    CRect row = scene.layout.Row(track);
    dc.FillSolidRect(CRect(row.left, row.bottom - 1, row.right, row.bottom), scene.colors.line);
    --row.bottom;
    dc.FillSolidRect(row, track == scene.currentTrack ? scene.colors.currentRow : scene.colors.row);
    for (const Element& element : ElementsOfRow(scene.layout, scene.content, track, scene.selection))
        DrawElement(dc, scene, element, track);
    // Comes last, so that the hatch also covers the elements of a locked track.
    if (scene.content.sequence.tracks[track].locked) DrawHatch(dc, scene, row);
}

// Paints from the plate upwards. The picture and label are limited to the visible part only
// horizontally: the negative Shrunk extends the area by a row above and below, so they don't shift
// in a row that is partly scrolled out of view.
void RowPainter::DrawElement(const CDC& dc, const TimelineScene& scene, const Element& element, int track)
{
    const TimelineLayout& layout = scene.layout;
    CRect rect = layout.ElementRect(scene.content, element, track);
    if (!RectVisible(dc, &rect)) return;
    // Elements of up to 3 pixels keep their full width, so that they don't vanish.
    if (rect.Width() > 3) --rect.right; // a gap before the next one
    const bool selected = element == scene.selection;
    Block block = BlockOf(scene, element);
    // Must happen before FillPlate, since the face, the edge and the badge all derive from this
    // colour.
    if (element == scene.cutItem) block.color = Mix(block.color, scene.colors.row, 0.65);
    const int edge = selected ? layout.Scale(2) : 1;
    FillPlate(dc, rect, Shade(block.color, selected ? 14 : 0),
              selected ? scene.colors.selection : Shade(block.color, 28), edge);

    // If the clip starts left of the visible part, its picture and name stay visible.
    CRect inside = rect.Shrunk(layout.Scale(2)).Common(layout.TrackArea().Shrunk(0, -layout.Row(0).Height()));
    if (element.kind == ElementKind::Transition)
        DrawChevron(dc, inside.Center(), Pointing::Right, layout.Scale(3), scene.colors.text);
    if (element.kind == ElementKind::Item)
        inside = DrawThumbnail(dc, *scene.content.sequence.GetItem(track, element.index), inside);
    CRect label(inside.left, rect.top, inside.right, rect.bottom - 1);
    if (element.kind == ElementKind::Item && scene.content.Count(ElementKind::EffectEntry, track))
        label.bottom = rect.Center().y + layout.Scale(2); // above the effects
    DrawLabel(dc, scene, block, label);
    if (!selected) return;
    // Painted over the finished clip, because the darkening should also dim its picture and label.
    // The handle follows, so it stays bright.
    if (element.kind == ElementKind::Item && scene.marks) DrawMarkedPart(dc, scene, rect);
    if (scene.content.CanSetEnd(element)) DrawEndHandle(dc, scene, rect);
}

// Returns the room that is left for the label, which is all of it if no picture is drawn.
CRect RowPainter::DrawThumbnail(const CDC& dc, const TimelineItem& item, CRect inside)
{
    // Sound has no picture, and a very narrow clip gets none: at a height of 40, at least 20
    // pixels of width are needed.
    if (item.itemKind == ItemKind::Audio || inside.Width() < inside.Height() / 2 || inside.IsEmpty())
        return inside;
    const auto thumbnail = thumbnails->Get(item, inside.Height());
    if (!thumbnail || thumbnail->IsEmpty()) return inside;
    ::DrawThumbnail(dc, inside, *thumbnail);
    // If the picture is as wide as the room or wider, no width remains, and DrawLabel then writes
    // no text.
    inside.left += thumbnail->width;
    return inside;
}
