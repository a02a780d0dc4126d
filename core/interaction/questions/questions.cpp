/*
 * Asks for numbers, words, texts, records, colours and objects, and holds what an Answer can say
 * about itself. A typical question sets up an input with control bits and options, prompts with
 * the default in the text, reads, and lets answerOr turn Enter into the default. The resulting
 * status travels with the options, because a chosen option is only a place in that list. Questions
 * that can refuse an answer loop until one fits or the user cancels. The prompt has to come before
 * the reading.
 */
#include "questions/questions.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/script_host.h"
#include "database/meant_names.h"
#include "documents/DocumentActivity.h"
#include "gi/colour.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/short_questions.h"
#include "input/symbol_request.h"
#include "questions/message_names.h"
#include "questions/private/asking.h"
#include "questions/typed_names.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "selected/search_context.h"
#include "selection/ZrEntitySelector.h"
#include "variables/colour_text.h"

// Text and options come from one message number, so they belong together. Being open lets
// textOffering put the offered value into the text where that ends with a blank.
Question::Question(unsigned message)
    : m_text(rcCoreMsg(message)), m_options(rcCoreOptions(message)), m_isOpen(true)
{
}

bool Answer::isGiven() const
{
    return m_status == UDStatus::Value;
}

bool Answer::isNothing() const
{
    return m_status == UDStatus::Null;
}

bool Answer::isText() const
{
    return m_status == UDStatus::Text;
}

// The status of an option is its place in the list, counted from 1: in "No Yes", 2 is Yes. The
// global word is compared, not the local one that may have been typed.
bool Answer::is(const wchar_t* option) const
{
    return isOption() && nthGlobalKeyword(m_options, m_status) == option;
}

// Counts from 0 in the caller's list, whose order may differ from that of the question. If Yes was
// chosen and the list is Yes, No, the result is 0; -1 means that none of them was.
int Answer::placeIn(std::span<const wchar_t* const> options) const
{
    const auto found = std::ranges::find_if(options, [&](const wchar_t* option) { return is(option); });
    return found == options.end() ? -1 : static_cast<int>(found - options.begin());
}

Answer Answer::given()
{
    return {UDStatus::Value, {}};
}

Answer Answer::nothing()
{
    return {UDStatus::Null, {}};
}

Answer Answer::cancelled()
{
    return {UDStatus::Cancelled, {}};
}

Answer askNumber(const Question& question, double& number, const NumberWishes& wishes)
{
    CZrGetUserInput input(controlOf(question, wishes), optionsOf(question));
    input.ud_xset(InputExtended::IsFactor);
    prompt(textOffering(question, wishes.byDefault, L"%.16q6"));
    return answerOr(input.GetReal(&number), question, number, wishes.byDefault);
}

Answer askInteger(const Question& question, int& number, const IntegerWishes& wishes)
{
    CZrGetUserInput input(baseControlOf(question, wishes), optionsOf(question));
    // Has to live until GetInt returns, for the packet keeps only a pointer to its characters.
    const ZrString expected = wishes.expected ? rcCoreMsg(wishes.expected) : ZrString();
    if (wishes.expected) {
        input.packet().controlBits |= InputControl::CustomError;
        input.packet().errorMessage = expected.c_str();
    }
    prompt(textOffering(question, wishes.byDefault, L"%d"));
    return answerOr(input.GetInt(number, wishes.least, wishes.most), question, number, wishes.byDefault);
}

// "ARea" is what is typed, "Area" what stands for it.
static ZrString spoken(const ZrString& option)
{
    // An option all in capitals stays as it is: "ALL" is not turned into "All". The comparison
    // works on a copy, since option itself is const.
    const bool isShort = ZrString(option).makeUpper() == option;
    return isShort ? option : option.substr(0, 1) + option.substr(1).makeLower();
}

Answer askWord(const Question& question, const WordWishes& wishes)
{
    const KeywordHalves words = splitKeywords(question.options());
    // The default is given as a global word, but the prompt offers the local word at the same
    // place. A default that isn't among the options is not offered, and Enter then remains Null.
    const auto usual = std::ranges::find(words.global, ZrString(wishes.byDefault));
    const auto place = static_cast<int>(usual - words.global.begin());
    const bool offers = usual != words.global.end();
    CZrGetUserInput input(baseControlOf(question, wishes), optionsOf(question));
    if (wishes.text)
        input.packet().controlBits |= InputControl::ArbitraryText;
    // The local word may be looked up only if the default was found, since place otherwise lies
    // behind the last word.
    prompt(textOffering(question, offers ? std::optional(spoken(words.local[place])) : std::nullopt, L"%s"));
    const int status = input.GetKeyword();
    if (wishes.text && status == UDStatus::Text)
        *wishes.text = tbfr;
    // Enter is answered as if the default had been typed. With "No Yes" and Yes as default, place
    // is 1 and the status 2, as options count from 1.
    return {status == UDStatus::Null && offers ? place + 1 : status, question.options()};
}

Answer askYesNo(const Question& question, bool byDefault)
{
    enum { No = 1, Yes };
    const bool isQuestion = ZrString(question.text()).trimRight().ends_with(L"?");
    const bool answer = (isQuestion ? yorn : yorn1)(question.text(), byDefault);
    // A plain yes or no can't express a cancelled question, so that is looked up afterwards and
    // goes first. The numbers of the enum match the places in "No Yes", which lets Answer::is work
    // here too.
    return {cancel() ? static_cast<int>(UDStatus::Cancelled) : answer ? Yes : No, L"No Yes"};
}

