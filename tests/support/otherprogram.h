// Another program that has files open, as on a user's computer. It ends with this object.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

// What other programs allow meanwhile: to read ("r"), write ("w") and delete ("d") the file.
namespace Sharing {
constexpr char Explorer[] = "rwd", Scanner[] = "rwd", Player[] = "r", CloudFolder[] = "rw", Nothing[] = "-";
}

class OtherProgram
{
public:
    // Holds the file for this time, or as long as the object exists.
    static OtherProgram Holding(const CString& file, const char* sharing, int milliseconds = 0);
    // Holds each file that appears in the folder for this time.
    static OtherProgram Scanning(const CString& folder, const char* sharing, int milliseconds);

    OtherProgram(OtherProgram&&) = default;
    ~OtherProgram() { End(); }
    void End();

private:
    explicit OtherProgram(CStringArray arguments, size_t eventAt);

    CHandle process;
};
