#include "modules/prompts/old_prompts.h"

#include <limits>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/short_questions.h"
#include "input/symbol_request.h"
#include "questions/questions.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "scripting/application_input.h"
#include "scripting/private/input_requests.h"
#include "throat/CCmdThroat.h"
#include "throat/message_names.h"
#include "throat/script_stack.h"

void rprompt(const wchar_t* text)
{
    prompt(text);
}

void promptrdf(const wchar_t* text, bool haveDefault, const wchar_t* format, double value, upacket* packet)
{
    if (haveDefault)
        packet->controlBits |= InputControl::AllowNull;
    else
        packet->controlBits &= ~InputControl::AllowNull;
    promptdf(text, haveDefault ? ZrString::format(format, value) : ZrString());
}

bool showTouchOnlyPrompts()
{
    return false;
}

bool zredSetColorPrompt(const wchar_t* question, ZrCmColor& colour, bool allowLogical)
{
    if (!activeHeader())
        return false;
    ZrCmColor wanted = colour.isNone() ? activeHeader()->cecolor() : colour;
    const Question asked(question ? ZrString(question) : rcCoreMsg(Message::AskNewColourOfObjects), {});
    if (!askColour(asked, wanted, {.takesLogical = allowLogical}).isGiven())
        return false;
    colour = wanted;
    return true;
}

int zredGetSymbolBlock(ZrString& name, ZrDbObjectId& id, const ZrDbDatabase* database, unsigned wanted)
{
    CZrGetUserInput input;
    return getSymbol(input, SymUtil::kBlock, name, id, database, wanted);
}

int zrediGetCompatibleSymbolString(const wchar_t* text, ZrString& name, const ZrDbDatabase* database)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.promptdf(L"*", L"%s", ZrString(text ? text : L""));
    return input.GetSymbolString(name, database && database->extnames());
}

int zrediYoun1(const wchar_t* question, int def)
{
    return yorn1(question, def);
}

int zrediGetKeywordIndex(int control, const wchar_t* keywords)
{
    return CZrGetUserInput(control, keywords).GetKeyword();
}

int zrediGetNValid()
{
    return nvalid;
}

int zredGetShort(const wchar_t* text, int* value)
{
    return value ? zredGetInt(text, *value, std::numeric_limits<short>::min(),
                              std::numeric_limits<short>::max())
                 : ListStatus::Rejected;
}

int zredInitGet2(int given, const wchar_t* keywords, ZrEdInputValidator* validator)
{
    if (!documentInput())
        return ListStatus::Error;
    zredInitGet(given, keywords);
    documentInput()->validator = validator;
    return ListStatus::Normal;
}

int zredCheckStringAgainstKwords(const wchar_t* text, const wchar_t* keywords)
{
    short count = 0;
    ZrString candidates;
    const int number = matchKeyword(text, keywords, false, count, candidates);
    return number > 0 ? number : 0;
}

bool diyorn(const wchar_t* text)
{
    return msgbox(true, text);
}

int machcwait()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || ZrApAppImp::theApp()->isQuitting() || throat->scriptControl()->isScriptActive())
        return 0;
    prompt(rcCoreMsg(Message::PressKeyForMore));
    while (!throat->fconin()) {
    }
    return 0;
}
