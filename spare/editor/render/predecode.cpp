/*
 * PreDecode takes the first item of each chain and gives every one that isn't audio its own
 * thread, where PreDecodeVideoItem collects the pictures. Recordings are read directly through
 * ClipPictures. For other films, a tool writes numbered files into a folder, which is deleted once
 * they are loaded.
 */
#include "spare/editor/render/predecode.h"

#include "common/drawing/imagefiles.h"
#include "common/files/folders.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/render/frames/clippictures.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "media/framegrabs.h"

std::vector<ImagePtr> PreDecodeVideoItem(const TimelineItem& item, const ToolFolders& folders)
{
    constexpr int recordedPictures = 10, filmPictures = 6;
    std::vector<ImagePtr> pictures;
    if (IsRecordingName(item.sourcePath)) {
        const std::unique_ptr<ClipPictures> recording = ClipPictures::Open(item);
        const double frame = 1e6 / std::max(1.0, double(item.videoInfo.frameRate));
        for (int i = 0; i < recordedPictures; ++i) {
            // The middle of a frame is safe from rounding.
            const int64_t time = item.trimInMs * 1000 + int64_t((i + 0.5) * frame);
            // Times are in microseconds. At 25 frames per second, they are 20000, 60000 and so on
            // after the trim, so a range of 200 ms ends the loop after five pictures.
            if (time >= (item.trimInMs + item.sourceRangeMs) * 1000) break;
            if (const SharedPicture picture = recording->At(time, {}).picture)
                pictures.push_back(ToBitmap(*picture->Pixels()));
        }
        return pictures;
    }
    // The tool's file names are the same for each film, so a new folder keeps parallel threads
    // apart.
    const CString folder = folders.temporary + "\\" + NewGuidString();
    CreateDirectoryW(WidePath(folder).c_str(), nullptr);
    RunFrameGrabTool({folders.tool, folder}, item.sourcePath, "", item.trimInMs, filmPictures);
    for (int i = 1; i <= filmPictures; ++i)
        if (ImagePtr picture = LoadImageFromFile(Format("%s\\%d.dat", folder.c_str(), i)))
            pictures.push_back(std::move(picture));
    DeleteFolderTree(folder);
    return pictures;
}

std::vector<PreDecodedClip> PreDecode(const RenderItems& items, const ToolFolders& folders)
{
    const ToolFolders decoding{folders.tool, folders.temporary + "\\AVDC"};
    CreateDirectoryW(WidePath(decoding.temporary).c_str(), nullptr);
    std::vector<PreDecodedClip> clips;
    // The list is complete before the first thread starts, because the threads hold references to
    // its elements, which would move if it grew.
    for (const std::vector<RenderItem>& chain : items.chains)
        clips.push_back({.item = chain.front().timelineItem});
    std::vector<CThread> threads;
    for (PreDecodedClip& clip : clips) {
        if (clip.item->itemKind == ItemKind::Audio)
            clip.soundPath = decoding.temporary + "\\" + NewGuidString() + ".mp3";
        else
            threads.emplace_back(
                [&](std::stop_token) { clip.pictures = PreDecodeVideoItem(*clip.item, decoding); });
    }
    // The threads use local variables of this function, so they must end before it returns.
    for (const CThread& thread : threads) WaitForHandleWithMessages(thread.Handle());
    return clips;
}
