// Looks for damage in the sounds of a project while it is produced. The decoders skip what is damaged, so
// without this nobody would notice that speech is missing. The production itself notices damaged pictures.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "editor/render/sourcefaults.h"
#include "framework/thread.h"

class DamageSearch
{
public:
    // Starts on its own thread, and only reads what the clips use. Adds what it finds to the faults, which
    // must exist longer than this object.
    DamageSearch(const ProjectContent& content, SourceFaults& faults);

    // Waits for the end, or until the token is stopped.
    void Await(const std::stop_token& stop);

private:
    CThread search;
};
