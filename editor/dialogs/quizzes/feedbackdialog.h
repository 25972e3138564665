// One answer of a question, with the usual feedback or one of its own.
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
    void FollowChoice();

    int personal;
};
