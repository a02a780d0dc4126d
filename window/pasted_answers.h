// What is typed or pasted into the window goes to whatever is asked in the drawing.
#pragma once

#include <string>

class QWidget;

void answer(const std::wstring& text);
// Each line of the clipboard is an answer, such as the points of a table. The last one waits for Enter.
void answerWithClipboard(QWidget& window);
