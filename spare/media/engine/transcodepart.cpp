#include "spare/media/engine/transcodepart.h"

#include <algorithm>

#include "media/engine/output/encodedstream.h"
#include "media/engine/output/outputfile.h"

TranscodedPart TranscodePart(ConversionJob& job, int64_t milliseconds)
{
    for (auto& output : job.outputs)
        output->recordingTime = std::min(output->recordingTime, milliseconds * 1000);
    job.Open();
    while (job.Step()) {
    }
    TranscodedPart part{.name = job.outputs.front()->name};
    int frameBytes = 0, rate = 0;
    for (auto& stream : job.outputs.front()->streams)
        if (const auto* const sound = dynamic_cast<const EncodedStream*>(stream.get());
            sound && stream->Type() == AVMEDIA_TYPE_AUDIO && !rate) {
            rate = sound->encoder->sample_rate;
            frameBytes = 2 * sound->encoder->ch_layout.nb_channels;
        }
    job.Finish(false);
    part.milliseconds = std::max<int64_t>(job.Done(), 0) / 1000;
    part.soundBytes = part.milliseconds * rate / 1000 * frameBytes;
    return part;
}
