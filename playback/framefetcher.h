// Decodes and scales the pictures of a recording on its own thread. Only the latest request is processed.
#pragma once

#include "common/system/latestjob.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingreader.h"

class FrameFetcher
{
public:
    struct Picture
    {
        int frame = -1;
        std::shared_ptr<const DibCanvas> canvas;
        bool isDamaged = false; // It shows an earlier picture instead.
        bool isFileLost = false;
    };

    // The function is called on that thread with each picture.
    FrameFetcher(std::unique_ptr<RecordingReader> reader, std::function<void(Picture)> deliver);

    // Does nothing if the previous call requested the same picture.
    void Fetch(int frame, CSize size);

private:
    void Draw(int frame, CSize size);

    std::unique_ptr<RecordingReader> reader;
    std::function<void(Picture)> deliver;
    std::vector<std::shared_ptr<DibCanvas>> canvases;
    std::pair<int, CSize> asked{-1, {}};
    LatestJob job;
};
