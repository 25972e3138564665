// Plays a file in a window with an external player library, ffplay20.dll, which needs SDL.dll. Neither is
// shipped, and the editor never uses this class. The functions return nothing or false if the library or the
// needed function is missing.
#pragma once

#include <optional>

#include "common/drawing/imagefiles.h"
#include "spare/common/images.h"

class EmbeddedPlayer
{
public:
    // The default folder is that of the program. The libraries stay loaded.
    static bool Initialize(const CString& folder = {});
    static const char* GetVersion() { return "6.4.0.1"; }

    // Both return the result of the library.
    std::optional<int> Start(const CStringArray& arguments, HWND window, const CString& folder = {});
    std::optional<int> StartFile(const CString& file, HWND window);

    // Calls a function of the library by its name, for example Call("Seek", {0, 5000, 0, false}). The handle
    // of the player is added. The result has the size of the function's result. Returns nothing for a wrong
    // number of arguments.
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
    // Scales the bitmap to the place.
    static bool DrawBitmap(HBITMAP bitmap, HDC dc, const CRect& place);

private:
    bool SaveSnapshot(const char* type, const CString& path) const;

    int handle = -1;
};

// The version of the library's interface that this class supports.
struct EmbeddedPlayerInfo
{
    static const char* GetVersion() { return "1.2.0.1"; }
};

// In the library's command line, the options come before the size and the file.
std::optional<int> PlayFileInWindow(const CString& file, HWND window, CStringArray options,
                                    const CRect& place, EmbeddedPlayer& player);
std::optional<int> PlayFileWithOptions(const CString& file, HWND window, const CString& options,
                                       const CRect& place, EmbeddedPlayer& player);
