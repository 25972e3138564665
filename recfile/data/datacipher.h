// The cipher of data files and of protected recordings: AES-256 in CBC mode, by Windows. It keeps people from
// editing the product's files by accident and our programs from playing a recording, and is worth no more.
#pragma once

#include <optional>

#include "framework/text.h"

namespace DataCipher {

// The key text is cut or filled with zeros to 32 bytes, the data are filled with zeros to whole 16 bytes.
// Nothing when Windows fails.
std::optional<CString> EncipherBuffer(std::string_view keyText, std::string_view data);
std::optional<CString> DecipherBuffer(std::string_view keyText, std::string_view data);

// A data file as the product holds it, and its content again. What is not packed is its own content.
std::optional<CString> PackDataFile(std::string_view content);
std::optional<CString> UnpackDataFile(std::string_view file);

} // namespace DataCipher
