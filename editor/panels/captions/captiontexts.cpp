/*
 * Turns text into captions and captions back into text. The readers for plain lines, SubRip and
 * SUB split the text with Lines, look for times and hand the raw words to Add, while SAMI is first
 * taken apart tag by tag into paragraphs. Add is the one place where a caption is put into a
 * result, so its rules for unusable durations and blank texts hold in all formats. Times are in
 * milliseconds, and -1 stands for no valid time. The functions share nothing but constants.
 */
#include "editor/panels/captions/captiontexts.h"

#include <charconv>
#include <set>

#include "common/text/strings.h"
#include "common/text/time.h"
#include "editor/dialogs/captions/captiontiming.h"

namespace {

// Also replaces a duration that is zero or negative, see Add.
constexpr int64_t UsualDurationMs = 4000;
constexpr size_t Nowhere = CString::npos;

// Splits at all kinds of line endings and trims the lines.
CStringArray Lines(std::string_view text)
{
    CStringArray lines;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        lines.push_back(Trim(text.substr(start, end - start)));
        // "\r\r\n" counts as one line ending. Without a "\n" after them, each "\r" ends a line of
        // its own, so just one is skipped.
        start = text.find_first_not_of('\r', end);
        start = start < text.size() && text[start] == '\n' ? start + 1 : end + 1;
    }
    return lines;
}

// Joins the lines that aren't empty.
CString JoinLines(std::string_view text, std::string_view between)
{
    CString joined;
    for (const CString& line : Lines(text))
        if (!line.empty()) joined.append(joined.empty() ? "" : between).append(line);
    return joined;
}

