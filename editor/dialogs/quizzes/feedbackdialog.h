// Edits an answer of a question, with the default feedback or a custom one.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/skindialog.h"

class FeedbackDialog : public SkinDialog
{
public:
    FeedbackDialog(HWND parent, QuizAnswer answer);

    QuizAnswer answer;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    void FollowChoice();

    const QuizAnswer original;
    int personal;
};
