/*
 * Connects window handles with CWnd objects and brings messages to their handlers. Deliver finds
 * the object in a map of the thread and notes the message on a stack. WindowProc then runs posted
 * calls, offers notifications to the control that sent them, and at last picks a handler or the
 * default processing. A handle enters the map during creation or subclassing and leaves it at
 * WM_NCDESTROY. Since the map belongs to one thread, other threads reach a window through the
 * function that Poster returns.
 */
#include "framework/wnd.h"

#include <unordered_map>

#include "framework/crash.h"
#include "framework/font.h"
#include "framework/inputpause.h"
#include "framework/unfinishedwork.h"
#include "framework/wide.h"

namespace {

constexpr wchar_t PlainClass[] = L"VestrelWindow";

// Maps the handles of this thread's windows to their objects. It is deleted with the last window, because at
// the end of a thread it would be destroyed too late.
thread_local std::unordered_map<HWND, CWnd*>* objects = nullptr;

void Remember(HWND window, CWnd* object)
{
    if (!objects) objects = new std::unordered_map<HWND, CWnd*>;
    (*objects)[window] = object;
}

void Forget(HWND window)
{
    // Once the last window is gone the map is null again, which FromHandle allows for.
    objects->erase(window);
    if (objects->empty()) delete std::exchange(objects, nullptr);
}

// The object whose window is being created. Its first messages arrive before CreateWindow returns.
thread_local CWnd* creating = nullptr;
// The control whose object is being destroyed. Its owner gets no more notifications, because it is usually
// being destroyed too.
thread_local HWND ending = nullptr;

bool IsFromControl(UINT message)
{
    return message == WM_COMMAND || message == WM_NOTIFY || message == WM_DRAWITEM ||
           message == WM_MEASUREITEM || message == WM_DELETEITEM || message == WM_COMPAREITEM ||
           message == WM_HSCROLL || message == WM_VSCROLL ||
           (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC);
}

// Finds the control that a message to its parent is about. The place differs: WM_NOTIFY has it in
// its header, WM_MEASUREITEM has only an id, and WM_COMMAND has the handle in lParam, which is
// null for menus and keys.
HWND Sender(HWND parent, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_NOTIFY) return reinterpret_cast<const NMHDR*>(lParam)->hwndFrom;
    // For a menu, hwndItem holds a menu handle instead of a window. Such a message goes on to the
    // next test, where its wParam of 0 gives null.
    if (message == WM_DRAWITEM && reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->CtlType != ODT_MENU)
        return reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->hwndItem;
    if (message == WM_DRAWITEM || message == WM_MEASUREITEM || message == WM_DELETEITEM ||
        message == WM_COMPAREITEM)
        return wParam ? GetDlgItem(parent, int(wParam)) : nullptr;
    return HWND(lParam);
}

} // namespace

bool IsClass(HWND window, const wchar_t* name)
{
    wchar_t own[64] = {};
    GetClassNameW(window, own, 64);
    return lstrcmpiW(own, name) == 0;
}

// The message that is being handled. It is stored on the stack, because a handler may delete the object of
// its window.
struct CWnd::Current
{
    CWnd* wnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    // Messages nest when a handler sends another one. Each entry remembers the one around it, and
    // its destructor makes that one current again.
    Current* outer = std::exchange(top, this);
    ~Current() { top = outer; }

    static thread_local Current* top;
};
thread_local CWnd::Current* CWnd::Current::top = nullptr;

CWnd::~CWnd()
{
    if (!window) return;
    // The derived object is already destroyed, so its handlers must not be called any more.
    handlers.clear();
    // The previous value is restored below, because destroying this window can run the destructor
    // of another CWnd.
    const HWND outer = std::exchange(ending, window);
    DestroyWindow(window);
    ending = outer;
}

bool CWnd::Create(const WndCreate& create)
{
    static const ATOM plain = [] {
        WNDCLASSEXW record{sizeof record};
        record.style = CS_DBLCLKS;
        record.lpfnWndProc = Procedure;
        record.hInstance = GetModuleHandleW(nullptr);
        record.hCursor = LoadCursorW(nullptr, IDC_ARROW);
        record.lpszClassName = PlainClass;
        return RegisterClassExW(&record);
    }();
    const bool ours = !create.className;
    if (ours) creating = this;
    const HWND made = CreateWindowExW(
        create.exStyle, ours ? MAKEINTATOM(plain) : create.className, Wide(create.text).c_str(), create.style,
        create.rect.left, create.rect.top, create.rect.Width(), create.rect.Height(), create.parent,
        HMENU(INT_PTR(create.id)), GetModuleHandleW(nullptr), nullptr);
    // If the creation failed before any message arrived, the pointer is still set, and the next
    // unknown window would be attached to this object.
    creating = nullptr;
    if (!made || ours) return made != nullptr;
    // Controls of Windows' own classes don't ask their parent for a font, so they are given it
    // here. Windows of the plain class find it in Default.
    if (create.parent)
        ::SendMessageW(made, WM_SETFONT, ::SendMessageW(create.parent, WM_GETFONT, 0, 0), FALSE);
    return Subclass(made);
}

