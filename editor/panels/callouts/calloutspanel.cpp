/*
 * Lets the user add callouts, change the selected one and delete them, and connects toolbar
 * buttons and menus with these actions. A command takes the selected row, works on a copy of its
 * callout and puts the copy back as a stored change or as a mere preview, while dialogs with a
 * live preview go through EditLive. The list of callouts is a reference into the project, so code
 * that runs after a change reads the new state. A new callout passes through the same editing
 * steps as an existing one, and the project's step number then tells whether the user has gone
 * through with it.
 */
#include "editor/panels/callouts/calloutspanel.h"

#include "editor/dialogs/callouts/calloutpropertiesdialog.h"
#include "editor/dialogs/callouts/gradienteditordialog.h"
#include "editor/dialogs/callouts/pathpreviewdialog.h"
#include "editor/dialogs/callouts/textfontdialog.h"
#include "editor/dialogs/callouts/transparencydialog.h"
#include "editor/panels/callouts/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/commondialogs.h"

namespace {

// The border menu has one command per pixel of width with consecutive ids, so this number also
// bounds a command range: 16 stands for ID_BORDER_1PX to ID_BORDER_1PX + 15.
constexpr int WidestBorder = 16;
constexpr int LeastFontHeight = 9, FontsInFrame = 50; // so that a new callout has space for three lines
constexpr ColorRef Black = 0, White = 0xFFFFFF;
// Tells EditLive which list of the project's content holds the edited row.
constexpr auto Callouts = &ProjectContent::callouts;

// Returns whether the project shows no clip at this time, as after the last one.
bool IsOnBlack(const Sequence& sequence, int64_t ms)
{
    // Only video tracks count. Without any video track the result is true, so an empty project is
    // treated as black.
    return std::ranges::none_of(sequence.tracks, [ms](const Track& track) {
        return track.trackType == TrackType::Video && track.FindItemAt(ms);
    });
}

// Text and picture callouts have no shape with a border and a filling, so they are invisible until the user
// has entered their content.
bool IsEmptyAtFirst(const CalloutItem& callout)
{
    return callout.shapeKey == textCalloutKey || callout.shapeKey == pictureCalloutKey;
}

// Returns the usual place of a new callout or, if another one is already there at this time, a free one below
// or beside it.
FloatRect PlaceForNew(const std::vector<CalloutItem>& callouts, int64_t ms)
{
    const FloatRect usual = CalloutItem().rect;
    const auto isFree = [&](const FloatRect& place) {
        return std::ranges::none_of(callouts, [&](const CalloutItem& other) {
            // Only the corner is compared, not the overlap. A callout that was dragged away even a
            // little leaves its first place free.
            return other.Covers(ms) && other.rect.x == place.x && other.rect.y == place.y;
        });
    };
    // Goes down one column, then continues one width further right. A place must end before 100 in
    // both directions: from y = 40 with a height of 20, the rows 40 and 60 are tried, but not 80.
    for (FloatRect place = usual; place.x < 100 - place.width; place.x += place.width)
        for (place.y = usual.y; place.y < 100 - place.height; place.y += place.height)
            if (isFree(place)) return place;
    // If all places are taken, the new callout covers another one rather than being refused.
    return usual;
}

} // namespace

