// Shows callouts alone, without the clips.
#pragma once

#include <functional>

#include "editor/render/frames/compositor.h"
#include "framework/thread.h"

// Which player shows a file.
enum class PreviewKind
{
    Picture,
    Sound,
    Recording
};
// Sets the kind for the extension, which must be in lower case. Other files leave it unchanged. For a file of
// callouts (".cot"), returns a frame with those of the content at this time.
SharedPicture ClassifyMediaAndDraw(std::string_view path, PreviewKind& kind, const ProjectContent& content,
                                   const DrawingLibraries& libraries, int64_t ms, CSize size);

// Draws some callouts in real time on its own thread, each at its place in the frame.
class CalloutPreview
{
public:
    struct Range
    {
        size_t first = 0, end = 0;
    };
    // The functions are called on that thread: one for each frame with a callout, and the other at the end of
    // the last callout.
    void StartCalloutThread(ProjectContent content, const DrawingLibraries& libraries, Range range,
                            CSize size, std::function<void(SharedPicture frame)> onFrame,
                            std::function<void()> onEnd);
    // Returns at once.
    void Stop() { thread.RequestStop(); }

private:
    CThread thread;
};
