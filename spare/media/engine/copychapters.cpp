/*
 * CopyChapters finds the output's range in the times of the input and converts it to the time base
 * of each chapter. Chapters that touch the range are clipped, shifted to the output's start and
 * appended as copies.
 */
#include "spare/media/engine/copychapters.h"

#include <algorithm>

#include "media/engine/input/inputfile.h"
#include "media/engine/output/outputfile.h"

static void Append(AVFormatContext& context, const AVChapter& chapter)
{
    const auto copy = static_cast<AVChapter*>(av_malloc(sizeof(AVChapter)));
    const auto grown = static_cast<AVChapter**>(
        av_realloc_array(context.chapters, context.nb_chapters + 1, sizeof(AVChapter*)));
    // After a successful reallocation the old array is gone, so the context needs the new one even
    // if the other allocation failed.
    if (grown) context.chapters = grown;
    if (!copy || !grown) {
        av_free(copy);
        throw std::bad_alloc();
    }
    *copy = chapter;
    grown[context.nb_chapters++] = copy;
}

void CopyChapters(const InputFile& input, OutputFile& output, bool withTexts)
{
    const AVFormatContext& from = *input.context;
    // Where the output starts in the times of the input. They may be shifted by "-ss" and "-itsoffset".
    const int64_t startInInput = output.startTime - input.startsAt + input.seekedTo +
                                 (from.start_time == AV_NOPTS_VALUE ? 0 : from.start_time);
    for (unsigned i = 0; i < from.nb_chapters; ++i) {
        const AVChapter& chapter = *from.chapters[i];
        const auto inChapterTime = [&](int64_t time) {
            return av_rescale_q(time, AV_TIME_BASE_Q, chapter.time_base);
        };
        // With a time base of 1/1000, a start at 10 s and a length of 20 s become 10000 and 20000.
        // A chapter from 25000 to 40000 is then stored as 15000 to 20000.
        const int64_t start = inChapterTime(startInInput);
        const int64_t length =
            output.recordingTime == INT64_MAX ? INT64_MAX : inChapterTime(output.recordingTime);
        if (chapter.end < start) continue;
        // Stopping here relies on chapters being sorted by their start. Testing for INT64_MAX
        // first keeps the sum from overflowing.
        if (length != INT64_MAX && chapter.start > start + length) break;
        AVChapter shifted = chapter;
        shifted.start = std::max<int64_t>(chapter.start - start, 0);
        shifted.end = std::min(chapter.end - start, length);
        // The copied struct still points to the input's dictionary. Clearing it gives the output
        // its own, so that the two contexts don't free the same one.
        shifted.metadata = nullptr;
        if (withTexts) av_dict_copy(&shifted.metadata, chapter.metadata, 0);
        Append(*output.context, shifted);
    }
}
