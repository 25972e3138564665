/*
 * Turns the text of the option into a compiled expression or a sorted list of times, and then
 * tells for each picture whether a key frame is due. Parse must run before IsDue, which moves
 * forward through the list or updates the variables of the expression.
 */
#include "media/engine/options/keyframes.h"

#include <algorithm>
#include <sstream>

#include "media/engine/log.h"
#include "media/engine/options/options.h"

namespace {

// These index the values and must keep the order of the names below.
enum
{
    Number,
    Forced,
    LastNumber,
    LastTime,
    Now
};
const char* const names[] = {"n", "n_forced", "prev_forced_n", "prev_forced_t", "t", nullptr};

} // namespace

void KeyFrameTimes::Parse(const AVFormatContext& output)
{
    if (text.starts_with("expr:")) {
        AVExpr* parsed = nullptr;
        const CString formula = text.substr(5);
        const int result =
            av_expr_parse(&parsed, formula.c_str(), names, nullptr, nullptr, nullptr, nullptr, 0, nullptr);
        if (result < 0) Fail(result, "Invalid force_key_frames expression '%s'", formula.c_str());
        expression.reset(parsed);
        return;
    }
    std::istringstream items(text);
    constexpr std::string_view chapters = "chapters";
    for (CString item; std::getline(items, item, ',');) {
        if (!item.starts_with(chapters)) {
            times.push_back(ParseTime("force_key_frames", item));
            continue;
        }
        // "chapters-0.1" leaves "-0.1", an offset of -100000, so a chapter at 5 s gives 4900000.
        const CString rest = item.substr(chapters.size());
        const int64_t offset = rest.empty() ? 0 : ParseTime("force_key_frames", rest);
        for (unsigned i = 0; i < output.nb_chapters; ++i) {
            const AVChapter& chapter = *output.chapters[i];
            times.push_back(av_rescale_q(chapter.start, chapter.time_base, AV_TIME_BASE_Q) + offset);
        }
    }
    // IsDue only moves forward, so the times must ascend.
    std::ranges::sort(times);
}

bool KeyFrameTimes::IsDue(int64_t time)
{
    if (expression) {
        values[Now] = static_cast<double>(time) / 1e6;
        const double result = av_expr_eval(expression.get(), values, nullptr);
        Log(AV_LOG_DEBUG,
            "force_key_frame: n:%f n_forced:%f prev_forced_n:%f t:%f prev_forced_t:%f -> res:%f\n",
            values[Number], values[Forced], values[LastNumber], values[Now], values[LastTime], result);
        const bool isDue = result != 0;
        // With "gte(t,n_forced*5)", the picture at 0 is due and raises n_forced to 1, so the next
        // is due from 5 s.
        if (isDue) {
            values[LastNumber] = values[Number];
            values[LastTime] = values[Now];
            ++values[Forced];
        }
        ++values[Number];
        return isDue;
    }
    bool isDue = false;
    // Passes all times reached so far, so several between two pictures request one key frame.
    for (; next < times.size() && times[next] <= time; ++next) isDue = true;
    return isDue;
}
