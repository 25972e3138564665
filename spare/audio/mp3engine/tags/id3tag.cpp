/*
 * Turns ID3 tags into named fields, and the bytes of these into UTF-8 text. The fixed layout of
 * version 1 is rewritten as fields of the later versions, so Text, Genre and Comment work on both.
 * A text field starts with a byte for its encoding, by which Decoded chooses the conversion. Zeros
 * between strings survive that, and Text and Comment deal with them afterwards.
 */
#include "spare/audio/mp3engine/tags/id3tag.h"

#include <algorithm>
#include <cstdlib>

#include "common/text/strings.h"

namespace {

using Bytes = Id3Tag::Bytes;

// The position is the genre's number, counted from 0, so 17 is Rock. Entries must keep their
// order.
constexpr char genres[] =
    "Blues|Classic Rock|Country|Dance|Disco|Funk|Grunge|Hip-Hop|Jazz|Metal|New Age|Oldies|Other|Pop|R&B|Rap|"
    "Reggae|Rock|Techno|Industrial|Alternative|Ska|Death "
    "Metal|Pranks|Soundtrack|Euro-Techno|Ambient|Trip-Hop|"
    "Vocal|Jazz+Funk|Fusion|Trance|Classical|Instrumental|Acid|House|Game|Sound Clip|Gospel|Noise|AlternRock|"
    "Bass|Soul|Punk|Space|Meditative|Instrumental Pop|Instrumental Rock|Ethnic|Gothic|Darkwave|"
    "Techno-Industrial|Electronic|Pop-Folk|Eurodance|Dream|Southern Rock|Comedy|Cult|Gangsta|Top 40|"
    "Christian Rap|Pop/Funk|Jungle|Native American|Cabaret|New Wave|Psychedelic|Rave|Showtunes|Trailer|Lo-Fi|"
    "Tribal|Acid Punk|Acid Jazz|Polka|Retro|Musical|Rock & Roll|Hard Rock|Folk|Folk-Rock|National Folk|Swing|"
    "Fast Fusion|Bebop|Latin|Revival|Celtic|Bluegrass|Avantgarde|Gothic Rock|Progressive Rock|"
    "Psychedelic Rock|Symphonic Rock|Slow Rock|Big Band|Chorus|Easy Listening|Acoustic|Humour|Speech|Chanson|"
    "Opera|Chamber Music|Sonata|Symphony|Booty Bass|Primus|Porn Groove|Satire|Slow Jam|Club|Tango|Samba|"
    "Folklore|Ballad|Power Ballad|Rhythmic Soul|Freestyle|Duet|Punk Rock|Drum Solo|A capella|Euro-House|"
    "Dance Hall";

enum Encoding
{
    Latin1,
    Utf16,
    Utf16BigEndian,
    Utf8
};

void AddLetter(CString& text, uint32_t letter)
{
    constexpr uint32_t limits[]{0x80, 0x800, 0x10000}, marks[]{0, 0xc0, 0xe0, 0xf0};
    const auto following =
        int(std::ranges::count_if(limits, [&](uint32_t limit) { return letter >= limit; }));
    // For 0xe9, one limit is reached: the first byte is 0xc0 | 3 = 0xc3, the following one 0x80 |
    // 0x29 = 0xa9.
    text += char(marks[following] | letter >> 6 * following);
    for (int i = following; i--;) text += char(0x80 | (letter >> 6 * i & 0x3f));
}

CString FromUtf16(Bytes bytes, bool isBigEndian)
{
    CString text;
    uint32_t high = 0;
    for (size_t at = 0; at + 2 <= bytes.size(); at += 2) {
        const uint32_t unit = uint32_t(bytes[at + !isBigEndian] << 8 | bytes[at + isBigEndian]);
        // A byte order mark that reads reversed means that the assumed order was wrong, so the
        // rest is read the other way.
        if (at == 0 && unit == 0xfffe) return FromUtf16(bytes.subspan(2), !isBigEndian);
        if (at == 0 && unit == 0xfeff) continue;
        const bool isLow = unit >> 10 == 0x37;
        // The pair 0xd83d, 0xde00 gives 0x10000 + 0xf600 = 0x1f600. A half without its partner is
        // dropped.
        if (high && isLow) AddLetter(text, 0x10000 + ((high & 0x3ff) << 10 | (unit & 0x3ff)));
        high = unit >> 10 == 0x36 ? unit : 0;
        if (!high && !isLow) AddLetter(text, unit);
    }
    return text;
}

// Strings are separated by zeros.
CString Decoded(uint8_t encoding, Bytes bytes)
{
    if (encoding == Utf16 || encoding == Utf16BigEndian) return FromUtf16(bytes, encoding == Utf16BigEndian);
    if (encoding == Utf8) return CString(bytes.begin(), bytes.end());
    CString text;
    for (const uint8_t letter : bytes) AddLetter(text, letter);
    return text;
}

CString GenreName(const CString& text)
{
    static const CStringArray names = SplitString(genres, "|");
    // Both `(17)` and `(17)Rock` give 17. Without a closing bracket, the rest of the text is used.
    const CString code = text.starts_with('(') ? text.substr(1, text.find(')') - 1) : text;
    if (code.empty() || code.find_first_not_of("0123456789") != CString::npos) return text;
    const size_t number = std::strtoul(code.c_str(), nullptr, 10);
    return number < names.size() ? names[number] : text;
}

} // namespace

