/*
 * Decodes frames of a recording and draws the cursor, caption and keys over them. Open fills the
 * state, Seek sets the position, and Compose or RenderFrame produce the picture there. Both take
 * canvases from a pool in State, which lends a canvas again once nobody else holds it. For each
 * canvas the pool remembers which picture it shows and which rows were drawn over, so that Compose
 * rewrites only rows that differ.
 */
#include "recfile/recordingreader.h"

#include <algorithm>
#include <atomic>
#include <list>

#include "media/framegrabs.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/stored/framecodec.h"
#include "recfile/recordingfile.h"
#include "recfile/stored/storedblocks.h"

// Registers the function with which all programs read single frames from recordings.
[[maybe_unused]] static const auto Opener =
    OpenRecording = [](const CString& path) -> std::unique_ptr<FrameReader> {
    auto reader = std::make_unique<RecordingReader>();
    return reader->Open(path) ? std::move(reader) : nullptr;
};

namespace {

// A base and not a member, because bases are constructed in their order of declaration: the
// pointer must be there before the bitmap asks for the size and the pixels.
struct CanvasOwner
{
    std::shared_ptr<DibCanvas> canvas;
};

// An image whose pixels are those of a canvas. The canvas is released after the image was destroyed.
class CanvasImage : CanvasOwner, public Gdiplus::Bitmap
{
public:
    // GDI+ doesn't copy these pixels but goes on using them, so the image must hold the canvas as
    // long as it lives.
    explicit CanvasImage(std::shared_ptr<DibCanvas> shown)
        : CanvasOwner{std::move(shown)}, Gdiplus::Bitmap(canvas->Size().cx, canvas->Size().cy,
                                                         canvas->Size().cx * 4, PixelFormat32bppARGB,
                                                         reinterpret_cast<BYTE*>(canvas->Pixels().data()))
    {
    }
};

const CursorEffectItem* EffectAt(const RecordingOverlays& overlays, int64_t milliseconds)
{
    const CursorEffectItem* effect = FindTimedRecordAt(overlays.cursorEffects, milliseconds);
    return effect && ChangesCursor(*effect) ? effect : nullptr;
}

} // namespace

struct RecordingReader::State
{
    RecordingFile file;
    FrameDecoder decoder;

    struct Canvas
    {
        std::shared_ptr<DibCanvas> canvas;
        uint64_t shown = 0; // FrameDecoder::Changes of its picture; 0 if it has another content
        RowBands overlays;  // the rows on which something was drawn
    };
    // Adding to a list leaves references to its other elements valid, such as those that
    // FreeCanvas returns.
    std::list<Canvas> canvases;

    // Returns one that no caller uses any more.
    Canvas& FreeCanvas(CSize size)
    {
        // A count of 1 means that only this list holds the canvas. The size isn't compared, so
        // every caller must ask for the frame size of the one open recording.
        for (Canvas& canvas : canvases)
            if (canvas.canvas.use_count() == 1) {
                // Reading the count doesn't synchronize threads. The fence makes sure that the
                // last user's accesses on another thread are over before the canvas is
                // overwritten.
                std::atomic_thread_fence(std::memory_order_acquire);
                return canvas;
            }
        return canvases.emplace_back(std::make_shared<DibCanvas>(size), 0, RowBands(size.cy));
    }

    // Writes only the rows that differ from the canvas's present content.
    void Expand(const uint8_t* picture, Canvas& target, int width)
    {
        RowBands outdated = decoder.ChangedSince(target.shown);
        // Rows that carry overlays must get the plain picture back even if the picture didn't
        // change there. If rows 10 to 20 changed and a caption covered rows 0 to 5, both ranges
        // are written.
        outdated |= target.overlays;
        auto* const pixels = reinterpret_cast<uint8_t*>(target.canvas->Pixels().data());
        outdated.ForEach(true, [&](int top, int bottom) {
            ExpandFrame(picture + ptrdiff_t(top) * FrameStride(width), width, bottom - top,
                        pixels + ptrdiff_t(top) * width * 4, width * 4);
        });
        target.shown = decoder.Changes();
        target.overlays = RowBands(target.canvas->Size().cy);
    }

    // Notes the rows in which the last two composed pictures differ.
    void NoteComposed(const Canvas& canvas)
    {
        // Rows can differ for three reasons: the picture changed, an overlay is there now, or one
        // was there in the last composed picture and may have moved or gone.
        changedRows = decoder.ChangedSince(composed);
        *changedRows |= canvas.overlays;
        if (composedOverlays) *changedRows |= *composedOverlays;
        composed = canvas.shown;
        composedOverlays = canvas.overlays;
    }
    // The value of FrameDecoder::Changes for the picture that was composed last.
    uint64_t composed = 0;
    std::optional<RowBands> composedOverlays, changedRows;

