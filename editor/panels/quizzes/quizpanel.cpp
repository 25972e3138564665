/*
 * Shows quizzes as the roots of a tree with their questions as children, and edits both. An Entry
 * holds positions in the tree, which are also the indexes into the project's records, so the tree
 * must always have the project's order. Commands get their entry from EntryToChange and alter the
 * project, and Refill rebuilds the tree from it. The quiz selected in the project and the one
 * selected in the tree are kept in step by FollowSelection in one direction and SeekToSelected in
 * the other.
 */
#include "editor/panels/quizzes/quizpanel.h"

#include "common/text/strings.h"
#include "editor/dialogs/quizzes/answertypedialog.h"
#include "editor/dialogs/quizzes/questioneditordialog.h"
#include "editor/dialogs/quizzes/quizsettingsdialog.h"
#include "editor/panels/quizzes/resource.h"
#include "framework/app.h"

// Indexes into the tree's images, which OnInitDialog adds in the order of pictures. They must
// change together with that array.
constexpr int FolderPicture = 0, QuestionPicture = 2;

QuizPanel::QuizPanel(PageHost& host)
    : TaskPage(IDD_QUIZZES, host, "Quizzing"), items(project.Content().quizItems)
{
    // Sorting would break the match between positions in the tree and indexes in the project.
    frame.sorts = false;
    MenuButton(IDR_QUIZ_MENU, IDS_TIP_SURVEY_MENU);
    Tool(ID_ADD_QUIZ, IDB_ADD, "Add quiz", "Add a quiz at the play-head");
    Tool(ID_ADD_QUESTION, IDB_SURVEY_TRACK, "Add question", "Add a question to the selected quiz or survey");
    Tool(ID_EDIT_QUIZ_ENTRY, IDB_EDIT, "Edit");
    Tool(ID_DELETE_QUIZ_ENTRY, IDB_REMOVE, "Delete");
    Tool(ID_QUIZ_ENTRY_UP, IDB_MOVE_UP, "Up").stepsTwice = true;
    Tool(ID_QUIZ_ENTRY_DOWN, IDB_MOVE_DOWN, "Down").stepsTwice = true;

    // Binds every id from the first to the last, so the two must be adjacent and in this order.
    // The same holds for the up and down commands below.
    OnCommandRange(ID_ADD_SURVEY, ID_ADD_QUIZ, &QuizPanel::AddItem);
    OnCommand(ID_ADD_QUESTION, &QuizPanel::AddQuestion);
    OnCommand(ID_EDIT_QUIZ_ENTRY, &QuizPanel::EditSelected);
    OnCommand(ID_DELETE_QUIZ_ENTRY, &QuizPanel::DeleteSelected);
    OnCommand(ID_DELETE_ALL_QUIZZES, &QuizPanel::DeleteAll);
    OnCommandRange(ID_QUIZ_ENTRY_UP, ID_QUIZ_ENTRY_DOWN, &QuizPanel::MoveSelected);
    OnMessage(UWM_SELECTION_CHANGED, &QuizPanel::FollowSelection);
}

bool QuizPanel::OnInitDialog()
{
    frame.CreateControl(IDC_QUIZ_TREE, *this, ContentRect());
    for (const ImagePtr& picture : pictures) frame.tree.images.push_back(picture.get());
    frame.tree.InsertColumn(0, LoadText(IDS_COLUMN_NAME), 0, Scale(400));
    frame.tree.InsertColumn(1, LoadText(IDS_COLUMN_START_TIME), 0, Scale(140));
    return TaskPage::OnInitDialog();
}

void QuizPanel::Refill(unsigned parts, bool replaced)
{
    if (!(parts & PartQuizItems)) return;
    // The old selection must be read before the tree is emptied. After a replacement it means
    // nothing for the new content, so the search starts with an empty entry.
    Entry selected = replaced ? Entry() : Selected();
    // Looks up where the quiz that the tree showed at this index is now, since quizzes may have
    // been added, removed or moved. This needs the old list in shown, so shown is updated only
    // afterwards.
    selected.item = project.Content().Find({ElementKind::QuizItem, selected.item}, shown).index;
    shown.quizItems = items;
    TreeListCtrl& tree = frame.tree;
    tree.DeleteAllItems();
    for (const QuizItem& item : items) {
        const HTREEITEM root = tree.InsertItem(item.name, FolderPicture);
        tree.SetItemText(root, 1, Format("%.2f", item.startMs / 1000.0));
        // Shows just the first line of a question: "Why?\r\nPick one" appears as "Why?". Without a
        // line break the search finds nothing and the whole text is taken.
        for (const QuizQuestion& question : item.questions)
            tree.InsertItem(question.text.substr(0, question.text.find_first_of("\r\n")), QuestionPicture,
                            root);
        tree.Expand(root, TVE_EXPAND);
    }
    Select(selected);
    // If the project has another quiz selected than the one just restored, the project's choice
    // wins.
    FollowSelection();
    // Without quizzes the tree is hidden to make room for the hint that OnPaint draws, which is
    // why the page must be repainted.
    frame.Show(!items.empty());
    Invalidate();
}

