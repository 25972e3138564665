/*
 * Writes frames, overlay pictures and sound information of one recording while keeping it within
 * its limits. Pixels pass through the encoder, which yields a plain frame, and then through the
 * packer, whose callback appends the result to the file. Frames that are already packed go
 * straight to the file once the packer is idle. framesLock guards the encoder, the error and the
 * order of the frames, while lock guards the blocks and the sound. Code that holds framesLock may
 * take lock, as the size checks do, but not the other way round. Complete and Discard set the
 * error, so later frames are refused.
 */
#include "recfile/writing/recordingoutput.h"

RecordingOutput::RecordingOutput(const CString& path, const RecordingHead& head, StoredBlocks first,
                                 int frameLimit, int64_t sizeLimit)
    : video(head.video), file(path, head, frameLimit), frameLimit(frameLimit), sizeLimit(sizeLimit),
      encoder(video.width, video.height), blocks(std::move(first)), blockBytes(StoreBlocks(blocks).size()),
      packer(video.width, video.height, [this](const PackedFrame* frame) { file.Append(frame); })
{
    // AddToList appends one picture for each new element, so those that the output starts with
    // must be in the file too, before any others.
    for (const StoredCursor& cursor : blocks.cursors) file.AppendPicture(StorePicture(cursor), false);
    for (const CString& png : blocks.keys) file.AppendPicture(png, true);
}

// `add` returns whether there was enough space.
template<class Add>
RecordingError RecordingOutput::AddFrame(Add add)
{
    const std::lock_guard guard(framesLock);
    if (error != RecordingError::None) return error;
    if (!file.IsGood()) return error = RecordingError::WriteFailed;
    // If add fails, the encoder has already moved on to a frame that isn't written. Keeping the
    // error prevents later frames from building on it.
    if (frameCount >= frameLimit || !add()) return error = RecordingError::TooLong;
    ++frameCount;
    return RecordingError::None;
}

RecordingError RecordingOutput::AddPixels(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes,
                                          const FrameMarks& marks)
{
    return AddFrame([&] { return Queue(encoder.Encode(pixels, stride, pixelBytes), marks); });
}

RecordingError RecordingOutput::AddPicture(Gdiplus::Bitmap& picture)
{
    // Only the thread that adds frames uses this.
    if (!canvas) canvas.emplace(CSize(video.width, video.height));
    if (!canvas->Take(picture)) return RecordingError::WriteFailed;
    // The rows of the canvas have no padding, so a width of 1920 gives a stride of 7680 bytes.
    return AddPixels(reinterpret_cast<const uint8_t*>(canvas->Pixels().data()), video.width * 4, 4, {});
}

RecordingError RecordingOutput::AddRepeat(const FrameMarks& marks)
{
    return AddFrame([&] { return Queue(encoder.Repeat(), marks); });
}

RecordingError RecordingOutput::AddPacked(bool isKey, PackedFrame& frame)
{
    return AddFrame([&] {
        frame.key = encoder.Skip(isKey);
        // Frames that are still in the packer come before this one. Without waiting, it could
        // overtake them in the file, and a frame with differences would follow the wrong picture.
        packer.Wait();
        if (!HasRoomFor(frame.data.size())) return false;
        file.Append(&frame);
        return true;
    });
}

bool RecordingOutput::Queue(PlainFrame frame, const FrameMarks& marks)
{
    // Without data there is nothing to compress, so the frame is queued as a packed one of zero
    // bytes.
    if (!frame.data) return Queue(PackedFrame{frame.key, {}, marks});
    // The packed size isn't known yet, so the largest possible one must fit.
    if (HasRoomFor(MostPackedBytes(frame.data->size()))) {
        packer.Add(std::move(frame), marks);
        return true;
    }
    // Near the limit, an estimate isn't enough.
    CString buffer;
    // Compresses on this thread instead to get the real size, which may still fit. An empty result
    // counts as a failure.
    PackedFrame packed{frame.key,
                       CString(PackFrame(frame, packer.packsFilm, video.width, video.height, buffer)), marks};
    return !packed.data.empty() && Queue(std::move(packed));
}

