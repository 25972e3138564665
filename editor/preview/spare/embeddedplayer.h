// Plays a file in a window through an outside player library, ffplay20.dll, and the SDL.dll beside it.
// Neither is shipped, and nothing in the editor makes such a player. Without the library, or without the
// function that a call needs, the result is empty or false.
#pragma once

#include <optional>

#include "common/drawing/imagefiles.h"

class EmbeddedPlayer
{
public:
    // An empty folder is the product's. The libraries stay loaded.
    static bool Initialize(const CString& folder = {});
    static const char* GetVersion() { return "6.4.0.1"; }

    // Each gives what the library says of the start.
    std::optional<int> Start(const CStringArray& arguments, HWND window, const CString& folder = {});
    std::optional<int> StartFile(const CString& file, HWND window);

    // One of the library's functions by its name, such as Call("Seek", {0, 5000, 0, false}). The player's
    // handle is added. The result has as many bits as that function's; empty too for the wrong number of
    // arguments.
    std::optional<intptr_t> Call(const CString& name, std::vector<intptr_t> arguments = {}) const;
    std::optional<intptr_t> Get(const CString& setting) const { return Call("Get" + setting); }
    bool Set(const CString& setting, intptr_t value) const
    {
        return Call("Set" + setting, {value}).has_value();
    }
    std::optional<float> GetAspectRatio() const;
    bool SetAspectRatio(float ratio) const;
    int LocateAt(int first, int second) const; // -1 without a player
    static bool Quit();

    bool SaveSnapshotBmp(const CString& path) const { return SaveSnapshot("image/bmp", path); }
    bool SaveSnapshotJpeg(const CString& path) const { return SaveSnapshot("image/jpg", path); }
    static bool SaveBitmapBmp(HBITMAP bitmap, const CString& path)
    {
        return SaveBitmapHandleAsType(bitmap, nullptr, path, "image/bmp");
    }
    static bool SaveBitmapJpeg(HBITMAP bitmap, const CString& path)
    {
        return SaveBitmapHandleAsType(bitmap, nullptr, path, "image/jpg");
    }
    // Stretched to the place.
    static bool DrawBitmap(HBITMAP bitmap, HDC dc, const CRect& place);

private:
    bool SaveSnapshot(const char* type, const CString& path) const;

    int handle = -1;
};

// The version of the library's interface that the player is made for.
struct EmbeddedPlayerInfo
{
    static const char* GetVersion() { return "1.2.0.1"; }
};

// The options stand before the size and the file on the library's command line.
std::optional<int> PlayFileInWindow(const CString& file, HWND window, CStringArray options,
                                    const CRect& place, EmbeddedPlayer& player);
std::optional<int> PlayFileWithOptions(const CString& file, HWND window, const CString& options,
                                       const CRect& place, EmbeddedPlayer& player);
