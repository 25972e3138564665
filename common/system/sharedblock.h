// The shared memory through which the two programs communicate. The editor creates it and the recorder opens
// it. It holds the editor's window while the recorder starts, and the path of the new recording when it ends.
#pragma once

#include <memory>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

class SharedBlock
{
public:
    // Called by the editor: creates the shared memory and clears it.
    bool Create();
    // Called by the recorder: returns false if no editor has created the shared memory.
    bool Open();
    bool IsOpen() const { return bytes != nullptr; }

    void SetEditorWindow(HWND window);
    // Returns the window that waits for a recording, but only once. Returns null if there is none.
    HWND TakeEditorWindow();

    // Returns false if the path is too long. Nothing is handed over then.
    bool HandOver(std::string_view recording);
    // Returns the recording that was handed over, but only once.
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

// Returns true for the first process that uses this name. The name is taken until `mark` is destroyed.
bool IsFirstInstance(const wchar_t* name, CHandle& mark);
