// Presses every button and menu item that can be reached in a program and its dialogs.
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
    // The buttons and menu items that have changed neither a control nor a file. They may only paint
    // something, have nothing to work on, or be broken.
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
        CString control; // identifies the control after a restart
        CPoint point;    // in the menu or on the screen
    };
    using Way = std::vector<Step>;

    static CString Describe(const Way& way);
    void Follow(const Way& way);
    bool Take(const Step& step);
    void LookAround(const Way& way, bool menuHasOpened);
    CString Scene() const;

    TestedProgram& tested;
    std::deque<Way> open; // the steps to those that still have to be pressed, starting with the shortest
    std::set<CString> known;
};
