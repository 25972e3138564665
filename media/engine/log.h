// Writes the messages of the engine and the libraries to a report file, if the environment variable FFREPORT
// or the option -report requests one. All engines of the process share it.
#pragma once

#include <ctime>

#include "media/engine/ffmpeg.h"

// Redirects the libraries' messages permanently.
void InstallEngineLog();

#if defined(__MINGW32__)
#define LIKE_PRINTF(text, first) __attribute__((format(gnu_printf, text, first)))
#else
#define LIKE_PRINTF(text, first) __attribute__((format(printf, text, first)))
#endif

void Log(int level, const char* format, ...) LIKE_PRINTF(2, 3);
// Logs the message and ends the job with the message and the code.
[[noreturn]] void Fail(int code, const char* format, ...) LIKE_PRINTF(2, 3);
// Ends the job because of a file, with the message "name: description of the code".
[[noreturn]] void FailFor(const CString& name, int code);
// Ends the job if the engine is not in the state that the next step needs.
void Require(bool condition, const char* what);

// Without a report, messages that take effort to format can be left out.
bool IsReporting();

// Formats a time for messages, in its own time base or in seconds.
CString TimestampText(int64_t time);
CString TimestampSecondsText(int64_t time, AVRational timeBase);
// Formats a time in both ways after its name: "frame_pts:512 frame_pts_time:0.04".
CString NamedTimeText(const char* name, int64_t time, AVRational timeBase);
// Formats the times of a packet for messages: "pkt_pts:512 pkt_pts_time:0.04 ...".
CString PacketTimesText(const AVPacket& packet, AVRational timeBase);

// Returns the system time, which is used in file names.
std::tm LocalTime();

// Opens the report file unless it is already open. The settings have the format of FFREPORT: "file=name:...".
// Returns 0 or a negative code.
int OpenReportFile(const CString& settings);
void ReportCommandLine(const CStringArray& arguments);
CString QuoteArgument(const CString& argument);
