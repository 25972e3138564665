#include "common/text/time.h"
#include "spare/common/dates.h"

#include <gtest/gtest.h>
#include <ctime>

using namespace std::chrono;

TEST(Time, DurationsBothWays)
{
    const struct
    {
        double seconds;
        const char* text;
    } cases[] = {{0, "0:0:0.00"},      {59.994, "0:0:59.99"}, {59.999, "0:1:0.00"}, {3599.996, "1:0:0.00"},
                 {3725.5, "1:2:5.50"}, {86400, "24:0:0.00"},  {-1.5, "0:0:-1.50"}};
    for (const auto& [seconds, text] : cases) {
        EXPECT_EQ(FormatDuration(seconds), text);
        EXPECT_NEAR(ParseDuration(text), seconds, 0.0061);
    }
    EXPECT_EQ(ParseDuration("90"), 90);
    EXPECT_EQ(ParseDuration("2:30"), 150);
    EXPECT_EQ(ParseDuration("::12.25"), 12.25);
    EXPECT_EQ(ParseDuration("００：０１：３０，５"), 90.5);
    EXPECT_EQ(ParseDuration(""), 0);
}

TEST(Time, Weekdays)
{
    const local_days sunday = ParseDate("2026-3-1");
    EXPECT_EQ(WeekdayName(sunday), "日");
    EXPECT_EQ(WeekdayName(sunday + days(3)), "三");
    const int past[] = {2, -4, -3, -2, -1, 0, 1};
    for (int i = 0; i < 7; ++i) EXPECT_EQ(DaysPastFriday(sunday + days(i)), past[i]);
    const time_t now = std::time(nullptr);
    const tm today = *std::localtime(&now);
    EXPECT_EQ(DaysPastFridayOfDay(today.tm_mday), today.tm_wday ? today.tm_wday - 5 : 2);
    EXPECT_EQ(LastWeekdayOnOrBefore(sunday + 9h), ParseDate("2026-2-27") + 9h);

    int code = 260302; // a Monday; the weekend before it is in two months
    EXPECT_EQ(PreviousWeekdayDateCode(code), "260227");
    EXPECT_EQ(code, 260227);
    code = 50103;
    EXPECT_EQ(PreviousWeekdayDateCode(code), "041231");
}
