// Reads dates, and finds weekdays.
#pragma once

#include <chrono>

#include "framework/text.h"

// Dates and times are local. In a date code, 260131 is the 31st of January 2026.
std::chrono::local_days ParseDate(std::string_view text); // "2026-1-31"
CString WeekdayName(std::chrono::local_days day);
// Returns -4 for Monday, 0 for Friday and 2 for Sunday.
int DaysPastFriday(std::chrono::local_days day);
int DaysPastFridayOfDay(int day); // of the current month
std::chrono::local_seconds LastWeekdayOnOrBefore(std::chrono::local_seconds moment);
// Goes back to the last day before the date that is not on a weekend, and returns it as a text of six digits.
CString PreviousWeekdayDateCode(int& dateCode);
