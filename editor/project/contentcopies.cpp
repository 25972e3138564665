#include "editor/project/contentcopies.h"

#include <mutex>
#include <utility>

namespace {

struct Spare
{
    std::mutex lock;
    std::vector<ProjectContent> contents;
};

// Is never destroyed, because threads may still release their copies when the program ends.
Spare& Spares()
{
    static Spare& spares = *new Spare;
    return spares;
}

} // namespace

ProjectContent CopyContent(const ProjectContent& content)
{
    ProjectContent copy;
    {
        const std::lock_guard held(Spares().lock);
        if (!Spares().contents.empty()) {
            copy = std::move(Spares().contents.back());
            Spares().contents.pop_back();
        }
    }
    copy = content;
    return copy;
}

void RecycleContent(ProjectContent used)
{
    constexpr size_t most = 3; // as many as an edit of clips needs
    const std::lock_guard held(Spares().lock);
    if (Spares().contents.size() < most) Spares().contents.push_back(std::move(used));
}
