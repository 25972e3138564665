#include "editor/project/content/sourcefiles.h"

std::vector<SourceFile> SourceFilesOf(const ProjectContent& content)
{
    std::vector<SourceFile> files;
    for (const Track& track : content.sequence.tracks) {
        for (const TimelineItem& item : track.items)
            files.push_back({item.sourcePath,
                             item.itemKind == ItemKind::Audio ? SourceFile::Sound : SourceFile::Film,
                             {item.startMs, item.EndMs()}});
        for (const EffectEntry& entry : track.effectSet.entries)
            files.push_back(
                {entry.params.picturePath,
                 SourceFile::Drawing,
                 {entry.startMs - entry.leadMs, entry.startMs + entry.durationMs + entry.tailMs}});
    }
    for (const CalloutItem& callout : content.callouts)
        files.push_back({callout.imagePath,
                         SourceFile::Drawing,
                         {callout.startMs, callout.startMs + callout.durationMs}});
    const int64_t end = content.GetDuration();
    for (SourceFile& file : files) file.span.endMs = std::min(file.span.endMs, end);
    std::erase_if(files, [](const SourceFile& file) { return file.path.empty(); });
    return files;
}
