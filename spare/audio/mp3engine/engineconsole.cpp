/*
 * Formats fields, tags and a changing status line as text and hands it to the replaceable function
 * `write`. The tag methods turn codes into names and pass each value to ShowField, which wraps it
 * and aligns it behind its label. ShowField and ShowStatus share statusWidth, which tells whether
 * a status line is still on the screen and how much of it must be overwritten.
 */
#include "spare/audio/mp3engine/engineconsole.h"

#include <cmath>
#include <cstdio>
#include <utility>

namespace {

// The order here is the order on the screen. TIT3 has no label and must follow TIT2, because its
// text appears as a continuation of the title.
constexpr std::pair<const char*, const char*> fieldLabels[]{
    {"TIT2", "Title"},     {"TIT3", ""},       {"TCOP", "Copyright (C)"}, {"TPRO", "Produced (P)"},
    {"TCOM", "Composer"},  {"TPE1", "Artist"}, {"TPE2", "Orchestra"},     {"TPE3", "Conductor"},
    {"TEXT", "Lyricist"},  {"TALB", "Album"},  {"TRCK", "Track"},         {"TDRC", "Year"},
    {"TPUB", "Publisher"}, {"TCON", "Genre"},  {"TRSN", "Station"},       {"TENC", "Encoder"}};

// Returns "" for values without a name.
template<size_t Count>
CString NameOf(const char* const (&names)[Count], uint32_t code, const char* unknown = "unknown")
{
    // Codes beyond the table and empty entries both give the fallback, so unused codes inside a
    // table are marked with "".
    return code < Count && *names[code] ? names[code] : unknown;
}

// The tables are indexed by the codes in the tag, so entries must keep their places. The first two
// share the VBR method as index: 2 gives "ABR" and "Target Bitrate".
constexpr const char *methods[]{"",       "constant", "ABR", "1 (old/rh)",          "2 (mtrh)",
                                "3 (mt)", "4",        "",    "constant (two-pass)", "ABR (two-pass)"},
    *rateLabels[]{"",
                  "Bitrate",
                  "Target Bitrate",
                  "Minimum Bitrate",
                  "Minimum Bitrate",
                  "Minimum Bitrate",
                  "Minimum Bitrate",
                  "",
                  "Bitrate",
                  "Target Bitrate"},
    *stereoModes[]{"mono", "normal", "dual channel", "joint", "force", "auto", "intensity", "undefined"},
    *surrounds[]{"none", "DPL", "DPL2", "Ambisonic"},
    *sourceRates[]{"32 kHz or lower", "44.1 kHz", "48 kHz", "higher than 48 kHz"},
    *noGaps[]{"", "following", "preceding", "following or preceding"},
    *presets[]{"r3mix",         "standard",     "extreme", "insane",
               "standard/fast", "extreme/fast", "medium",  "medium/fast"};

CString PresetName(uint32_t preset)
{
    if (!preset) return "none";
    // The number says which kind of preset it is: 128 gives "ABR 128", 460 gives "V4" because (500
    // - 460) / 10 is 4, and 1001 gives "standard", the second name in the table.
    if (preset >= 8 && preset <= 320) return Format("ABR %u", preset);
    if (preset >= 410 && preset <= 500 && preset % 10 == 0) return Format("V%u", (500 - preset) / 10);
    return preset < 1000 ? "unknown" : NameOf(presets, preset - 1000);
}

CString EncoderName(CString name)
{
    const size_t digit = name.find_first_of("0123456789");
    // Separates the name from the version: "LAME3.100" becomes "LAME 3.100". A digit at the start,
    // or after a blank or a "v", needs no blank.
    if (digit != CString::npos && digit && name[digit - 1] != ' ' && name[digit - 1] != 'v')
        name = name.substr(0, digit) + " " + name.substr(digit);
    return name;
}

} // namespace

void EngineConsole::WriteToStandardError(const CString& text)
{
    std::fwrite(text.data(), 1, text.size(), stderr);
    std::fflush(stderr);
}

void EngineConsole::ShowField(const CString& label, CString text)
{
    constexpr size_t longestLine = 60;
    // A status line ends with a carriage return, so the cursor is still on it. The line feed keeps
    // it from being overwritten by the field.
    if (std::exchange(statusWidth, 0)) write("\n");
    // The label takes 15 columns and ": " two more, so 17 blanks align the following lines with
    // the text.
    CString lines = label.empty() ? CString(17, ' ') : Format("%15s: ", label.c_str());
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size()), next = end + 1;
        if (end > longestLine) {
            // The search includes position 60, because a blank there still leaves a line of 60
            // bytes.
            const size_t blank = text.rfind(' ', longestLine);
            const size_t whole = WholeCharacters(text, longestLine).size(); // 0 if the text is damaged
            // Prefers the last blank, then the end of a whole character, then a hard cut. A blank
            // at position 0 doesn't count, since it would give an empty line. Each choice is above
            // 0, so the loop always advances.
            end = blank != CString::npos && blank ? blank : whole ? whole : longestLine;
            // Drops the blank at the break, but keeps the next character if a word was cut.
            next = end + (text[end] == ' ');
        }
        lines += text.substr(0, end) + "\n";
        text.erase(0, next);
        if (!text.empty()) lines += CString(17, ' ');
    }
    // An empty text never enters the loop, so its line feed is added here.
    write(lines.ends_with('\n') ? lines : lines + "\n");
}

