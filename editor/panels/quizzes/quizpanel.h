// The page that shows the quizzes and surveys with their questions as a tree. The order is that of the
// project.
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
        int item = -1, question = -1; // question is -1 for the quiz itself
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
    void SeekToSelected(bool isClick);
    bool MayChange() const { return MayChangeRecords(ElementKind::QuizItem); }
    // Returns nothing, after a message, if no entry is selected or it may not be changed.
    std::optional<Entry> EntryToChange() const;

    void AddItem(int command);
    void AddQuestion();
    void EditSelected();
    void EditQuestion(Entry entry, const QuizQuestion& question);
    void DeleteSelected();
    void DeleteAll();
    void MoveSelected(int command);

    const std::vector<QuizItem>& items;
    ProjectContent shown; // the quizzes in the tree, to find the selected one after a change
    const ImagePtr hintPicture = LoadImageFromResource(IDB_QUIZ_TILE);
    const ImagePtr pictures[3]{LoadImageFromResource(IDB_FOLDER), LoadImageFromResource(IDB_FOLDER_OPEN),
                               LoadImageFromResource(IDB_SURVEY_TRACK)};
    TreeListFrame frame;
};
