// The block of memory through which the two programs meet: the editor makes it, the recorder only opens it.
// It holds the editor's window while the recorder starts, and the new recording's path when it ends.
#pragma once

#include <memory>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

class SharedBlock
{
public:
    // The editor's way in: makes the block and clears it.
    bool Create();
    // The recorder's way in: false when no editor holds the block.
    bool Open();
    bool IsOpen() const { return bytes != nullptr; }

    void SetEditorWindow(HWND window);
    // The window that waits for a recording, at most once. Null when there is none, or a recording instead.
    HWND TakeEditorWindow();

    // False when the path does not fit; nothing is handed over then.
    bool HandOver(std::string_view recording);
    // What was handed over, at most once.
    std::optional<CString> TakeRecording();

private:
    struct Unmap
    {
        void operator()(void* view) const { UnmapViewOfFile(view); }
    };
    bool Map(HANDLE newMapping);

    CHandle mapping;
    std::unique_ptr<char, Unmap> bytes;
};

// True for the first process that asks with this name; the name is taken until `mark` goes.
bool IsFirstInstance(const wchar_t* name, CHandle& mark);
