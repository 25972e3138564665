/*
 * Turns an argument list into open inputs, filter graphs and outputs, then moves media through
 * them in small steps. The constructor plans the job, Open readies the coders, repeated calls of
 * Step do the work, and Finish or FinishAfterFailure completes the files. A step starts at the
 * output that lags behind: it names the input it lacks, that input reads, and the outputs collect
 * what came through. The isWaiting flags keep a slow source from holding up the others.
 */
#include "media/engine/conversionjob.h"

#include <algorithm>

#include "media/engine/log.h"
#include "media/engine/options/commandline.h"
#include "media/engine/output/encodedstream.h"

namespace {

// Moves the library options out of the group, so a group can be read only once. The scope then
// lets the remaining options fill the same object.
FileOptions ReadOptions(FileGroup& group, EngineOptions& settings, const InputFiles& inputs)
{
    FileOptions options;
    options.codecOptions = std::move(group.codecOptions);
    options.formatOptions = std::move(group.formatOptions);
    options.scalerOptions = std::move(group.scalerOptions);
    OptionScope scope{settings, inputs, &options};
    ApplyOptions(scope, group.options);
    return options;
}

// If the step fails, the report also tells which one it was.
template<class Step>
auto TakeStep(const char* name, Step take)
{
    try {
        return take();
    } catch (const JobError& error) {
        Log(AV_LOG_FATAL, "Error %s: %s\n", name, ErrorText(error.code).c_str());
        throw;
    }
}

template<class Files, class Take>
void ForEachStream(const Files& files, Take take)
{
    for (auto& file : files)
        for (auto& stream : file->streams) take(*stream);
}

} // namespace

ConversionJob::ConversionJob(const CStringArray& arguments, AVIOInterruptCB interrupt,
                             std::function<bool(const CString& name)> mayReplace)
{
    settings.interrupt = interrupt;
    settings.mayReplace = std::move(mayReplace);
    CommandLine line = TakeStep("splitting the argument list", [&] { return SplitCommandLine(arguments); });
    OptionScope scope{settings, inputs, nullptr};
    TakeStep("parsing global options", [&] { ApplyOptions(scope, line.options); });
    if (line.inputs.empty() && line.outputs.empty())
        Fail(AVERROR(EINVAL),
             "usage: [options] [[infile options] -i infile]... {[outfile options] outfile}...");
    if (line.outputs.empty()) Fail(AVERROR(EINVAL), "At least one output file must be specified");

    // Asked before any file is opened, so a refusal costs no work.
    for (const FileGroup& group : line.outputs) CheckOverwrite(group.name, settings);
    TakeStep("opening input files", [&] {
        for (FileGroup& group : line.inputs) OpenInput(group);
    });
    // The graphs look for their streams in the inputs, and the outputs may take streams from the
    // graphs, so this order is fixed.
    for (const CString& description : settings.filterGraphs)
        graphs.push_back(
            std::make_unique<FilterGraph>(static_cast<int>(graphs.size()), description, inputs, settings));
    TakeStep("opening output files", [&] {
        for (FileGroup& group : line.outputs) OpenOutput(group);
    });
}

void ConversionJob::OpenInput(FileGroup& group)
{
    Log(AV_LOG_DEBUG, "Opening an input file: %s.\n", group.name.c_str());
    FileOptions options = ReadOptions(group, settings, inputs);
    // Every input overwrites this. With several inputs, only the value of the last one reaches the
    // first output.
    carriedTime = options.recordingTime;
    // Numbers the streams of all inputs in one sequence. After files with 2 and 3 streams, the
    // third file starts at 2 + 3 = 5. This must be worked out before the push, while `back` is
    // still the previous file.
    const int firstStream =
        inputs.empty() ? 0
                       : inputs.back()->firstStreamIndex + static_cast<int>(inputs.back()->streams.size());
    inputs.push_back(
        std::make_unique<InputFile>(static_cast<int>(inputs.size()), group.name, options, settings));
    inputs.back()->firstStreamIndex = firstStream;
    av_dump_format(inputs.back()->context.get(), inputs.back()->index, group.name.c_str(), 0);
}

