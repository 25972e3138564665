#include "editor/project/contentcopies.h"

#include "common/system/spares.h"

namespace {

// Is never destroyed, because threads may still release their copies when the program ends.
Spares<ProjectContent>& SpareContents()
{
    constexpr size_t most = 4; // as many as an edit of clips needs
    static auto& spares = *new Spares<ProjectContent>(most);
    return spares;
}

// Provides room for the records, and for those of the next edits. Otherwise, a copy that was made before an
// edit has added a record would be too small for every later state.
template<class Record>
void ProvideRoom(std::vector<Record>& copy, const std::vector<Record>& records)
{
    if (copy.capacity() < records.size()) copy.reserve(records.size() + records.size() / 8 + 16);
}

void ProvideRoom(ProjectContent& copy, const ProjectContent& content)
{
    const std::vector<Track>& tracks = content.sequence.tracks;
    copy.sequence.tracks.resize(tracks.size());
    for (size_t i = 0; i < tracks.size(); ++i) ProvideRoom(copy.sequence.tracks[i].items, tracks[i].items);
    ProvideRoom(copy.captions, content.captions);
    ProvideRoom(copy.callouts, content.callouts);
}

} // namespace

ProjectContent CopyContent(const ProjectContent& content)
{
    ProjectContent copy = SpareContents().Take();
    ProvideRoom(copy, content);
    copy = content;
    return copy;
}

void RecycleContent(ProjectContent used)
{
    SpareContents().Keep(std::move(used));
}
