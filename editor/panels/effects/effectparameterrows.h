// The settings of one effect as rows. They change a copy of it.
#pragma once

#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/project/content/companions.h"

class EffectParameterRows : public PropertyListPage
{
public:
    explicit EffectParameterRows(const EffectLibrary& library);

    // The longest duration that is offered is that of the film.
    void BuildParameterRows(const EffectEntry& effect, int64_t filmMs);
    // The same effect, after somebody else has changed it.
    void Follow(const EffectEntry& effect);
    // As the rows show it.
    EffectEntry Entry() const;
    int EffectId() const { return entry.effectId; }
    // For an effect that has a pattern: as if its row were pressed.
    void AskForPattern();

private:
    int AddRowFor(const EffectRow& row);
    int AddPatternRow(const EffectRow& row, RowNumber value);
    const EffectRow* FontRow() const;

    const EffectLibrary& library;
    EffectEntry entry;
    TextFont font;
    int patternRowId = 0;
};
