/*
 * Typed text sits in one buffer for the whole program, tbfnd on its closing zero; the other input
 * state belongs to the current document.
 */
#include "requests/DocumentInput.h"

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "requests/typed_text.h"

wchar_t tbfr[2049];
wchar_t* tbfnd = tbfr;

bool tbfr_eq_tbfnd()
{
    return tbfnd == tbfr;
}

void set_tbfr_empty()
{
    tbfnd = tbfr;
    *tbfnd = 0;
}

DocumentInput* documentInput()
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? &globals->part<DocumentInput>() : nullptr;
}

void resetCommandInputToNeutralState()
{
    if (DocumentInput* input = documentInput())
        input->end = InputEnd::Neutral;
    nvalid = 0;
}

void setTypedText(const ZrString& text)
{
    // Leaves room for the closing zero: of 3000 characters 2048 stay.
    constexpr std::size_t room = std::size(tbfr) - 1;
    tbfnd = std::copy_n(text.c_str(), std::min(text.size(), room), tbfr);
    *tbfnd = 0;
}
