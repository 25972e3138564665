#include "spare/skin/progresstextpainter.h"

#include "framework/wide.h"

ProgressTextPainter::ProgressTextPainter()
    : font(CreateFontW(-120, 0, 0, 0, FW_BLACK, FALSE, FALSE, FALSE, ANSI_CHARSET, OUT_STROKE_PRECIS,
                       CLIP_CHARACTER_PRECIS, DEFAULT_QUALITY, VARIABLE_PITCH | FF_MODERN, L"Arial"))
{
}

void ProgressTextPainter::SetSegments(std::vector<Segment> newSegments, int newStart)
{
    segments = std::move(newSegments);
    start = newStart;
}

std::optional<ProgressTextPainter::Place> ProgressTextPainter::FindSegment(int position) const
{
    int64_t offset = int64_t(position) - start;
    for (size_t i = 0; i < segments.size() && offset >= 0; offset -= segments[i++].length)
        if (offset < segments[i].length) return Place{i, int(offset)};
    return {};
}

int ProgressTextPainter::SplitPoint(int position) const
{
    const CClientDC dc(window);
    const SelectGuard selected(dc, font);
    const std::optional<Place> place = FindSegment(position);
    int split = 0;
    for (size_t i = 0; i < segments.size(); ++i) {
        const int width = dc.TextSize(segments[i].text).cx;
        if (place && place->segment == i)
            return split + int(int64_t(width) * place->offset / segments[i].length);
        split += width;
    }
    return split;
}

bool ProgressTextPainter::DrawProgress(int position) const
{
    Draw(CClientDC(window), position);
    return FindSegment(position).has_value();
}

bool ProgressTextPainter::DrawProgressBuffered(int position) const
{
    CRect client;
    GetClientRect(window, &client);
    const CClientDC dc(window);
    const CMemoryDC memory(dc, client.Size());
    FillRect(memory, &client, HBRUSH(GetStockObject(LTGRAY_BRUSH)));
    Draw(memory, position);
    BitBlt(dc, 0, 0, client.Width(), client.Height(), memory, 0, 0, SRCCOPY);
    return FindSegment(position).has_value();
}

void ProgressTextPainter::Draw(const CDC& dc, int position) const
{
    std::wstring text;
    for (const Segment& segment : segments) text += Wide(segment.text);
    const int split = SplitPoint(position);
    const CBrush blue(CreateSolidBrush(RGB(0, 0, 255)));
    for (const bool done : {true, false}) {
        SaveDC(dc);
        SelectObject(dc, font);
        SelectObject(dc, blue);
        SelectObject(dc, GetStockObject(done ? WHITE_PEN : BLACK_PEN));
        SetBkMode(dc, TRANSPARENT);
        SetPolyFillMode(dc, WINDING);
        IntersectClipRect(dc, done ? 0 : split, 0, done ? split : SHRT_MAX, SHRT_MAX);
        BeginPath(dc);
        TextOutW(dc, 0, 0, text.c_str(), int(text.size()));
        EndPath(dc);
        done ? StrokeAndFillPath(dc) : StrokePath(dc);
        RestoreDC(dc, -1);
    }
}
