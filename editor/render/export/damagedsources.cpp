#include "editor/render/export/damagedsources.h"

#include <map>

#include "common/system/parallel.h"
#include "media/damagesearch.h"
#include "media/engine/input/mediainput.h"

namespace {

// Returns the parts of each file that clips use, in milliseconds of the file, in chronological order. The
// sound of a film usually has the same parts as its pictures, and after a cut one part follows the other.
std::map<CString, std::vector<TimeSpan>> UsedParts(const Sequence& sequence)
{
    std::map<CString, std::vector<TimeSpan>> used;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (!item.fromRecording && item.itemKind != ItemKind::Picture)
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

// A piece that is lost contains both pictures and sound. Decoding the sound takes a hundredth of the time,
// but uncompressed sound doesn't show any damage.
bool HasPackedSound(const CString& path, const std::stop_token& stop)
{
    MediaInput film;
    if (film.Open(path, stop) < 0) return false;
    const int sound = film.BestStream(AVMEDIA_TYPE_AUDIO);
    if (sound < 0) return false;
    const AVCodecID codec = film.File().streams[sound]->codecpar->codec_id;
    return !std::string_view(avcodec_get_name(codec)).starts_with("pcm");
}

} // namespace

DamageSearch::DamageSearch(const ProjectContent& content)
    : search([this, used = UsedParts(content.sequence)](std::stop_token stop) {
          const SingleThreaded besideTheProduction;
          for (const auto& [path, parts] : used) {
              const bool withPictures = !HasPackedSound(path, stop);
              if (std::ranges::any_of(parts, [&](const TimeSpan& part) {
                      return IsFilmDamaged(path, stop, part.startMs, part.endMs, {}, withPictures);
                  }))
                  damaged.push_back(path);
          }
      })
{
}

const CStringArray& DamageSearch::Await(const std::stop_token& stop)
{
    const std::stop_callback end(stop, [this] { search.RequestStop(); });
    search.Join();
    return damaged;
}
