// Looks for damage in the films and sounds of a project while it is produced. The decoders skip what is
// damaged, so without this nobody would notice that pictures stand still or that speech is missing.
#pragma once

#include "editor/project/content/projectcontent.h"
#include "framework/thread.h"

class DamageSearch
{
public:
    // Starts on its own thread, and only reads what the clips use.
    explicit DamageSearch(const ProjectContent& content);

    // Waits for the end and returns the paths of the damaged files. If the token is stopped, it returns those
    // that were found until then.
    const CStringArray& Await(const std::stop_token& stop);

private:
    CStringArray damaged;
    CThread search;
};
