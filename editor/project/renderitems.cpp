#include "editor/project/renderitems.h"

RenderItems PrepareRenderItems(const ProjectContent& content, int64_t positionMs)
{
    RenderItems prepared{std::make_shared<const ProjectContent>(content)};
    for (const Track& track : prepared.content->sequence.tracks) {
        std::vector<RenderItem> chain;
        for (const TimelineItem& item : track.items)
            if (positionMs < item.EndMs() && track.Takes(item.itemKind))
                chain.push_back({&track, &item, std::max(item.startMs, positionMs)});
        if (!chain.empty()) prepared.chains.push_back(std::move(chain));
    }
    return prepared;
}
