// Stands in for the recorder: it waits for the file result.txt beside it and hands back what stands there.
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    SharedBlock block;
    const CString result = GetModuleFolder() + "\\result.txt";
    if (!block.Open() || !block.TakeEditorWindow() || !WaitForFile(result)) return 1;
    return block.HandOver(ReadTextFile(result)) ? 0 : 1;
}
