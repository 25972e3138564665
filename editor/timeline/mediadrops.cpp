/*
 * Reads dropped files in jobs and hands the results to `place`. Add notes the drop in `waiting`
 * and queues a job, whose returned function calls Finish. Finish places the drop, or tries again
 * later while the user is at work. A drop that has been taken out of `waiting` meanwhile is
 * discarded.
 */
#include "editor/timeline/mediadrops.h"

#include "editor/project/mediaimport.h"
#include "framework/userwork.h"
#include "recfile/quiz/quizfile.h"

namespace {

constexpr DWORD AskAgainMs = 100;

auto IsSameAs(const MediaDrop& drop)
{
    return [&drop](const MediaDrop& other) {
        return other.path == drop.path && other.track == drop.track && other.positionMs == drop.positionMs;
    };
}

} // namespace

void MediaDrops::Add(MediaDrop drop)
{
    if (std::ranges::any_of(waiting, IsSameAs(drop))) return;
    drop.droppedAt = GetTickCount64();
    waiting.push_back(drop);
    jobs.Add([this, drop = std::move(drop)](std::stop_token stop) mutable {
        drop.items = BuildItemsFromMedia(drop.path, std::move(stop));
        std::vector<QuizItem> quizzes;
        drop.hasQuizzes = !drop.items.empty() && drop.items.front().fromRecording &&
                          ReadRecordingQuiz(drop.path, quizzes) && !quizzes.empty();
        return [this, drop = std::move(drop)] { Finish(drop); };
    });
}

void MediaDrops::Cancel()
{
    jobs.Cancel();
    waiting.clear();
}

bool MediaDrops::CancelLast()
{
    if (waiting.empty()) return false;
    waiting.pop_back();
    if (waiting.empty()) jobs.Cancel();
    return true;
}

void MediaDrops::Finish(const MediaDrop& drop)
{
    if (!IsUserAtWork(window)) {
        // Nothing is erased if the drop was cancelled while its file was read, and then it must
        // not be placed.
        if (std::erase_if(waiting, IsSameAs(drop))) place(drop);
        return;
    }
    // The pause is spent in a job, not in Finish. It goes ahead of the queued files, so that they
    // don't overtake this drop.
    jobs.AddFirst([this, drop](std::stop_token) {
        Sleep(AskAgainMs);
        return [this, drop] { Finish(drop); };
    });
}
