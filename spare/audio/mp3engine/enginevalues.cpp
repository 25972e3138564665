/*
 * Turns the text of an option's value into a number, and ends the call with an EngineError if the
 * text doesn't fit. The small parsers get a string_view by reference and cut off what they have
 * read, so each one continues where the last one stopped. Times are added up as whole numbers in
 * units of EngineSecond, while decibels and hertz share a reader for a number with an optional
 * unit.
 */
#include "spare/audio/mp3engine/enginevalues.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <optional>
#include <string_view>

namespace {

void SkipBlanks(std::string_view& text)
{
    while (!text.empty() && std::isspace(uint8_t(text[0]))) text.remove_prefix(1);
}

// Skips the word in upper or lower case, and the spaces after it.
void SkipWord(std::string_view& text, std::string_view word)
{
    // Only the text is converted, so the word must be given in lower case.
    const auto isSame = [](char one, char other) { return std::tolower(uint8_t(one)) == other; };
    if (text.size() >= word.size() && std::ranges::equal(text.substr(0, word.size()), word, isSame))
        text.remove_prefix(word.size());
    SkipBlanks(text);
}

// Reads a number with a unit. Both are optional.
double ParseUnit(const CString& text, std::initializer_list<std::pair<std::string_view, double>> units,
                 const char* fault)
{
    char* end = nullptr;
    double value = std::strtod(text.c_str(), &end);
    std::string_view rest = end;
    const bool hasNumber = end != text.c_str();
    // Without these blanks, a shorter rest in the loop below can only mean that the unit was
    // found.
    SkipBlanks(rest);
    // Each unit is tried once, in the order of the list. "44.1 kHz" becomes 44.1 * 1000 by "k",
    // then "hz" multiplies it by 1.
    for (const auto& [unit, factor] : units) {
        const size_t before = rest.size();
        SkipWord(rest, unit);
        if (rest.size() != before) value *= factor;
    }
    if (!hasNumber || !rest.empty()) EngineDie(Format(fault, text.c_str()));
    return value;
}

// A term of this length has 3.528e17 units, which fits into 64 bits.
constexpr int64_t mostSeconds = 1'000'000'000;

std::optional<int64_t> ParseDigits(std::string_view& text)
{
    const size_t before = text.size();
    int64_t number = 0;
    // The limit keeps long numbers from overflowing, yet all digits are consumed. One above
    // mostSeconds is enough for ParseTerm to reject the seconds.
    for (; !text.empty() && std::isdigit(uint8_t(text[0])); text.remove_prefix(1))
        number = std::min(number * 10 + text[0] - '0', mostSeconds + 1);
    return text.size() == before ? std::nullopt : std::optional(number);
}

// "1:30.5" gives 1 * 60 + 30 = 90 seconds plus 5 tenths, and "3/4" gives 264600000 units.
std::optional<EngineTime> ParseTerm(std::string_view& text)
{
    int64_t seconds = 0;
    bool hasNumber = false;
    while (const auto number = ParseDigits(text)) {
        seconds = seconds * 60 + *number;
        hasNumber = true;
        if (seconds > mostSeconds) return std::nullopt;
        if (!text.starts_with(':')) break;
        text.remove_prefix(1);
    }
    EngineTime time = seconds * EngineSecond;
    if (text.starts_with('/')) {
        text.remove_prefix(1);
        const auto divisor = ParseDigits(text);
        if (!divisor || !*divisor) return std::nullopt;
        time /= *divisor;
    } else if (text.starts_with('.') || text.starts_with(',')) {
        text.remove_prefix(1);
        // The unit reaches 0 after eight digits. Further digits are read but add nothing.
        for (EngineTime unit = EngineSecond / 10; !text.empty() && std::isdigit(uint8_t(text[0]));
             unit /= 10) {
            time += unit * (text[0] - '0');
            text.remove_prefix(1);
            hasNumber = true;
        }
    }
    return hasNumber ? std::optional(time) : std::nullopt;
}

std::optional<EngineTime> ParseTime(std::string_view text)
{
    EngineTime time = 0;
    SkipBlanks(text);
    // The first term needs no sign, the others do. Blanks may stand before a sign but not after
    // it, so "1:30 -5" is 85 seconds and "1:30 - 5" is invalid. The loop runs at least once, which
    // rejects an empty text.
    for (bool isFirst = true; isFirst || !text.empty(); isFirst = false) {
        const bool isNegative = text.starts_with('-');
        if (isNegative || text.starts_with('+'))
            text.remove_prefix(1);
        else if (!isFirst)
            return std::nullopt;
        const auto term = ParseTerm(text);
        if (!term) return std::nullopt;
        time += isNegative ? -*term : *term;
        SkipBlanks(text);
    }
    return time;
}

} // namespace

void EngineDie(CString message)
{
    throw EngineError(std::move(message));
}

EngineTime ParseTimeOption(const CString& text, bool mustBePositive, const char* description)
{
    const auto time = ParseTime(text);
    if (!time) EngineDie(Format("invalid %s specification \"%s\"", description, text.c_str()));
    if (mustBePositive && *time <= 0) EngineDie(Format("%s must be positive", description));
    return *time;
}

double ParseDecibels(const CString& text)
{
    const double value = ParseUnit(text, {{"db", 1}}, "invalid decibel specification \"%s\"");
    // Written as a negation because strtod also accepts "nan", for which both comparisons are
    // false.
    if (!(value >= LeastDecibels && value <= MostDecibels))
        EngineDie(Format("decibel value must be in the range %+d to %+d dB", int(LeastDecibels),
                         int(MostDecibels)));
    return value;
}

int ParseHertz(const CString& text)
{
    constexpr int least = 1000, most = 65535;
    const double value = ParseUnit(text, {{"k", 1000}, {"hz", 1}}, "invalid hertz specification \"%s\"");
    // Checked before the conversion, since a double outside the range of int must not be
    // converted. Rounding is included, so 999.5 passes as 1000.
    if (!(value + 0.5 >= least && value + 0.5 < most + 1))
        EngineDie(Format("hertz value must be in the range %d to %d Hz", least, most));
    return int(value + 0.5);
}
