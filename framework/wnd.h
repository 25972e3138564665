// The base of all windows. The constructor of a derived class names the messages, commands and notifications
// that it handles. All others get the default processing.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/dc.h"
#include "framework/geometry.h"
#include "framework/text.h"

// The parameters for creating a window. Sizes are in pixels of the screen.
struct WndCreate
{
    const wchar_t* className = nullptr; // null: our own window class
    CString text;
    DWORD style = WS_CHILD | WS_VISIBLE;
    DWORD exStyle = 0;
    CRect rect;
    HWND parent = nullptr;
    int id = 0;
};

CString WindowText(HWND window);
// Returns whether a window has that class, such as L"Edit".
bool IsClass(HWND window, const wchar_t* name);

class CWnd
{
public:
    CWnd() = default;
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;
    virtual ~CWnd();

    bool Create(const WndCreate& create);
    // Attaches to a window that exists, such as a control of a dialog.
    bool Subclass(HWND window);
    void Destroy();

    operator HWND() const { return window; }
    bool Exists() const { return window != nullptr; }
    // Returns the object of a window that belongs to this thread, or null.
    static CWnd* FromHandle(HWND window);

    CString GetText() const { return WindowText(window); }
    void SetText(std::string_view text);
    CRect ClientRect() const;
    // Return the position on the screen and in the parent's client area.
    CRect WindowRect() const;
    CRect RectInParent() const;
    void Move(const RECT& rect);
    void Show(bool show = true) { ShowWindow(window, show ? SW_SHOW : SW_HIDE); }
    void Enable(bool enable = true) { EnableWindow(window, enable); }
    // Requests that the window is repainted.
    void Invalidate()
    {
        if (window) InvalidateRect(window, nullptr, FALSE); // null would repaint every window
    }
    DWORD Style() const { return DWORD(GetWindowLongPtrW(window, GWL_STYLE)); }
    void ChangeStyle(DWORD remove, DWORD add);
    HWND Item(int id) const { return GetDlgItem(window, id); }
    void SetItemText(int id, std::string_view text);
    CString ItemText(int id) const { return WindowText(Item(id)); }
    // A plain window uses the font of its parent, and without a parent that of the dialogs.
    HFONT GetFont() const { return HFONT(Send(WM_GETFONT)); }
    LRESULT Send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return SendMessageW(window, message, wParam, lParam);
    }

    // Converts pixels at 100% scaling to pixels of the window's screen.
    int Scale(int pixels) const;
    // Returns whether the mouse has moved far enough since its button was pressed to drag something. A click
    // of an unsteady hand also moves it a little.
    bool IsDrag(CPoint way) const;

    // Runs a function on the window's thread. It can be called from any thread. The functions run in the
    // order in which they were posted, also while the thread waits with living windows. They are dropped when
    // the window is closed.
    void Post(std::function<void()> function) const { calls->Add(std::move(function)); }
    // Returns a function that does the same. It can be called after this object was destroyed, and then drops
    // its argument.
    std::function<void(std::function<void()>)> Poster() const;
    static constexpr UINT WM_RUN_CALLS = WM_APP + 0x3F00;

    // Returns whether the constructor has named a handler for this command.
    bool HasCommand(int id) const { return Find(WM_COMMAND, WPARAM(id), 0) != nullptr; }

    // Sees keys and clicks before this window or one inside it gets them. Return true to stop them.
    virtual bool PreTranslateMessage(MSG&) { return false; }

protected:
    // These functions register the handlers and are called in the constructor. A later handler replaces an
    // earlier one, so a derived class can replace those of its base.
    template<class T>
    void OnMessage(UINT message, LRESULT (T::*handler)(WPARAM, LPARAM))
    {
        Add({message},
            [=, this](WPARAM wParam, LPARAM lParam) { return (Self<T>()->*handler)(wParam, lParam); });
    }
    template<class T>
    void OnMessage(UINT message, void (T::*handler)())
    {
        AddCall({message}, handler);
    }
    // Registers a handler for mouse messages. It gets the pressed keys and the position.
    template<class T>
    void OnMessage(UINT message, void (T::*handler)(UINT keys, CPoint point))
    {
        Add({message}, [=, this](WPARAM wParam, LPARAM lParam) {
            (Self<T>()->*handler)(UINT(wParam), CPoint::FromMessage(lParam));
            return 0;
        });
    }
    // Registers a handler for a menu item, an accelerator or a button.
    template<class T>
    void OnCommand(int id, void (T::*handler)())
    {
        AddCall({WM_COMMAND, id, id, BN_CLICKED}, handler);
    }
    template<class T>
    void OnCommandRange(int first, int last, void (T::*handler)(int id))
    {
        Add({WM_COMMAND, first, last, BN_CLICKED}, [=, this](WPARAM wParam, LPARAM) {
            (Self<T>()->*handler)(LOWORD(wParam));
            return 0;
        });
    }
    // Registers a handler for other notifications in WM_COMMAND, such as EN_CHANGE or CBN_SELCHANGE.
    template<class T>
    void OnControl(int id, UINT code, void (T::*handler)())
    {
        AddCall({WM_COMMAND, id, id, code}, handler);
    }
    template<class T>
    void OnNotify(int id, UINT code, void (T::*handler)())
    {
        AddCall({WM_NOTIFY, id, id, code}, handler);
    }
    template<class T, class Notification>
    void OnNotify(int id, UINT code, LRESULT (T::*handler)(const Notification& notification))
    {
        Add({WM_NOTIFY, id, id, code}, [=, this](WPARAM, LPARAM lParam) {
            return (Self<T>()->*handler)(*reinterpret_cast<const Notification*>(lParam));
        });
    }
    // Registers a handler in the control itself for messages that Windows sends to its parent (WM_DRAWITEM,
    // WM_CTLCOLOR..., WM_COMMAND, WM_NOTIFY). A nonzero result is used as the answer.
    template<class T>
    void OnReflected(UINT message, LRESULT (T::*handler)(WPARAM, LPARAM))
    {
        Add({message + Reflected},
            [=, this](WPARAM wParam, LPARAM lParam) { return (Self<T>()->*handler)(wParam, lParam); });
    }

    // Call it in a handler to continue with the default processing.
    LRESULT Default();

    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // Called when the window has been attached to the object.
    virtual void PreSubclassWindow() {}
    // Called when the window is gone. A modeless window without an owner deletes itself here.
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
    struct Calls
    {
        void Add(std::function<void()> function);

        std::mutex lock;
        HWND window = nullptr;
        std::deque<std::function<void()>> waiting;
    };

    template<class T>
    T* Self()
    {
        return static_cast<T*>(this);
    }
    void Add(Key key, std::function<LRESULT(WPARAM, LPARAM)> call)
    {
        handlers.push_back({key, std::move(call)});
    }
    template<class T>
    void AddCall(Key key, void (T::*handler)())
    {
        Add(key, [=, this](WPARAM, LPARAM) {
            (Self<T>()->*handler)();
            return 0;
        });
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
    const std::shared_ptr<Calls> calls = std::make_shared<Calls>();
};
