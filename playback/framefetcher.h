// Decodes and scales the pictures of a recording on a thread of its own. Only the newest wish counts.
#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>

#include "framework/thread.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingreader.h"

class FrameFetcher
{
public:
    struct Picture
    {
        int frame = -1;
        std::shared_ptr<const DibCanvas> canvas;
    };

    // The function is called on that thread, with each picture.
    FrameFetcher(std::unique_ptr<RecordingReader> reader, std::function<void(Picture)> deliver);

    void Fetch(int frame, CSize size);

private:
    struct Request
    {
        int frame = -1;
        CSize size;
        bool operator==(const Request&) const = default;
    };

    void Work(std::stop_token stop);

    std::unique_ptr<RecordingReader> reader;
    std::function<void(Picture)> deliver;
    std::mutex lock;
    std::condition_variable_any changed;
    Request request;
    CThread thread;
};
