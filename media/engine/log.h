// Where the engine's and the libraries' messages go: into the report file, when the environment variable
// FFREPORT or the option -report asks for one. There is one report for the process, and engines on all
// threads write to it.
#pragma once

#include <ctime>

#include "media/engine/ffmpeg.h"

// Takes over the libraries' messages, for good.
void InstallEngineLog();

#if defined(__MINGW32__)
#define LIKE_PRINTF(text, first) __attribute__((format(gnu_printf, text, first)))
#else
#define LIKE_PRINTF(text, first) __attribute__((format(printf, text, first)))
#endif

void Log(int level, const char* format, ...) LIKE_PRINTF(2, 3);
// Logs the message and ends the job with it and the code.
[[noreturn]] void Fail(int code, const char* format, ...) LIKE_PRINTF(2, 3);
// The same for a failed call that concerns a file: "name: the libraries' words for the code".
[[noreturn]] void FailFor(const CString& name, int code);
// Ends the job when the engine's own state is not what the next step needs.
void Require(bool condition, const char* what);

// For the messages: a time in its time base.
CString TimestampText(int64_t time);

// The clock on the wall, for the names of files.
std::tm LocalTime();

// Opens the report unless one is open. The settings are those of FFREPORT: "file=name:...". Returns 0 or a
// negative code.
int OpenReportFile(const CString& settings);
void ReportCommandLine(const CStringArray& arguments);
CString QuoteArgument(const CString& argument);
