#include "framework/typednumber.h"

CString PlainNumber(std::string_view typed)
{
    // Consecutive characters, as their first bytes and the range of the last one, and what the first one
    // means.
    static constexpr struct
    {
        std::string_view lead;
        unsigned char first, last;
        char plain;
    } rows[] = {{"\xEF\xBC", 0x81, 0xBF, '!'},  // full-width forms
                {"\xD9", 0xA0, 0xA9, '0'},      // Arabic digits
                {"\xD9", 0xAB, 0xAB, '.'},      // their decimal separator
                {"\xDB", 0xB0, 0xB9, '0'},      // Persian digits
                {"\xE0\xB9", 0x90, 0x99, '0'},  // Thai digits
                {"\xE0\xA5", 0xA6, 0xAF, '0'}}; // Hindi digits
    CString plain;
    while (!typed.empty()) {
        size_t length = 1;
        char next = typed[0];
        for (const auto& [lead, first, last, start] : rows) {
            const bool isInRow = typed.starts_with(lead) && typed.size() > lead.size();
            const unsigned char end = isInRow ? typed[lead.size()] : 0;
            if (end < first || end > last) continue;
            next = char(start + end - first);
            length = lead.size() + 1;
        }
        plain += next == ',' ? '.' : next;
        typed.remove_prefix(length);
    }
    return plain;
}
