// Edits a question of a quiz or survey, with its answers.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/typingdialog.h"

class QuestionEditorDialog : public TypingDialog
{
public:
    QuestionEditorDialog(HWND parent, CString itemName, QuizQuestion question);

    QuizQuestion question;

private:
    bool OnInitDialog() override;
    bool HasNewText() override;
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
