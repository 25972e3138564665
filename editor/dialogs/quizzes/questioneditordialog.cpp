/*
 * Edits a copy of a question, which the caller takes from the public member after the dialog ends.
 * A change to the answers goes into question.answers first, and ShowAnswers then rebuilds the list
 * box from it, so that rows and indices agree. Answers are typed in a FeedbackDialog, while
 * numbering and feedback are set in a QuizSettingsDialog. Both work on copies that are taken over
 * only after IDOK.
 */
#include "editor/dialogs/quizzes/questioneditordialog.h"

#include "editor/dialogs/quizzes/feedbackdialog.h"
#include "editor/dialogs/quizzes/quizsettingsdialog.h"
#include "editor/dialogs/quizzes/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/wide.h"

QuestionEditorDialog::QuestionEditorDialog(HWND parent, CString name, QuizQuestion edited)
    : TypingDialog(IDD_QUESTION_EDITOR, parent), question(std::move(edited)), itemName(std::move(name)),
      original(question)
{
    title = LoadText(IDS_TITLE_QUESTION);
    upButton.glyph = FlatButton::ArrowUp;
    downButton.glyph = FlatButton::ArrowDown;
    upButton.stepsTwice = downButton.stepsTwice = true;
    Control(IDC_ANSWER_UP, upButton);
    Control(IDC_ANSWER_DOWN, downButton);
    Field(IDC_QUESTION_ITEM, &itemName);
    Field(IDC_QUESTION_TEXT, &question.text);
    OnCommand(IDC_ADD_ANSWER, &QuestionEditorDialog::AddAnswer);
    OnCommand(IDC_EDIT_ANSWER, &QuestionEditorDialog::EditAnswer);
    OnControl(IDC_ANSWER_LIST, LBN_DBLCLK, &QuestionEditorDialog::EditAnswer);
    OnCommand(IDC_DELETE_ANSWER, &QuestionEditorDialog::DeleteAnswer);
    OnCommandRange(IDC_ANSWER_UP, IDC_ANSWER_DOWN, &QuestionEditorDialog::MoveAnswer);
    OnCommand(IDC_QUESTION_STYLE, &QuestionEditorDialog::EditStyleAndFeedback);
}

// Every control whose id lies between those of the list and the style button follows the answer
// type, so a new id in that range is switched as well.
bool QuestionEditorDialog::OnInitDialog()
{
    TypingDialog::OnInitDialog();
    // Disables the list of answers if the viewer types the answer.
    for (int id = IDC_ANSWER_LIST; id <= IDC_QUESTION_STYLE; ++id)
        EnableWindow(Item(id), question.answerType != SimpleAnswer);
    ShowAnswers(-1);
    return true;
}

// Takes the row to select; -1 selects none. The other methods use rows as indices into
// question.answers, so the list box must keep the order in which entries are added.
void QuestionEditorDialog::ShowAnswers(int selected)
{
    const HWND list = Item(IDC_ANSWER_LIST);
    SendMessageW(list, LB_RESETCONTENT, 0, 0);
    for (const QuizAnswer& answer : question.answers)
        SendMessageW(list, LB_ADDSTRING, 0, LPARAM(Wide(answer.text).c_str()));
    SendMessageW(list, LB_SETCURSEL, selected, 0);
}

int QuestionEditorDialog::SelectedAnswer()
{
    const int row = int(SendMessageW(Item(IDC_ANSWER_LIST), LB_GETCURSEL, 0, 0));
    if (row < 0) AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CHOOSE_ANSWER_FIRST));
    return row;
}

void QuestionEditorDialog::AddAnswer()
{
    if (question.answers.size() >= MaxQuizAnswers) {
        AfxMessageBox("The question can have no further answer.");
        return;
    }
    FeedbackDialog dialog(*this, {});
    if (dialog.DoModal() != IDOK) return;
    question.answers.push_back(dialog.answer);
    ShowAnswers(int(question.answers.size()) - 1);
}

void QuestionEditorDialog::EditAnswer()
{
    const int row = SelectedAnswer();
    if (row < 0) return;
    FeedbackDialog dialog(*this, question.answers[row]);
    if (dialog.DoModal() == IDOK) question.answers[row] = dialog.answer;
    ShowAnswers(row);
}

void QuestionEditorDialog::DeleteAnswer()
{
    const int row = SelectedAnswer();
    if (row < 0 || AfxMessageBox(IDS_DELETE_SELECTED, MB_YESNO | MB_DEFBUTTON2) != IDYES) return;
    question.answers.erase(question.answers.begin() + row);
    // The next answer moves into the row and is selected. If the last of three is deleted, min(2,
    // 1) selects row 1; if the only one is deleted, min(0, -1) selects none.
    ShowAnswers(std::min(row, int(question.answers.size()) - 1));
}

void QuestionEditorDialog::MoveAnswer(int button)
{
    const int row = SelectedAnswer(), other = row + (button == IDC_ANSWER_UP ? -1 : 1);
    // As a size_t, -1 becomes a huge number, so one comparison stops the first answer from going
    // up and the last from going down. With three answers, moving row 2 down gives 3, which is
    // refused.
    if (row < 0 || size_t(other) >= question.answers.size()) return;
    std::swap(question.answers[row], question.answers[other]);
    ShowAnswers(other);
}

void QuestionEditorDialog::EditStyleAndFeedback()
{
    // The settings dialog edits a QuizItem, so the question's values travel in a temporary one.
    // The last argument locks the name.
    QuizSettingsDialog dialog(*this,
                              {.name = itemName,
                               .numbering = question.numbering,
                               .feedback = question.feedback,
                               .feedbackAfterAll = !question.feedback.empty()},
                              false);
    if (dialog.DoModal() != IDOK) return;
    question.numbering = dialog.item.numbering;
    question.feedback = dialog.item.feedback;
    question.showFeedback = dialog.item.feedbackAfterAll;
}

bool QuestionEditorDialog::HasNewText()
{
    UpdateData(true);
    return question != original;
}