void CWnd::Attach(HWND created)
{
    Remember(created, this);
    window = created;
    // From now on Calls::Add accepts functions. The lock is needed because other threads read this
    // handle.
    const std::lock_guard lock(calls->lock);
    calls->window = created;
}

void CWnd::Detach()
{
    Forget(window);
    window = nullptr;
    oldProcedure = nullptr;
    // Being declared before the guard, it is destroyed after the guard has unlocked. What a
    // dropped function has captured may call Add in its destructor, which takes the same lock.
    std::deque<std::function<void()>> dropped; // destroyed without holding the lock
    const std::lock_guard lock(calls->lock);
    calls->window = nullptr;
    dropped.swap(calls->waiting);
}

bool CWnd::Subclass(HWND existing)
{
    // An object has at most one window, and a window at most one object.
    if (!existing || window || FromHandle(existing)) return false;
    // Comes before the new procedure is set, so that Deliver finds the object from the first
    // message on.
    Attach(existing);
    oldProcedure = WNDPROC(SetWindowLongPtrW(existing, GWLP_WNDPROC, LONG_PTR(Procedure)));
    PreSubclassWindow();
    return true;
}

void CWnd::Destroy()
{
    if (window) DestroyWindow(window);
}

CWnd* CWnd::FromHandle(HWND window)
{
    if (!objects) return nullptr;
    const auto found = objects->find(window);
    return found == objects->end() ? nullptr : found->second;
}

LRESULT CALLBACK CWnd::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    return CallWindowGuarded(Deliver, window, message, wParam, lParam);
}

LRESULT CALLBACK CWnd::Deliver(HWND window, UINT message, WPARAM wParam, LPARAM lParam) noexcept
{
    // The first message for an unknown handle attaches the object that Create has left. The
    // exchange clears the pointer at once, so windows that are created by its handlers don't get
    // the same object.
    if (creating && !FromHandle(window)) std::exchange(creating, nullptr)->Attach(window);
    CWnd* const wnd = FromHandle(window);
    if (!wnd) return DefWindowProcW(window, message, wParam, lParam);
    Current current{wnd, message, wParam, lParam};
    // This is the last message of a window. Its handlers still have the handle, then Detach clears
    // it. Nothing uses the object after PostNcDestroy.
    if (message == WM_NCDESTROY) {
        const LRESULT result = wnd->WindowProc(message, wParam, lParam);
        wnd->Detach();
        wnd->PostNcDestroy();
        return result;
    }
    return wnd->WindowProc(message, wParam, lParam);
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_RUN_CALLS) {
        RunCalls();
        return 0;
    }
    const bool isCommand = message == WM_COMMAND && HIWORD(wParam) <= 1; // of a menu, a key or a button
    if (isCommand && InputPause::Includes(window)) return 0;
    if (IsFromControl(message)) {
        const HWND control = Sender(window, message, wParam, lParam);
        // The test for null matters: menu commands have no sender, and ending is null most of the
        // time, so they would be dropped as equal.
        if (control && control == ending) return 0;
        // The handler of the control may delete this object. The check below compares only the
        // pointer and uses this copy of the handle, so it doesn't read the object.
        const HWND self = window;
        if (LRESULT result = 0; Reflect(control, message, wParam, lParam, result)) return result;
        if (FromHandle(self) != this) return 0; // the handler has destroyed this window
    }
    if (const Handler* handler = Find(message, wParam, lParam)) return handler->call(wParam, lParam);
    return Default();
}

// Takes the message from the top of the stack, so a handler can call it without passing the
// message on.
LRESULT CWnd::Default()
{
    const Current& now = *Current::top;
    if (now.wnd != this) return 0; // a reflected message: the parent does the default processing
    if (now.message == WM_QUERYENDSESSION && !UnfinishedWork::MayEndSession(window)) return FALSE;
    // A wParam of 0 means that the session goes on. UnfinishedWork posts the same message when its
    // last job ends, and the reason is then withdrawn here, on the thread of the window.
    if (now.message == WM_ENDSESSION && !now.wParam) UnfinishedWork::StayInSession(window);
    if (oldProcedure)
        return CallWindowProcW(oldProcedure, now.wnd->window, now.message, now.wParam, now.lParam);
    if (now.message == WM_GETFONT) return LRESULT(InheritedFont());
    return DefWindowProcW(now.wnd->window, now.message, now.wParam, now.lParam);
}

HFONT CWnd::InheritedFont() const
{
    // A parent of the plain class asks its own parent in turn, so the question climbs until a
    // window has a font.
    const HFONT parents =
        Style() & WS_CHILD ? HFONT(SendMessageW(GetParent(window), WM_GETFONT, 0, 0)) : nullptr;
    // Scaling 96 yields the DPI value of the window itself: at 144 dpi, 96 * 144 / 96 = 144.
    return parents ? parents : DialogFont(Scale(96));
}

