/*
 * Checks the functions that read captions from text formats, the stored form of a caption list,
 * and the rules that give a run of captions new times. No window is needed: a reader gets a text,
 * and Described turns its captions into one string to compare. Damaged and cut input is tested as
 * well, since what can be read of it must still be usable.
 */
#include "editor/panels/captions/captiontexts.h"

#include <gtest/gtest.h>

#include <random>

#include "editor/dialogs/captions/captiontiming.h"
#include "editor/project/files/companionfiles.h"

namespace {

// Returns "start+duration text|" for each caption.
CString Described(const Captions& captions)
{
    CString text;
    for (const CaptionItem& caption : captions)
        text += Format("%d+%d ", int(caption.startMs), int(caption.durationMs)) + caption.style.text + "|";
    return text;
}

const CString SubRip = "1\r\n00:00:01,500 --> 00:00:04,000\r\nHi\r\n\r\n"
                       "2\r\n01:00:08,001 --> 01:00:09,003 X1:5\r\n<i>Два</i>\r\n1 < 2 <c>\r\n\r\n";
const CString Sub = "{25}{75}{y:i}Hi|there\n0:0:1.5,0:0:4\nHi[br]there";
const CString Sami = "<SAMI><HEAD><STYLE>P { x }</STYLE></HEAD><BODY>\n"
                     "<SYNC Start=1000><P Class=enCC>One</P></SYNC>\n"
                     "<sync start=\"2500\"><p class=ENCC>A &amp;\n <b>B</b><br>二\n"
                     "<SYNC Start=3000><P Class=enCC>&nbsp;\n"
                     "<SYNC Start=9000><P Class=enCC>Last</P></BODY>No</SAMI>";

// Fixes the frame rate at 25, so that this fits into the same tables as the other readers. Frame
// 75 is then 75 / 25 = 3 seconds.
Captions ReadSubOfFilm(std::string_view text, const CaptionItem& model)
{
    return ReadSub(text, model, 25);
}

TEST(CaptionTexts, AreReadAsFarAsPossible)
{
    const struct
    {
        decltype(&ReadSami) read;
        // In SAMI the next later start ends a caption, even if it stands earlier in the file: the
        // one at 10 gets 50 - 10 = 40 ms. A first line {1}{1}10.000 sets the frame rate, so frames
        // 10 and 25 become 1000 and 2500 ms.
        CString text, captions;
    } cases[]{
        {ReadPlainText, "  Hello  \r\n\r\n  World\rMac", "-1+4000 Hello|-1+4000 World|-1+4000 Mac|"},
        {ReadSubRip, SubRip, "1500+2500 Hi|3608001+1002 Два\r\n1 < 2 <c>|"},
        {ReadSubRip, "1\n0:0:1 0:0:2\nno arrow\n\n2\n0:0:3 --> 0:0:4\n42\n", "3000+1000 42|"},
        {ReadSubRip, "0:0:9 --> 0:0:10\nb --> c\n2\n0:0:1 --> 0:0:2\na", "9000+1000 b --> c|1000+1000 a|"},
        {ReadSubRip, "1\r\r\n0:0:9 --> 0:0:3\r\r\nbackwards\r\r\n\r\r\n2\r\r\n0:0:10 -->",
         "9000+4000 backwards|"},
        {ReadSubRip, "1\r0:0:1 --> 0:0:2\ra\r\rjunk\r", "1000+1000 a|"},
        {ReadSami, Sami, "1000+1500 One|2500+500 A & B\r\n二|9000+4000 Last|"},
        {ReadSami, "<SYNC Start=50><P Class=KRCC>b<SYNC><P>lost<SYNC Start=10><P Class=KRCC>a<SY",
         "50+4000 b|10+40 a|"},
        {ReadSami,
         "<SYNC Start=0><P>&Uuml;ber 5&nbsp;&euro;: it&#8217;s &#146; &#x4E8C; &#128512; &what; &#0; R&D",
         "0+4000 Über 5 €: it’s ’ 二 😀 &what; &#0; R&D|"},
        {ReadSami, "<SYNC Start=0><P Class=FRCC>un<P Class=ENUSCC>one<SYNC Start=5><P Class=FRCC>deux",
         "0+4000 one|"},
        {ReadSubOfFilm, "{25}{75}{y:i}Hi|{}there\n{100}{100}3\n{x}{5}no\n{9}",
         "1000+2000 Hi\r\n{}there|4000+4000 3|"},
        {ReadSubOfFilm, "{1}{1}10.000\r\n{10}{25}Hi", "1000+1500 Hi|"},
        {ReadSubOfFilm, "[COLF]&HFFFFFF,[SIZE]18\n00:00:01.50,00:00:04.00\nHi[br]you\n\n0:0:5,0:0:6\n42",
         "1500+2500 Hi\r\nyou|5000+1000 42|"},
    };
    // The model is empty, so entries without a usable end get 4000 ms, such as the one from 9 back
    // to 3 seconds.
    for (const auto& [read, text, captions] : cases) EXPECT_EQ(Described(read(text, {})), captions) << text;
}

TEST(CaptionTexts, DamagedFilesGiveOnlyCaptionsThatAProjectCanKeep)
{
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(1);
    const auto check = [](const CString& text) {
        for (const auto read : {ReadPlainText, ReadSubRip, ReadSubOfFilm, ReadSami}) {
            const Captions captions = read(text, {});
            ASSERT_TRUE(SalvageCaptionList(StoreCaptionList(captions)) == captions) << text;
            for (const CaptionItem& caption : captions) ASSERT_GT(caption.durationMs, 0) << text;
        }
    };
    const CStringArray pieces{"<",    ">",           "-->", "\n", "-", ":", "99999999999999999999",
                              "e999", "<SYNC Start", "\xFF"};
    for (const CString& whole : {SubRip, Sub, Sami}) {
        for (size_t at = 0; at <= whole.size(); ++at) {
            check(whole.substr(0, at));
            check(whole.substr(at));
            // Puts the piece in place of 0 to 2 bytes. At the end of the text there is nothing to
            // remove, and it is just appended.
            for (const CString& piece : pieces) check(CString(whole).replace(at, random() % 3, piece));
        }
    }
}

TEST(CaptionTexts, TruncatedFilesGiveTheirCompleteCaptions)
{
    const Captions captions = ReadSubRip(SubRip, {.style = {.textColor = 0x123456, .styleName = "Gold"}});
    const CString bytes = StoreCaptionList(captions);
    const size_t firstEnd = StoreCaptionList({captions[0]}).size();
    for (size_t size = 0; size <= bytes.size(); ++size) {
        // The comparisons count as 0 or 1: the first caption is expected from firstEnd bytes on,
        // the second only with the complete data. This relies on the list beginning with the bytes
        // of the first caption stored alone.
        const Captions expected(captions.begin(),
                                captions.begin() + (size >= firstEnd) + (size == bytes.size()));
        ASSERT_TRUE(SalvageCaptionList(bytes.substr(0, size)) == expected) << size;
    }
}

TEST(CaptionTiming, MovesARunOfCaptions)
{
    using enum CaptionTiming::Mode;
    // Without a start time, InOrder moves timed captions by the step and puts an untimed one a
    // step after its predecessor: 1010 + 10 = 1020. Increase adds the step to start and duration
    // and skips untimed captions; 5010 would pass the limit of 5009, so that one stays. Decrease
    // stops at 100 - 101 < 0, which also keeps the later caption, and a duration may not fall to
    // 0.
    const std::pair<CaptionTiming, CString> cases[]{
        {{0, 3, InOrder, 10}, "1010+500 |1020+500 |110+500 |5010+200 |"},
        {{1, 2, InOrder, 2000, 7000}, "1000+500 |9000+500 |11000+500 |5000+200 |"},
        {{0, 3, Increase, 10, 7000}, "1010+510 |-1+500 |110+510 |5010+210 |"},
        {{0, 3, Increase, 10, {}, 5009}, "1010+510 |-1+500 |110+510 |5000+200 |"},
        {{0, 3, Decrease, 101}, "899+399 |-1+500 |100+500 |5000+200 |"},
        {{3, 3, Decrease, 200}, "1000+500 |-1+500 |100+500 |5000+200 |"},
    };
    for (const auto& [timing, expected] : cases) {
        Captions captions{{1000, 500}, {-1, 500}, {100, 500}, {5000, 200}};
        timing.Apply(captions);
        EXPECT_EQ(Described(captions), expected);
    }
    // Lines of a text file have no times.
    Captions lines{{-1, 4000}, {-1, 500}, {-1, 4000}};
    CaptionTiming{.last = 2, .stepMs = 3000}.Apply(lines);
    EXPECT_EQ(Described(lines), "3000+3000 |6000+500 |9000+4000 |") << "they cover each other";
    // The user tries several steps.
    const std::pair<int64_t, CString> steps[]{{2000, "2000+2000 |4000+500 |6000+4000 |"},
                                              {6000, "6000+4000 |12000+500 |18000+4000 |"},
                                              {10, "10+4000 |20+500 |30+4000 |"},
                                              {3000, "3000+3000 |6000+500 |9000+4000 |"}};
    // Each step works on the result of the one before. The first caption, cut to fill its gap,
    // gets 4000 back with a step of 6000, whereas the 500 of the second stays. A step of 10 does
    // not cut anything to 10 ms.
    for (const auto& [stepMs, expected] : steps) {
        CaptionTiming{.last = 2, .stepMs = stepMs, .fromMs = 0}.Apply(lines);
        EXPECT_EQ(Described(lines), expected);
    }
    Captions appended{{1000, 6000}, {-1, 4000}, {-1, 4000}};
    // The run begins where the caption before it ends, 1000 + 6000 = 7000, and not at 1000 + 3000.
    CaptionTiming{.first = 1, .last = 2, .stepMs = 3000}.Apply(appended);
    EXPECT_EQ(Described(appended), "1000+6000 |7000+3000 |10000+4000 |");
}

} // namespace