    // Reuses memory, because allocating it takes ten times longer than decoding a frame.
    template<class Fill>
    ImagePtr MakeImage(CSize size, const Fill& fill)
    {
        Canvas& free = FreeCanvas(size);
        // The canvas gets content that Expand doesn't know about, so Compose must not take any of
        // its rows as still valid.
        free.shown = 0;
        // This second owner keeps FreeCanvas from lending the canvas again. The image takes it
        // over and frees the canvas when it is destroyed.
        const std::shared_ptr<DibCanvas> canvas = free.canvas;
        const std::span<uint32_t> pixels = canvas->Pixels();
        if (pixels.empty()) return nullptr;
        fill(pixels);
        return std::make_unique<CanvasImage>(canvas);
    }
};

RecordingReader::RecordingReader() = default;
RecordingReader::~RecordingReader() = default;

// Returns nothing for usual recordings, which must not wait for the disk of another one.
static std::shared_ptr<const MemoryShare> ShareFor(const VideoStreamInfo& video, const StoredBlocks& blocks)
{
    // The budget is 500 MiB, and up to 125 MiB count as usual. The canvas of a frame of 3840 x
    // 2160 alone takes 33177600 bytes, about 32 MiB.
    constexpr int64_t most = 500 << 20, usual = most / 4;
    static MemoryBudget large(most);
    const int64_t canvas = int64_t(video.width) * video.height * int64_t(sizeof(uint32_t)),
                  bytes = 2 * int64_t(video.frameBytes) + canvas + DecodedBytes(blocks);
    // Never asks for more than the whole budget, so that a recording that needs 800 MiB takes all
    // of it.
    return bytes > usual ? std::make_shared<const MemoryShare>(large, std::min(bytes, most)) : nullptr;
}

bool RecordingReader::Open(const CString& path, const CString& password,
                           std::shared_ptr<const MemoryShare>* memory)
{
    Close();
    auto opened = std::make_unique<State>();
    // The reference stays valid when the pointer is moved below, because the State itself doesn't
    // move.
    const RecordingHead& head = opened->file.head;
    lastError = opened->file.Open(path, password);
    if (lastError == RecordingError::None && !opened->decoder.Open(opened->file, head.video))
        lastError = RecordingError::NotARecording;
    if (lastError != RecordingError::None) return false;
    header = head.header;
    video = head.video;
    const StoredBlocks blocks = ReadBlocks(opened->file, head);
    // Waits for the memory before the overlays are built from the blocks.
    if (memory) *memory = ShareFor(video, blocks);
    overlays = std::make_shared<RecordingOverlays>(video, blocks);
    // Comes last, because IsOpen and the other methods go by this pointer.
    state = std::move(opened);
    return true;
}

// Leaves lastError alone, so that the reason of a failure can still be read.
void RecordingReader::Close()
{
    state = nullptr;
    overlays = nullptr;
    header = {};
    video = {};
    position = 0;
}

int64_t RecordingReader::KeptBytes() const
{
    if (!state) return 0;
    int64_t pixels = std::ssize(overlays->playerPicture.pixels);
    for (const CaptionPart& part : overlays->captionParts) pixels += std::ssize(part.picture.pixels);
    for (const CursorPicture& cursor : overlays->cursors) pixels += std::ssize(cursor.picture.pixels);
    for (const PixelPicture& key : overlays->keys) pixels += std::ssize(key.pixels);
    // Counts canvases that are lent to images as well, since they stay in the list.
    pixels += std::ssize(state->canvases) * video.width * video.height;
    // The decoder has the current picture, its data, and that of the next one.
    return 3 * int64_t(video.frameBytes) + pixels * int64_t(sizeof(uint32_t));
}

bool RecordingReader::Seek(int64_t value, bool isFrame)
{
    if (!state) return false;
    const int64_t frame = isFrame ? value : ConvertRecordingTime(value, true, video.frameRate);
    // With 100 frames, 250 leads to frame 99 and false. A negative value leads to frame 0 and
    // true.
    position = int(std::clamp<int64_t>(frame, 0, video.frameCount - 1));
    return frame < video.frameCount;
}

// Leaves the position as it is. The image gets a canvas of its own, which is written completely.
DecodedFrame RecordingReader::DecodeFrame(int frame)
{
    const uint8_t* const pixels = state ? state->decoder.Show(frame) : nullptr;
    if (!pixels) return {};
    const auto expand = [&](std::span<uint32_t> target) {
        ExpandFrame(pixels, video.width, video.height, reinterpret_cast<uint8_t*>(target.data()),
                    video.width * 4);
    };
    return {state->MakeImage(overlays->frameSize, expand), state->decoder.records.ReadMarks(frame)};
}

