// The files that a project's film is made of.
#pragma once

#include "editor/project/content/projectcontent.h"

struct SourceFile
{
    enum Use
    {
        Film, // a clip's pictures
        Sound,
        Drawing // a picture that a callout or an effect draws
    };

    CString path;
    Use use;
    TimeSpan span; // of the timeline, without what lies behind the film's end
};

std::vector<SourceFile> SourceFilesOf(const ProjectContent& content);
