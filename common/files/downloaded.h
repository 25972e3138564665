// Files that somebody has sent, and the computers to which their content leads.
#pragma once

#include "framework/text.h"

// Browsers, mail programs and Explorer mark such files. Copies on a USB stick may lose the mark.
bool IsDownloaded(std::string_view path);
// Gives the mark of the first file to the second one, if there is one.
void CopyDownloadMark(std::string_view from, std::string_view to);

// Returns "\\server" in lower case for a path in a shared folder. A name of a device ends with '?' or '.',
// and may lead to any computer.
CString ServerOf(std::string_view path);

// Returns the same, or the whole path if it begins with the name of a device. Two paths with the same result
// lead to the same computer.
CString ComputerOf(const CString& path);

// Returns whether Windows would contact another computer to find a file. It then tells that computer the
// user's name, and enough to guess the password. The server of the given folder doesn't count.
bool IsOnOtherComputer(std::string_view path, std::string_view folder);