// Changes ASCII letters only, so the bytes of UTF-8 characters stay as they are.
CString Lower(std::string_view text)
{
    CString lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

// The caption comes in as a copy of the model, which supplies everything but the times and the
// text. A reader may pass the difference of two times unchecked: if the end was invalid (-1) and
// the start is 5000, the duration is -5001 and becomes the usual one. Words without any visible
// line add nothing.
void Add(Captions& captions, CaptionItem caption, int64_t startMs, int64_t durationMs, std::string_view text)
{
    caption.startMs = startMs;
    caption.durationMs = durationMs > 0 ? durationMs : UsualDurationMs;
    caption.style.text = JoinLines(text, "\r\n");
    if (!caption.style.text.empty()) captions.push_back(std::move(caption));
}

// Returns "font" for "<Font color=red>" and for "</font>".
CString TagName(std::string_view tag)
{
    tag.remove_prefix(tag.starts_with("</") ? 2 : 1);
    return Lower(tag.substr(0, tag.find_first_of(" \t\r\n/>")));
}

// Returns the tag at the start of the text, or an empty one.
std::string_view LeadingTag(std::string_view text)
{
    // A second "<" before the next ">" means that the first one is plain text: "<3 <b>" has no
    // leading tag, but after "<3 " has been taken, "<b>" is one.
    const size_t end = text.starts_with('<') ? text.find_first_of("<>", 1) : Nowhere;
    return end != Nowhere && text[end] == '>' ? text.substr(0, end + 1) : "";
}

// SubRip.

// Returns -1 if it isn't a time.
int64_t SubRipTime(std::string_view text)
{
    CString time = Trim(text);
    // Cuts off what follows the time, such as coordinates: "00:00:04,000 X1:100" becomes
    // "00:00:04,000".
    time.resize(std::min(time.find_first_not_of("0123456789:,."), time.size()));
    if (time.find(':') == Nowhere) return -1;
    std::ranges::replace(time, ',', '.');
    return CaptionMs(ParseDuration(time));
}

// Returns -1 if the line doesn't have the form "start --> end".
int64_t StartOfBlock(std::string_view line)
{
    const size_t arrow = line.find("-->");
    return arrow == Nowhere ? -1 : SubRipTime(line.substr(0, arrow));
}

// Removes tags, because a caption has only one style. Other angle brackets are part of the text.
CString WithoutFormatting(std::string_view text)
{
    const CString formatting[]{"b", "i", "u", "s", "font"};
    CString plain;
    while (!text.empty()) {
        const std::string_view tag = LeadingTag(text);
        const bool formats = !tag.empty() && FindStringInArray(formatting, TagName(tag)) >= 0;
        if (!formats) plain += text[0];
        // Always removes at least one character, so the loop ends. "a <i>b</i> <c>" becomes "a b
        // <c>".
        text.remove_prefix(formats ? tag.size() : 1);
    }
    return plain;
}

// The time must not be negative. 3,723,004 ms become "01:02:03,004".
CString SubRipClock(int64_t ms)
{
    return Format("%02d:%02d:%02d,%03d", int(ms / 3'600'000), int(ms / 60'000 % 60), int(ms / 1000 % 60),
                  int(ms % 1000));
}

// SUB.

// Takes a frame such as "{25}" from the start of the line. Returns -1 if there is none.
int TakeFrame(std::string_view& line)
{
    const size_t end = line.starts_with('{') ? line.find('}') : Nowhere;
    if (end == Nowhere) return -1;
    int frame = -1;
    const char* const digits = line.data() + 1;
    // The number must fill the braces, so "{y:i}" is refused and the line keeps it for
    // WithoutCodes. A number too large for an int is taken from the line but still returns -1, as
    // from_chars then leaves the frame unchanged.
    if (std::from_chars(digits, line.data() + end, frame).ptr != line.data() + end) return -1;
    line.remove_prefix(end + 1);
    return frame;
}

// Removes codes such as "{y:i}", which makes a text italic.
CString WithoutCodes(std::string_view text)
{
    CString plain;
    while (!text.empty()) {
        // A code has one character before its colon: "{y:i}Hi" becomes "Hi", but "{yes:i}" stays,
        // and so does a "{" that is never closed.
        const bool mayBeCode = text.size() > 2 && text[0] == '{' && text[2] == ':';
        const size_t end = mayBeCode ? text.find('}') : Nowhere;
        if (end == Nowhere) plain += text[0];
        text.remove_prefix(end == Nowhere ? 1 : end + 1);
    }
    return plain;
}

// Returns whether the line has the form "0:00:01.50,0:00:04.00".
bool HasSubTimes(std::string_view line)
{
    return line.find_first_not_of("0123456789:.,") == Nowhere && std::ranges::count(line, ':') == 4 &&
           std::ranges::count(line, ',') == 1;
}

CString WithLineBreaks(std::string_view text, std::string_view mark)
{
    // "Hi|there" becomes "Hi\nthere\n". The "\n" at the end does no harm, because Add drops empty
    // lines.
    CString lines;
    for (const CString& line : SplitString(text, mark)) lines += line + '\n';
    return lines;
}

// SAMI.

struct Paragraph
{
    // Paragraphs of different languages can share one start time. The language is the class of the
    // P tag in lower case, and stays empty if there is none.
    int64_t startMs;
    CString language, text;
};

// Returns the value in lower case without quotes, or an empty string if the tag doesn't have the attribute.
CString Attribute(std::string_view tag, std::string_view name)
{
    // The name must be given in lower case, as it is compared with the lowered tag. For "<SYNC
    // Start=1000>" and "start" the result is "1000". An empty value such as class="" gives an
    // empty string, because the search then stops at the ">".
    const CString lower = Lower(tag);
    const size_t at = lower.find(name);
    if (at == Nowhere) return {};
    const size_t start = lower.find_first_not_of(" =\"'", at + name.size()); // finds at least the ">"
    return lower.substr(start, lower.find_first_of(" \t\r\n\"'>", start) - start);
}

// The names of the characters from 160 to 255.
constexpr std::string_view LatinNames[]{
    "nbsp",   "iexcl",  "cent",   "pound",  "curren", "yen",    "brvbar", "sect",   "uml",    "copy",
    "ordf",   "laquo",  "not",    "shy",    "reg",    "macr",   "deg",    "plusmn", "sup2",   "sup3",
    "acute",  "micro",  "para",   "middot", "cedil",  "sup1",   "ordm",   "raquo",  "frac14", "frac12",
    "frac34", "iquest", "Agrave", "Aacute", "Acirc",  "Atilde", "Auml",   "Aring",  "AElig",  "Ccedil",
    "Egrave", "Eacute", "Ecirc",  "Euml",   "Igrave", "Iacute", "Icirc",  "Iuml",   "ETH",    "Ntilde",
    "Ograve", "Oacute", "Ocirc",  "Otilde", "Ouml",   "times",  "Oslash", "Ugrave", "Uacute", "Ucirc",
    "Uuml",   "Yacute", "THORN",  "szlig",  "agrave", "aacute", "acirc",  "atilde", "auml",   "aring",
    "aelig",  "ccedil", "egrave", "eacute", "ecirc",  "euml",   "igrave", "iacute", "icirc",  "iuml",
    "eth",    "ntilde", "ograve", "oacute", "ocirc",  "otilde", "ouml",   "divide", "oslash", "ugrave",
    "uacute", "ucirc",  "uuml",   "yacute", "thorn",  "yuml"};
// These lie outside the range of LatinNames, so they need their numbers. Upper and lower case
// differ in both tables.
constexpr std::pair<std::string_view, char32_t> OtherNames[]{
    {"amp", '&'},       {"lt", '<'},        {"gt", '>'},       {"quot", '"'},     {"apos", '\''},
    {"OElig", 0x152},   {"oelig", 0x153},   {"Scaron", 0x160}, {"scaron", 0x161}, {"Yuml", 0x178},
    {"ndash", 0x2013},  {"mdash", 0x2014},  {"lsquo", 0x2018}, {"rsquo", 0x2019}, {"sbquo", 0x201A},
    {"ldquo", 0x201C},  {"rdquo", 0x201D},  {"bdquo", 0x201E}, {"bull", 0x2022},  {"hellip", 0x2026},
    {"lsaquo", 0x2039}, {"rsaquo", 0x203A}, {"euro", 0x20AC},  {"trade", 0x2122}};

// The characters 128 to 159 of Western European Windows, which older files mean by these numbers.
constexpr char32_t WindowsCharacters[]{0x20AC, 0,      0x201A, 0x192,  0x201E, 0x2026, 0x2020, 0x2021,
                                       0x2C6,  0x2030, 0x160,  0x2039, 0x152,  0,      0x17D,  0,
                                       0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                       0x2DC,  0x2122, 0x161,  0x203A, 0x153,  0,      0x17E,  0x178};

// Returns 0 for an unknown entity. The name has neither "&" nor ";".
char32_t CharacterOfEntity(std::string_view name)
{
    if (name.starts_with('#')) {
        const bool isHex = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
        const char* const end = name.data() + name.size();
        unsigned number = 0;
        const auto read = std::from_chars(name.data() + (isHex ? 2 : 1), end, number, isHex ? 16 : 10);
        // 150 becomes entry 22, the dash 0x2013. The zeros in the table are numbers without a
        // character, which the next line refuses.
        if (number >= 128 && number < 160) number = WindowsCharacters[number - 128];
        // Keeps out control characters, surrogates and numbers beyond Unicode, so Utf8 gets
        // nothing that it can't encode.
        const bool isText = number >= ' ' && number <= 0x10FFFF && (number < 0xD800 || number > 0xDFFF);
        return read.ptr == end && isText ? number : 0;
    }
    // The position gives the character: "eacute" is entry 73, and 160 + 73 is 233, or 0xE9. An
    // entry added or moved in the table would shift all those after it.
    if (const auto latin = std::ranges::find(LatinNames, name); latin != std::end(LatinNames))
        return char32_t(0xA0 + (latin - LatinNames));
    const auto other = std::ranges::find(OtherNames, name, &std::pair<std::string_view, char32_t>::first);
    return other == std::end(OtherNames) ? 0 : other->second;
}

CString Utf8(char32_t character)
{
    // Splits off six bits at a time from the end, until the rest fits into the first byte beside
    // its length mark. 0x20AC gives 0xAC, then 0x82, and leaves 2. With two bytes present the mark
    // is 0xE0, so the result is E2 82 AC.
    if (character < 0x80) return CString(1, char(character));
    CString bytes;
    for (; character >= (0x40u >> bytes.size()); character >>= 6)
        bytes.insert(bytes.begin(), char(0x80 | (character & 0x3F)));
    return char((0xFF80 >> bytes.size()) | character) + bytes;
}

// Appends the first character or entity and returns its length. Several spaces become one.
size_t TakeCharacter(std::string_view text, CString& to)
{
    // Counts the "&" and the ";", so the longest numbers, "&#1114111;" and "&#x10FFFF;", just fit.
    // The limit also keeps a lone "&" from pairing with a distant semicolon.
    constexpr size_t longestEntity = 10;
    size_t length = 1;
    CString character(1, text[0]);
    if (text[0] == '&') {
        const size_t end = text.substr(0, longestEntity).find(';');
        if (const char32_t meant = end == Nowhere ? 0 : CharacterOfEntity(text.substr(1, end - 1))) {
            character = meant == 0xA0 ? " " : Utf8(meant);
            length = end + 1;
        } else if (text.starts_with("&nbsp")) { // often without its semicolon
            character = " ";
            length = 5;
        }
    } else if (text[0] == '\r' || text[0] == '\n' || text[0] == '\t') {
        character = " ";
    }
    // The length is returned even if the space is dropped, so the caller moves on in any case. An
    // unknown entity stays as text, beginning with its "&".
    if (character != " " || !to.ends_with(' ')) to += character;
    return length;
}

// Each SYNC tag starts at least one paragraph. Closing tags are often missing.
std::vector<Paragraph> Paragraphs(std::string_view text)
{
    // Walks through the text once. While inSync is true, found has at least one element, as both
    // change together; found.back() relies on this. What comes before the first valid SYNC, such
    // as a title or style sheet, is skipped character by character.
    std::vector<Paragraph> found;
    bool inSync = false;
    while (!text.empty()) {
        const std::string_view tag = LeadingTag(text);
        if (tag.empty()) {
            if (text.starts_with('<') && text.find_first_of("<>", 1) == Nowhere) break; // incomplete tag
            text.remove_prefix(inSync ? TakeCharacter(text, found.back().text) : 1);
            continue;
        }
        text.remove_prefix(tag.size());
        const CString name = TagName(tag);
        const bool opens = tag[1] != '/';
        if (name == "sync" || name == "body") {
            const CString start = Attribute(tag, "start");
            // A BODY tag, opening or closing, or a SYNC without a numeric start ends the
            // collecting, so text after "</BODY>" doesn't get into the last caption.
            inSync = !start.empty() && start[0] >= '0' && start[0] <= '9';
            if (inSync) found.push_back({CaptionMs(std::atof(start.c_str()) / 1000)});
        } else if (inSync && name == "p" && opens) {
            const CString language = Attribute(tag, "class");
            // The first P names the language of the paragraph that SYNC has begun. A P of another
            // class begins a new paragraph at the same time: "<SYNC Start=1000><P Class=ENCC>Hi<P
            // Class=FRCC>Salut" gives two paragraphs at 1000 ms. A P of the same class just begins
            // a new line.
            if (found.back().language.empty()) found.back().language = language;
            if (found.back().language != language) found.push_back({found.back().startMs, language});
            found.back().text += '\n';
        } else if (inSync && name == "br") {
            found.back().text += '\n';
        }
    }
    return found;
}

} // namespace

// The start of -1 leaves the captions without a time.
Captions ReadPlainText(std::string_view text, const CaptionItem& model)
{
    Captions captions;
    for (const CString& line : Lines(text)) Add(captions, model, -1, UsualDurationMs, line);
    return captions;
}

// Finds blocks by their time lines alone, so missing or wrong block numbers don't matter. The
// outer loop passes over the words again, but as they contain no valid time line, they are
// skipped.
Captions ReadSubRip(std::string_view text, const CaptionItem& model)
{
    const CStringArray lines = Lines(text);
    const auto beginsBlock = [&](size_t i) { return i < lines.size() && StartOfBlock(lines[i]) >= 0; };
    Captions captions;
    for (size_t i = 0; i < lines.size(); ++i) {
        const int64_t startMs = StartOfBlock(lines[i]);
        if (startMs < 0) continue;
        const int64_t endMs = SubRipTime(lines[i].substr(lines[i].find("-->") + 3));
        CString words;
        for (size_t next = i + 1; next < lines.size() && !lines[next].empty() && !beginsBlock(next); ++next) {
            // If the empty line between two blocks is missing, the number of the next block would
            // end up in the text. In "Hi", "2", "00:00:05,000 --> ..." the "2" is left out, while
            // a "2" followed by other words is kept.
            const bool isNumber = lines[next].find_first_not_of("0123456789") == Nowhere;
            if (!isNumber || !beginsBlock(next + 1)) words += lines[next] + '\n';
        }
        Add(captions, model, startMs, endMs - startMs, WithoutFormatting(words));
    }
    return captions;
}

// The frame rate must be greater than 0 for lines with frames, as it is their divisor.
Captions ReadSub(std::string_view text, const CaptionItem& model, double frameRate)
{
    const CStringArray lines = Lines(text);
    Captions captions;
    // Converts both times before subtracting, so a caption that ends at frame 100 meets one that
    // starts there without a gap.
    const auto add = [&](double start, double end, std::string_view words) {
        Add(captions, model, CaptionMs(start), CaptionMs(end) - CaptionMs(start), words);
    };
    for (size_t i = 0; i < lines.size(); ++i) {
        std::string_view words = lines[i];
        // The order matters, as TakeFrame shortens the line: from "{25}{100}Hi" it takes 25, then
        // 100, and leaves "Hi". At 25 frames per second this starts at 1000 ms and lasts 3000 ms.
        const int first = TakeFrame(words), end = TakeFrame(words);
        if (first >= 0 && end >= 0) {
            // Many files begin with a line such as "{1}{1}23.976".
            const double rate = end <= 1 ? std::atof(CString(words).c_str()) : 0;
            // Holds for the lines that follow, and adds no caption. "{1}{1}Hello" has a rate of 0
            // and so remains a caption.
            if (rate >= 1)
                frameRate = rate;
            else
                add(first / frameRate, end / frameRate, WithLineBreaks(WithoutCodes(words), "|"));
        } else if (HasSubTimes(lines[i]) && i + 1 < lines.size()) {
            const size_t comma = lines[i].find(',');
            const CString start = lines[i].substr(0, comma), stop = lines[i].substr(comma + 1);
            add(ParseDuration(start), ParseDuration(stop), WithLineBreaks(lines[++i], "[br]"));
        }
    }
    return captions;
}

// Picks the language first and removes the others before it computes durations, because a SYNC of
// another language must not end a caption. Paragraphs without a class belong to any language and
// stay. With "frcc", "encc" and "engb" in this order, "encc" is picked: English replaces another
// language, but not English.
Captions ReadSami(std::string_view text, const CaptionItem& model)
{
    std::vector<Paragraph> paragraphs = Paragraphs(text);
    CString language;
    for (const Paragraph& paragraph : paragraphs)
        if (language.empty() || (paragraph.language.starts_with("en") && !language.starts_with("en")))
            language = paragraph.language;
    std::erase_if(paragraphs,
                  [&](auto& other) { return !other.language.empty() && other.language != language; });

    // Includes the paragraphs without text, which Add later drops. They mark the end of the
    // caption before: "Hi" at 1000 and a "&nbsp;" at 3000 give one caption of 2000 ms.
    std::set<int64_t> starts;
    for (const Paragraph& paragraph : paragraphs) starts.insert(paragraph.startMs);
    Captions captions;
    for (const auto& [startMs, _, words] : paragraphs) {
        // Looks for a strictly later time, so paragraphs with the same start get the same end.
        const auto next = starts.upper_bound(startMs);
        Add(captions, model, startMs, next == starts.end() ? UsualDurationMs : *next - startMs, words);
    }
    return captions;
}

// Joins the lines of a caption with spaces, as ReadPlainText would make a caption of each line.
CString WritePlainText(const Captions& captions)
{
    CString text;
    for (const CaptionItem& caption : captions)
        if (const CString line = JoinLines(caption.style.text, " "); !line.empty()) text += line + "\r\n";
    return text;
}

CString WriteSubRip(Captions captions)
{
    // Works on its own copy, so the caller's order stays. Captions with equal starts keep their
    // order.
    std::ranges::stable_sort(captions, {}, &CaptionItem::startMs);
    CString text;
    int number = 0;
    for (const CaptionItem& caption : captions) {
        const CString lines = JoinLines(caption.style.text, "\r\n"); // an empty line would end the block
        if (caption.startMs < 0 || lines.empty()) continue;
        // The number rises only for captions that are written, so skipped ones leave no gaps.
        text += std::to_string(++number) + "\r\n" + SubRipClock(caption.startMs) + " --> " +
                SubRipClock(caption.startMs + caption.durationMs) + "\r\n" + lines + "\r\n\r\n";
    }
    return text;
}
