/*
 * Writes times as texts with colons, and reads such texts back into seconds.
 */
#include "common/text/time.h"

#include "framework/typednumber.h"

#include <cmath>
#include <cstdlib>

CString FormatDuration(double seconds)
{
    // Rounds first, so that 59.999 seconds become a minute and not "0:0:60.00".
    const long long hundredths = std::llround(seconds * 100);
    // 3725.5 seconds are 372550 hundredths. That gives 1 hour, 62 % 60 = 2 minutes, and a rest of
    // 550, which is 5.50 seconds.
    return Format("%lld:%lld:%.2f", hundredths / 360000, hundredths / 6000 % 60,
                  double(hundredths % 6000) / 100);
}

CString FormatClock(int64_t milliseconds)
{
    const int64_t seconds = milliseconds / 1000;
    return Format("%d:%02d:%02d", int(seconds / 3600), int(seconds / 60 % 60), int(seconds % 60));
}

double ParseDuration(std::string_view text)
{
    const CString plain = PlainNumber(text); // It may contain full-width colons.
    text = plain;
    double fields[3] = {};
    size_t count = 0;
    for (bool more = true; more && count < 3; ++count) {
        const size_t end = text.find(':');
        fields[count] = std::atof(CString(text.substr(0, end)).c_str());
        more = end != text.npos;
        if (more) text.remove_prefix(end + 1);
    }
    double seconds = 0;
    // "1:2:5.5" gives 1, then 62, then 3725.5. Only the fields that were found count, so "2:5"
    // gives 125. Anything after a third colon is ignored.
    for (size_t i = 0; i < count; ++i) seconds = seconds * 60 + fields[i];
    return seconds;
}
