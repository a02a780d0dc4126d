// What a script leaves out hasn't made, selected, copied or written anything: nothing older is meant by it.
#pragma once

#include "runtime/ZrString.h"

class CZrScriptControlStack;

class LeftOutLines
{
public:
    enum class MeantFor { ThisDrawing, AnotherDrawing };

    void add(const ZrString& line, MeantFor drawing);

private:
    ZrString m_command, m_answers; // lines without a command of their own answer it
};

void missDrawingOf(CZrScriptControlStack& scripts); // and leave out what was meant for it
