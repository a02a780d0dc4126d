#include <cwchar>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "database/ZrDbHeader.h"
#include "gi/colour_books.h"
#include "input/message_names.h"
#include "input/private/ValueRequest.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "settings/path_preferences.h"
#include "throat/CCmdThroat.h"
#include "variables/colour_text.h"

namespace
{
// What is wrong with the text; 0: it is a colour.
unsigned readColour(ZrString text, int accepted, ZrCmColor& colour)
{
    constexpr long most = 255;
    if (text == L"." && (accepted & ColourChoice::DotIsCurrent)) {
        colour = activeHeader()->cecolor();
        return 0;
    }
    wchar_t* end = nullptr;
    const long number = std::wcstol(text.c_str(), &end, 10);
    const bool takesNegative = accepted & ColourChoice::Negative;
    if (end != text.c_str() && !*end) {
        if (!number || number > most || number < (takesNegative ? -most : 1))
            return Message::NoSuchColourNumber;
        colour = ZrCmColor::fromIndex(static_cast<short>(number));
        return 0;
    }
    const bool isNegative = takesNegative && text.front() == L'-';
    ZrCmColor read;
    if (!BagVars::scanColor(isNegative ? text.substr(1) : text, read) || read.isNone())
        return Message::NoSuchColour;
    if (read.isByBlock() && !(accepted & ColourChoice::ByBlock))
        return Message::NotByBlock;
    if (read.isByLayer() && !(accepted & ColourChoice::ByLayer))
        return Message::NotByLayer;
    if (isNegative && read.isByIndex())
        read.setColorIndex(static_cast<short>(-read.colorIndex()));
    colour = read;
    return 0;
}

// The last choice is offered again.
ZrString lastBook, lastColour;

// Long names show their end, where they differ.
ZrString shortened(const ZrString& name)
{
    constexpr std::size_t longest = 180;
    constexpr wchar_t dots[] = L"...";
    return name.size() > longest ? dots + name.substr(name.size() - (longest - 3)) : name;
}

class ColourQuestion
{
public:
    ColourQuestion(CZrGetUserInput& input, const ValueRequest& request, int accepted)
        : m_input(input), m_request(request), m_accepted(accepted)
    {
    }

    int run(ZrCmColor& colour)
    {
        enum { TrueColour = 1, ColourBook = 2 };
        for (int status = UDStatus::Invalid;;) {
            if (!read(InputControl::Field))
                return UDStatus::Cancelled;
            if (nultrm() && m_request.has(InputControl::AllowNull))
                return UDStatus::Null;
            short count = 0;
            ZrString candidates;
            switch (matchKeyword(tbfr, rcCoreMsg(Message::ColourKeywords), false, count, candidates)) {
            case TrueColour: status = askTriple(colour); break;
            case ColourBook: status = askBook(colour); break;
            default: status = taken(readColour(tbfr, m_accepted, colour));
            }
            if (status != UDStatus::Invalid)
                return status;
        }
    }

private:
    bool read(unsigned control) // false: cancelled
    {
        upacket ask;
        ask.controlBits = control;
        m_input.egetdat(&ask);
        return !m_request.isGone() && !cancel();
    }

    int taken(unsigned problem)
    {
        if (!problem)
            return UDStatus::Value;
        m_input.badinput(rcCoreMsg(problem), true);
        return UDStatus::Invalid;
    }

    int askTriple(ZrCmColor& colour)
    {
        m_input.prompt(rcCoreMsg(Message::AskRedGreenBlue));
        while (read(InputControl::Field)) {
            ZrCmColor typed;
            const bool isTriple = BagVars::scanColor(tbfr, typed) && typed.isByRGB() && !typed.hasNames();
            if (taken(isTriple ? 0 : Message::NotRedGreenBlue) == UDStatus::Invalid)
                continue;
            colour = typed;
            return UDStatus::Value;
        }
        return UDStatus::Cancelled;
    }

    int askBook(ZrCmColor& colour)
    {
        const std::vector<ColourBook> books = readColourBooks(GetPrefDynamicColorBookPath());
        if (books.empty())
            return taken(Message::NoColourBooks);
        const auto bookNamed = [&](const ZrString& name) { return findColourBook(books, name); };
        const auto* const book = askNamed(Message::AskColourBook, Message::NoSuchColourBook,
                                          colour.hasNames() ? colour.bookName() : lastBook, bookNamed);
        if (!book)
            return UDStatus::Cancelled;
        const auto colourNamed = [&](const ZrString& name) { return book->find(name); };
        const auto* const found = askNamed(Message::AskColourOfBook, Message::BookLacksColour,
                                           colour.hasNames() ? colour.colorName() : lastColour, colourNamed);
        if (!found)
            return UDStatus::Cancelled;
        colour = *found;
        lastBook = found->bookName();
        lastColour = found->colorName();
        return UDStatus::Value;
    }

    // Enter takes the usual one. Null: cancelled.
    template <class Find>
    auto askNamed(unsigned question, unsigned mistake, const ZrString& usual, const Find& find)
        -> decltype(find(usual))
    {
        const ZrString text = rcCoreMsg(question);
        m_input.prompt(usual.empty() ? text + L": " : ZrString::format(L"%s <%s>: ", text, shortened(usual)));
        while (read(0)) {
            const ZrString typed = ZrString(tbfr).trim();
            if (const auto* const found = find(typed.empty() ? usual : typed))
                return found;
            taken(mistake);
        }
        return nullptr;
    }

    CZrGetUserInput& m_input;
    const ValueRequest& m_request;
    const int m_accepted;
};
} // namespace

int CZrGetUserInput::GetColor(int accepted, ZrCmColor& colour)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::NoDocument;
    ValueRequest request(*this, m_packet, *m_pRequestRecord, 0);
    request.begin<const ZrCmColor*>(&ZrEdInputContextReactor::beginGetColor, &colour);
    const int status = ColourQuestion(*this, request, accepted).run(colour);
    return request.end<const ZrCmColor&>(&ZrEdInputContextReactor::endGetColor, status, colour);
}

void CZrGetUserInput::GetColorPromptHelper(const ZrString& question, const ZrCmColor* current, bool varies)
{
    const ZrString usual = varies    ? rcCoreMsg(Message::ColoursVary)
                           : current ? ZrString::format(L" <%s>", BagVars::colourInWords(*current))
                                     : ZrString();
    prompt(L"%s%s%s: ", question, rcCoreMsg(Message::ColourOptions), usual);
}
