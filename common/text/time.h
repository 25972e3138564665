// Times as people write them. Nothing here needs Windows.
#pragma once

#include <chrono>

#include "framework/text.h"

// Hours, minutes and seconds: 3725.5 is "1:2:5.50".
CString FormatDuration(double seconds);
// As a clock shows it, in whole seconds: 3725500 is "1:02:05".
CString FormatClock(int64_t milliseconds);
// Also minutes and seconds, or seconds alone. An empty part counts as 0.
double ParseDuration(std::string_view text);

// Days and moments of the local time. In dates given as a number, 260131 is the 31st of January 2026.
std::chrono::local_days ParseDate(std::string_view text); // "2026-1-31"
CString WeekdayName(std::chrono::local_days day);
// From Monday -4 over Friday 0 to Sunday 2.
int DaysPastFriday(std::chrono::local_days day);
int DaysPastFridayOfDay(int day); // of the current month
std::chrono::local_seconds LastWeekdayOnOrBefore(std::chrono::local_seconds moment);
// Steps back to the last day before that is not a Saturday or Sunday, and gives it as a text of six digits.
CString PreviousWeekdayDateCode(int& dateCode);
