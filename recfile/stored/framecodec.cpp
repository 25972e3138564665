/*
 * Turns pictures into the data of a recording's frames and back. FrameEncoder compares each
 * picture with the one before and returns a key frame with the whole picture, patches for the
 * changed words, or no data for a repeat, and PackFrame compresses that. FrameDecoder finds the
 * key frame of the wanted frame, unpacks it and applies the patches of the frames in between, so
 * each frame depends on all changes since its key. FrameCheck and AreFramesWhole test the stored
 * data without building pictures.
 */
#include "recfile/stored/framecodec.h"

#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "common/drawing/jpeg.h"
#include "recfile/stored/zlibdata.h"

namespace {

// Replaces up to 4 bytes at an offset in the picture. Pixels have 3 bytes, so a patch can cover
// parts of two pixels. Patches are stored in this layout, so its size must not change.
struct Patch
{
    int32_t offset, length;
    char bytes[4];
};
static_assert(sizeof(Patch) == 12);

// Limits the work to reach any frame, together with the limit of twice a frame's bytes.
constexpr int MaxChangedFrames = 300;

template<class Value>
Value Load(const void* place)
{
    // Copies the bytes because the place needn't be aligned for the type.
    Value value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

void NarrowRow(const uint8_t* source, int width, char* target)
{
    // The next pixel overwrites the fourth byte of each pixel.
    for (int x = 0; x < width - 1; ++x, source += 4, target += 3) std::memcpy(target, source, 4);
    // The last pixel gets only 3 bytes. A fourth one would land in the padding or the next row,
    // and FindPatches compares the padding too.
    std::memcpy(target, source, 3);
}

// Plain areas compress very well, while each patch also stores its offset. So scrolled text is three times
// smaller as a whole frame, but a photograph is smaller as patches. This compares the number of words that
// differ from those four pixels before with the size of the patches.
bool PacksBetterWhole(const CString& picture, size_t patchBytes)
{
    // A short list of patches is accepted without looking at the picture, so small changes cost no
    // further time.
    if (patchBytes < std::max<size_t>(picture.size() / 32, 4096)) return false;
    // 12,000 bytes are 1000 patches, so the whole picture wins if fewer than 1500 of its words are
    // busy. The loop ends as soon as that number is reached.
    const size_t evenAt = patchBytes / sizeof(Patch) * 3 / 2;
    size_t busyWords = 0;
    for (size_t at = 12; at < picture.size() && busyWords < evenAt; at += 4)
        busyWords += Load<uint32_t>(&picture[at]) != Load<uint32_t>(&picture[at - 12]);
    return busyWords < evenAt;
}

// For text and windows, a higher compression level saves a quarter and is hardly slower. For films, it would
// only take longer. A sample of the words tells which kind it is.
bool IsPlain(std::string_view data)
{
    constexpr size_t step = 4 * 61;
    size_t busyWords = 0;
    for (size_t at = 12; at + 4 <= data.size(); at += step)
        busyWords += Load<uint32_t>(&data[at]) != Load<uint32_t>(&data[at - 12]);
    // Plain means that less than a quarter of the sampled words are busy. For 2,440,000 bytes,
    // these are fewer than 2500 of 10,000. Below 976 bytes the limit is 0, so such data never
    // counts as plain.
    return busyWords < data.size() / step / 4;
}

// Estimates the compressed size from some of the rows.
size_t EstimatePackedBytes(std::string_view picture, size_t rowBytes, CString& buffer)
{
    constexpr size_t strips = 16, share = 8;
    // The 16 strips together have about an eighth of the rows. With 1080 rows, each has 8, and
    // they start at the rows 0, 67, 135 and so on. A picture with few rows gives the same rows
    // several times, which doesn't matter for the ratio.
    const size_t rows = picture.size() / rowBytes, height = std::max<size_t>(rows / strips / share, 1);
    size_t packed = 0, plain = 0;
    for (size_t strip = 0; strip < strips; ++strip) {
        const std::string_view part = picture.substr(strip * rows / strips * rowBytes, height * rowBytes);
        packed += PackFrameData(part, buffer).size();
        plain += part.size();
    }
    return size_t(double(packed) / double(plain) * double(picture.size()));
}

uint32_t ChecksumOf(std::string_view data)
{
    return Adler32({reinterpret_cast<const uint8_t*>(data.data()), data.size()});
}

// Returns the JPEG file, or an empty text if it is damaged.
std::string_view CheckedJpeg(std::string_view packed)
{
    // Needs more than 4 bytes, which IsFilmPicture has checked before.
    const std::string_view jpeg = packed.substr(0, packed.size() - sizeof(uint32_t));
    return ChecksumOf(jpeg) == Load<uint32_t>(jpeg.data() + jpeg.size()) ? jpeg : std::string_view();
}

} // namespace

CString PackWithLoss(std::string_view picture, int width, int height)
{
    const CString jpeg =
        PackJpeg(reinterpret_cast<const uint8_t*>(picture.data()), width, height, FrameStride(width));
    // The checksum follows the JPEG file because that format has none, while zlib data ends with
    // its own.
    return jpeg.empty() ? "" : jpeg + CString(BytesOf(ChecksumOf(jpeg)));
}

std::string_view PackFilmPicture(std::string_view picture, int width, int height, CString& buffer)
{
    constexpr size_t leastGain = 3;
    const size_t rowBytes = FrameStride(width), expected = EstimatePackedBytes(picture, rowBytes, buffer);
    // JPEG files of pictures that are easy to compress would not be smaller.
    if (expected > picture.size() / 16) {
        CString jpeg = PackWithLoss(picture, width, height);
        // Accepts the loss only if it saves more than two thirds. A picture of 6 MB that would
        // take 3 MB without loss needs a JPEG file below 1 MB. The result points into `buffer`, so
        // it is valid until the buffer is used again.
        if (!jpeg.empty() && expected > leastGain * jpeg.size()) {
            buffer = std::move(jpeg);
            return buffer;
        }
    }
    return PackFrameData(picture, buffer);
}

bool IsFilmPicture(std::string_view packed)
{
    // Data without loss starts with another byte.
    return packed.size() > sizeof(uint32_t) && packed.starts_with("\xFF\xD8");
}

// Keeps the buffers of pictures that nobody uses any more. The pictures hold the pool too, so they
// can outlive the encoder.
struct FrameEncoder::Pool
{
    std::mutex lock;
    std::vector<std::unique_ptr<CString>> free;
};

FrameEncoder::FrameEncoder(int width, int height)
    : width(width), height(height), frameBytes(size_t(FrameStride(width)) * height),
      pool(std::make_shared<Pool>())
{
}

std::shared_ptr<CString> FrameEncoder::FreePicture()
{
    const std::lock_guard guard(pool->lock);
    // A new buffer is black, but a used one still has its old pixels, so Encode must overwrite
    // every row. The padding stays zero in both cases.
    if (pool->free.empty()) pool->free.push_back(std::make_unique<CString>(frameBytes, '\0'));
    CString* const picture = pool->free.back().release();
    pool->free.pop_back();
    // The last owner gives the buffer back instead of deleting it. Another thread can do that,
    // hence the lock.
    return {picture, [pool = pool](CString* used) {
                const std::lock_guard guard(pool->lock);
                pool->free.emplace_back(used);
            }};
}

// Returns false if there are too many.
bool FrameEncoder::FindPatches(const CString& picture, size_t from, size_t to, CString& patches) const
{
    const char *now = picture.data(), *before = previous->data();
    // Most rows don't change, and comparing a whole row at once is much faster than going through
    // its words.
    if (!std::memcmp(now + from, before + from, to - from)) return true;
    for (size_t at = from; at < to; at += 4) {
        if (Load<uint32_t>(now + at) == Load<uint32_t>(before + at)) continue;
        Patch patch{int32_t(at), 4};
        std::memcpy(patch.bytes, now + at, 4);
        patches += BytesOf(patch);
    }
    // A single patch is always accepted, even for a small frame.
    return patches.size() <= std::max(frameBytes / 3, sizeof(Patch)) &&
           patchBytesSinceKey + patches.size() <= 2 * frameBytes && changedSinceKey < MaxChangedFrames;
}

PlainFrame FrameEncoder::Encode(const uint8_t* pixels, ptrdiff_t stride, int pixelBytes)
{
    std::shared_ptr<CString> picture = FreePicture();
    const size_t rowBytes = FrameStride(width);
    CString patches;
    bool isKey = !previous;
    for (size_t at = 0; at < frameBytes; at += rowBytes, pixels += stride) {
        if (pixelBytes == 4)
            NarrowRow(pixels, width, picture->data() + at);
        else
            std::memcpy(picture->data() + at, pixels, size_t(width) * 3);
        // The limits are checked after each changed row. For a frame of 6,000,000 bytes, these are
        // 2,000,000 bytes of patches in one frame and 12,000,000 since the key frame. Once a limit
        // is exceeded, the remaining rows are only copied, because the frame becomes a key frame
        // anyway.
        isKey = isKey || !FindPatches(*picture, at, at + rowBytes, patches);
    }
    if (isKey || PacksBetterWhole(*picture, patches.size())) return Key(std::move(picture));
    // `previous` can stay because it is equal. The new picture returns to the pool.
    if (patches.empty()) return Repeat();
    // The next patches must refer to this picture and not to the key frame, because the decoder
    // applies them one after the other.
    previous = std::move(picture);
    ++frameCount;
    ++changedSinceKey;
    patchBytesSinceKey += patches.size();
    return {lastKey, std::make_shared<CString>(std::move(patches))};
}

PlainFrame FrameEncoder::Key(std::shared_ptr<CString> picture)
{
    lastKey = frameCount++;
    changedSinceKey = 0;
    patchBytesSinceKey = 0;
    previous = std::move(picture);
    // The key -1 marks a key frame. The encoder and the result share the picture without a copy,
    // and its buffer isn't filled again until both have released it.
    return {-1, previous};
}

PlainFrame FrameEncoder::Repeat()
{
    // Before the first frame, the pool is empty, so this picture is new and therefore black.
    if (frameCount == 0) return Key(FreePicture());
    ++frameCount;
    return {lastKey, nullptr};
}

int FrameEncoder::Skip(bool isKey)
{
    // The encoder doesn't know the picture of this frame, so it can't compare the next one with
    // it. The next call of Encode creates a key frame.
    previous = nullptr;
    if (isKey) lastKey = frameCount;
    ++frameCount;
    return isKey ? -1 : lastKey;
}

size_t MostPackedBytes(size_t plainBytes)
{
    return compressBound(uLong(plainBytes));
}

std::string_view PackFrameData(std::string_view data, CString& buffer)
{
    // With this much room, compress2 can't run out of space. The buffer never shrinks here, so
    // using it again saves allocations.
    buffer.resize(std::max(buffer.size(), MostPackedBytes(data.size())));
    uLongf length = uLongf(buffer.size());
    const int result =
        compress2(reinterpret_cast<Bytef*>(buffer.data()), &length,
                  reinterpret_cast<const Bytef*>(data.data()), uLong(data.size()), IsPlain(data) ? 3 : 1);
    return {buffer.data(), result == Z_OK ? length : 0};
}

std::string_view PackFrame(const PlainFrame& frame, bool isFilm, int width, int height, CString& buffer)
{
    // Only key frames may lose quality, because patches must be exact. A repeat has no data and
    // must not get here.
    return isFilm && frame.key < 0 ? PackFilmPicture(*frame.data, width, height, buffer)
                                   : PackFrameData(*frame.data, buffer);
}

const uint8_t* FrameDecoder::Show(int frame)
{
    if (frame < 0 || frame >= records.Count()) return nullptr;
    // Must be determined before Advance and LoadKey change `current`.
    const bool isNext = frame == current + 1;
    // If a key frame is damaged, uses the last good picture before it, but doesn't search the whole file.
    for (int tries = 0; frame >= 0 && tries < 8; ++tries) {
        const int wanted = FindKey(frame);
        if (wanted < 0) break;
        // Patches only lead forwards. From frame 110 to 115 with the key 100, five steps are
        // enough, but from 110 back to 105, the key frame is unpacked again and followed by 101 to
        // 105.
        if ((wanted == key && current <= frame) || LoadKey(wanted)) {
            Advance(frame);
            break;
        }
        frame = wanted - 1;
    }
    // Only a caller that goes on frame by frame will need the next ones.
    if (isNext) UnpackAhead(current + 1);
    return key < 0 ? nullptr : reinterpret_cast<const uint8_t*>(picture.data());
}

int FrameDecoder::FindKey(int frame)
{
    // Goes back until a readable record is a key frame or names one. The limit counts only frames
    // that are there, and keeps a badly damaged file from being searched for too long.
    for (int left = 2000; frame >= 0 && left > 0; --frame) {
        if (!records.IsThere(frame)) continue;
        --left;
        const auto record = records.Read(frame);
        if (!record) continue;
        if (record->key < 0) return frame;
        if (record->key == key) return key;
        if (const auto named = records.Read(record->key); named && named->key < 0) return record->key;
    }
    return -1;
}

bool FrameDecoder::LoadKey(int frame)
{
    // Remembers damaged key frames, so that each frame that needs them doesn't unpack them again
    // in vain.
    if (std::ranges::find(damagedKeys, frame) != damagedKeys.end()) return false;
    const size_t frameBytes = records.Video().frameBytes;
    const auto record = records.Read(frame);
    if (!record || Unpack(*record) != frameBytes) {
        damagedKeys.push_back(frame);
        return false;
    }
    // Swaps only after success, so the last good picture survives a damaged key frame.
    picture.swap(unpacked);
    NoteChange(RowBands(records.Video().height, true));
    key = current = frame;
    frozen = false;
    return true;
}

void FrameDecoder::Advance(int frame)
{
    while (current < frame && !frozen) {
        const auto record = records.Read(current + 1);
        // Each list of patches needs the exact picture before it. After a gap, a damaged record or
        // one with another key, the picture therefore stays as it is until a key frame is loaded.
        // A record of length 0 is a repeat and changes nothing.
        frozen = !record || record->key != key || (record->length > 0 && !ApplyPatches(*record));
        if (!frozen) ++current;
    }
}

constexpr size_t RememberedChanges = 16;

void FrameDecoder::NoteChange(const RowBands& rows)
{
    if (lastChanges.size() < RememberedChanges)
        lastChanges.push_back(rows);
    else
        lastChanges[changes % RememberedChanges] = rows;
    // Change number n is at the index n % 16, so the newest one replaces the oldest. Callers keep
    // this counter and pass it to ChangedSince.
    ++changes;
}

RowBands FrameDecoder::ChangedSince(uint64_t former) const
{
    const int height = records.Video().height;
    // If 20 changes were known and there are 23 now, the result joins the changes 20, 21 and 22.
    // If there are 40, some of them have been overwritten, so all rows count as changed. The same
    // is true for 0, when the caller has no picture yet.
    if (former == 0 || former + RememberedChanges < changes) return RowBands(height, true);
    RowBands rows(height);
    for (; former < changes; ++former) rows |= lastChanges[former % RememberedChanges];
    return rows;
}

// Applies all patches or none.
bool FrameDecoder::ApplyPatches(const FrameRecord& record)
{
    const int frameBytes = records.Video().frameBytes;
    RowBands rows(records.Video().height);
    const int bandBytes = FrameStride(records.Video().width) * rows.RowsOfBand();
    int bandStart = 0, bandEnd = 0; // of the last patch
    const auto size = Unpack(record);
    if (!size || *size % sizeof(Patch)) return false;
    // The first pass checks all patches and the second one writes them, because a list that breaks
    // off halfway would leave a mixed picture. The offset is compared with a difference, as a sum
    // could overflow.
    for (size_t at = 0; at < *size; at += sizeof(Patch)) {
        const auto patch = Load<Patch>(&unpacked[at]);
        if (patch.length < 0 || patch.length > 4 || patch.offset < 0 ||
            patch.offset > frameBytes - patch.length)
            return false;
        const int end = patch.offset + patch.length;
        // Neighbouring patches are usually in the same band, so this saves two divisions for
        // nearly all of them.
        if (patch.length == 0 || (patch.offset >= bandStart && end <= bandEnd)) continue;
        // A patch can cross a border. With bands of 1000 bytes, 4 bytes at 998 touch the bands 0
        // and 1.
        const int first = patch.offset / bandBytes, last = (end - 1) / bandBytes;
        rows.AddBand(first);
        rows.AddBand(last);
        bandStart = first * bandBytes;
        bandEnd = bandStart + bandBytes;
    }
    for (size_t at = 0; at < *size; at += sizeof(Patch)) {
        const auto patch = Load<Patch>(&unpacked[at]);
        if (patch.length == 4) // always true for our own files, and much faster
            std::memcpy(&picture[patch.offset], patch.bytes, 4);
        else
            std::memcpy(&picture[patch.offset], patch.bytes, patch.length);
    }
    NoteChange(rows);
    return true;
}

// Data can't grow to more than 1032 times its size, so a wrong header can't allocate too much memory.
static size_t MostUnpackedBytes(const CString& packed, size_t frameBytes, bool isKey)
{
    // If every word changes, each 4 bytes of the picture take a patch of 12 bytes, hence three
    // times the frame. Packed data of 100 bytes can give 103,200 bytes at most.
    return std::min(isKey ? frameBytes : std::min<size_t>(frameBytes * 3, MaxFrameBytes),
                    packed.size() * 1032);
}

static UnpackResult UnpackTo(CString& buffer, const CString& packed, size_t most, size_t& size)
{
    return UnpackZlib({reinterpret_cast<const uint8_t*>(packed.data()), packed.size()},
                      {reinterpret_cast<uint8_t*>(buffer.data()), buffer.size()}, most, size);
}

// Returns the number of bytes, or nothing if the data is damaged.
static std::optional<size_t> UnpackData(const CString& packed, const VideoStreamInfo& video, bool isKey,
                                        CString& unpacked)
{
    const size_t frameBytes = video.frameBytes;
    if (isKey && IsFilmPicture(packed)) {
        const std::string_view jpeg = CheckedJpeg(packed);
        // UnpackJpeg writes rows of this stride, so the stated frame size must match it exactly.
        if (jpeg.empty() || frameBytes != size_t(FrameStride(video.width)) * video.height ||
            frameBytes > MostUnpackedBytes(packed, frameBytes, isKey))
            return {};
        unpacked.resize(std::max(unpacked.size(), frameBytes));
        const bool isWhole = UnpackJpeg(jpeg, reinterpret_cast<uint8_t*>(unpacked.data()), video.width,
                                        video.height, FrameStride(video.width));
        return isWhole ? std::optional(frameBytes) : std::nullopt;
    }
    const size_t most = MostUnpackedBytes(packed, frameBytes, isKey);
    // One frame's size is enough for everything that our writer creates.
    for (const size_t room : {std::min(most, frameBytes), most}) {
        unpacked.resize(std::max(unpacked.size(), room));
        size_t size = 0;
        const UnpackResult result = UnpackTo(unpacked, packed, room, size);
        if (result == UnpackResult::Done) return size;
        // Only a lack of room is worth the second try with the higher limit. Damaged data would
        // fail again.
        if (result == UnpackResult::Damaged || room == most) break;
    }
    return {};
}

std::optional<size_t> FrameDecoder::Unpack(const FrameRecord& record)
{
    for (Ahead& next : ahead)
        if (record.position == next.position) {
            // Waits for the other thread, which may still write the buffer and the size. Then the
            // slot is marked as free, because the swap takes its result away.
            next.unpacking.Finish();
            next.position = -1;
            unpacked.swap(next.unpacked);
            return next.size;
        }
    if (!records.ReadData(record, packed)) return {};
    return UnpackData(packed, records.Video(), record.key < 0, unpacked);
}

void FrameDecoder::UnpackAhead(int frame)
{
    // Shorter data is unpacked faster than another thread could take it over.
    constexpr int worthwhile = 1 << 14; // bytes
    constexpr int mostMemory = 1 << 25;
    constexpr int hugeFrame = 1 << 27; // would need too much memory for a second one
    const int frameBytes = records.Video().frameBytes;
    if (frameBytes > hugeFrame) return;
    // For frames of 1920 x 1080 pixels with 6,220,800 bytes, these are 5 frames, if there are as
    // many slots. The remainder by `count` then gives each of them its own slot.
    const int count = std::clamp<int>(mostMemory / frameBytes, 1, int(ahead.size()));
    for (const int end = std::min(frame + count, records.Count()); frame < end; ++frame) {
        Ahead& next = ahead[frame % count];
        const auto record = records.Read(frame);
        if (!record || record->length < worthwhile || record->position == next.position) continue;
        // The former task may still read `packed`, so it must end before the new data replaces it.
        // The position stays -1 if reading fails, so that Unpack can't take an old result for this
        // frame.
        next.unpacking.Finish();
        next.position = -1;
        if (!records.ReadData(*record, next.packed)) continue;
        next.position = record->position;
        // The file is read before this, on the caller's thread, so the task uses only its slot and
        // copies of the other values.
        next.unpacking.Start([&next, video = records.Video(), isKey = record->key < 0] {
            next.size = UnpackData(next.packed, video, isKey, next.unpacked);
        });
    }
}

bool FrameCheck::IsWhole(int frame)
{
    const auto record = records.Read(frame);
    if (!record || !records.ReadData(*record, packed)) return false;
    const bool isKey = record->key < 0;
    // The checksum is enough here, and decoding the picture would take much longer.
    if (isKey && IsFilmPicture(packed)) return !CheckedJpeg(packed).empty();
    if (record->length == 0) return true;
    piece.resize(1 << 17); // fits into the processor's cache
    size_t size = 0;
    const size_t most = MostUnpackedBytes(packed, records.Video().frameBytes, isKey);
    // Only the result counts. The unpacked bytes are dropped, so the buffer needn't hold a whole
    // frame.
    return UnpackTo(piece, packed, most, size) == UnpackResult::Done;
}

bool AreFramesWhole(const ByteSource& source, const VideoStreamInfo& video, int first, int end,
                    std::stop_token stop)
{
    // Small steps, because a second of scrolling takes longer than a minute without changes.
    constexpr int step = 4;
    // Each worker reads the index of all frames, so a short part between two cuts has only one.
    const int workers = std::clamp((end - first) / (4 * step), 1, ProcessorCount());
    // The workers share these two values. For 10 frames, they fetch the starts 0, 4 and 8, and
    // whoever gets 12 ends. One damaged frame ends the work of all.
    std::atomic<bool> areWhole = true;
    std::atomic<int> next = first;
    SplitRows(0, workers, 1, workers, [&](int, int) {
        FrameRecords records;
        // If the index can't be opened, the loop below doesn't start, so `check` never uses it.
        if (!records.Open(source, video)) areWhole = false;
        FrameCheck check(records);
        for (int frame; areWhole && !stop.stop_requested() && (frame = next.fetch_add(step)) < end;)
            for (const int until = std::min(frame + step, end); frame < until; ++frame)
                if (!check.IsWhole(frame)) areWhole = false;
    });
    // After a stop request, true only means that no damage was found so far, so the caller must
    // look at the token as well.
    return areWhole;
}

void ExpandFrame(const uint8_t* frame, int width, int height, uint8_t* target, ptrdiff_t targetStride)
{
    for (int y = 0; y < height; ++y, frame += FrameStride(width), target += targetStride) {
        auto* const row = reinterpret_cast<uint32_t*>(target);
        // Loads 4 bytes for each pixel of 3. The highest one belongs to the next pixel and is
        // replaced by the opaque alpha value.
        for (int x = 0; x < width - 1; ++x) row[x] = Load<uint32_t>(frame + 3 * x) | 0xFF000000;
        const uint8_t* const last = frame + 3 * (width - 1);
        // Put together from single bytes, because loading 4 bytes here could read behind the end
        // of the picture.
        row[width - 1] = 0xFF000000 | last[2] << 16 | last[1] << 8 | last[0];
    }
}
