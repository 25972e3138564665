/*
 * Collects the messages of FFmpeg and the engine in a report file, and turns errors that end a job
 * into exceptions. Log passes its text to av_log, which calls LogToReport once InstallEngineLog
 * has set it; that function writes the line. Until OpenReportFile succeeds, messages are dropped,
 * but decoder messages are still examined. `reportLock` guards the file and the state of the
 * current line, as several threads can log at once.
 */
#include "media/engine/log.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "framework/writefault.h"

namespace {

std::atomic<bool> reporting = false;
std::mutex reportLock;
std::ofstream report;
int atLineStart = 1; // the libraries add a prefix only at the start of a line

void WriteReport(std::string_view text)
{
    // Flushing keeps the report complete up to the last message if the process dies.
    const std::lock_guard guard(reportLock);
    report << text << std::flush;
}

// The MP3 decoder reports a frame whose data ends too early or too late only with this message.
void NoteDecoderMessage(void* context, std::string_view format)
{
    // A logging context starts with a pointer to its class. Only this comparison makes the cast to
    // AVCodecContext valid.
    if (!context || *static_cast<const AVClass**>(context) != avcodec_get_class()) return;
    const auto& decoder = *static_cast<const AVCodecContext*>(context);
    // For MP3 decoders, `opaque` must be null or point to a bool that outlives the decoder. The
    // unformatted message is enough for the test.
    if (decoder.codec_id == AV_CODEC_ID_MP3 && decoder.opaque && format.starts_with("bits_left"))
        *static_cast<bool*>(decoder.opaque) = true;
}

void LogToReport(void* context, int level, const char* format, va_list arguments)
{
    // This comes before the check of `reporting`, because the note is needed without a report too.
    if (level <= AV_LOG_ERROR) NoteDecoderMessage(context, format);
    if (!reporting) return;
    char line[1024];
    const std::lock_guard guard(reportLock);
    av_log_format_line(context, level, format, arguments, line, sizeof line, &atLineStart);
    report << line << std::flush;
}

CString FormatList(const char* format, va_list arguments)
{
    char text[2048];
    // Longer texts are cut to 2047 characters, including those in the exceptions of Fail.
    std::vsnprintf(text, sizeof text, format, arguments);
    return text;
}

// Replaces %t by the time and %% by a percent sign. %p, the name of the program, isn't supported.
CString ExpandReportName(std::string_view pattern, const std::tm& now)
{
    CString name;
    // Other letters vanish with their percent sign, as does a single one at the end: "a%pb%%"
    // becomes "ab%".
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != '%')
            name += pattern[i];
        else if (++i == pattern.size())
            break;
        else if (pattern[i] == '%')
            name += '%';
        else if (pattern[i] == 't')
            name += Format("%04d%02d%02d-%02d%02d%02d", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday,
                           now.tm_hour, now.tm_min, now.tm_sec);
    }
    return name;
}

} // namespace

void InstallEngineLog()
{
    av_log_set_callback(LogToReport);
}

bool IsReporting()
{
    return reporting;
}

void Log(int level, const char* format, ...)
{
    if (!reporting) return;
    va_list arguments;
    va_start(arguments, format);
    const CString text = FormatList(format, arguments);
    va_end(arguments);
    // The text is passed as an argument, so that percent signs in it aren't taken for
    // placeholders.
    av_log(nullptr, level, "%s", text.c_str());
}

// Doesn't return: it throws a JobError with the text, without line breaks at its end. A full disk
// and a file that is too large are also noted as write errors.
void Fail(int code, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    CString text = FormatList(format, arguments);
    va_end(arguments);
    while (text.ends_with('\n')) text.pop_back();
    Log(AV_LOG_FATAL, "%s\n", text.c_str());
    if (code == AVERROR(ENOSPC)) NoteWriteError(DiskIsFull);
    if (code == AVERROR(EFBIG)) NoteWriteError(FileIsTooLarge);
    throw JobError(code, text);
}

void FailFor(const CString& name, int code)
{
    Fail(code, "%s: %s", name.c_str(), ErrorText(code).c_str());
}

void Require(bool condition, const char* what)
{
    if (!condition) Fail(AVERROR_BUG, "Assertion %s failed", what);
}

CString TimestampText(int64_t time)
{
    return time == AV_NOPTS_VALUE ? "NOPTS" : std::to_string(time);
}