void EngineConsole::ShowStatus(const CString& text)
{
    const bool stays = text.ends_with('\n');
    CString line = statusWidth && stays && text.size() > statusWidth ? "\n" + text : text;
    // Covers the rest of a longer predecessor: after 30 characters, a text of 20 gets 10 blanks.
    // The blanks count in statusWidth, so the width doesn't shrink until the line is finished.
    if (!stays && text.size() < statusWidth) line.append(statusWidth - text.size(), ' ');
    statusWidth = stays ? 0 : line.size();
    write(stays ? line : line + "\r");
}

void EngineConsole::ShowId3Tag(const Id3Tag& tag)
{
    for (const auto& [name, label] : fieldLabels) {
        const CString text = name == CString("TCON") ? tag.Genre() : tag.Text(name);
        if (text.empty()) continue;
        const CString word = label; // the parentheses belong to the text
        word.ends_with(')') ? ShowField("", word + " " + text) : ShowField(word, text);
    }
    if (const CString comment = tag.Comment(); !comment.empty()) ShowField("Comment", comment);
}

void EngineConsole::ShowLameTag(const LameTag& tag)
{
    if (!tag.encoder.empty()) ShowField("Encoder Version", EncoderName(tag.encoder));
    if (tag.hasLame) {
        constexpr uint32_t mostBitRate = 255, unwise = 16, noGapShift = 2;
        ShowField("VBR Method", NameOf(methods, tag.vbrMethod));
        // Methods without a rate label, such as 7, get no line. A bit rate of 255 gets a "+",
        // because it stands for that rate or more.
        if (const CString label = NameOf(rateLabels, tag.vbrMethod, ""); !label.empty())
            ShowField(label, Format("%u%s kbps", tag.bitRate, tag.bitRate == mostBitRate ? "+" : ""));
        ShowField("Stereo Mode", NameOf(stereoModes, tag.stereoMode));
        ShowField("Preset", PresetName(tag.preset));
        ShowField("Unwise Settings", tag.flags & unwise ? "yes" : "no");
        // Bits 2 and 3 hold the gap code. Flags of 13 give 13 >> 2 & 3 = 3, "following or
        // preceding", and the lowest bit adds --nspsytune.
        const uint32_t noGap = tag.flags >> noGapShift & 3;
        ShowField("Encoding Flags", Format("%s%s%s", tag.flags & 1 ? "--nspsytune " : "",
                                           tag.flags & 2 ? "--nssafejoint " : "", noGap ? "--nogap" : ""));
        if (noGap) ShowField("No Gap", noGaps[noGap]);
        ShowField("Lowpass Filter", tag.lowpass ? Format("%u Hz", tag.lowpass) : "unknown");
        ShowField("ATH Type", std::to_string(tag.athType));
        ShowField("Noise Shaping", std::to_string(tag.noiseShaping));
        ShowField("Surround", NameOf(surrounds, tag.surround));
        ShowField("Start Delay", Format("%u samples", tag.startDelay));
        ShowField("End Padding", Format("%u samples", tag.endPadding));
        ShowField("Source Rate", sourceRates[tag.sourceRate]);
        // The gain counts steps of 1.5 dB, so 4 is shown as +6.0 dB.
        if (tag.gain) ShowField("Gain", Format("%+.1f dB", 1.5 * tag.gain));
        // The peak is a fixed-point number with 28 fractional bits: 1 << 27 is 0.5, or -6.0 dB.
        // Zero is left out because it has no logarithm.
        if (const double peak = tag.peak / double(1 << 28); peak > 0)
            ShowField("Peak Amplitude", Format("%.8f (%+.1f dB)", peak, 20 * std::log10(peak)));
        const std::pair<const char*, ReplayGain> gains[]{{"Radio Gain", tag.radio},
                                                         {"Audiophile Gain", tag.audiophile}};
        for (const auto& [label, gain] : gains)
            if (gain.IsSet())
                ShowField(label, Format("%+.1f dB => %d dB SPL (%s)", gain.Decibels(), 83,
                                        ReplayGainOriginatorName(gain.originator)));
        ShowField("Music Length", Format("%u bytes", tag.musicLength));
    }
    if (!tag.hasXing) return;
    if (tag.parts & LameTag::Frames) ShowField("Audio Frames", std::to_string(tag.frames));
    // Omits the size if the LAME part has already shown the same number as the music length.
    if (tag.parts & LameTag::Bytes && !(tag.hasLame && tag.musicLength == tag.bytes))
        ShowField("Data Bytes", std::to_string(tag.bytes));
    // The stored quality runs the other way: 22 is shown as 78/100.
    if (tag.isVbr && tag.parts & LameTag::Quality)
        ShowField("VBR Scale", Format("%d/100", 100 - int(tag.quality)));
}
