// Replaces the recorder: waits until there is a file result.txt in its folder, and returns its content to the
// editor.
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"
#include "spare/common/process.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    SharedBlock block;
    const CString result = GetModuleFolder() + "\\result.txt";
    if (!block.Open() || !block.TakeEditorWindow() || !WaitForFile(result)) return 1;
    return block.HandOver(ReadTextFile(result)) ? 0 : 1;
}
