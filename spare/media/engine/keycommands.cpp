#include "spare/media/engine/keycommands.h"

#include <cstdlib>
#include <set>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/encodedstream.h"
#include "media/engine/output/outputfile.h"

bool KeyCommands::CheckKeyboard(int key)
{
    if (command && key >= 0) {
        if (key != '\n' && key != '\r')
            line += char(key);
        else
            Execute();
        return false;
    }
    switch (key) {
    case '+':
        av_log_set_level(av_log_get_level() + 10);
        break;
    case '-':
        av_log_set_level(av_log_get_level() - 10);
        break;
    case 's':
        job.settings.qpHistogram = !job.settings.qpHistogram;
        break;
    case 'h':
        ChangeDump();
        break;
    case 'c':
    case 'C':
        Log(AV_LOG_INFO, "Type: filter|all seconds|-1 command [argument]\n");
        command = char(key);
        break;
    case 'd':
        Log(AV_LOG_INFO, "Type the number of the debug mode\n");
        command = 'd';
        break;
    case 'D':
        SetDebugMode(debugMode ? debugMode * 2 : 1);
        break;
    case '?':
        Log(AV_LOG_INFO, "q: stop and complete the files\n"
                         "+, -: report more or less\n"
                         "s: report how often each quality was used\n"
                         "h: report the packets, also their bytes, or neither\n"
                         "c, C: send a command to the first filter that knows it, or to all\n"
                         "d, D: set the debug mode of the codecs, or use the next one\n"
                         "?: list the keys\n");
        break;
    }
    return key == 'q';
}

void KeyCommands::ChangeDump()
{
    EngineOptions& settings = job.settings;
    settings.hexDump = settings.packetDump && !settings.hexDump;
    settings.packetDump = settings.hexDump || !settings.packetDump;
    if (settings.packetDump) av_log_set_level(AV_LOG_DEBUG);
}

void KeyCommands::SetDebugMode(int mode)
{
    debugMode = mode;
    for (auto& input : job.inputs)
        for (auto& stream : input->streams)
            if (stream->decoder) stream->decoder->debug = mode;
    for (auto& output : job.outputs)
        for (auto& stream : output->streams)
            if (auto* const encoded = dynamic_cast<EncodedStream*>(stream.get()); encoded && encoded->encoder)
                encoded->encoder->debug = mode;
    if (mode) av_log_set_level(AV_LOG_DEBUG);
    Log(AV_LOG_INFO, "The debug mode is %d.\n", mode);
}

void KeyCommands::Execute()
{
    if (command == 'd')
        SetDebugMode(std::atoi(line.c_str()));
    else
        SendToFilters(command == 'C');
    command = 0;
    line.clear();
}

void KeyCommands::SendToFilters(bool toAll) const
{
    char target[64]{}, name[256]{}, argument[256]{};
    double seconds = -1;
    if (std::sscanf(line.c_str(), "%63s %lf %255s %255[^\n]", target, &seconds, name, argument) < 3) {
        Log(AV_LOG_ERROR, "The command for the filters is incomplete: %s\n", line.c_str());
        return;
    }
    std::set<AVFilterGraph*> graphs;
    for (auto& graph : job.graphs)
        for (auto& output : graph->outputs)
            if (output->sink) graphs.insert(output->sink->graph);
    const int flags = toAll ? 0 : AVFILTER_CMD_FLAG_ONE;
    for (AVFilterGraph* const graph : graphs) {
        char answer[4096]{};
        const int result =
            seconds < 0
                ? avfilter_graph_send_command(graph, target, name, argument, answer, sizeof answer, flags)
                : avfilter_graph_queue_command(graph, target, name, argument, flags, seconds);
        Log(AV_LOG_INFO, "The filters answered %d: %s\n", result, answer);
        if (result >= 0 && !toAll) break;
    }
}
