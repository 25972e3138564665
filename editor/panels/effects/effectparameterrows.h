// Shows the settings of an effect as rows, which change a copy of it.
#pragma once

#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectrows.h"
#include "editor/project/content/companions.h"

class EffectParameterRows : public PropertyListPage
{
public:
    explicit EffectParameterRows(const EffectLibrary& library);

    // The duration can be at most that of the project.
    void BuildParameterRows(const EffectEntry& effect, int64_t projectMs);
    // Updates the rows after the effect has been changed elsewhere.
    void Follow(const EffectEntry& effect);
    // Returns the effect with the values of the rows.
    EffectEntry Entry() const;
    int EffectId() const { return entry.effectId; }
    // Asks for the pattern, as if the user had clicked its row. The effect must have one.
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
