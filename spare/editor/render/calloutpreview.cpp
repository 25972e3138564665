#include "spare/editor/render/calloutpreview.h"

#include <algorithm>
#include <array>

namespace {

SharedPicture DrawCallouts(const ProjectContent& project, const DrawingLibraries& libraries, int64_t ms,
                           CSize size)
{
    ProjectContent content;
    content.sequence.videoFormat = project.sequence.videoFormat;
    content.callouts = project.callouts;
    return ComposeFrame(content, libraries, ms * 1000, size, {});
}

} // namespace

SharedPicture ClassifyMediaAndDraw(std::string_view path, PreviewKind& kind, const ProjectContent& content,
                                   const DrawingLibraries& libraries, int64_t ms, CSize size)
{
    const std::string_view extension = path.substr(std::min(path.rfind('.'), path.size() - 1) + 1);
    const auto isOneOf = [&](auto... known) { return ((extension == known) || ...); };
    if (isOneOf("bmp", "png", "jpg", "gif")) kind = PreviewKind::Picture;
    if (isOneOf("wav", "mp3", "wma", "aac", "mpa")) kind = PreviewKind::Sound;
    if (isOneOf("wqz", "wqn", "exe")) kind = PreviewKind::Recording;
    return extension == "cot" ? DrawCallouts(content, libraries, ms, size) : nullptr;
}

void CalloutPreview::StartCalloutThread(ProjectContent content, const DrawingLibraries& libraries,
                                        Range range, CSize size,
                                        std::function<void(SharedPicture frame)> onFrame,
                                        std::function<void()> onEnd)
{
    constexpr DWORD period = 20;
    range.end = std::min(range.end, content.callouts.size());
    content.callouts = {content.callouts.begin() + std::min(range.first, range.end),
                        content.callouts.begin() + range.end};
    thread = CThread([=, &libraries, content = std::move(content)](std::stop_token stop) {
        const ULONGLONG start = GetTickCount64();
        int64_t ms = 0;
        const auto isOver = [&](const CalloutItem& callout) {
            return callout.startMs + callout.durationMs <= ms;
        };
        const auto isShown = [&](const CalloutItem& callout) { return callout.Covers(ms); };
        while (!stop.stop_requested() && !std::ranges::all_of(content.callouts, isOver)) {
            if (std::ranges::any_of(content.callouts, isShown))
                onFrame(DrawCallouts(content, libraries, ms, size));
            Sleep(period);
            ms = int64_t(GetTickCount64() - start);
        }
        onEnd();
    });
}
