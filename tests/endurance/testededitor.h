// The editor for endurance tests.
#pragma once

#include "tests/endurance/testedprogram.h"
#include "tests/e2e/editing.h"

class TestedEditor : public TestedProgram
{
public:
    enum State
    {
        Empty,
        Full, // contains records of every kind
        Playing
    };

    explicit TestedEditor(State state);
    ~TestedEditor() override { program.reset(); }

    void Prepare() override;
    CString Written() const override;
    std::vector<CPoint> MenuPlaces() const override;

    const RunningEditor& Editor() const { return static_cast<const RunningEditor&>(*program); }
    const CString& ProjectPath() const { return project; }

private:
    std::unique_ptr<Program> Start() override;
    HWND MainWindow() const override { return Editor().Window(); }
    bool Restore() override;
    void TakePlace(const RunningEditor& editor);

    const State state;
    const Installation product;
    const CString project = product.folder.path + "\\Lesson.umproj";
    ProjectContent content;
    std::vector<ClipboxRecord> clips;
    bool isQuizChosen = false; // prevents a second click, which would be a double click
};
