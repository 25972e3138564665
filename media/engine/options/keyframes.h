// The times at which "-force_key_frames" requests a key frame: either a list, or an expression after "expr:"
// that is evaluated for each picture.
#pragma once

#include "media/engine/ffmpeg.h"

class KeyFrameTimes
{
public:
    CString text;

    // "chapters" stands for the start of each chapter, and "chapters-0.1" for a moment before it.
    void Parse(const AVFormatContext& output);
    // Call it once for each picture, in their order.
    bool IsDue(int64_t time);

private:
    std::vector<int64_t> times; // microseconds
    size_t next = 0;
    std::unique_ptr<AVExpr, ReleaseByValue<av_expr_free>> expression;
    // The variables of the expression: n, n_forced, prev_forced_n, prev_forced_t, t.
    double values[5] = {0, 0, NAN, NAN, NAN};
};
