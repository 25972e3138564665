#include "editor/render/export/damagedsources.h"

#include <map>

#include "common/system/parallel.h"
#include "media/damagesearch.h"

namespace {

// Returns the parts of each file that clips use, in milliseconds of the file, in chronological order. The
// sound of a film usually has the same parts as its pictures, and after a cut one part follows the other.
std::map<CString, std::vector<TimeSpan>> UsedParts(const Sequence& sequence, bool withPictures)
{
    std::map<CString, std::vector<TimeSpan>> used;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (!item.fromRecording &&
                (item.itemKind == ItemKind::Audio || (withPictures && item.itemKind == ItemKind::Video)))
                used[item.sourcePath].push_back({item.trimInMs, item.trimInMs + item.sourceRangeMs});
    for (auto& [path, parts] : used) {
        std::ranges::sort(parts, {}, &TimeSpan::startMs);
        std::vector<TimeSpan> joined;
        for (const TimeSpan& part : parts)
            if (joined.empty() || joined.back().endMs < part.startMs)
                joined.push_back(part);
            else
                joined.back().endMs = std::max(joined.back().endMs, part.endMs);
        parts = std::move(joined);
    }
    return used;
}

} // namespace

DamageSearch::DamageSearch(const ProjectContent& content, bool withPictures)
    : search([this, withPictures, used = UsedParts(content.sequence, withPictures)](std::stop_token stop) {
          const SingleThreaded besideTheProduction;
          for (const auto& [path, parts] : used)
              if (std::ranges::any_of(parts, [&](const TimeSpan& part) {
                      return IsFilmDamaged(path, stop, part.startMs, part.endMs, {}, withPictures);
                  }))
                  damaged.push_back(path);
      })
{
}

const CStringArray& DamageSearch::Await(const std::stop_token& stop)
{
    const std::stop_callback end(stop, [this] { search.RequestStop(); });
    search.Join();
    return damaged;
}
