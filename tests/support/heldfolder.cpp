#include "tests/support/heldfolder.h"

#include <gtest/gtest.h>

#include <mutex>

#include "framework/wide.h"
#include "tests/support/libraryimports.h"

namespace {

std::mutex lock;
std::wstring heldFolder; // empty if there is none

bool IsHeld(const wchar_t* path)
{
    const std::lock_guard guard(lock);
    return !heldFolder.empty() && std::wstring_view(path).find(heldFolder) != std::wstring_view::npos;
}

// Replaces a function of Windows whose first argument is a path.
template<auto Import, class Result, class... Arguments>
bool Hold(Result(WINAPI* function)(const wchar_t*, Arguments...))
{
    static const auto original = function;
    Result(WINAPI* const held)(const wchar_t*, Arguments...) = [](const wchar_t* path, Arguments... others) {
        while (IsHeld(path)) Sleep(5);
        return original(path, others...);
    };
    return ReplaceImports(nullptr, function, held);
}

bool HoldEverything()
{
    return Hold<0>(&CreateFileW) && Hold<1>(&GetFileAttributesW) && Hold<2>(&GetFileAttributesExW) &&
           Hold<3>(&FindFirstFileW) && Hold<4>(&CreateDirectoryW) && Hold<5>(&DeleteFileW);
}

} // namespace

HeldFolder::HeldFolder(const CString& path)
{
    static const bool isReplaced = HoldEverything();
    EXPECT_TRUE(isReplaced);
    const std::lock_guard guard(lock);
    heldFolder = Wide(path);
}

void HeldFolder::Release()
{
    const std::lock_guard guard(lock);
    heldFolder.clear();
}

void WhenItTakesLong(std::function<void(ProgressDialog&)> user)
{
    struct User : CWnd
    {
        User()
        {
            OnMessage(WM_TIMER, &User::Look);
            Create({.style = 0, .parent = HWND_MESSAGE});
        }
        void Look()
        {
            for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT)) {
                auto* const progress = dynamic_cast<ProgressDialog*>(CWnd::FromHandle(top));
                if (!progress || !progress->showCancel || !IsWindowVisible(top)) continue;
                KillTimer(*this, 1);
                return act(*progress);
            }
        }
        std::function<void(ProgressDialog&)> act;
    };
    static User watching;
    watching.act = std::move(user);
    SetTimer(watching, 1, 10, nullptr);
}
