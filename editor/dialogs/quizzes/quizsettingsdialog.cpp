/*
 * Edits a QuizItem of its own, which the caller reads after the dialog ends. The check mark for
 * feedback switches the text box on and off. For a survey, the text moves to keptFeedback while
 * the box is off, so HasNewText has to look in both places.
 */
#include "editor/dialogs/quizzes/quizsettingsdialog.h"

#include "editor/dialogs/quizzes/feedbackbox.h"
#include "editor/dialogs/quizzes/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "framework/wide.h"

// The base class is initialised first, so edited still has its contents there. The later members
// must read item, because edited has been moved from.
QuizSettingsDialog::QuizSettingsDialog(HWND parent, QuizItem edited, bool nameEditable)
    : TypingDialog(edited.kind == QuizItem::Survey ? IDD_SURVEY_SETTINGS : IDD_QUIZ_SETTINGS, parent),
      item(std::move(edited)), formerName(item.name), formerFeedback(item.feedback),
      nameEditable(nameEditable)
{
    title = LoadText(item.kind == QuizItem::Survey ? IDS_TITLE_SURVEY : IDS_TITLE_QUIZ);
    Field(IDC_QUIZ_NAME, &item.name);
    Choice(IDC_QUIZ_NUMBERING, item.numbering);
    Field(IDC_QUIZ_SHOW_FEEDBACK, &item.feedbackAfterAll);
    Field(IDC_QUIZ_FEEDBACK, &item.feedback);
    OnCommand(IDC_QUIZ_SHOW_FEEDBACK, &QuizSettingsDialog::OnFeedbackAfterAll);
}

bool QuizSettingsDialog::OnInitDialog()
{
    TypingDialog::OnInitDialog();
    for (const char* text : QuizNumberingTexts)
        SendMessageW(Item(IDC_QUIZ_NUMBERING), CB_ADDSTRING, 0, LPARAM(Wide(text).c_str()));
    // Fills the controls again, since a combo box can't select an entry before it has been added.
    UpdateData(false);
    EnableWindow(Item(IDC_QUIZ_NAME), nameEditable);
    SendMessageW(Item(IDC_QUIZ_CONTINUE), BM_SETCHECK, BST_CHECKED, 0); // all quizzes do this
    OnFeedbackAfterAll();
    return true;
}

// Without the check mark, viewers don't see the feedback. Only a quiz then keeps it.
void QuizSettingsDialog::OnFeedbackAfterAll()
{
    UpdateData(true);
    if (item.kind == QuizItem::Survey)
        EnableFeedback(*this, IDC_QUIZ_FEEDBACK, item.feedbackAfterAll, keptFeedback);
    else
        EnableWindow(Item(IDC_QUIZ_FEEDBACK), item.feedbackAfterAll);
}

bool QuizSettingsDialog::HasNewText()
{
    UpdateData(true);
    // Without its check mark, a survey's box is empty and the kept text counts, so removing the
    // mark alone isn't new text.
    const CString& feedback = item.feedback.empty() ? keptFeedback : item.feedback;
    return item.name != formerName || feedback != formerFeedback;
}
