/*
 * Lists the cursor effects of the project and lets the user add, edit and delete them. The
 * constructor describes the list to the base page, which shows it, and connects the commands. The
 * rows have the order of the project's cursorEffects, so a row number is also the index there. The
 * commands that add, edit or clear first ask the base page whether a change is possible.
 */
#include "editor/panels/cursors/cursoreffectspanel.h"

#include "editor/dialogs/cursors/cursorsettingspage.h"
#include "editor/panels/cursors/resource.h"
#include "framework/app.h"

namespace {

// Returns whether the cursor is a part of all pictures of the films, so that no effect can change it.
bool HasOnlyDrawnCursors(const Sequence& sequence)
{
    // Stays false if there are only pictures and sounds, so the result is true only if there is at
    // least one film and nothing from a recording.
    bool hasFilm = false;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items) {
            if (item.itemKind == ItemKind::Audio) continue;
            // One item from a recording is enough, because an effect can change the cursor there.
            if (item.fromRecording) return false;
            hasFilm |= item.itemKind == ItemKind::Video;
        }
    return hasFilm;
}

} // namespace

CursorEffectsPanel::CursorEffectsPanel(PageHost& host)
    : RecordListPage(
          IDD_CURSOR_EFFECTS, host, "Cursor effects",
          {.kind = ElementKind::CursorEffect,
           .columns = {{LoadText(IDS_COLUMN_START_TIME), 120}, {LoadText(IDS_COLUMN_CLIP_NAME), 100}},
           .menuId = IDR_CURSOR_MENU,
           .openCommand = ID_EDIT_CURSOR_EFFECT,
           .deleteCommand = ID_DELETE_CURSOR_EFFECT,
           .hintPicture = IDB_CURSOR_TILE,
           .hint = "Highlight the cursor of a WQZ recording and its clicks.\n\n"
                   "Move the play-head to the moment, click \"Add\" and then \"Edit\"."})
{
    MenuButton(IDR_CURSOR_MENU, IDS_TIP_CURSOR_MENU);
    Tool(ID_ADD_CURSOR_EFFECT, IDB_ADD, "Add", "Add a cursor effect at the play-head");
    Tool(ID_EDIT_CURSOR_EFFECT, IDB_EDIT, "Edit", "Picture, decoration and click marks of the cursor");
    Tool(ID_DELETE_CURSOR_EFFECT, IDB_REMOVE, "Delete", "Delete the cursor effect");

    OnCommand(ID_ADD_CURSOR_EFFECT, &CursorEffectsPanel::AddEffect);
    OnCommand(ID_EDIT_CURSOR_EFFECT, &CursorEffectsPanel::EditSelected);
    OnCommand(ID_CURSOR_EFFECT_PROPERTIES, &CursorEffectsPanel::EditSelected);
    OnCommand(ID_DELETE_CURSOR_EFFECT, &CursorEffectsPanel::DeleteSelected);
    OnCommand(ID_DELETE_ALL_CURSOR_EFFECTS, &CursorEffectsPanel::DeleteAll);
}

CString CursorEffectsPanel::CellText(int row, int column) const
{
    // A start at 2500 ms is shown as 2.50, beside the name of the clip at that time.
    const int64_t startMs = project.Content().cursorEffects[row].startMs;
    return column == 0 ? Format("%.2f", startMs / 1000.0)
                       : project.GetCurrentSequence().GetSourceNameAt(startMs);
}

// The cursor and its clicks look as before until the user edits the effect.
void CursorEffectsPanel::AddEffect()
{
    if (!MayChange()) return;
    constexpr CursorMark asRecorded{CursorMark::AsRecorded};
    // If an effect already applies at the play-head, the new one starts as a copy of it, so the
    // look doesn't jump there. Otherwise both clicks are set to stay as recorded.
    const CursorEffectItem* const before = project.Content().CursorEffectAt(project.PlayPosition());
    FocusRow(project.InsertCursorEffectItem(
        before ? *before : CursorEffectItem{.leftClick = asRecorded, .rightClick = asRecorded}));
}

void CursorEffectsPanel::EditSelected()
{
    const int row = RowToChange();
    if (row < 0) return;
    // The message appears once in the life of the page, and the editing goes on after it.
    if (!hasToldOfFilms && HasOnlyDrawnCursors(project.GetCurrentSequence())) {
        hasToldOfFilms = true;
        AfxMessageBox("In these films, the cursor is a part of the pictures and can't be changed.\nIt can be "
                      "changed in recordings in the format WQZ.");
    }
    BringIntoView(row);
    EditLive(CursorSettingsPage(*this, project.Content().cursorEffects[row]), &ProjectContent::cursorEffects,
             row);
}

void CursorEffectsPanel::DeleteAll()
{
    if (MayChange()) project.Change([](ProjectContent& content) { content.cursorEffects.clear(); });
}