void QuizPanel::OnPaint(const CDC& dc)
{
    TaskPage::OnPaint(dc);
    if (items.empty())
        DrawHint(dc, hintPicture.get(),
                 "Ask your viewers. Recordings and self-playing files stop for their answers, "
                 "which are not kept or sent to you.\n\n"
                 "Move the play-head to the moment and click \"Add quiz\".");
}

bool QuizPanel::PreTranslateMessage(MSG& message)
{
    if (message.hwnd != frame.tree) return false;
    const bool isKey = message.message == WM_KEYDOWN;
    if (message.message == WM_LBUTTONDOWN || message.message == WM_RBUTTONDOWN || isKey)
        Post([=, this] { SeekToSelected(!isKey); }); // after the tree has changed its selection
    if (message.message == WM_RBUTTONUP) {
        ShowMenu(IDR_QUIZ_MENU, message.pt);
        return true;
    }
    // A click on the picture of a quiz opens it, but another entry may be selected.
    const bool isDoubleClick =
        message.message == WM_LBUTTONDBLCLK && frame.tree.clickedItem == frame.tree.Selected();
    if (isDoubleClick || (isKey && message.wParam == VK_RETURN)) {
        EditSelected();
        return true;
    }
    if (isKey && message.wParam == VK_DELETE) {
        DeleteSelected();
        return true;
    }
    return false;
}

// Selection.

QuizPanel::Entry QuizPanel::Selected() const
{
    const TreeListCtrl& tree = frame.tree;
    const HTREEITEM selected = tree.Selected();
    // Nothing selected gives {-1, -1}, the first quiz {0, -1}, and the second question of that
    // quiz {0, 1}.
    if (!selected) return {};
    const HTREEITEM parent = tree.Next(selected, TVGN_PARENT);
    return parent ? Entry{tree.GetIndexInParent(parent), tree.GetSelectedIndex()}
                  : Entry{tree.GetSelectedIndex()};
}

void QuizPanel::Select(Entry entry)
{
    // An entry with item -1 leads to a null handle, which clears the selection. If no child is
    // found for the question, its quiz is selected instead.
    const HTREEITEM root = entry.item < 0 ? nullptr : frame.tree.GetRootChildAt(entry.item);
    const HTREEITEM child =
        root && entry.question >= 0 ? frame.tree.GetChildAt(root, entry.question) : nullptr;
    frame.tree.Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(child ? child : root));
}

void QuizPanel::FollowSelection()
{
    // The comparison protects a selected question. Without it, the tree would jump from the
    // question to its quiz although the project's selection still fits.
    if (const int item = project.Selected(ElementKind::QuizItem); item >= 0 && item != Selected().item)
        Select({item});
}

// A click also moves the play position if the quiz is already selected. Keys only do so if they select
// another one.
void QuizPanel::SeekToSelected(bool isClick)
{
    const int item = Selected().item;
    if (item < 0 || (!isClick && item == project.Selected(ElementKind::QuizItem))) return;
    // The tree already shows this quiz, so a FollowSelection caused by this call finds nothing to
    // do.
    project.Select({ElementKind::QuizItem, item});
    project.SetPlayPosition(items[item].startMs);
}

std::optional<QuizPanel::Entry> QuizPanel::EntryToChange() const
{
    // The selection is checked first, and MayChange is asked only if there is one.
    const Entry entry = Selected();
    return RequireSelection(entry.item, items.size()) && MayChange() ? std::optional(entry) : std::nullopt;
}

// Changes.

void QuizPanel::AddItem(int command)
{
    if (!MayChange()) return;
    if (items.size() >= MaxQuizItems) {
        AfxMessageBox("The project can have no further quiz or survey.");
        return;
    }
    AnswerTypeDialog type(*this);
    if (type.DoModal() != IDOK) return;
    // Nothing is added to the project until both dialogs are confirmed. The index that
    // InsertQuizItem returns is then used to select the new entry.
    QuizSettingsDialog settings(*this, {.kind = command == ID_ADD_QUIZ ? QuizItem::Quiz : QuizItem::Survey,
                                        .answerType = type.AnswerType()});
    if (settings.DoModal() == IDOK) Select({project.InsertQuizItem(settings.item)});
}

