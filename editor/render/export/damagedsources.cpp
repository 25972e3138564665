#include "editor/render/export/damagedsources.h"

#include <map>

#include "common/system/parallel.h"
#include "media/damagesearch.h"
#include "media/engine/input/mediainput.h"
#include "media/framegrabs.h"
#include "recfile/sounddamage.h"

namespace {

// A search takes long to start. So parts with a shorter gap between them are searched together, and only if
// that finds something, each for itself.
constexpr int64_t LongestGap = 30'000;

// Returns the parts of each file that are heard, in milliseconds of the file, in chronological order. After a
// cut, one part follows the other.
std::map<CString, std::vector<TimeSpan>> UsedParts(const Sequence& sequence)
{
    std::map<CString, std::vector<TimeSpan>> used;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (item.itemKind == ItemKind::Audio && item.audioLevels.volume > 0)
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

DamageSearch::DamageSearch(const ProjectContent& content, SourceFaults& faults)
    : search([&faults, used = UsedParts(content.sequence)](std::stop_token stop) {
          const SingleThreaded besideTheProduction;
          for (const auto& [path, parts] : used) {
              const bool isRecording = IsRecordingName(path);
              // Looks twice at everything, because the disk may have been away for a moment.
              const auto isUnreadable = [&] { return MediaInput().Open(path, stop) == AVERROR_INVALIDDATA; };
              // Ends the production now, and not when it reaches the clip.
              if (!isRecording && isUnreadable() && isUnreadable()) faults.Report(path);
              const auto isDamaged = [&](const TimeSpan& part) {
                  if (isRecording) return IsSoundDamaged(path, stop, part.startMs, part.endMs);
                  // Even if its name looks like a protocol that reaches a server, it means a file.
                  return IsFilmDamaged("file:" + path, stop, part.startMs, part.endMs, {}, "0:a");
              };
              for (auto first = parts.begin(); first != parts.end();) {
                  const auto end = std::adjacent_find(first, parts.end(), [](auto& part, auto& next) {
                      return next.startMs - part.endMs > LongestGap;
                  });
                  const auto last = end == parts.end() ? end - 1 : end;
                  if (isDamaged({first->startMs, last->endMs}) && std::any_of(first, last + 1, isDamaged))
                      faults.AddIncomplete(path);
                  first = last + 1;
              }
          }
      })
{
}

void DamageSearch::Await(const std::stop_token& stop)
{
    const std::stop_callback end(stop, [this] { search.RequestStop(); });
    search.Join();
}