bool RecordingOutput::Queue(PackedFrame frame)
{
    if (!HasRoomFor(frame.data.size())) {
        // Frames in hand are counted with their highest possible size. Once they are written,
        // their real size counts, so the second check may succeed where the first one failed.
        packer.Wait();
        if (!HasRoomFor(frame.data.size())) return false;
    }
    packer.Add(std::move(frame));
    return true;
}

// The reserve for sound is a sixteenth of the limit, but at most 8 MiB: a limit of 64 MiB reserves
// 4 MiB, and from 128 MiB on it stays at 8 MiB.
bool RecordingOutput::HasRoomFor(int64_t bytes) const
{
    // Reserves space for the sound of the last frames.
    const int64_t forSound = std::min<int64_t>(sizeLimit / 16, 8 << 20);
    // Reads this number first. Otherwise, a frame that is written at the same time would not be counted.
    const int64_t inHand = packer.MostBytesInHand();
    return inHand + BytesWritten() + bytes + FrameRecordOverhead + forSound <= sizeLimit;
}

template<class Element>
int RecordingOutput::AddToList(std::vector<Element>& list, const Element& element)
{
    // Must be calculated before locking, because BytesWritten takes the same lock, which isn't
    // recursive.
    const int64_t room = sizeLimit - packer.MostBytesInHand() - BytesWritten();
    const std::lock_guard guard(lock);
    if (const auto known = std::ranges::find(list, element); known != list.end())
        return int(known - list.begin());
    if (list.size() >= MaxOverlayPictures) return -1;
    list.push_back(element);
    const int64_t bytes = StoreBlocks(blocks).size();
    // The room already excludes the old blockBytes, so only the growth must fit: blocks that grow
    // from 1000 to 1300 bytes need 300.
    if (bytes - blockBytes > room) {
        list.pop_back();
        return -1;
    }
    blockBytes = bytes;
    file.AppendPicture(StorePicture(element), std::is_same_v<Element, CString>);
    return int(list.size()) - 1;
}
// AddCursor and AddKey are inline in the header, but the template is defined here. Other source
// files that call them need these instances to link.
template int RecordingOutput::AddToList(std::vector<StoredCursor>&, const StoredCursor&);
template int RecordingOutput::AddToList(CStringArray&, const CString&);

void RecordingOutput::SetCursorEffect(CursorEffectItem effect)
{
    const int64_t room = sizeLimit - packer.MostBytesInHand() - BytesWritten();
    const std::lock_guard guard(lock);
    std::vector<CursorEffectItem>& effects = blocks.cursorEffects;
    CursorEffectItem last = effects.empty() ? CursorEffectItem() : effects.back();
    // With equal start times, the comparison only finds differences in the look. An effect that
    // looks like the last one, or like the default if there is none yet, isn't stored.
    last.startMs = effect.startMs;
    if (last == effect || effects.size() >= MaxCursorEffects) return;
    effects.push_back(std::move(effect));
    const int64_t bytes = StoreBlocks(blocks).size();
    if (bytes - blockBytes > room)
        effects.pop_back();
    else
        blockBytes = bytes;
}

void RecordingOutput::SetSound(std::shared_ptr<SoundPart> part)
{
    const std::lock_guard guard(lock);
    file.SetSound(sound = std::move(part));
}

int64_t RecordingOutput::BytesWritten() const
{
    const std::lock_guard guard(lock);
    // Asks the sound for its current size, so the result can grow between two frames.
    return file.Size() + blockBytes + (sound ? sizeof(AudioStreamInfo) + sound->Info().dataBytes : 0);
}

bool RecordingOutput::Complete()
{
    const std::lock_guard frames(framesLock);
    // Frames are written asynchronously. If a write error has not been reported yet, report it now.
    const bool isLossKnown = std::exchange(error, RecordingError::WriteFailed) == RecordingError::WriteFailed;
    packer.Wait();
    const std::lock_guard guard(lock);
    // If the caller already knows of a write error, only the number of inherited frames is passed,
    // otherwise that of all accepted frames.
    return file.Complete(blocks, sizeLimit, isLossKnown ? inheritedFrames : FrameCount());
}

void RecordingOutput::Discard()
{
    const std::lock_guard frames(framesLock);
    error = RecordingError::WriteFailed;
    file.Discard();
}
