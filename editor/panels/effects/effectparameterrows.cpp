/*
 * Turns the settings of an effect type into rows that change entry, a copy of the effect.
 * BuildParameterRows adds the rows, Follow loads new values into them, and Entry returns the copy
 * with the chosen font. The rows reach entry and font through pointers and callbacks, so both must
 * stay in place while there are rows. Nothing here writes to the project; the owner has to fetch
 * the result.
 */
#include "editor/panels/effects/effectparameterrows.h"

#include "editor/dialogs/effects/effectarea.h"
#include "editor/dialogs/effects/particleselectdialog.h"
#include "editor/effects/frames/effectid.h"

constexpr int64_t ShortestOfferedMs = 5000;

EffectParameterRows::EffectParameterRows(const EffectLibrary& library) : library(library)
{
    showDefaultButtons = onPanel = true;
}

void EffectParameterRows::BuildParameterRows(const EffectEntry& effect, int64_t projectMs)
{
    ClearRows();
    // The old row is gone. For an effect without a pattern the number stays 0, and AskForPattern
    // then does nothing.
    patternRowId = 0;
    // "Default" brings back the values that the rows have when they are added.
    Follow({.startMs = effect.startMs,
            .effectId = effect.effectId,
            .params = DefaultEffectParams(effect.effectId)});
    for (const EffectRow& row : EffectRows(entry.effectId))
        if (const int id = AddRowFor(row); !row.isRead) EnableRow(id, false);
    // The range must include values that were set on the timeline.
    const auto asNumber = [](int64_t ms) { return int(std::clamp<int64_t>(ms, 100, INT_MAX)); };
    // With a project of 20 s and an effect of 3 s, the slider goes from 3000 to 20000. With a
    // project of 2 s and an effect of 8 s, it goes from 2000 to 8000.
    const int duration =
        AddSliderRow("Duration", asNumber(std::min({ShortestOfferedMs, projectMs, effect.durationMs})),
                     asNumber(std::max({ShortestOfferedMs, projectMs, effect.durationMs})), &entry.durationMs,
                     false, " ms");
    KeepOnReset(duration); // A shorter blur would show what it hides.
    Follow(effect);
}

int EffectParameterRows::AddRowFor(const EffectRow& row)
{
    // The rate is read from and written to the whole entry, not through the row's own value, and
    // its range starts at closestZoomRate instead of the row's minimum.
    if (entry.effectId == EffectId::Zoom && row.IsFor(&ZoomSettings::rate)) {
        return AddSliderRow(row.caption, closestZoomRate, row.maximum,
                            {[this] { return double(ZoomRateOf(entry)); },
                             [this](double rate) { SetZoomRate(entry, int(rate)); }});
    }
    // The callbacks keep a reference to the row, so the table behind EffectRows must last as long
    // as the rows. They read entry at each call, so Follow can replace it without building the
    // rows again.
    const RowNumber value([this, &row] { return row.Value(entry.params); },
                          [this, &row](double number) { row.SetValue(entry.params, number); });
    switch (row.kind) {
    case EffectRow::Integer:
    case EffectRow::Byte:
    case EffectRow::Real:
        return AddSliderRow(row.caption, row.minimum, row.maximum, value, row.kind == EffectRow::Real);
    case EffectRow::YesNo:
        return AddButtonRow(row.caption, value, RowYesNo);
    case EffectRow::Color:
    case EffectRow::ArgbColor:
        return AddButtonRow(row.caption, value, RowColor);
    case EffectRow::Place:
        return AddButtonRow(row.caption, value, RowAnchor);
    case EffectRow::Font:
        return AddFontRow(row.caption, &font);
    case EffectRow::ImageFile:
        return AddImageFileRow(row.caption, &entry.params.picturePath);
    case EffectRow::Pattern:
        return AddPatternRow(row, value);
    }
    return 0;
}

int EffectParameterRows::AddPatternRow(const EffectRow& row, RowNumber value)
{
    const auto nameOf = [this](int index) {
        // A negative index becomes a huge number here, so it also gets the dots instead of reading
        // outside the list.
        return size_t(index) < library.patterns.size() ? library.patterns[index].title : CString("...");
    };
    const auto choose = [this](int index) {
        ParticleSelectDialog dialog(*this, library, index);
        return dialog.DoModal() == IDOK ? dialog.selection : index;
    };
    return patternRowId = AddChoiceRow(row.caption, value, nameOf, choose);
}

void EffectParameterRows::AskForPattern()
{
    if (patternRowId) Send(WM_COMMAND, WPARAM(patternRowId));
}

const EffectRow* EffectParameterRows::FontRow() const
{
    const std::span<const EffectRow> all = EffectRows(entry.effectId);
    const auto found = std::ranges::find(all, EffectRow::Font, &EffectRow::kind);
    return found == all.end() ? nullptr : &*found;
}

void EffectParameterRows::Follow(const EffectEntry& effect)
{
    entry = effect;
    // FontRow searches the rows of the type in entry, so entry must be set first.
    if (FontRow()) font = FontRow()->Face(entry.params);
    ShowValues();
}

EffectEntry EffectParameterRows::Entry() const
{
    EffectEntry shown = entry;
    // An untouched font leaves the parameters exactly as they were.
    if (FontRow() && FontRow()->Face(entry.params) != font) FontRow()->SetFace(shown.params, font);
    return shown;
}
