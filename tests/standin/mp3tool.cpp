// Replaces an external program that converts an MP3 file to a WAV file.
#include "common/system/process.h"
#include "tests/support/media.h"

int main()
{
    const CStringArray arguments = ProgramArguments();
    if (arguments.size() != 6 || arguments[0] != "--decode" || arguments[1] != "-f") return 1;
    return RunFFmpeg("-i \"" + arguments[4] + "\" \"" + arguments[5] + "\"");
}
