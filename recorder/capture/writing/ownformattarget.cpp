/*
 * Passes frames and sound to the recording writer and turns cursor shapes and key texts into
 * numbers of stored pictures. Each shape and each text is added to the file when it first occurs,
 * and two maps remember its number for later frames. Until Close succeeds, File gives the name of
 * the part file instead of the final path.
 */
#include "recorder/capture/writing/ownformattarget.h"

#include "common/drawing/cursor.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "recfile/writing/partfile.h"
#include "recorder/capture/writing/keycaption.h"
#include "recorder/settings/configblocks.h"

CaptureParams MakeCaptureParams(const RecorderSettings& settings, const CString& path, const CRect& area)
{
    const CString title = GetFileTitleOfPath(path);
    return {.outputPath = path,
            .originalName = IsRecordingTitle(title) ? title : "",
            .outputMode = settings.captureMode,
            .frameRate = settings.frameRate,
            .width = area.Width(),
            .height = area.Height(),
            .compression = settings.compression,
            .frameBytes = FrameStride(area.Width()) * area.Height(),
            .rect = area,
            .cursorPresent = true,
            .keysPresent = true,
            .recordSound = settings.recordSound,
            .sampleRate = settings.sampleRate,
            .bitsPerSample = settings.bitsPerSample,
            .channels = settings.Channels()};
}

bool OwnFormatTarget::Open(const CString& newPath)
{
    path = newPath;
    file = PartFile::NameFor(path);
    writer.tempFolder = GetFolderOfPath(path); // keeps the sound there after a crash
    const TimeStampSettings stamp = StoreTimeStamp(settings.timeStamp);
    writer.SetBlocks(settings.iniPath, settings.showTime ? &stamp : nullptr);
    // The sound is begun before the writer is opened. If either fails, Abort ends what was
    // started.
    if ((settings.recordSound && !BeginSound()) || !writer.Open(MakeCaptureParams(settings, path, area))) {
        writer.Abort();
        return false;
    }
    const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
    // The arrow must be the first picture added, because CursorOf takes the number 0 for it.
    writer.AddCursorPicture(arrow);
    arrowSpot = ReadCursorImage(arrow).value_or(CursorImage()).hotSpot;
    return true;
}

bool OwnFormatTarget::BeginSound()
{
    const auto begin = [&](int codec) {
        return writer.BeginAudio(settings.sampleRate, settings.Channels(), codec);
    };
    // Uncompressed sound is used if the settings ask for it, and also if MP3 can't be started.
    return (!settings.uncompressedSound && begin(Mp3Sound)) || begin(PcmSound);
}

RecordingTarget::Result OwnFormatTarget::AddFrame(const CapturedFrame& frame)
{
    const CursorState cursor = CursorOf(frame.input);
    const int key = KeysOf(frame.input);
    const DibCanvas* const picture = frame.picture.get();
    if (picture ? writer.AddFrame(picture->Pixels().data(), picture->Size().cx * 4, cursor, key)
                : writer.AddRepeat(cursor, key))
        return Written;
    // Full makes PartWriter open another part and add the same frame there.
    return writer.lastError == RecordingError::TooLong ? Full : Failed;
}

CursorState OwnFormatTarget::CursorOf(const InputState& input)
{
    if (!input.cursor) return {};
    // The map compares addresses, so a shape must stay at its address for the whole recording.
    const auto [shape, isNew] = shapes.try_emplace(input.cursor);
    if (isNew) shape->second = writer.AddCursorPicture(input.cursor->icon);
    // The arrow also stands for shapes for which the file has no room. It must point at the same place.
    const CPoint corner = shape->second ? input.corner : input.corner + input.cursor->hotSpot - arrowSpot;
    // If a shape at (100, 100) with the hot spot (16, 16) is replaced by an arrow with the hot
    // spot (0, 0), the arrow is placed at (116, 116).
    return {.shape = int8_t(shape->second), .x = corner.x, .y = corner.y, .click = input.click};
}

int OwnFormatTarget::KeysOf(const InputState& input)
{
    if (input.keys.empty()) return -1;
    // If no picture can be made, the -1 stays in the map and the text isn't tried again.
    const auto [key, isNew] = keys.try_emplace(input.keys, -1);
    if (isNew)
        if (const ImagePtr picture = MakeKeyCaption(input.keys)) key->second = writer.AddKeyPicture(*picture);
    return key->second;
}

bool OwnFormatTarget::AddSound(std::span<const int16_t> samples)
{
    return writer.WriteAudio(samples.data(), samples.size_bytes());
}

int64_t OwnFormatTarget::BytesToComplete() const
{
    return settings.recordSound ? GetFileSizeByName(writer.audioFilePath) : 0;
}

bool OwnFormatTarget::Close()
{
    const bool isWhole = writer.Close();
    // While the folder can't be reached, a missing file proves nothing, so its name is kept.
    if (isWhole) file = path;
    // The writer keeps no file without pictures. But if the disk was removed, the file is still there.
    else if (!FileExists(file) && IsFolder(GetFolderOfPath(file)))
        file.clear();
    return isWhole;
}
