#include "spare/media/engine/copymetadata.h"

#include <cstdlib>

#include "media/engine/log.h"
#include "media/engine/options/options.h"

namespace {

template<class Part>
AVDictionary** PartOf(Part* const* parts, unsigned count, const CString& specifier, const char* kind)
{
    const int index = specifier.size() > 2 ? int(std::strtol(specifier.c_str() + 2, nullptr, 0)) : 0;
    if (index < 0 || unsigned(index) >= count)
        Fail(AVERROR(EINVAL), "Invalid %s index %d while processing metadata maps.", kind, index);
    return &parts[index]->metadata;
}

std::vector<AVDictionary**> StreamsOf(AVFormatContext& file, const CString& specifier)
{
    if (specifier.size() > 1 && specifier[1] != ':')
        Fail(AVERROR(EINVAL), "Invalid metadata specifier %s.", specifier.c_str());
    const CString streams = specifier.size() > 2 ? specifier.substr(2) : "";
    std::vector<AVDictionary**> found;
    for (unsigned i = 0; i < file.nb_streams; ++i)
        if (MatchesStream(&file, file.streams[i], streams)) found.push_back(&file.streams[i]->metadata);
    if (found.empty())
        Fail(AVERROR(EINVAL), "Stream specifier %s does not match any streams.", streams.c_str());
    return found;
}

std::vector<AVDictionary**> MetadataOf(AVFormatContext& file, const CString& specifier)
{
    switch (specifier.empty() ? 'g' : specifier[0]) {
    case 'g':
        return {&file.metadata};
    case 's':
        return StreamsOf(file, specifier);
    case 'c':
        return {PartOf(file.chapters, file.nb_chapters, specifier, "chapter")};
    case 'p':
        return {PartOf(file.programs, file.nb_programs, specifier, "program")};
    }
    Fail(AVERROR(EINVAL), "Invalid metadata type %c.", specifier[0]);
}

} // namespace

void CopyMetadata(AVFormatContext& to, const CString& toSpecifier, AVFormatContext& from,
                  const CString& fromSpecifier)
{
    const AVDictionary* const source = *MetadataOf(from, fromSpecifier).front();
    for (AVDictionary** const target : MetadataOf(to, toSpecifier))
        if (*target != source) av_dict_copy(target, source, 0);
}