static void readText(CZrGetUserInput& input, TextKind kind, ZrString& text)
{
    switch (kind) {
    case TextKind::Line: input.gline(text); break;
    case TextKind::Word: input.gfield(text); break;
    case TextKind::Name: input.GetSymbolString(text, true); break;
    }
}

Answer askText(const Question& question, ZrString& text, const TextWishes& wishes)
{
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        prompt(textOffering(question, wishes.byDefault, L"%s"));
        readText(input, wishes.kind, text);
        // The readers' results are not used, so cancelling has to be looked up after each reading,
        // and again after the list was shown.
        if (cancel())
            return Answer::cancelled();
        if (wishes.list)
            text.trim(); // of names in a list, a blank behind is a slip
        // Enter ends the question before any refusal is looked at, so the default is not checked.
        // Without a default the answer is nothing.
        if (text.empty())
            return answerOr(UDStatus::Null, question, text, wishes.byDefault);
        // A request for the list is no answer: the list is shown and the question put again.
        if (wishes.list && asksForList(text)) {
            wishes.list();
            if (cancel())
                return Answer::cancelled();
            continue;
        }
        // Without a refusal function each text is accepted. Otherwise the message it returns is
        // filled with the text and shown before the next round.
        const FailureText refusal = wishes.refusal ? wishes.refusal(text) : FailureText();
        if (!refusal)
            return {UDStatus::Value, {}};
        if (!refuseAndAskAgain(ZrString::format(rcCoreMsg(refusal.message), text)))
            return Answer::cancelled();
    }
}

Answer askTextOrOption(const Question& question, ZrString& text, const TextWishes& wishes)
{
    // The text is read first and compared with the options afterwards. This includes a default
    // taken by Enter: if it names an option, the option is the answer. The text itself stays
    // filled in either case.
    const Answer answer = askText(question, text, wishes);
    const int option = answer.isGiven() ? keywordMeant(text, question.options()) : 0;
    return option > 0 ? Answer(option, question.options()) : answer;
}

Answer askRecord(const Question& question, SymUtil::symEnumType kind, ZrDbObjectId& record,
                 const RecordWishes& wishes)
{
    // The prompt needs a name, whereas the default is an id. A null id leaves this empty, and
    // nothing is offered.
    const auto usual = wishes.byDefault.isNull()
                           ? std::nullopt
                           : std::optional(ZrDbSymbolUtilities::getSymbolName(wishes.byDefault));
    CZrGetUserInput input(baseControlOf(question, wishes), optionsOf(question));
    prompt(textOffering(question, usual, L"%s"));
    ZrString name;
    ZrDbObjectId found;
    const int status =
        getSymbol(input, kind, name, found, wishes.drawing ? wishes.drawing : curDwg, wishes.wanted);
    // Only a found record replaces the caller's; after a failed or cancelled question it still
    // holds its old id.
    if (status == UDStatus::Value)
        record = found;
    // After Enter this is the name of the default, or empty without one, because nothing was
    // typed.
    if (wishes.name)
        *wishes.name = status == UDStatus::Null ? usual.value_or(ZrString()) : name;
    return answerOr(status, question, record, usual ? std::optional(wishes.byDefault) : std::nullopt);
}

// Default WordWishes serve only to decide whether Enter is allowed. The material is looked up in
// the current drawing.
Answer askMaterialName(const Question& question, ZrString& name, ZrDbObjectId& material)
{
    CZrGetUserInput input(baseControlOf(question, WordWishes()), optionsOf(question));
    prompt(question.text());
    return {getMaterial(input, name, material, curDwg), question.options()};
}

Answer askColour(const Question& question, ZrCmColor& colour, const ColourWishes& wishes)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    // The colour goes in as the offer and comes out as the answer; one that is none offers
    // nothing.
    const bool offers = !colour.isNone();
    input.GetColorPromptHelper(question.text(), offers ? &colour : nullptr, wishes.varies);
    const int status =
        input.GetColor((wishes.takesLogical ? ColourChoice::ByBlock | ColourChoice::ByLayer : 0) |
                           (wishes.takesNegative ? ColourChoice::Negative : 0),
                       colour);
    // Enter on an offered colour counts as a value. With no offer it stays Null.
    return {status == UDStatus::Null && offers ? static_cast<int>(UDStatus::Value) : status, {}};
}

// Hands the question over while the program's statics are set up, before anyone calls it. The
// variable exists only to make that happen, and its value is never read.
[[maybe_unused]] static const bool asksForColours = BagVars::letsUsersChoose(
    [](ZrCmColor& colour) { return askColour(Message::AskNewColourOfObjects, colour).isGiven(); });

Answer askObject(const Question& question, EntityPick& pick, const ObjectWishes& wishes)
{
    const int refused = wishes.isChanged ? RejectBit::ForEditing : RejectBit::ForReading;
    for (;;) {
        const Answer answer(
            ZrEntitySelector().pickEntity(pick, question.text(), question.options(), wishes.flags, refused),
            question.options());
        const ZrDbObjectId object = pick.entry.entity;
        // The answer stands unless an object was picked without a place on it and needsPlace says
        // that this object needs one. Cancelling and options also leave the loop here, as they are
        // not given values.
        if (!answer.isGiven() || pick.place || object.isNull() || !wishes.needsPlace ||
            !wishes.needsPlace(object))
            return answer;
        refuseAnswer(Message::WhereOnItIsUnknown);
    }
}