CString TimestampSecondsText(int64_t time, AVRational timeBase)
{
    // In a time base of 1/90000, 45000 gives "0.5". Six significant digits are kept, so 1234.5678
    // seconds appear as "1234.57".
    return time == AV_NOPTS_VALUE ? "NOPTS" : Format("%.6g", static_cast<double>(time) * av_q2d(timeBase));
}

CString NamedTimeText(const char* name, int64_t time, AVRational timeBase)
{
    return Format("%s:%s %s_time:%s", name, TimestampText(time).c_str(), name,
                  TimestampSecondsText(time, timeBase).c_str());
}

CString PacketTimesText(const AVPacket& packet, AVRational timeBase)
{
    return NamedTimeText("pkt_pts", packet.pts, timeBase) + " " +
           NamedTimeText("pkt_dts", packet.dts, timeBase);
}

std::tm LocalTime()
{
    static std::mutex lock; // localtime returns a shared buffer
    const std::lock_guard guard(lock);
    const std::time_t now = std::time(nullptr);
    return *std::localtime(&now);
}

// Settings are pairs such as "file=a.log:level=32". This example sets the name to "a.log" and
// reports "level" as unknown. If a report is already open, the settings are ignored.
int OpenReportFile(const CString& settings)
{
    static std::mutex opening;
    const std::lock_guard guard(opening);
    if (reporting) return 0;

    CString pattern = "%p-%t.log";
    CStringArray unknown;
    int parsed = 0;
    int result = 0;
    for (const char* rest = settings.c_str(); *rest;) {
        char *key = nullptr, *value = nullptr;
        result = av_opt_get_key_value(&rest, "=", ":", 0, &key, &value);
        if (result < 0) break;
        ++parsed;
        if (!std::strcmp(key, "file"))
            pattern = value;
        else
            unknown.push_back(key);
        av_free(key);
        av_free(value);
        // Skips the colon, which the parser leaves in front of the next key.
        if (*rest) ++rest;
    }

    const std::tm now = LocalTime();
    const CString name = ExpandReportName(pattern, now);
    {
        const std::lock_guard writing(reportLock);
        // Opening a stream needn't set errno. Clearing it prevents an older error from being
        // returned.
        errno = 0;
        report.open(std::filesystem::path(std::u8string(name.begin(), name.end())));
        if (!report) return errno ? AVERROR(errno) : AVERROR(EIO);
    }
    // Log drops everything before this is set. The lock must be released by now, since LogToReport
    // takes it again and would block.
    reporting = true;
    Log(AV_LOG_INFO, " started on %04d-%02d-%02d at %02d:%02d:%02d\nReport written to \"%s\"\n",
        now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec, name.c_str());
    for (const CString& key : unknown) Log(AV_LOG_ERROR, "Unknown key '%s' in FFREPORT\n", key.c_str());
    // A value without any pair, such as "1", just turns the report on under the default name.
    if (result < 0 && parsed)
        Log(AV_LOG_ERROR, "Failed to parse FFREPORT environment variable: %s\n", ErrorText(result).c_str());
    return 0;
}

void ReportCommandLine(const CStringArray& arguments)
{
    if (!reporting) return;
    CString line = "Command line:\n";
    for (const CString& argument : arguments) line += QuoteArgument(argument) + " ";
    line.back() = '\n';
    // Written directly, because Log would cut a long command line.
    WriteReport(line);
}

CString QuoteArgument(const CString& argument)
{
    const auto plain = [](unsigned char c) {
        // The backslash isn't in these ranges, so C:\a is quoted and becomes "C:\\a".
        return (c >= '+' && c <= ':') || (c >= '@' && c <= 'Z') || c == '_' || (c >= 'a' && c <= 'z');
    };
    if (std::ranges::all_of(argument, plain)) return argument;
    CString quoted = "\"";
    for (const unsigned char c : argument) {
        // strchr also finds the terminating zero, so a zero byte is excluded here and written as
        // \x00 below.
        if (std::strchr("\\\"$`", c) && c)
            quoted += Format("\\%c", c);
        else if (c < 0x20 || c > 0x7E)
            quoted += Format("\\x%02x", c);
        else
            quoted += static_cast<char>(c);
    }
    return quoted + "\"";
}
