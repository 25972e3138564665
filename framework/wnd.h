// The base of every window. A class says in its constructor which messages, commands and notifications reach
// it; what it does not name gets the default processing.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/dc.h"
#include "framework/geometry.h"
#include "framework/text.h"

// What a window is created with. Sizes are pixels of the screen.
struct WndCreate
{
    const wchar_t* className = nullptr; // null: a plain window of ours
    CString text;
    DWORD style = WS_CHILD | WS_VISIBLE;
    DWORD exStyle = 0;
    CRect rect;
    HWND parent = nullptr;
    int id = 0;
};

CString WindowText(HWND window);
// Whether a window is of that class, such as L"Edit".
bool IsClass(HWND window, const wchar_t* name);

class CWnd
{
public:
    CWnd() = default;
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;
    virtual ~CWnd();

    bool Create(const WndCreate& create);
    // Takes over a window that exists, such as a control of a dialog.
    bool Subclass(HWND window);
    void Destroy();

    operator HWND() const { return window; }
    bool Exists() const { return window != nullptr; }
    // The object of a window of this thread, or null.
    static CWnd* FromHandle(HWND window);

    CString GetText() const { return WindowText(window); }
    void SetText(std::string_view text);
    CRect ClientRect() const;
    // The place on the screen, or in the parent's client area.
    CRect WindowRect() const;
    CRect RectInParent() const;
    void Move(const RECT& rect);
    void Show(bool show = true) { ShowWindow(window, show ? SW_SHOW : SW_HIDE); }
    void Enable(bool enable = true) { EnableWindow(window, enable); }
    // Asks for the window to be painted anew.
    void Invalidate()
    {
        if (window) InvalidateRect(window, nullptr, FALSE); // without one, Windows takes every window
    }
    DWORD Style() const { return DWORD(GetWindowLongPtrW(window, GWL_STYLE)); }
    void ChangeStyle(DWORD remove, DWORD add);
    HWND Item(int id) const { return GetDlgItem(window, id); }
    void SetItemText(int id, std::string_view text);
    CString ItemText(int id) const { return WindowText(Item(id)); }
    // A plain window has the font of its parent; without one, that of the dialogs.
    HFONT GetFont() const { return HFONT(Send(WM_GETFONT)); }
    LRESULT Send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return SendMessageW(window, message, wParam, lParam);
    }

    // Pixels of an unscaled screen in pixels of the one that the window is on.
    int Scale(int pixels) const;

    // Runs a function on the window's thread; any thread may call it. The calls begin in the order in which
    // they were posted, also during a wait that keeps windows alive. What a closed window has not run is
    // dropped.
    void Post(std::function<void()> function);
    static constexpr UINT WM_RUN_CALLS = WM_APP + 0x3F00;

    // Whether the constructor has named a handler for this command.
    bool HasCommand(int id) const { return Find(WM_COMMAND, WPARAM(id), 0) != nullptr; }

    // Keys and clicks on their way to this window or to one inside it; true ends the way.
    virtual bool PreTranslateMessage(MSG&) { return false; }

protected:
    // The handlers, named in the constructor. A later one takes the place of an earlier one, so a derived
    // class answers in the place of its base.
    template<class T>
    void OnMessage(UINT message, LRESULT (T::*handler)(WPARAM, LPARAM))
    {
        Add({message},
            [=, this](WPARAM wParam, LPARAM lParam) { return (Self<T>()->*handler)(wParam, lParam); });
    }
    template<class T>
    void OnMessage(UINT message, void (T::*handler)())
    {
        Add({message}, [=, this](WPARAM, LPARAM) { return (Self<T>()->*handler)(), 0; });
    }
    // Mouse messages: the keys that are held and the position.
    template<class T>
    void OnMessage(UINT message, void (T::*handler)(UINT keys, CPoint point))
    {
        Add({message}, [=, this](WPARAM wParam, LPARAM lParam) {
            return (Self<T>()->*handler)(UINT(wParam), CPoint::FromMessage(lParam)), 0;
        });
    }
    // A menu item, an accelerator or a click on a button.
    template<class T>
    void OnCommand(int id, void (T::*handler)())
    {
        Add({WM_COMMAND, id, id, BN_CLICKED},
            [=, this](WPARAM, LPARAM) { return (Self<T>()->*handler)(), 0; });
    }
    template<class T>
    void OnCommandRange(int first, int last, void (T::*handler)(int id))
    {
        Add({WM_COMMAND, first, last, BN_CLICKED},
            [=, this](WPARAM wParam, LPARAM) { return (Self<T>()->*handler)(LOWORD(wParam)), 0; });
    }
    // What else a control says by WM_COMMAND: EN_CHANGE, CBN_SELCHANGE, ...
    template<class T>
    void OnControl(int id, UINT code, void (T::*handler)())
    {
        Add({WM_COMMAND, id, id, code}, [=, this](WPARAM, LPARAM) { return (Self<T>()->*handler)(), 0; });
    }
    template<class T>
    void OnNotify(int id, UINT code, void (T::*handler)())
    {
        Add({WM_NOTIFY, id, id, code}, [=, this](WPARAM, LPARAM) { return (Self<T>()->*handler)(), 0; });
    }
    template<class T, class Notification>
    void OnNotify(int id, UINT code, LRESULT (T::*handler)(const Notification& notification))
    {
        Add({WM_NOTIFY, id, id, code}, [=, this](WPARAM, LPARAM lParam) {
            return (Self<T>()->*handler)(*reinterpret_cast<const Notification*>(lParam));
        });
    }
    // Messages about this control that Windows sends to its parent (WM_DRAWITEM, WM_CTLCOLOR..., WM_COMMAND,
    // WM_NOTIFY): the control sees them first, and a result other than 0 is the answer.
    template<class T>
    void OnReflected(UINT message, LRESULT (T::*handler)(WPARAM, LPARAM))
    {
        Add({message + Reflected},
            [=, this](WPARAM wParam, LPARAM lParam) { return (Self<T>()->*handler)(wParam, lParam); });
    }

    // Inside a handler: goes on with the default processing of the message.
    LRESULT Default();

    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // The window was just attached to the object.
    virtual void PreSubclassWindow() {}
    // The window is gone; a modeless window that nobody owns deletes itself here.
    virtual void PostNcDestroy() {}

private:
    static constexpr UINT Reflected = 0x10000;
    struct Key
    {
        UINT message;
        int first = 0, last = 0;
        UINT code = 0;
    };
    struct Handler
    {
        Key key;
        std::function<LRESULT(WPARAM, LPARAM)> call;
    };
    struct Current;

    template<class T>
    T* Self()
    {
        return static_cast<T*>(this);
    }
    void Add(Key key, std::function<LRESULT(WPARAM, LPARAM)> call)
    {
        handlers.push_back({key, std::move(call)});
    }
    const Handler* Find(UINT message, WPARAM wParam, LPARAM lParam) const;
    bool Reflect(HWND from, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);
    void Attach(HWND created);
    void Detach();
    void RunCalls();
    HFONT InheritedFont() const;
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    static LRESULT CALLBACK Deliver(HWND window, UINT message, WPARAM wParam, LPARAM lParam) noexcept;
    friend class CDialog;

    HWND window = nullptr;
    WNDPROC oldProcedure = nullptr;
    std::vector<Handler> handlers;
    std::mutex callsLock;
    std::deque<std::function<void()>> calls;
};
