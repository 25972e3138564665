/*
 * Edits a copy of one answer, which the caller reads from the public member after IDOK. The radio
 * buttons decide whether the two feedback boxes can be used. Switching to the default feedback
 * empties them but keeps their texts until the user switches back.
 */
#include "editor/dialogs/quizzes/feedbackdialog.h"

#include "editor/dialogs/quizzes/feedbackbox.h"
#include "editor/dialogs/quizzes/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"

FeedbackDialog::FeedbackDialog(HWND parent, QuizAnswer edited)
    : TypingDialog(IDD_ANSWER_FEEDBACK, parent), answer(std::move(edited)), original(answer),
      personal(!answer.feedback.empty() || !answer.detail.empty())
{
    title = LoadText(IDS_TITLE_ANSWER_FEEDBACK);
    Field(IDC_ANSWER_TEXT, &answer.text);
    Choice(IDC_DEFAULT_FEEDBACK, personal);
    Field(IDC_ANSWER_FEEDBACK, &answer.feedback);
    Field(IDC_ANSWER_DETAIL, &answer.detail);
    for (const int id : {IDC_DEFAULT_FEEDBACK, IDC_PERSONAL_FEEDBACK})
        OnCommand(id, &FeedbackDialog::FollowChoice);
}

bool FeedbackDialog::OnInitDialog()
{
    TypingDialog::OnInitDialog();
    FollowChoice();
    return true;
}

void FeedbackDialog::FollowChoice()
{
    // Fetches the new choice into personal before the boxes are switched. The answer's members
    // still hold the texts from before the swap, so OnOK and HasNewText read the controls again.
    UpdateData(true);
    EnableFeedback(*this, IDC_ANSWER_FEEDBACK, personal, keptFeedback);
    EnableFeedback(*this, IDC_ANSWER_DETAIL, personal, keptDetail);
}

void FeedbackDialog::OnOK()
{
    UpdateData(true);
    if (answer.feedback.size() <= MaxAnswerFeedbackBytes) return EndDialog(IDOK);
    AfxMessageBox("The feedback is too long. Longer texts have room under \"Detail\".");
    SetFocus(Item(IDC_ANSWER_FEEDBACK));
}

bool FeedbackDialog::HasNewText()
{
    UpdateData(true);
    return answer != original;
}
