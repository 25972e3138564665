/*
 * Draws a screen of random text that grows by letters and scrolls by lines, with areas of noise or
 * moving colours. Text is written only in the bottom line, where `column` is the next free place,
 * and Scroll moves the older lines up. The random generator has its default seed, so the same
 * calls choose the same text and noise in every run.
 */
#include "tests/support/textscreen.h"

// The letter width must fit the font, because Write computes from it where the next text starts.
constexpr int LineHeight = 18, LetterWidth = 9;
constexpr COLORREF Paper = RGB(255, 255, 255);

TextScreen::TextScreen(CSize size)
    : canvas(size),
      font(CreateFontW(-15, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, ANTIALIASED_QUALITY, 0, L"Courier New"))
{
    CDC(canvas).FillSolidRect(CRect({}, size), Paper);
    // Scrolls once for each line, so that the screen starts full of text.
    for (int y = 0; y < size.cy; y += LineHeight) Scroll();
}

void TextScreen::Write(const CString& text)
{
    const CSize size = canvas.Size();
    const SelectGuard chosen(canvas, font);
    CDC(canvas).DrawText(text, CRect(column * LetterWidth, size.cy - LineHeight, size.cx, size.cy),
                         DT_NOPREFIX);
    column += int(text.size());
}

void TextScreen::Type()
{
    // A width of 90 has room for 10 letters: the tenth still fits at column 9, and the next one
    // starts a new line.
    if ((column + 1) * LetterWidth > canvas.Size().cx) Scroll();
    Write({char('a' + random() % 26)});
}

void TextScreen::Scroll()
{
    static const char* const words[] = {"the",      "recording", "frame", "writes",  "of",     "{",
                                        "}",        "0x7F3A",    "a",     "window",  "return", "sound;",
                                        "picture,", "and",       "1920",  "if (key)"};
    const CSize size = canvas.Size();
    const std::span<uint32_t> pixels = canvas.Pixels();
    // Copies all rows up by one line, then clears the rest from where the copy ended. The canvas
    // must be at least one line high.
    std::fill(std::copy(pixels.begin() + size.cx * LineHeight, pixels.end(), pixels.begin()), pixels.end(),
              Paper);
    CString line;
    // A width of 180 holds 20 letters, so the length is 0 to 14, and the last word may exceed it.
    // Below 18 pixels, the divisor would be 0.
    for (const size_t length = random() % (size.cx / LetterWidth * 3 / 4); line.size() < length;)
        line.append(words[random() % std::size(words)]).append(" ");
    column = 0;
    Write(line);
}

void TextScreen::Noise(const CRect& rect)
{
    // The rectangle isn't clipped, here or in Film, so it must lie within the canvas.
    uint32_t* const pixels = canvas.Pixels().data();
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x) pixels[y * canvas.Size().cx + x] = random();
}

void TextScreen::Film(const CRect& rect)
{
    uint32_t* const pixels = canvas.Pixels().data();
    ++filmFrame;
    // The red pattern moves 3 pixels to the left with each call. RGB keeps 8 bits of each colour,
    // so the shades start again after 255. The noise changes only the lowest two bits of each
    // colour.
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x)
            pixels[y * canvas.Size().cx + x] =
                RGB((x + 3 * filmFrame) / 3, (y + filmFrame) / 2, (x + y) / 5) ^
                (random() & 0x030303); // adds some noise
}