Id3Tag Id3Tag::Parse(Bytes tag)
{
    Id3Tag parsed;
    parsed.fields = ReadId3Fields(tag);
    return parsed;
}

Id3Tag Id3Tag::ParseVersion1(Bytes tag)
{
    struct Place
    {
        const char* name;
        size_t first, size;
    };
    constexpr Place places[]{
        {"TIT2", 3, 30}, {"TPE1", 33, 30}, {"TALB", 63, 30}, {"TDRC", 93, 4}, {"COMM", 97, 30}};
    Id3Tag parsed;
    if (tag.size() != 128 || CString(tag.begin(), tag.begin() + 3) != "TAG") return parsed;
    for (const Place& place : places) {
        const Bytes bytes = tag.subspan(place.first, place.size);
        const CString text = Trim(CString(bytes.begin(), std::ranges::find(bytes, 0)));
        if (text.empty()) continue;
        // The zeros stand for the encoding Latin1 and, in a comment, also for three bytes of
        // language and the end of an empty description.
        std::vector<uint8_t> data(CString(place.name) == "COMM" ? 5 : 1);
        data.insert(data.end(), text.begin(), text.end());
        parsed.fields.push_back({place.name, data});
    }
    const auto addNumber = [&](const char* name, int number) {
        const CString text = CString(1, char(Latin1)) + std::to_string(number);
        parsed.fields.push_back({name, {text.begin(), text.end()}});
    };
    // A zero followed by another value at the end of the comment marks that value as a track
    // number.
    if (!tag[125] && tag[126]) addNumber("TRCK", tag[126]);
    if (tag[127] != 0xff) addNumber("TCON", tag[127]);
    return parsed;
}

Id3Tag::Bytes Id3Tag::Field(std::string_view name) const
{
    // The first of several equal names wins. The result refers to `fields`, so it is valid only
    // while they stay unchanged.
    const auto found = std::ranges::find(fields, name, &Id3Field::name);
    return found == fields.end() ? Bytes() : Bytes(found->data);
}

CString Id3Tag::Text(std::string_view name) const
{
    const Bytes field = Field(name);
    if (field.empty()) return {};
    CString text = Decoded(field[0], field.subspan(1));
    while (text.ends_with('\0')) text.pop_back();
    // Trailing zeros must be gone by now, or they would become separators too. Two strings turn
    // into `A / B`.
    for (size_t zero; (zero = text.find('\0')) != CString::npos;) text.replace(zero, 1, " / ");
    return text;
}

CString Id3Tag::Genre() const
{
    return GenreName(Text("TCON"));
}

CString Id3Tag::Comment() const
{
    constexpr size_t languageEnd = 4;
    // A comment with a description is passed over, and the search goes on with the next field.
    for (const Id3Field& field : fields) {
        if (field.name != "COMM" || field.data.size() < languageEnd) continue;
        const CString text = Decoded(field.data[0], Bytes(field.data).subspan(languageEnd));
        // The second string has its own byte order mark.
        if (text.starts_with('\0')) {
            // The zero at the start ends the empty description. The comment goes up to the next
            // zero or the end.
            const CString mark = "\xef\xbb\xbf", comment = text.substr(1, text.find('\0', 1) - 1);
            return comment.starts_with(mark) ? comment.substr(mark.size()) : comment;
        }
    }
    return {};
}
