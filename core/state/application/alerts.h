// Tells the user something, wherever he is: no answer is read from the command line.
#pragma once

bool muttering(); // CMDECHO allows messages

// Message boxes of the host.
int msg_box(int style, int kind, const wchar_t* text);
bool msgbox(bool yesNo, const wchar_t* text);
bool diyorn(const wchar_t* text);
void alert(const wchar_t* text);

int beep();