void ConversionJob::OpenOutput(FileGroup& group)
{
    Log(AV_LOG_DEBUG, "Opening an output file: %s.\n", group.name.c_str());
    FileOptions options = ReadOptions(group, settings, inputs);
    // The exchange clears the value even if this output has its own duration, so a later output
    // can't get it.
    if (const int64_t time = std::exchange(carriedTime, INT64_MAX);
        time != INT64_MAX && options.recordingTime == INT64_MAX) {
        Log(AV_LOG_WARNING,
            "-t is not an input option, keeping it for the next output; consider fixing your command "
            "line.\n");
        options.recordingTime = time;
    }
    outputs.push_back(
        std::make_unique<OutputFile>(static_cast<int>(outputs.size()), group.name, options, settings));
    KeepDurationOf(*outputs.back());
    StreamChoice(*outputs.back(), options, inputs, graphs).AddStreams();
    outputs.back()->SetMetadata(options.metadata);
}

// With "-copyts", the times of the job don't begin at 0. The duration counts from their beginning.
void ConversionJob::KeepDurationOf(OutputFile& output) const
{
    if (!settings.copyTs || inputs.empty() || output.recordingTime == INT64_MAX) return;
    int64_t beginning = INT64_MAX;
    for (auto& input : inputs) beginning = std::min(beginning, input->startsAt);
    // If the earliest input starts at 10 s, the output at 4 s and the limit is 5 s, it becomes 5 +
    // (10 - 4) = 11 s. An output that starts later than the inputs keeps its limit.
    output.recordingTime += std::max<int64_t>(beginning - output.startTime, 0);
}

void ConversionJob::Open()
{
    // Configuring a graph opens its decoders and ends by telling the output streams that their
    // sinks are ready, so it comes before the encoders. The headers describe the encoded streams
    // and come last.
    for (auto& graph : graphs) graph->Configure();
    ForEachStream(outputs, [](OutputStream& stream) { stream.Open(); });
    for (auto& output : outputs) output->WriteHeader();
    ReportMapping();
}

void ConversionJob::ReportMapping()
{
    Log(AV_LOG_INFO, "Stream mapping:\n");
    for (auto& graph : graphs) {
        if (graphs.size() > 1) graph->number = Format(" (graph %d)", graph->index);
        for (auto& input : graph->inputs)
            if (!input->name.empty())
                Log(AV_LOG_INFO, "  Stream %s (%s) -> %s%s\n", input->stream.Name().c_str(),
                    input->stream.codec->name, input->name.c_str(), graph->number.c_str());
    }
    ForEachStream(outputs, [](const OutputStream& stream) {
        // The word "Stream" appears once in a line.
        const CString origin = stream.Origin();
        const CString followed = stream.followed.empty() ? "" : " [sync " + stream.followed + "]";
        Log(AV_LOG_INFO, "  %s -> %s%s%s%s\n", origin.c_str(),
            origin.starts_with("Stream #") ? "" : "Stream ", stream.Name().c_str(), followed.c_str(),
            stream.Conversion().c_str());
    });
}

// Returns the output that is furthest behind, so that all of them grow evenly.
OutputStream* ConversionJob::NextOutput()
{
    OutputStream* next = nullptr;
    ForEachStream(outputs, [&](OutputStream& stream) {
        // Equal positions keep the stream that comes first: of 40, 20 and 20, the second is
        // chosen. The result is null if each stream has ended or waits.
        if (!stream.hasEnded && !stream.isWaiting && (!next || stream.position < next->position))
            next = &stream;
    });
    return next;
}

void ConversionJob::CloseFullFiles()
{
    // One full stream is enough to close its whole file, while the other outputs go on.
    for (auto& output : outputs)
        if (output->IsFull() ||
            std::ranges::any_of(output->streams, [](auto& stream) { return stream->IsFull(); }))
            for (auto& stream : output->streams) stream->Close();
}

void ConversionJob::EndWaiting()
{
    for (auto& input : inputs) input->isWaiting = false;
    ForEachStream(outputs, [](OutputStream& stream) { stream.isWaiting = false; });
}

void ConversionJob::ReportEnd() const
{
    bool isComplete = true;
    ForEachStream(outputs, [&](const OutputStream& stream) { isComplete &= stream.hasEnded; });
    Log(AV_LOG_VERBOSE, isComplete ? "No more output streams to write to, finishing.\n"
                                   : "No more inputs to read from, finishing.\n");
}