void QuizPanel::AddQuestion()
{
    const std::optional<Entry> entry = EntryToChange();
    if (!entry) return;
    const QuizItem& item = items[entry->item];
    if (item.questions.size() >= MaxQuizQuestions) {
        AfxMessageBox("There is no room for a further question.");
        return;
    }
    // The index one past the last question stands for a new one, which EditQuestion makes room
    // for. It starts with the answer type and numbering of its quiz.
    EditQuestion({entry->item, int(item.questions.size())},
                 {.answerType = item.answerType, .numbering = item.numbering});
}

// A question needs a text. A new question that is completely empty is discarded.
void QuizPanel::EditQuestion(Entry entry, const QuizQuestion& question)
{
    QuestionEditorDialog dialog(*this, items[entry.item].name, question);
    // The same dialog object is shown again after a rejected OK, until the text is filled in or
    // the user cancels.
    while (dialog.DoModal() == IDOK) {
        if (!Trim(dialog.question.text).empty()) {
            project.Change([&](ProjectContent& content) {
                std::vector<QuizQuestion>& questions = content.quizItems[entry.item].questions;
                // Grows the list only for a new question. With three questions, index 3 gives
                // max(3, 4) = 4, while editing index 1 gives max(3, 2) = 3 and changes nothing.
                questions.resize(std::max<size_t>(questions.size(), entry.question + 1));
                questions[entry.question] = dialog.question;
            });
            return Select(entry);
        }
        // Tests the original question, not the edited one: an empty text there means that the
        // question is new. If answers were already entered, the user is asked for the text instead
        // of losing them.
        if (question.text.empty() && dialog.question.answers.empty()) return;
        AfxMessageBox(IDS_FIELD_IS_EMPTY);
    }
}

void QuizPanel::EditSelected()
{
    const std::optional<Entry> entry = EntryToChange();
    if (!entry) return;
    // Passes a copy of the question, because EditQuestion takes a reference and changes the very
    // list that this record is in.
    if (entry->question >= 0)
        return EditQuestion(*entry, QuizQuestion(items[entry->item].questions[entry->question]));
    QuizSettingsDialog dialog(*this, items[entry->item]);
    if (dialog.DoModal() != IDOK) return;
    // Compares with the quiz's old numbering, so this must run before the change below overwrites
    // it. Questions that used the old one follow the quiz to the new one.
    for (QuizQuestion& question : dialog.item.questions) // except questions with their own numbering
        if (question.numbering == items[entry->item].numbering) question.numbering = dialog.item.numbering;
    project.Change([&](ProjectContent& content) { content.quizItems[entry->item] = dialog.item; });
}

void QuizPanel::DeleteSelected()
{
    const std::optional<Entry> entry = EntryToChange();
    if (!entry || AfxMessageBox(IDS_DELETE_SELECTED, MB_YESNO | MB_DEFBUTTON2) != IDYES) return;
    if (entry->question < 0) {
        project.Remove({ElementKind::QuizItem, entry->item});
        // The list is already shorter here. After deleting the last of three quizzes, min(2, 1)
        // selects the new last one. After deleting the only quiz, the result is -1, which selects
        // nothing.
        project.Select({ElementKind::QuizItem, std::min(entry->item, int(items.size()) - 1)});
        return;
    }
    project.Change([&](ProjectContent& content) {
        std::vector<QuizQuestion>& questions = content.quizItems[entry->item].questions;
        questions.erase(questions.begin() + entry->question);
    });
}

void QuizPanel::DeleteAll()
{
    if (MayChange()) project.Change([](ProjectContent& content) { content.quizItems.clear(); });
}

// Keeps the entry selected, so that it can be moved again.
void QuizPanel::MoveSelected(int command)
{
    const std::optional<Entry> entry = EntryToChange();
    if (!entry) return;
    Entry moved = *entry;
    // Serves quizzes and questions alike and updates the index by reference. The cast covers both
    // ends with one comparison: moving index 0 up gives -1, which becomes a huge number, and
    // moving the last one down gives the size. Both leave the order as it is.
    const auto move = [step = command == ID_QUIZ_ENTRY_UP ? -1 : 1](auto& records, int& index) {
        if (size_t(index + step) >= records.size()) return;
        std::swap(records[index], records[index + step]);
        index += step;
    };
    project.Change([&](ProjectContent& content) {
        moved.question < 0 ? move(content.quizItems, moved.item)
                           : move(content.quizItems[moved.item].questions, moved.question);
    });
    // The project's selection must follow a moved quiz first, or FollowSelection would return to
    // the old position. It knows only quizzes, so the tree is then set to the exact entry, which
    // may be a question.
    project.Select({ElementKind::QuizItem, moved.item});
    Select(moved);
}
