/*
 * Lets tests delay the use of a folder and act as a user meanwhile. HoldEverything replaces file
 * functions of Windows, and the replacements pass their path to WaitForDisk. It blocks for a held
 * folder and, for a slow one, sends a message to the window of the thread that made the
 * SlowFolder. Separately, WhenItTakesLong looks by timer for a visible progress window and hands
 * it to a function.
 */
#include "tests/support/heldfolder.h"

#include <gtest/gtest.h>

#include <mutex>

#include "framework/wide.h"
#include "tests/support/libraryimports.h"

namespace {

std::mutex lock;
std::wstring heldFolder, slowFolder; // empty if there is none
HWND windowToAnswer = nullptr;

// Takes the folder by reference, so that it is read under the lock.
bool LiesIn(const std::wstring& folder, const wchar_t* path)
{
    const std::lock_guard guard(lock);
    // The name of another folder may begin like this one.
    return !folder.empty() && (std::wstring(path) + L"\\").find(folder + L"\\") != std::wstring::npos;
}

void WaitForDisk(const wchar_t* path)
{
    while (LiesIn(heldFolder, path)) Sleep(5);
    if (!LiesIn(slowFolder, path)) return;
    // A message to a window of the same thread would return at once and hide the mistake.
    if (GetWindowThreadProcessId(windowToAnswer, nullptr) == GetCurrentThreadId())
        ADD_FAILURE() << "The window's thread waits for " << Narrow(path);
    else
        SendMessageW(windowToAnswer, WM_NULL, 0, 0);
}

// Replaces a function of Windows whose first argument is a path.
template<auto Import, class Result, class... Arguments>
bool Hold(Result(WINAPI* function)(const wchar_t*, Arguments...))
{
    // The lambda below can't capture anything if it is to become a function pointer, so this is
    // static. Import gives each replaced function its own copy, even if two have the same type.
    static const auto original = function;
    Result(WINAPI* const held)(const wchar_t*, Arguments...) = [](const wchar_t* path, Arguments... others) {
        WaitForDisk(path);
        return original(path, others...);
    };
    return ReplaceImports(nullptr, function, held);
}

void HoldEverything()
{
    // Runs once. The replacements stay and pass calls on while no folder is set.
    static const bool isReplaced =
        Hold<0>(&CreateFileW) && Hold<1>(&GetFileAttributesW) && Hold<2>(&GetFileAttributesExW) &&
        Hold<3>(&FindFirstFileW) && Hold<4>(&CreateDirectoryW) && Hold<5>(&DeleteFileW) &&
        Hold<6>(&MoveFileW) && Hold<7>(&MoveFileExW) && Hold<8>(&GetDiskFreeSpaceExW);
    EXPECT_TRUE(isReplaced);
}

} // namespace

HeldFolder::HeldFolder(const CString& path)
{
    HoldEverything();
    const std::lock_guard guard(lock);
    heldFolder = Wide(path);
}

void HeldFolder::Release()
{
    const std::lock_guard guard(lock);
    heldFolder.clear();
}

SlowFolder::SlowFolder(const CString& path)
{
    HoldEverything();
    // The window must exist before slowFolder is set, as other threads then send it messages.
    window.Create({.style = 0, .parent = HWND_MESSAGE});
    const std::lock_guard guard(lock);
    windowToAnswer = window;
    slowFolder = Wide(path);
}

SlowFolder::~SlowFolder()
{
    const std::lock_guard guard(lock);
    slowFolder.clear();
}

namespace {

// Looks a hundred times a second, also while the thread waits for a disk.
struct User : CWnd
{
    User()
    {
        OnMessage(WM_TIMER, &User::OnTimer);
        Create({.style = 0, .parent = HWND_MESSAGE});
    }
    // The function returns what the user does, or nothing if it is too early.
    void Watch(std::function<std::function<void()>()> function)
    {
        look = std::move(function);
        SetTimer(*this, 1, 10, nullptr);
    }
    void OnTimer()
    {
        const std::function<void()> act = look();
        if (!act) return;
        // Stops first, because act may handle messages, and the timer would call it again.
        KillTimer(*this, 1);
        act();
    }
    std::function<std::function<void()>()> look;
};

ProgressDialog* FindProgress()
{
    for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT)) {
        auto* const progress = dynamic_cast<ProgressDialog*>(CWnd::FromHandle(top));
        if (progress && progress->showCancel && IsWindowVisible(top)) return progress;
    }
    return nullptr;
}

} // namespace

void WhenItTakesLong(std::function<void(ProgressDialog&)> user)
{
    // Belongs to the thread of the first call, which must handle messages for the timer to work. A
    // later call replaces the function that is still waiting.
    static User watching;
    watching.Watch([=]() -> std::function<void()> {
        ProgressDialog* const progress = FindProgress();
        if (!progress) return nullptr;
        return [=] { user(*progress); };
    });
}
