#include "recorder/settings/screenarea.h"

#include <gtest/gtest.h>
#include <shellscalingapi.h>

#include "framework/wnd.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherwindow.h"

namespace {

// Replaces a function of Windows while it exists. The address is read from the library, because the compiler
// would read the replaced import again.
template<class Function>
class Replacement
{
public:
    Replacement(const wchar_t* library, const char* name, Function* function)
        : system(reinterpret_cast<Function*>(GetProcAddress(GetModuleHandleW(library), name))),
          function(function)
    {
        EXPECT_TRUE(ReplaceImports(nullptr, system, function)) << name;
    }
    Replacement(const Replacement&) = delete;
    ~Replacement() { ReplaceImports(nullptr, function, system); }

private:
    Function *const system, *const function;
};

UINT scaling = 96;
HWND clicked = nullptr, content = nullptr, frame = nullptr;

HRESULT WINAPI ScalingOfMonitor(HMONITOR, MONITOR_DPI_TYPE, UINT* x, UINT* y)
{
    *x = *y = scaling;
    return S_OK;
}

HWND WINAPI ClickedWindow(POINT)
{
    return clicked;
}

HWND WINAPI ContentOfFrame(HWND parent, HWND, LPCWSTR, LPCWSTR)
{
    return parent == frame ? content : nullptr;
}

} // namespace

// The bars above the chosen part grow, too.
TEST(WindowPart, StaysTheSameOnAMonitorWithAnotherScaling)
{
    const Replacement monitor(L"shcore.dll", "GetDpiForMonitor", &ScalingOfMonitor);
    CWnd program, page;
    program.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 50, 500, 350}});
    page.Create({.rect = {20, 40, 380, 300}, .parent = program});
    const WindowPart part(page), whole(program);
    EXPECT_EQ(part.Area(), CRect(120, 90, 480, 350));
    scaling = 144;
    program.Move(CRect(100, 50, 700, 500));
    EXPECT_EQ(part.Area(), CRect(130, 110, 670, 500));
    EXPECT_EQ(whole.Area(), CRect(100, 50, 700, 500));
    scaling = 96;
}

// Some programs for games lay one over the whole screen.
TEST(WindowPart, IsNotCoveredByAnInvisibleWindow)
{
    const OtherWindow program(CRect(200, 100, 700, 500)), overlay(CRect(100, 50, 800, 600));
    const WindowPart part(program);
    EXPECT_TRUE(part.IsCovered());
    const Replacement click(L"user32.dll", "WindowFromPoint", &ClickedWindow);
    clicked = program;
    EXPECT_FALSE(part.IsCovered());
}

// Windows shows the windows of all Store apps in frames of the same process.
TEST(WindowPart, IsCoveredByAnotherStoreApp)
{
    const OtherWindow app(CRect(200, 100, 700, 500));
    CWnd one, other;
    for (CWnd* window : {&one, &other})
        window->Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 100, 700, 500}});
    EXPECT_TRUE(AreOfOneProgram(one, other));
    const Replacement search(L"user32.dll", "FindWindowExW", &ContentOfFrame);
    frame = other;
    content = app;
    EXPECT_FALSE(AreOfOneProgram(one, other));
    EXPECT_TRUE(AreOfOneProgram(other, app));
}
