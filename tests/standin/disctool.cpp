// Replaces the tools that create DVDs. A copy of it has the name of each tool. A test can write one of these
// orders to the file "orders" in the parent folder:
//   real          runs Debian's tool outside Wine
//   fail NAME     the tool with this name writes a part of its output and fails
//   hang NAME     the same, but it doesn't end
// Without an order, it writes a small output after a short time. Its start and end are written to the file
// "journal" in that folder.
#include <algorithm>
#include <cstdio>
#include <regex>
#include <tuple>

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "spare/common/textfile.h"
#include "tests/support/outside.h"

namespace {

CString Replaced(CString text, std::string_view what, std::string_view by)
{
    for (size_t at = 0; (at = text.find(what, at)) != CString::npos; at += by.size())
        text.replace(at, what.size(), by);
    return text;
}

CString WithUnixPaths(const CString& xml)
{
    CString text = ReadTextFile(xml), converted;
    for (std::smatch path; std::regex_search(text, path, std::regex(R"([A-Z]:\\[^"]*)"));
         text = path.suffix())
        converted +=
            path.prefix().str() + Replaced(UnixPath(Replaced(path.str(), "&amp;", "&")), "&", "&amp;");
    std::ignore = WriteTextToFile(xml + ".unix", converted + text);
    return xml + ".unix";
}

int RunReal(const CString& name, const CStringArray& arguments)
{
    CStringArray command{name == "mkisofs" ? "genisoimage" : name == "Spumux" ? "spumux" : name};
    for (const CString& argument : arguments)
        command.push_back(argument.ends_with(".dat") || argument.ends_with(".xml") ? WithUnixPaths(argument)
                                                                                   : argument);
    return RunOutside(command, {GetStdHandle(STD_INPUT_HANDLE), GetStdHandle(STD_OUTPUT_HANDLE),
                                GetStdHandle(STD_ERROR_HANDLE)});
}

int Pretend(const CString& name, const CStringArray& arguments, const CString& orders)
{
    const auto output = std::ranges::find(arguments, "-o");
    if (output != arguments.end())
        std::ignore = WriteTextToFile(output[1] + (name == "dvdauthor" ? "\\title" : ""), name);
    if (orders == "fail " + name) {
        std::fputs("working\r\nNo room is left.\r\n", stderr);
        return 3;
    }
    Sleep(orders == "hang " + name ? 600'000 : 200);
    // Fails if the input was deleted too early.
    std::smatch video;
    const CString xml = ReadTextFile(arguments.back());
    const bool hasVideo =
        name == "dvdauthor" && std::regex_search(xml, video, std::regex(R"-(file="([^"]*)")-"));
    return FileExists(hasVideo ? Replaced(video.str(1), "&amp;", "&") : arguments.back()) ? 0 : 1;
}

} // namespace

int main()
{
    const CString name = GetModuleTitle(), above = GetFolderOfPath(GetModuleFolder());
    const CString orders = ReadTextFile(above + "\\orders");
    const CStringArray arguments = ProgramArguments();
    CString line = name;
    for (const CString& argument : arguments) line += "|" + argument;
    std::ignore = AppendTextToFile(above + "\\journal", line + "\n");
    const int code = orders == "real" ? RunReal(name, arguments) : Pretend(name, arguments, orders);
    std::ignore = AppendTextToFile(above + "\\journal", Format("ended with %d\n", code));
    return code;
}
