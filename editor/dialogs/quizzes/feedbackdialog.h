// Edits an answer of a question, with the default feedback or a custom one.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/typingdialog.h"

class FeedbackDialog : public TypingDialog
{
public:
    FeedbackDialog(HWND parent, QuizAnswer answer);

    QuizAnswer answer;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    bool HasNewText() override;
    void FollowChoice();

    const QuizAnswer original;
    int personal;
    CString keptFeedback, keptDetail;
};