// The base class is constructed first and provides the project, to whose content the reference is
// then bound. Both references last as long as the panel, so the two vectors must stay the same
// objects; only their elements may change.
CalloutsPanel::CalloutsPanel(PageHost& host)
    : RecordListPage(IDD_CALLOUTS, host, "Callouts",
                     {.kind = ElementKind::Callout,
                      .columns = {{LoadText(IDS_COLUMN_NAME), 160},
                                  {LoadText(IDS_COLUMN_START_TIME) + LoadText(IDS_SECONDS_SUFFIX), 100},
                                  {LoadText(IDS_DURATION) + LoadText(IDS_SECONDS_SUFFIX), 100},
                                  {LoadText(IDS_COLUMN_TEXT), 100}},
                      .menuId = IDR_CALLOUT_MENU,
                      .openCommand = ID_OPEN_CALLOUT,
                      .deleteCommand = ID_DELETE_CALLOUT,
                      .hintPicture = IDB_CALLOUTS_TILE,
                      .hint = "Point things out with boxes, bubbles, arrows and texts.\n\n"
                              "Move the play-head to the moment and click \"Add\".\n"
                              "Then drag the callout to its place in the preview."}),
      callouts(project.Content().callouts), shapes(host.Libraries().calloutShapes)
{
    MenuButton(IDR_CALLOUT_MENU, IDS_TIP_CALLOUT_MENU);
    Tool(ID_ADD_CALLOUT, IDB_ADD, "Add", "Add a callout at the play-head");
    Tool(ID_SELECT_SHAPE, IDB_SHAPES, "Shapes", "Choose the callout's shape");
    Tool(ID_BORDER_MENU, IDB_BORDER, "Border", "Color and width of the callout's border");
    Tool(ID_FILLING_MENU, IDB_FILLING, "Filling", "Fill the callout with a color, a gradient or a picture");
    Tool(ID_CALLOUT_PROPERTIES, IDB_EDIT, "Properties", "Text, font and duration of the callout");
    Tool(ID_DELETE_CALLOUT, IDB_REMOVE, "Delete", "Delete the callout");

    OnCommand(ID_ADD_CALLOUT, &CalloutsPanel::AddCallout);
    OnCommand(ID_DELETE_CALLOUT, &CalloutsPanel::DeleteSelected);
    OnCommand(ID_DELETE_ALL_CALLOUTS, &CalloutsPanel::DeleteAllCallouts);
    // Relies on both ids being neighbours with the border first, because ShowToolMenu takes any
    // other id of this range for the filling.
    OnCommandRange(ID_BORDER_MENU, ID_FILLING_MENU, &CalloutsPanel::ShowToolMenu);
    OnCommandRange(ID_BORDER_1PX, ID_BORDER_1PX + WidestBorder - 1, &CalloutsPanel::OnCalloutCommand);
    // These ids need not be consecutive, so each one is registered as a range of its own. The
    // range form passes the command on, which OnCalloutCommand needs for its switch.
    for (const int command :
         {ID_SELECT_SHAPE, ID_OPEN_CALLOUT, ID_CALLOUT_PROPERTIES, ID_NO_BORDER, ID_BORDER_COLOR,
          ID_NO_FILLING, ID_COLOR_FILLING, ID_GRADIENT_FILLING, ID_IMAGE_FILLING, ID_CALLOUT_TRANSPARENCY,
          ID_FLIP_HORIZONTAL, ID_FLIP_VERTICAL})
        OnCommandRange(command, command, &CalloutsPanel::OnCalloutCommand);
}

CString CalloutsPanel::CellText(int row, int column) const
{
    const CalloutItem& callout = callouts[row];
    if (column == 0) return callout.name;
    if (column == 3) return callout.text;
    // Columns 1 and 2 are the times, in seconds with three decimals: 2500 ms become "2.500".
    return Format("%.3f", (column == 1 ? callout.startMs : callout.durationMs) / 1000.0);
}

// Only the picture of a callout can be mirrored.
bool CalloutsPanel::IsLive(int command) const
{
    // Without a list or a selected row, the base class alone decides.
    const int row = list.Exists() ? list.Selected() : -1;
    if (!TaskPage::IsLive(command) || row < 0) return TaskPage::IsLive(command);
    const CalloutItem& callout = callouts[row];
    const bool hasShape = !IsEmptyAtFirst(callout);
    switch (command) {
    case ID_FLIP_HORIZONTAL:
    case ID_FLIP_VERTICAL:
        return !callout.imagePath.empty();
    case ID_NO_BORDER:
    case ID_BORDER_COLOR:
    case ID_NO_FILLING:
    case ID_COLOR_FILLING:
    case ID_GRADIENT_FILLING:
        return hasShape;
    }
    // The border widths need a shape just like the commands above. Anything else, such as the
    // properties, stays available for text and picture callouts.
    return hasShape || command < ID_BORDER_1PX || command >= ID_BORDER_1PX + WidestBorder;
}

void CalloutsPanel::PrepareMenu(HMENU menu) const
{
    if (list.Selected() < 0) return;
    const CalloutItem& callout = callouts[list.Selected()];
    const CalloutTextStyle& style = callout.style;
    const auto check = [&](int command) { CheckMenuItem(menu, command, MF_CHECKED); };
    // The clamp makes sure that the mark falls on an existing menu item: a width of 3 marks
    // ID_BORDER_1PX + 2, and a stored 0 is shown as 1 pixel.
    check(style.noBorder ? ID_NO_BORDER
                         : ID_BORDER_1PX + std::clamp<int>(style.borderWidth, 1, WidestBorder) - 1);
    // The order matters. A picture covers the other fillings, and ID_NO_FILLING leaves fillKind as
    // it was, so noFill must be asked before it.
    check(!callout.imagePath.empty() ? ID_IMAGE_FILLING
          : style.noFill             ? ID_NO_FILLING
          : style.fillKind > 0       ? ID_GRADIENT_FILLING
                                     : ID_COLOR_FILLING);
    if (style.flipHorizontal) check(ID_FLIP_HORIZONTAL);
    if (style.flipVertical) check(ID_FLIP_VERTICAL);
}

