#include "application/alerts.h"

#include "application/message_names.h"
#include "application/messages.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "ui/QnHostMessageBox.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "winemu/messages.h"

static int aloud = 0; // how many ask for it

bool muttering()
{
    const ZrDocGlobals* globals = GetDocGlobals();
    if (!globals || !globals->messagesAreDisplayed())
        return false;
    static const int& isMute =
        *static_cast<const int*>(sysvarMemory(L"NOMUTT")); // each answer asks several times
    const bool isProgram = globals->programInput() == ProgramInput::Supplies;
    return aloud > 0 || (!isMute && (!isProgram || getSysVarInt(L"CMDECHO")));
}

Aloud::Aloud()
{
    ++aloud;
}

Aloud::~Aloud()
{
    --aloud;
}

int msg_box(int style, int kind, const wchar_t* text)
{
    static constexpr unsigned titles[] = {Message::TitleMessage, Message::TitleQuestion,
                                          Message::TitleWarning};
    constexpr int warning = 2;
    if (kind < 0 || kind > warning)
        kind = 0;
    if (kind == warning)
        beep();
    return QnHostMessageBox::simple()->show(text, kind == warning ? style : style | MessageBoxStyle::Stop,
                                            rcCoreMsg(titles[kind]));
}

bool msgbox(bool yesNo, const wchar_t* text)
{
    const int answer = msg_box(
        yesNo ? MessageBoxStyle::YesNo | MessageBoxStyle::Stop : MessageBoxStyle::Information, yesNo, text);
    return answer == UiButton::Ok || answer == UiButton::Yes;
}

void alert(const wchar_t* text)
{
    noteMistake(text);
    inform(text);
}

void inform(const wchar_t* text)
{
    msg_box(MessageBoxStyle::Information, 0, text);
}

int beep()
{
    return MessageBeep(0);
}

// Hosts make no sounds yet.
BOOL MessageBeep(int)
{
    return 1;
}
