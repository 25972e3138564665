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
    TimeSpan span; // on the timeline, up to the end of the film
};

std::vector<SourceFile> SourceFilesOf(const ProjectContent& content);