void CalloutsPanel::ShowToolMenu(int tool)
{
    if (RowToChange() < 0) return;
    ShowMenu(tool == ID_BORDER_MENU ? IDR_BORDER_MENU : IDR_FILLING_MENU,
             static_cast<ToolButton*>(FromHandle(Item(tool)))->DropPoint());
}

// The list of callouts.

void CalloutsPanel::AddCallout()
{
    // Must come before the access to shapes[currentShape], which needs at least one shape.
    if (shapes.empty()) {
        AfxMessageBox(LoadText(IDS_IT_FAILED) + "\n" + LoadText(IDS_SHAPES_MISSING));
        return;
    }
    if (!MayChange()) return;
    const CalloutShape& shape = shapes[currentShape];
    // Scales with the video: a height of 1080 gives 21, while 360 would give 7 and is raised to 9.
    const int fontHeight =
        std::max(LeastFontHeight, project.GetCurrentSequence().videoFormat.height / FontsInFrame);
    // Keeps border and text visible where no clip is shown, since the callout starts without a
    // filling.
    const ColorRef color = IsOnBlack(project.GetCurrentSequence(), project.ShownFrameMs()) ? White : Black;
    // Must be taken before the insertion, so that returning to it also removes the new callout.
    const UndoHistory former = project.History();
    const int row =
        project.InsertCalloutItem({.name = MakeDefaultName(shape, project.ShownFrameMs()),
                                   .shapeKey = shape.key,
                                   .font = {{.height = -fontHeight, .charSet = DEFAULT_CHARSET}, "Arial"},
                                   .textColor = color,
                                   .style = {.borderColor = color, .noFill = 1},
                                   .rect = PlaceForNew(callouts, project.ShownFrameMs())});
    FocusRow(row);
    if (!IsEmptyAtFirst(callouts[row])) return;
    // If this is still the last step after the editing, nothing was stored and the insertion is
    // taken back. Otherwise both steps are joined, so that one Undo removes the callout with its
    // content.
    const uint64_t added = project.LastStep();
    EditByShape(row);
    // An empty callout would only be in the way, also after Undo.
    if (project.LastStep() != added) return project.JoinWithNextStep(added);
    project.ReturnTo(former); // the user has cancelled
}

// Adds a number if other callouts of the same shape start at the same time.
CString CalloutsPanel::MakeDefaultName(const CalloutShape& shape, int64_t startMs) const
{
    // With "Arrow1" and "Arrow3" at this time, the next name is "Arrow4"; gaps are not filled. A
    // suffix that is no number counts as 0. The wide type keeps the + 1 below from overflowing.
    long long highest = 0;
    for (const CalloutItem& other : callouts) {
        if (other.startMs == startMs && other.shapeKey == shape.key && other.name.starts_with(shape.title))
            highest = std::max<long long>(highest, std::atoi(other.name.c_str() + shape.title.size()));
    }
    return shape.title + std::to_string(highest + 1);
}

