// Reads and writes XML files.
#pragma once

#include <pugixml.hpp>
#include <sstream>

#include "framework/file.h"

// A file that can't be read counts as empty. Pugixml finds no root element in it, so the result is
// false, as for invalid XML.
inline bool LoadXml(pugi::xml_document& document, const CString& path)
{
    const CString bytes = ReadWholeFile(path).value_or("");
    return document.load_buffer(bytes.data(), bytes.size());
}

// Writes UTF-8.
[[nodiscard]] inline bool SaveXml(const pugi::xml_document& document, const CString& path)
{
    std::ostringstream text;
    document.save(text, "  ");
    return ReplaceWholeFile(path, text.str());
}
