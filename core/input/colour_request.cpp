/*
 * Asks for a colour until the text gives one, the user cancels, or Enter is allowed and pressed.
 * Each answer is first compared with the keywords, then read as a number or a name, and whatever
 * is refused is reported before the next round. Once the reactors have been told of the beginning,
 * every way out goes through the `end` lambda, so that they hear of the ending too.
 */
#include <cwchar>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "database/ZrDbHeader.h"
#include "gi/colour.h"
#include "input/message_names.h"
#include "input/private/ValueRequest.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "variables/colour_text.h"

namespace
{
// What is wrong with the text; 0: it is a colour.
unsigned readColour(ZrString text, int accepted, ZrCmColor& colour)
{
    constexpr long most = 255;
    // Without DotIsCurrent the dot falls through and is read like any other text.
    if (text == L"." && (accepted & ColourChoice::DotIsCurrent)) {
        colour = activeHeader()->cecolor();
        return 0;
    }
    wchar_t* end = nullptr;
    const long number = std::wcstol(text.c_str(), &end, 10);
    const bool takesNegative = accepted & ColourChoice::Negative;
    // A number only if the whole text was used: "12" is one, while "12,0,0" stops at the comma and
    // goes on to scanColor.
    if (end != text.c_str() && !*end) {
        // 0 is never accepted. With Negative the range is -255 to -1 and 1 to 255, otherwise 1 to
        // 255.
        if (!number || number > most || number < (takesNegative ? -most : 1))
            return Message::NoSuchColourNumber;
        colour = ZrCmColor::fromIndex(static_cast<short>(number));
        return 0;
    }
    // Numbers such as "-7" have returned already, so this minus stands before a name, which is
    // scanned without it.
    const bool isNegative = takesNegative && text.front() == L'-';
    ZrCmColor read;
    if (!BagVars::scanColor(isNegative ? text.substr(1) : text, read) || read.isNone())
        return Message::NoSuchColour;
    if (read.isByBlock() && !(accepted & ColourChoice::ByBlock))
        return Message::NotByBlock;
    if (read.isByLayer() && !(accepted & ColourChoice::ByLayer))
        return Message::NotByLayer;
    // Only an index can carry the sign: a name read as index 1 becomes -1.
    if (isNegative && read.isByIndex())
        read.setColorIndex(static_cast<short>(-read.colorIndex()));
    colour = read;
    return 0;
}
} // namespace

int CZrGetUserInput::GetColor(int accepted, ZrCmColor& colour)
{
    enum { TrueColour = 1, ColourBook = 2 };
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::NoDocument;
    ValueRequest request(*this, m_packet, *m_pRequestRecord, 0);
    request.begin<const ZrCmColor*>(&ZrEdInputContextReactor::beginGetColor, &colour);
    const auto end = [&](int status) {
        return request.end<const ZrCmColor&>(&ZrEdInputContextReactor::endGetColor, status, colour);
    };
    // Stays set once the true colour keyword was chosen, so after a bad answer the user must still
    // give red, green and blue.
    bool needsTriple = false;
    for (;;) {
        upacket ask;
        ask.controlBits = InputControl::Field;
        egetdat(&ask);
        // Comes before the text is looked at, because a request that is gone or cancelled has no
        // answer to judge.
        if (request.isGone() || cancel())
            return end(UDStatus::Cancelled);
        if (nultrm() && request.has(InputControl::AllowNull))
            return end(UDStatus::Null);
        short count = 0;
        ZrString candidates;
        const int way =
            CheckStringAgainstKeywords(tbfr, rcCoreMsg(Message::ColourKeywords), false, count, candidates);
        if (!needsTriple && way == TrueColour) {
            needsTriple = true;
            prompt(rcCoreMsg(Message::AskRedGreenBlue));
            continue;
        }
        unsigned problem = way == ColourBook ? static_cast<unsigned>(Message::NoColourBooks)
                                             : readColour(tbfr, accepted, colour);
        // A valid index or name is refused here too, because a triple was asked for.
        if (!problem && needsTriple && !colour.isByRGB())
            problem = Message::NotRedGreenBlue;
        if (!problem)
            return end(UDStatus::Value);
        badinput(rcCoreMsg(problem), true);
    }
}
