// The project's quizzes and surveys with their questions, as a tree. An entry's place is its record's index.
#pragma once

#include "editor/panels/taskpage.h"
#include "skin/lists/treelistframe.h"

class QuizPanel : public TaskPage
{
public:
    explicit QuizPanel(PageHost& host);

private:
    struct Entry
    {
        int item = -1, question = -1; // an item itself has no question
    };

    bool OnInitDialog() override;
    void Arrange(const CRect& content) override
    {
        frame.Move(content);
        frame.StretchLastColumn();
    }
    void Refill(unsigned parts, bool replaced) override;
    void OnPaint(const CDC& dc) override;
    bool PreTranslateMessage(MSG& message) override;

    Entry Selected() const;
    void Select(Entry entry);
    void FollowSelection();
    void SeekToSelected();
    bool MayChange() const { return MayChangeRecords(ElementKind::QuizItem); }
    // Nothing, and a word to the user, when none is selected or it may not be changed.
    std::optional<Entry> EntryToChange() const;

    void AddItem(int command);
    void AddQuestion();
    void EditSelected();
    void EditQuestion(Entry entry, const QuizQuestion& question);
    void DeleteSelected();
    void DeleteAll();
    void MoveSelected(int command);

    const std::vector<QuizItem>& items;
    const ImagePtr hintPicture = LoadImageFromResource(IDB_QUIZ_TILE);
    const ImagePtr pictures[3]{LoadImageFromResource(IDB_FOLDER), LoadImageFromResource(IDB_FOLDER_OPEN),
                               LoadImageFromResource(IDB_SURVEY_TRACK)};
    TreeListFrame frame;
};