void CalloutsPanel::DeleteAllCallouts()
{
    // "No" is the default button, so that pressing Enter by habit deletes nothing.
    if (callouts.empty() || !MayChange() || AfxMessageBox(IDS_DELETE_ALL, MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    project.Change([](ProjectContent& content) { content.callouts.clear(); });
}

// The selected callout.

void CalloutsPanel::OnCalloutCommand(int command)
{
    const int row = RowToChange();
    if (row < 0) return;
    BringIntoView(row);
    CalloutItem callout = callouts[row];
    // The cases that return do their own storing. The remaining commands change only the copy,
    // which is stored at the end.
    switch (command) {
    case ID_SELECT_SHAPE:
        return SelectShape(row);
    case ID_OPEN_CALLOUT:
        return EditByShape(row);
    case ID_CALLOUT_PROPERTIES:
        return EditProperties(row);
    case ID_GRADIENT_FILLING:
        EditLive(GradientEditorDialog(*this, callout), Callouts, row);
        return;
    case ID_CALLOUT_TRANSPARENCY:
        EditLive(TransparencyDialog(*this, callout), Callouts, row);
        return;
    }
    ChangeLook(command, callout);
    Store(row, callout);
}

// Changes only the given copy and leaves storing to the caller. EditByShape uses this to ask for a
// picture and compare the result.
void CalloutsPanel::ChangeLook(int command, CalloutItem& callout) const
{
    CalloutTextStyle& style = callout.style;
    switch (command) {
    case ID_NO_BORDER:
        // A second click brings the border back with its former color and width, as these are
        // kept.
        style.noBorder = !style.noBorder;
        break;
    case ID_BORDER_COLOR:
        // No color means that the user has cancelled. Choosing one also switches a hidden border
        // on, as the choice would otherwise have no visible effect.
        if (const auto color = ChooseColorFrom(*this, style.borderColor)) {
            style.noBorder = 0;
            style.borderColor = *color;
        }
        break;
    case ID_NO_FILLING:
        style.noFill = 1;
        callout.imagePath.clear(); // it would cover every other filling
        break;
    case ID_COLOR_FILLING:
        if (const auto color = ChooseColorFrom(*this, style.fillColor)) {
            // Both must be reset, or the callout would still count as unfilled or as filled with a
            // gradient.
            style.noFill = style.fillKind = 0;
            style.fillColor = *color;
            callout.imagePath.clear();
        }
        break;
    case ID_IMAGE_FILLING:
        // An empty path means that nothing was chosen, so the former picture stays.
        if (const CString path = ChooseCalloutPicture(*this); !path.empty()) callout.imagePath = path;
        break;
    case ID_FLIP_HORIZONTAL:
        style.flipHorizontal = !style.flipHorizontal;
        break;
    case ID_FLIP_VERTICAL:
        style.flipVertical = !style.flipVertical;
        break;
    default:
        // Only the border widths are meant to arrive here: ID_BORDER_1PX + 4 sets 5 pixels. A new
        // command without its own case would be taken for a width.
        style.noBorder = 0;
        style.borderWidth = int8_t(command - ID_BORDER_1PX + 1);
    }
}

void CalloutsPanel::SelectShape(int row)
{
    CalloutItem callout = callouts[row];
    PathPreviewDialog dialog(*this, shapes, IndexOfKey(shapes, callout.shapeKey));
    if (dialog.DoModal() != IDOK) return;
    currentShape = dialog.Chosen();
    const CalloutShape& shape = shapes[currentShape];
    // Replaces the automatic name, which contains the previous shape.
    if (const int former = IndexOfKey(shapes, callout.shapeKey); former >= 0 && former != currentShape) {
        // Cuts off the number at the end: "Arrow12" becomes "Arrow". A name that the user has
        // written differs from the title and is kept.
        const CString stem = callout.name.substr(0, callout.name.find_last_not_of("0123456789") + 1);
        if (stem == shapes[former].title) callout.name = MakeDefaultName(shape, callout.startMs);
    }
    callout.shapeKey = shape.key;
    // EditByShape reads the row again and decides by its shape, so even an empty callout must be
    // in the project by then, if only as a preview.
    if (IsEmptyAtFirst(callout)) // stored with its content
        Preview(row, callout);
    else
        Store(row, callout);
    EditByShape(row);
}

void CalloutsPanel::EditByShape(int row)
{
    CalloutItem callout = callouts[row];
    if (callout.shapeKey == textCalloutKey) {
        // If the dialog isn't completed, the copy from before it is shown again. After
        // SelectShape, that copy already has the new shape.
        if (!EditLive(TextFontDialog(*this, callout), Callouts, row)) Preview(row, callout);
    } else if (callout.shapeKey == pictureCalloutKey) {
        ChangeLook(ID_IMAGE_FILLING, callout);
        // Without a chosen picture the copy is unchanged and no step is made, which AddCallout
        // needs to notice that the user has cancelled.
        if (callout != callouts[row]) Store(row, callout);
    }
    EditProperties(row);
}

void CalloutsPanel::EditProperties(int row)
{
    // Asks for the duration of the whole project and lets DurationWithinClips cut it, which gives
    // the upper limit for the dialog.
    const int64_t longestMs = project.DurationWithinClips(callouts[row].startMs, project.GetDuration());
    EditLive(CalloutPropertiesDialog(*this, callouts[row], longestMs), Callouts, row);
}

void CalloutsPanel::Preview(int row, const CalloutItem& callout)
{
    project.Preview([&](ProjectContent& content) { content.callouts[row] = callout; });
}

void CalloutsPanel::Store(int row, const CalloutItem& callout)
{
    project.Change([&](ProjectContent& content) { content.callouts[row] = callout; });
}
