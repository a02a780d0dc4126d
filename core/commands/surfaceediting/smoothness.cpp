/*
 * Asks for a smoothness with the present one in the prompt; Enter leaves it unchanged, and false
 * means that the user cancelled.
 */
#include "surfaceediting/private/smoothness.h"

#include "application/messages.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "surfaceediting/message_names.h"

bool askSmoothness(unsigned question, zr::Smoothness& smoothness)
{
    static const wchar_t* const names[] = {L"G0", L"G1", L"G2"};
    const int answer = askKeyword(ZrString::format(rcCoreMsg(question), names[static_cast<int>(smoothness)]),
                                  Message::SmoothnessKeywords);
    // Keywords count from 1, the enum from 0: answer 2 becomes 1, shown as G1.
    if (answer > 0)
        smoothness = static_cast<zr::Smoothness>(answer - 1);
    return answer > 0 || answer == UDStatus::Null;
}
