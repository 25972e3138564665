#include "framework/crash.h"

#include <windows.h>
#include <excpt.h>
#include <shlwapi.h>
#include <tlhelp32.h>
#include <cxxabi.h>
#include <csignal>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <exception>

namespace {

constexpr UINT CrashedExitCode = 99;
constexpr DWORD ThrownByCompiler = 0x20474343; // "GCC"

// The heap may be damaged after a crash, so these variables are prepared before.
wchar_t reportPath[2 * MAX_PATH]; // if empty, there is no message to the user
std::atomic<HANDLE> report = nullptr;

[[gnu::format(gnu_printf, 1, 2)]] void Say(const char* format, ...)
{
    char text[4 * MAX_PATH];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    std::fputs(text, stderr);
    std::fflush(stderr);
    if (!*reportPath) return;
    if (!report)
        report = CreateFileW(reportPath, GENERIC_WRITE, FILE_SHARE_READ, nullptr, CREATE_ALWAYS, 0, nullptr);
    DWORD written = 0;
    WriteFile(report, text, lstrlenA(text), &written, nullptr);
}

// Runs on its own thread, because the message loop of the box must not call the crashed program's windows.
DWORD WINAPI TellUser(void*)
{
    wchar_t text[1024];
    wsprintfW(text, L"The program has met an error and must close.\n\nA report was written to:\n%s",
              reportPath);
    return MessageBoxW(nullptr, text, L"Vestrel", MB_ICONERROR | MB_TOPMOST | MB_SETFOREGROUND);
}

void EndProgram()
{
    static std::atomic<bool> ending = false;
    if (*reportPath) {
        if (ending.exchange(true)) Sleep(INFINITE); // another thread has crashed while the message is open
        CloseHandle(report.exchange(INVALID_HANDLE_VALUE));
        WaitForSingleObject(CreateThread(nullptr, 0, TellUser, nullptr, 0, nullptr), INFINITE);
    }
    TerminateProcess(GetCurrentProcess(), CrashedExitCode);
}

// Writes one line per frame: "  at PROGRAM+0xADDRESS". addr2line converts both to the function and the line.
void WriteTrace(CONTEXT context)
{
    for (int depth = 0; depth < 60 && context.Rip; ++depth) {
        wchar_t path[MAX_PATH] = L"?";
        char text[3 * MAX_PATH] = {}; // printf can't write wide characters that aren't ASCII
        DWORD64 base = 0;
        RUNTIME_FUNCTION* const function = RtlLookupFunctionEntry(context.Rip, &base, nullptr);
        HMODULE module = nullptr;
        GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS |
                               GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                           reinterpret_cast<const wchar_t*>(context.Rip), &module);
        if (module) GetModuleFileNameW(module, path, MAX_PATH);
        WideCharToMultiByte(CP_UTF8, 0, path, -1, text, sizeof text, nullptr, nullptr);
        // The return address is after the call, so look up the byte before it.
        const DWORD64 address = context.Rip - (depth > 0) - DWORD64(module);
        Say("  at %s+0x%llx\n", text, address);
        if (!function) {
            if (depth > 0) break;
            // If the crash was a jump to an invalid address, the caller's address is on the top of the stack.
            context.Rip = *reinterpret_cast<const DWORD64*>(context.Rsp);
            context.Rsp += 8;
            continue;
        }
        void* data = nullptr;
        DWORD64 frame = 0;
        RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &data, &frame, nullptr);
    }
}

// Writes the type and text of the C++ exception that is being handled.
void DescribeThrown()
{
    Say("\nEnded by an exception that nobody caught");
    if (const std::exception_ptr exception = std::current_exception()) {
        try {
            std::rethrow_exception(exception);
        } catch (const std::exception& known) {
            Say(": %s", known.what());
        } catch (...) {
        }
    }
    Say("\n");
}

} // namespace

extern "C" LONG WINAPI ReportException(EXCEPTION_POINTERS* info)
{
    const EXCEPTION_RECORD& record = *info->ExceptionRecord;
    if (record.ExceptionCode == ThrownByCompiler) {
        abi::__cxa_begin_catch(reinterpret_cast<void*>(record.ExceptionInformation[0]));
        DescribeThrown();
    } else {
        Say("\nCrashed with code 0x%08lx\n", record.ExceptionCode);
    }
    WriteTrace(*info->ContextRecord);
    EndProgram();
    return EXCEPTION_EXECUTE_HANDLER;
}

namespace {

// After a stack overflow, the stack is too small for the trace and for the usual exception handling.
LONG WINAPI OnStackOverflow(EXCEPTION_POINTERS* info)
{
    if (info->ExceptionRecord->ExceptionCode != EXCEPTION_STACK_OVERFLOW) return EXCEPTION_CONTINUE_SEARCH;
    const auto report = [](void* record) -> DWORD {
        return DWORD(ReportException(static_cast<EXCEPTION_POINTERS*>(record)));
    };
    WaitForSingleObject(CreateThread(nullptr, 0, report, info, 0, nullptr), INFINITE);
    return EXCEPTION_CONTINUE_SEARCH;
}

[[noreturn]] void EndHere()
{
    CONTEXT context;
    RtlCaptureContext(&context);
    WriteTrace(context);
    EndProgram();
    __builtin_unreachable();
}

void OnAbort(int)
{
    Say("\nEnded by abort()\n");
    EndHere();
}

void OnTerminate()
{
    DescribeThrown();
    EndHere();
}

} // namespace

void ReportCrashes()
{
    SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX);
    SetUnhandledExceptionFilter(ReportException);
    AddVectoredExceptionHandler(TRUE, OnStackOverflow);
    std::set_terminate(OnTerminate);
    std::signal(SIGABRT, OnAbort); // also called for failed assertions
}

void TellUserOfCrashes()
{
    wchar_t program[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    GetTempPathW(MAX_PATH, reportPath);
    lstrcatW(reportPath, PathFindFileNameW(program));
    PathRenameExtensionW(reportPath, L".crash.txt");
}

// The compiler has no __try, so these macros replace it. The function must not have objects with destructors.
[[gnu::noinline]] LRESULT CallWindowGuarded(WNDPROC procedure, HWND window, UINT message, WPARAM wParam,
                                            LPARAM lParam)
{
    LRESULT result;
    __try1(ReportException);
    result = procedure(window, message, wParam, lParam);
    __except1;
    return result;
}

static void TraceThread(HANDLE thread)
{
    SuspendThread(thread);
    CONTEXT context{};
    context.ContextFlags = CONTEXT_FULL;
    if (GetThreadContext(thread, &context)) WriteTrace(context);
    ResumeThread(thread); // it may hold a lock that the next trace needs
}

void EndHangingProgram(HANDLE thread, const char* why)
{
    Say("\n%s\n", why);
    TraceThread(thread);
    // Prints all threads, because the main thread usually waits for another one.
    const HANDLE threads = CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0);
    THREADENTRY32 entry{sizeof entry};
    for (BOOL more = Thread32First(threads, &entry); more; more = Thread32Next(threads, &entry)) {
        const DWORD id = entry.th32ThreadID;
        if (entry.th32OwnerProcessID != GetCurrentProcessId() || id == GetCurrentThreadId() ||
            id == GetThreadId(thread))
            continue;
        Say("Another thread\n");
        TraceThread(OpenThread(THREAD_SUSPEND_RESUME | THREAD_GET_CONTEXT, FALSE, id));
    }
    EndProgram();
    std::abort();
}