bool ConversionJob::Step()
{
    OutputStream* output = NextOutput();
    if (!output) {
        // Devices may soon have more data.
        const bool isWaiting = std::ranges::any_of(inputs, [](auto& input) { return input->isWaiting; });
        // The waiting inputs were looked up first, because this clears their flags. If all outputs
        // have ended, the next call therefore finds none and returns false.
        EndWaiting();
        if (isWaiting)
            av_usleep(10000);
        else
            ReportEnd();
        return isWaiting;
    }
    InputFile* input = output->MissingInput();
    if (input && !input->hasEnded) {
        input->Step();
        // Only this output pauses, so others can go on with other inputs. Fresh data, in contrast,
        // may help several outputs, so all of them may try again.
        if (input->isWaiting)
            output->isWaiting = true;
        else
            EndWaiting();
        ForEachStream(outputs, [](OutputStream& stream) { stream.TakeFrames(); });
    } else if (input) {
        // The input that is needed has ended, so this output can't grow any more.
        output->End();
    }
    CloseFullFiles();
    return true;
}

bool ConversionJob::SkipDevices()
{
    bool isFound = false;
    for (auto& input : inputs)
        if (input->IsDevice()) {
            input->Skip();
            isFound = true;
        }
    return isFound;
}

void ConversionJob::Finish(bool wasStopped, const std::function<void()>& beforeKeep)
{
    // Data runs from inputs through graphs to encoders, so they are ended in that order. An
    // encoder that ended first would miss what was still held before it.
    for (auto& input : inputs) input->End();
    for (auto& graph : graphs) graph->Empty();
    ForEachStream(outputs, [](OutputStream& stream) { stream.End(); });
    CheckDecoding();
    if (!wasStopped && !WrittenBytes() && !outputs.front()->streams.empty())
        Fail(AVERROR_INVALIDDATA,
             "Output file is empty, nothing was encoded (check -ss / -t / -frames parameters if used)");
    // All trailers are written before the first output gets its name, so an exception up to and
    // including `beforeKeep` leaves no final name given.
    for (auto& output : outputs) output->WriteTrailer();
    for (auto& input : inputs) input->Close();
    if (beforeKeep) beforeKeep();
    for (auto& output : outputs) output->Keep();
}

bool ConversionJob::HasDevices() const
{
    return std::ranges::any_of(inputs, [](auto& input) { return input->IsDevice(); });
}

void ConversionJob::FinishAfterFailure()
{
    for (auto& output : outputs) output->FinishAfterFailure();
}

// Damaged parts are skipped, but a stream that can't be read at all is an error.
void ConversionJob::CheckDecoding() const
{
    // Three errors and no frame fail the job, but three errors and one frame don't. No errors and
    // no frames pass too, as with a stream that wasn't decoded.
    ForEachStream(inputs, [](const InputStream& stream) {
        if (stream.decodeErrors && !stream.decodedFrames)
            Fail(AVERROR_INVALIDDATA, "%s: nothing of stream %s could be decoded", stream.file.name.c_str(),
                 stream.Name().c_str());
    });
}

int64_t ConversionJob::Done() const
{
    int64_t done = 0;
    ForEachStream(outputs, [&](const OutputStream& stream) { done = std::max(done, stream.position); });
    return done;
}

int64_t ConversionJob::Total() const
{
    int64_t length = 0;
    // Unknown lengths are left out, and what seeking skipped doesn't count.
    for (auto& input : inputs)
        if (input->context && input->context->duration != AV_NOPTS_VALUE)
            length = std::max(length, input->context->duration - input->seekedTo);
    int64_t total = 0;
    // The longest output counts. With a length of 60 s, a start at 10 s and a limit of 20 s, it
    // gives min(50, 20) = 20 s.
    for (auto& output : outputs)
        total = std::max(total,
                         std::min(std::max<int64_t>(length - output->startTime, 0), output->recordingTime));
    return total;
}

int64_t ConversionJob::WrittenBytes() const
{
    int64_t bytes = 0;
    ForEachStream(outputs, [&](const OutputStream& stream) { bytes += stream.bytes; });
    return bytes;
}
