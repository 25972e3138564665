// Stands in for an outside tool that turns an MP3 file into a WAV file.
#include "common/system/process.h"
#include "tests/support/media.h"

int main()
{
    const CStringArray arguments = ProgramArguments();
    if (arguments.size() != 6 || arguments[0] != "--decode" || arguments[1] != "-f") return 1;
    return RunFFmpeg("-i \"" + arguments[4] + "\" \"" + arguments[5] + "\"");
}
