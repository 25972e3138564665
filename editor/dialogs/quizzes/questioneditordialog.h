// Edits a question of a quiz or survey, with its answers.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/skindialog.h"

class QuestionEditorDialog : public SkinDialog
{
public:
    QuestionEditorDialog(HWND parent, CString itemName, QuizQuestion question);

    QuizQuestion question;

private:
    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    void ShowAnswers(int selected);
    int SelectedAnswer(); // -1, after a message, if none is selected
    void AddAnswer();
    void EditAnswer();
    void DeleteAnswer();
    void MoveAnswer(int button);
    void EditStyleAndFeedback();

    CString itemName;
    const QuizQuestion original;
    FlatButton upButton, downButton;
};