const CWnd::Handler* CWnd::Find(UINT message, WPARAM wParam, LPARAM lParam) const
{
    int id = 0;
    UINT code = 0;
    if (message == WM_COMMAND) {
        id = LOWORD(wParam);
        // In WM_COMMAND, accelerators have a notification code of 1 and menus 0.
        code = lParam ? HIWORD(wParam) : UINT(BN_CLICKED);
    } else if (message == WM_NOTIFY) {
        id = int(reinterpret_cast<const NMHDR*>(lParam)->idFrom);
        code = reinterpret_cast<const NMHDR*>(lParam)->code;
    }
    // Searches from the end, so where ranges overlap, the handler that stands later in the list
    // wins. Messages other than WM_COMMAND and WM_NOTIFY are looked up with id 0 and code 0.
    for (size_t i = handlers.size(); i-- > 0;) {
        const Key& key = handlers[i].key;
        if (key.message == message && id >= key.first && id <= key.last && code == key.code)
            return &handlers[i];
    }
    return nullptr;
}

bool CWnd::Reflect(HWND from, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    CWnd* const control = from && from != window ? FromHandle(from) : nullptr;
    // A control keeps handlers for its own notifications under the message number plus Reflected,
    // with id and code 0.
    const Handler* const handler = control ? control->Find(message + Reflected, 0, 0) : nullptr;
    if (!handler) return false;
    result = handler->call(wParam, lParam);
    // With a result of 0 the message counts as not handled, and the parent's own handlers get it
    // too.
    return result != 0;
}

void CWnd::Calls::Add(std::function<void()> function)
{
    const std::lock_guard guard(lock);
    // Without a window nobody would run the function, so it is dropped. Detach takes the same
    // lock, so the handle can't be cleared between this check and the posting.
    if (!window) return;
    waiting.push_back(std::move(function));
    PostMessageW(window, WM_RUN_CALLS, 0, 0);
}

std::function<void(std::function<void()>)> CWnd::Poster() const
{
    // Captures the shared list and not the object, so the function may be called after the object
    // is gone. It then does nothing.
    return [calls = calls](std::function<void()> function) { calls->Add(std::move(function)); };
}

// Runs one call at a time, because a call may run a message loop that continues with the next ones.
void CWnd::RunCalls()
{
    const std::shared_ptr<Calls> own = calls; // a call may destroy this object
    std::unique_lock lock(own->lock);
    // Runs only as many calls as wait now. Calls that are added meanwhile have posted their own
    // message. The list can run empty earlier, if a nested message loop takes calls or Detach
    // drops them.
    for (size_t due = own->waiting.size(); due > 0 && !own->waiting.empty(); --due) {
        std::function<void()> call = std::move(own->waiting.front());
        own->waiting.pop_front();
        // The call may add another one or destroy the window, and both need the lock.
        lock.unlock();
        // The exchange destroys the function and its captures before the lock is taken again.
        std::exchange(call, nullptr)();
        lock.lock();
    }
}

CString WindowText(HWND window)
{
    std::wstring text(GetWindowTextLengthW(window) + 1, L'\0');
    // The buffer has room for the terminating null. The returned length doesn't include it, so the
    // resize removes it.
    text.resize(GetWindowTextW(window, text.data(), int(text.size())));
    return Narrow(text);
}

void CWnd::SetText(std::string_view text)
{
    SetWindowTextW(window, Wide(text).c_str());
}

void CWnd::SetItemText(int id, std::string_view text)
{
    SetDlgItemTextW(window, id, Wide(text).c_str());
}

CRect CWnd::ClientRect() const
{
    CRect rect;
    GetClientRect(window, &rect);
    return rect;
}

CRect CWnd::WindowRect() const
{
    CRect rect;
    GetWindowRect(window, &rect);
    return rect;
}

CRect CWnd::RectInParent() const
{
    CRect rect = WindowRect();
    // With exactly two points, MapWindowPoints treats them as a rectangle and keeps left and right
    // in order in mirrored windows.
    MapWindowPoints(nullptr, GetParent(window), reinterpret_cast<POINT*>(&rect), 2);
    return rect;
}

void CWnd::Move(const RECT& rect)
{
    MoveWindow(window, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, TRUE);
}

void CWnd::ChangeStyle(DWORD remove, DWORD add)
{
    // Removes first and adds afterwards, so a bit in both arguments ends up set.
    SetWindowLongPtrW(window, GWL_STYLE, LONG_PTR((Style() & ~remove) | add));
}

int CWnd::Scale(int pixels) const
{
    // At 144 dpi, 10 becomes 15. Without a window the value stays as it is.
    return MulDiv(pixels, window ? int(GetDpiForWindow(window)) : 96, 96);
}

bool CWnd::IsDrag(CPoint way) const
{
    // One direction is enough, but the limit itself is not yet a drag: with a scaled limit of 4, a
    // way of 4 is none and 5 is one.
    return std::abs(way.x) > Scale(GetSystemMetrics(SM_CXDRAG)) ||
           std::abs(way.y) > Scale(GetSystemMetrics(SM_CYDRAG));
}
