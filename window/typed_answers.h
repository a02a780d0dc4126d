// What is typed or pasted into the window goes to whatever is asked in the drawing.
#pragma once

#include <string>

void answer(const std::wstring& text);
void answerWithClipboard(); // its lines are typed: the last one waits for Enter
