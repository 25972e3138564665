/*
 * Collects one entry for each use of a file, so a path may repeat.
 */
#include "editor/project/content/sourcefiles.h"

std::vector<SourceFile> SourceFilesOf(const ProjectContent& content)
{
    std::vector<SourceFile> files;
    const int64_t end = content.GetDuration();
    ForEachSource(content, [&](const CString& path, SourceFile::Use use, const TimeSpan& span) {
        // If the project ends at 5000, a span of 4000 to 7000 ends at 5000.
        if (!path.empty()) files.push_back({path, use, {span.startMs, std::min(span.endMs, end)}});
    });
    return files;
}
