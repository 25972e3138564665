#include "recorder/capture/input/inputhook.h"

#include <atomic>
#include <future>

namespace {

constexpr UINT RenewalPeriod = 3000;

// The procedures must not wait for a lock. 16 bits are also enough for the mouse messages of Windows.
struct Place
{
    int16_t left, top, right, bottom;
};
std::atomic<Place> recordedPlace;
std::atomic<HWND> recordedWindow;

CRect RecordedPlace()
{
    const Place place = recordedPlace;
    return {place.left, place.top, place.right, place.bottom};
}

bool IsRecorderDialog(HWND window)
{
    DWORD process = 0;
    GetWindowThreadProcessId(window, &process);
    if (process != GetCurrentProcessId()) return false;
    wchar_t kind[16] = {};
    GetClassNameW(GetAncestor(window, GA_ROOT), kind, int(std::size(kind)));
    constexpr std::wstring_view dialog = L"#32770", menu = L"#32768";
    return kind == dialog || kind == menu;
}

} // namespace

void SetRecordedPart(const ShownPart& part)
{
    const CRect& place = part.place;
    recordedPlace =
        Place{int16_t(place.left), int16_t(place.top), int16_t(place.right), int16_t(place.bottom)};
    recordedWindow = part.window;
}

bool IsClickRecorded(CPoint place)
{
    return RecordedPlace().Contains(place) && !IsRecorderDialog(WindowFromPoint(place));
}

bool AreKeysRecorded(HWND window)
{
    if (!window) return true;
    const HWND recorded = recordedWindow;
    const CRect place = VisibleWindowRect(GetAncestor(window, GA_ROOT)); // some programs have an empty one
    return !IsRecorderDialog(window) && (!recorded || AreOfOneProgram(recorded, window)) &&
           (place.IsEmpty() || !place.Common(RecordedPlace()).IsEmpty());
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
        const auto setHook = [=] { return SetWindowsHookExW(kind, procedure, GetModuleHandleW(nullptr), 0); };
        Owner<HHOOK, UnhookWindowsHookEx> hook(setHook());
        isSet->set_value(bool(hook));
        // Windows removes a hook that was too slow once, as after sleep, and doesn't tell.
        SetTimer(nullptr, 0, RenewalPeriod, nullptr);
        while (hook && GetMessageW(&message, nullptr, 0, 0) > 0)
            if (const HHOOK renewed = message.message == WM_TIMER ? setHook() : nullptr) hook.Reset(renewed);
    });
    return answer.get();
}
