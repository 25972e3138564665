#include "common/text/time.h"

#include "framework/typednumber.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>

using namespace std::chrono;

CString FormatDuration(double seconds)
{
    // Rounds first, so that 59.999 seconds become a minute and not "0:0:60.00".
    const long long hundredths = std::llround(seconds * 100);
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
    for (size_t i = 0; i < count; ++i) seconds = seconds * 60 + fields[i];
    return seconds;
}

local_days ParseDate(std::string_view text)
{
    int y = 0;
    unsigned m = 0, d = 0;
    std::sscanf(CString(text).c_str(), "%d-%u-%u", &y, &m, &d);
    return local_days(year(y) / month(m) / day(d));
}

CString WeekdayName(local_days day)
{
    static const char* const names[] = {"日", "一", "二", "三", "四", "五", "六"};
    return names[weekday(day).c_encoding()];
}

int DaysPastFriday(local_days day)
{
    return int(weekday(day).iso_encoding()) - 5;
}

int DaysPastFridayOfDay(int dayOfMonth)
{
    const std::time_t now = std::time(nullptr);
    const std::tm today = *std::localtime(&now);
    return DaysPastFriday(local_days(year(today.tm_year + 1900) / (today.tm_mon + 1) / 1) +
                          days(dayOfMonth - 1));
}

local_seconds LastWeekdayOnOrBefore(local_seconds moment)
{
    return moment - days(std::max(0, DaysPastFriday(floor<days>(moment))));
}

CString PreviousWeekdayDateCode(int& dateCode)
{
    const local_days given(year(2000 + dateCode / 10000) / month(unsigned(dateCode / 100 % 100)) /
                           day(unsigned(dateCode % 100)));
    const year_month_day date(floor<days>(LastWeekdayOnOrBefore(given - days(1))));
    dateCode =
        (int(date.year()) - 2000) * 10000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
    return Format("%06d", dateCode);
}
