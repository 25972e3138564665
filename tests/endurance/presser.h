// Presses every button and every menu item that can be reached in a program, in its dialogs too.
#pragma once

#include <deque>
#include <set>

#include "tests/endurance/testedprogram.h"

class Presser
{
public:
    explicit Presser(TestedProgram& tested) : tested(tested) {}

    void PressEverything();

    int presses = 0;
    // The ways to those that changed no control and no file: they only paint, have nothing to work on, or are
    // dead.
    CStringArray withoutResult;

private:
    struct Step
    {
        enum Kind
        {
            Button,
            MenuRow,
            RightClick
        };

        Kind kind;
        CString name;
        CString control; // how it is found again
        CPoint point;    // in the menu or on the screen
    };
    using Way = std::vector<Step>;

    static CString Describe(const Way& way);
    void Follow(const Way& way);
    bool Take(const Step& step);
    void LookAround(const Way& way, bool menuHasOpened);
    CString Scene() const;

    TestedProgram& tested;
    std::deque<Way> open; // the shortest first
    std::set<CString> known;
};
