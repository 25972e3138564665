// Owners of Windows' handles. Each releases its handle when it is destroyed.
#pragma once

#include <windows.h>
#include <utility>

// The release function is part of the type, so an owner stores nothing but the handle. Declaring
// the move operations removes the copying ones, so two owners can't come to release the same
// handle by a copy.
template<class Handle, auto Release>
class Owner
{
public:
    Owner() = default;
    explicit Owner(Handle handle) : handle(handle) {}
    Owner(Owner&& other) noexcept : handle(other.Detach()) {}
    Owner& operator=(Owner&& other) noexcept
    {
        // Detach empties the other owner first. If both are the same object, Reset finds no old
        // handle and puts the detached one back.
        Reset(other.Detach());
        return *this;
    }
    ~Owner() { Reset(); }

    operator Handle() const { return handle; }
    explicit operator bool() const { return handle != Handle{}; }
    [[nodiscard]] Handle Detach() { return std::exchange(handle, Handle{}); }
    void Reset(Handle next = {})
    {
        // The member already has its new value when the old handle is released. Passing the handle
        // that is already held releases nothing.
        if (Handle old = std::exchange(handle, next); old != Handle{} && old != next) Release(old);
    }

private:
    Handle handle{};
};

inline void ReleaseGdiObject(HGDIOBJ object)
{
    DeleteObject(object);
}
// Accepts INVALID_HANDLE_VALUE, which CreateFile returns where other functions return null.
inline void ReleaseHandle(HANDLE handle)
{
    if (handle != INVALID_HANDLE_VALUE) CloseHandle(handle);
}

using CBitmap = Owner<HBITMAP, ReleaseGdiObject>;
using CBrush = Owner<HBRUSH, ReleaseGdiObject>;
using CPen = Owner<HPEN, ReleaseGdiObject>;
using CRgn = Owner<HRGN, ReleaseGdiObject>;
using CIcon = Owner<HICON, DestroyIcon>;
using CMenuHandle = Owner<HMENU, DestroyMenu>;
using CHandle = Owner<HANDLE, ReleaseHandle>;
