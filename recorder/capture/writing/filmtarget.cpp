/*
 * Turns captured frames into the pictures of a film. AddFrame skips a frame, repeats the last
 * picture or composes a new one, for which the caption, keys and pointer are drawn over a copy of
 * the last captured screen. Open comes first; Close ends the encoding but keeps a handle on the
 * pictures file, and Complete releases it and joins the parts.
 */
#include "recorder/capture/writing/filmtarget.h"

#include "framework/file.h"
#include "recorder/capture/writing/keycaption.h"
#include "recorder/settings/configblocks.h"

bool FilmTarget::Open(const CString& newPath)
{
    path = newPath;
    overlays = RecordingOverlays(
        size, settings.iniPath, settings.showTime ? StoreTimeStamp(settings.timeStamp) : TimeStampSettings());
    return !canvas.emplace(size).Pixels().empty() &&
           film.Open(path, size, settings.frameRate, settings.recordSound ? settings.sampleRate : 0,
                     settings.Channels());
}

// If the encoder is too slow, frames without a new picture are skipped.
RecordingTarget::Result FilmTarget::AddFrame(const CapturedFrame& frame)
{
    const int64_t now = ConvertRecordingTime(frames++, false, settings.frameRate);
    // A skipped frame still counts in the film's time, but shown and composedAt stay unchanged, so
    // the next frame is compared with what was really drawn.
    if (!frame.picture && frame.isOverdue && !frame.input.isNewClick)
        return film.SkipPicture() ? Written : Failed;
    const bool isSame =
        frame.input == shown && overlays.ChangesBefore(now) == overlays.ChangesBefore(composedAt);
    if (!frame.picture && isSame) return film.RepeatPicture() ? Written : Failed;
    composedAt = now;
    if (frame.picture) screen = frame.picture;
    Compose(frame.input);
    return film.AddPicture(*canvas) ? Written : Failed;
}

void FilmTarget::Compose(const InputState& input)
{
    // Compare before shown is replaced below. After the keys are released, the old picture stays
    // in overlays and the index -1 hides it.
    if (!input.keys.empty() && input.keys != shown.keys)
        overlays.keys = {ToPixelPicture(MakeKeyCaption(input.keys).get())};
    shown = input;
    std::ranges::copy(screen->Pixels(), canvas->Pixels().begin());
    DrawCaptionOverlay(*canvas, CRect({}, size), overlays, nullptr, {.key = input.keys.empty() ? -1 : 0},
                       composedAt);
    if (input.cursor) DrawPointer(input);
}

void FilmTarget::DrawPointer(const InputState& input) const
{
    const CDC dc(*canvas);
    if (overlays.player.playControls[PlayerWindowBlock::ClickReminder])
        DrawClickRing(dc, input.corner + input.cursor->hotSpot, input.click);
    DrawIconEx(dc, input.corner.x, input.corner.y, input.cursor->icon, 0, 0, 0, nullptr, DI_NORMAL);
}

bool FilmTarget::Close()
{
    screen.reset();
    canvas.reset();
    closedBytes = film.BytesWritten();
    // Before the film is closed, or another recorder could take it for an interrupted one in between.
    const auto protect = [this] {
        unfinished = OpenFileHandle(film.PicturesFile(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                    OPEN_EXISTING);
    };
    protect();
    const bool isWhole = film.Close();
    if (isWhole) return true;
    // The handle doesn't share deletion, so it must be released before the file can be deleted. It
    // is taken again if the file stays.
    unfinished.Reset();
    isEmpty = DeleteFilmWithoutPictures(film.PicturesFile());
    if (!isEmpty) protect();
    return false;
}

bool FilmTarget::Complete(const ProgressCallback& progress)
{
    unfinished.Reset(); // The film is now open until it is complete.
    return isJoined = !isEmpty && film.Join(progress);
}
