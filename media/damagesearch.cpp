/*
 * Searches a film for damage by decoding its pieces on several threads with the output thrown
 * away, and can run such a search beside other work. Each piece has its own engine, while the flag
 * for damage and the sum of the progress are shared. The first damage or a stop request ends the
 * remaining pieces early.
 */
#include "media/damagesearch.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "common/system/parallel.h"
#include "framework/thread.h"
#include "media/engine/conversionengine.h"
#include "media/mediaprobes.h"

bool IsFilmDamaged(const CString& path, std::stop_token stop, int64_t fromMs, int64_t toMs,
                   const std::function<void(double done)>& onProgress, const CString& streams)
{
    constexpr int64_t pieceMs = 60'000;
    if (toMs < 0) toMs = GetMediaDuration(path);
    // The last piece takes the remainder: 150 seconds give 2 pieces, 0 to 60 and 60 to 150. A film
    // below a minute is one piece.
    const int pieces = int(std::max<int64_t>((toMs - fromMs) / pieceMs, 1));
    const auto seconds = [](int64_t milliseconds) { return Format("%.3f", double(milliseconds) / 1000); };
    std::atomic<bool> isDamaged = false;
    std::atomic<double> piecesDone = 0;
    SplitRows(0, pieces, 1, ProcessorCount(), [&](int piece, int next) {
        const int64_t start = fromMs + piece * pieceMs, end = next == pieces ? toMs : start + pieceMs;
        double reported = 0;
        const auto report = [&](double done) { // With one processor, this is the whole film.
            // Adds only what is new since the last report of this call. Reports of 0.25 and 0.5
            // for one piece add 0.25 each time, so the sum over the threads stays right.
            done *= next - piece;
            piecesDone += done - std::exchange(reported, done);
            if (onProgress) onProgress(piecesDone / pieces);
        };
        ConversionEngine engine;
        engine.progressCallback = [&](int64_t done, int64_t total) {
            if (stop.stop_requested() || isDamaged) engine.stopRequested = true;
            if (total > 0) report(std::clamp(double(done) / double(total), 0.0, 1.0));
        };
        // Pieces that haven't begun are skipped here. Those that are running stop through their
        // progress callback.
        if (stop.stop_requested() || isDamaged) return;
        // The faults of the pictures' data show without calculating the pictures.
        CStringArray arguments{"-threads", "1", "-err_detect", "crccheck+bitstream+buffer"};
        arguments.insert(arguments.end(), {"-skip_idct", "all", "-skip_loop_filter", "all", "-ss",
                                           seconds(start), "-i", path, "-t", seconds(end - start)});
        if (!streams.empty()) arguments.insert(arguments.end(), {"-map", streams});
        arguments.insert(arguments.end(), {"-f", "null", "-"});
        engine.Main(arguments);
        if (engine.SourceWasDamaged()) isDamaged = true;
        report(1);
    });
    return isDamaged;
}

bool RunWithSearch(const std::function<bool()>& work, std::function<void(std::stop_token)> search,
                   const ProgressCallback& onProgress)
{
    const CThread searcher(std::move(search));
    if (!work()) return false;
    // Waits in steps of 100 ms, so the callback can still cancel while the search outlasts the
    // work. It gets 1 because the work itself is done.
    while (WaitForSingleObject(searcher.Handle(), 100) == WAIT_TIMEOUT)
        if (onProgress && !onProgress(1)) return false;
    return true;
}