std::shared_ptr<const DibCanvas> RecordingReader::Compose(Drawn drawn, const CursorEffectItem* effect)
{
    const uint8_t* const pixels = state ? state->decoder.Show(position) : nullptr;
    if (!pixels) return nullptr;
    State::Canvas& target = state->FreeCanvas(overlays->frameSize);
    // Holding the canvas raises its use count, so a later Compose or DecodeFrame takes another one
    // while the caller keeps this.
    const std::shared_ptr<DibCanvas> canvas = target.canvas;
    if (canvas->Pixels().empty()) return nullptr;
    state->Expand(pixels, target, video.width);
    const uint64_t shown = std::exchange(target.shown, 0); // in case that drawing throws
    if (drawn != OnlyPicture) DrawOverlays(*canvas, drawn, effect, target.overlays);
    // The mark may return although overlays were drawn, because target.overlays names the rows
    // that no longer show the plain picture.
    target.shown = shown;
    state->NoteComposed(target);
    return canvas;
}

// Adds the rows on which it draws.
void RecordingReader::DrawOverlays(const DibCanvas& canvas, Drawn drawn, const CursorEffectItem* effect,
                                   RowBands& rows) const
{
    const auto add = [&](const CRect& place) { rows.AddRows(place.top, place.bottom); };
    const int64_t time = ConvertRecordingTime(position, false, video.frameRate);
    // An effect from the caller goes before the recorded one.
    if (!effect) effect = EffectAt(*overlays, time);
    const FrameMarks marks = state->decoder.records.ReadMarks(position);
    const CRect whole({}, canvas.Size());
    // Needs an effect; the condition below calls it only if there is one.
    const auto isAsRecorded = [&] {
        return (marks.cursor.click == CursorState::LeftClick ? effect->leftClick : effect->rightClick)
                   .shape == CursorMark::AsRecorded;
    };
    if (overlays->player.playControls[PlayerWindowBlock::ClickReminder] && marks.cursor.shape >= 0 &&
        (!effect || isAsRecorded()))
        add(DrawClickRing(canvas, PlaceOfCursor(*overlays, marks.cursor), marks.cursor.click));
    // Each drawing function returns the rectangles that it touched. They must all reach the rows,
    // or Expand would leave remains of them in a later picture.
    std::ranges::for_each(drawn == WithCursor
                              ? DrawCursorOverlay(canvas, whole, *overlays, effect, marks.cursor)
                              : DrawCaptionOverlay(canvas, whole, *overlays, effect, marks, time),
                          add);
}

RowBands RecordingReader::ChangedRows() const
{
    // Before the first composed picture, all rows count as changed. A closed reader has the height
    // 0, which is raised to 1.
    return state && state->changedRows ? *state->changedRows : RowBands(std::max(video.height, 1), true);
}

std::vector<PlacedPicture> RecordingReader::OverlaysAbove() const
{
    if (!state) return {};
    const int64_t time = ConvertRecordingTime(position, false, video.frameRate);
    std::vector<PlacedPicture> above = PlaceCaption(*overlays, time);
    std::ranges::copy(PlaceKeys(*overlays, state->decoder.records.ReadMarks(position).key),
                      std::back_inserter(above));
    return above;
}

bool RecordingReader::ShowedDamagedFrame() const
{
    // Compares with the current position, so ask after rendering and before the next Seek.
    return state && !(state->decoder.Shows(position) && state->decoder.records.ReachesNext(position));
}

bool RecordingReader::HasLostFile() const
{
    return state && state->file.whole.IsLost();
}

bool RecordingReader::IsIncomplete() const
{
    return state && (state->file.lacksFrames || state->file.Size() < header.totalBytes);
}

ImagePtr RecordingReader::RenderFrame(bool withOverlays)
{
    // If nothing is to be drawn over the frame, it is decoded straight into the image, which saves
    // composing and copying.
    if (!state || !withOverlays || !HasCaptionOverlay(*overlays, state->decoder.records.ReadMarks(position)))
        return DecodeFrame(position).bitmap;
    const std::shared_ptr<const DibCanvas> canvas = Compose();
    if (!canvas) return nullptr;
    return state->MakeImage(canvas->Size(), [&](std::span<uint32_t> target) {
        // Drawing may leave any alpha value behind. 0x00336699 becomes 0xFF336699, which is
        // opaque.
        std::ranges::transform(canvas->Pixels(), target.begin(),
                               [](uint32_t pixel) { return pixel | 0xFF000000; });
    });
}

bool RecordingReader::DrawFrame(HDC dc, const CRect& target)
{
    const std::shared_ptr<const DibCanvas> canvas = Compose();
    return canvas && canvas->DrawTo(dc, target);
}

ImagePtr RecordingReader::GetFrameAtTime(int, int64_t milliseconds)
{
    // The result isn't needed: a time after the end shows the last frame.
    Seek(milliseconds);
    return RenderFrame();
}
