#include "spare/common/dates.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

using namespace std::chrono;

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
