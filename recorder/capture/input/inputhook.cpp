#include "recorder/capture/input/inputhook.h"

#include <future>

bool IsRecorderDialog(HWND window)
{
    DWORD process = 0;
    GetWindowThreadProcessId(window, &process);
    if (process != GetCurrentProcessId() || !IsWindowVisible(window)) return false;
    wchar_t kind[16] = {};
    GetClassNameW(GetAncestor(window, GA_ROOT), kind, int(std::size(kind)));
    constexpr std::wstring_view dialog = L"#32770", menu = L"#32768";
    return kind == dialog || kind == menu;
}

bool InputHook::Start()
{
    const auto isSet = std::make_shared<std::promise<bool>>();
    std::future<bool> answer = isSet->get_future();
    thread = CThread([kind = kind, procedure = procedure, isSet](std::stop_token stop) {
        SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_HIGHEST);
        MSG message;
        PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE); // creates the thread's message queue
        const std::stop_callback quit(stop,
                                      [id = GetCurrentThreadId()] { PostThreadMessageW(id, WM_QUIT, 0, 0); });
        const Owner<HHOOK, UnhookWindowsHookEx> hook(
            SetWindowsHookExW(kind, procedure, GetModuleHandleW(nullptr), 0));
        isSet->set_value(bool(hook));
        while (hook && GetMessageW(&message, nullptr, 0, 0) > 0) {
        }
    });
    return answer.get();
}
