// Tells the user something, wherever he is: no answer is read from the command line.
#pragma once

bool muttering(); // NOMUTT and CMDECHO allow messages
// Programs that work in silence still tell what was refused while there is one of these.
class Aloud
{
public:
    Aloud();
    ~Aloud();
    Aloud(const Aloud&) = delete;
    Aloud& operator=(const Aloud&) = delete;
};

// Message boxes of the host.
int msg_box(int style, int kind, const wchar_t* text);
bool msgbox(bool yesNo, const wchar_t* text);
void alert(const wchar_t* text);  // something is wrong or can't be done
void inform(const wchar_t* text); // all is well

int beep();
