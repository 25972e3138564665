// The times at which "-force_key_frames" wants a picture that stands for itself: a list, or an expression
// after "expr:" that is asked for each picture.
#pragma once

#include "media/engine/ffmpeg.h"

class KeyFrameTimes
{
public:
    CString text;

    // "chapters" means the beginnings of the output's chapters, "chapters-0.1" a little before them.
    void Parse(const AVFormatContext& output);
    // Asked once for each picture, in their order.
    bool IsDue(int64_t time);

private:
    std::vector<int64_t> times; // microseconds
    size_t next = 0;
    std::unique_ptr<AVExpr, ReleaseByValue<av_expr_free>> expression;
    // What the expression knows: n, n_forced, prev_forced_n, prev_forced_t, t.
    double values[5] = {0, 0, NAN, NAN, NAN};
};
