/*
 * Asks for a smoothness by the words G0 to G2; their places in names are cast to and from
 * zr::Smoothness, so both orders must match.
 */
#include "surfaces/smoothness.h"

#include "application/messages.h"
#include "questions/questions.h"
#include "surfaceediting/message_names.h"

bool askSmoothness(unsigned question, zr::Smoothness& smoothness)
{
    static const wchar_t* const names[] = {L"G0", L"G1", L"G2"};
    const Answer answer = askWord(question, {.byDefault = names[static_cast<int>(smoothness)]});
    if (const int chosen = answer.placeIn(names); chosen >= 0)
        smoothness = static_cast<zr::Smoothness>(chosen);
    return answer.isOption();
}
