// Lists the files that a project uses.
#pragma once

#include "editor/project/content/projectcontent.h"

struct SourceFile
{
    enum Use
    {
        Film, // the pictures of a clip
        Sound,
        Drawing // a picture in a callout or an effect
    };

    CString path;
    Use use;
    TimeSpan span; // on the timeline, up to the end of the project
};

// Calls the function with each path, its use and its span. The path may be empty. Moved projects find only
// these files again.
template<class Content, class Function>
void ForEachSource(Content& content, Function function)
{
    for (auto& track : content.sequence.tracks) {
        for (auto& item : track.items)
            function(item.sourcePath, item.itemKind == ItemKind::Audio ? SourceFile::Sound : SourceFile::Film,
                     item.Span());
        for (auto& entry : track.effectSet.entries)
            function(entry.params.picturePath, SourceFile::Drawing, entry.Span());
    }
    for (auto& callout : content.callouts) function(callout.imagePath, SourceFile::Drawing, callout.Span());
}

std::vector<SourceFile> SourceFilesOf(const ProjectContent& content);
