// Names of layers, blocks and the like.
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandline/script_stack.h"
#include "commands/CCmdThroat.h"
#include "database/symbol_names.h"
#include "input/CZrMenuData.h"
#include "input/DocumentInput.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "input/typed_text.h"

namespace
{
unsigned kindInWords(SymUtil::symEnumType kind)
{
    // A kind that has no case of its own is called a dimension style.
    switch (kind) {
    case SymUtil::kBlock: return Message::KindBlock;
    case SymUtil::kLayer: return Message::KindLayer;
    case SymUtil::kLinetype: return Message::KindLinetype;
    case SymUtil::kTextStyle: return Message::KindTextStyle;
    case SymUtil::kUcs: return Message::KindUcs;
    case SymUtil::kView: return Message::KindView;
    case SymUtil::kViewport: return Message::KindViewport;
    default: return Message::KindDimStyle;
    }
}

// A script or macro can't tell where a line is to end.
bool readsFromProgram()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && (throat->scriptControl()->isScriptActive() || throat->menuData().isRunning());
}
} // namespace

int CZrGetUserInput::GetSymbolString(ZrString& name, bool allowSpaces)
{
    // Only a user who types gets a line, in which a name may hold blanks.
    const int status = getdats(allowSpaces && !readsFromProgram() ? StringMode::Line : StringMode::Field);
    name = inputBuf();
    // The size test keeps a lone quotation mark from counting as both ends. Blanks are trimmed
    // after the marks are gone, so those just inside them go too.
    if (name.size() > 1 && name.front() == L'"' && name.back() == L'"')
        name = name.substr(1, name.size() - 2);
    name.trim();
    // The cleaned name goes back into the input buffer, where a caller finds it when getSymbol
    // reports plain text and leaves its name argument empty.
    setInput(name);
    return status;
}

int getSymbol(CZrGetUserInput& input, SymUtil::symEnumType kind, ZrString& name, ZrDbObjectId& id,
              const ZrDbDatabase* database, SymbolMay may)
{
    const unsigned control = input.packet().controlBits;
    const ZrString keywords = input.packet().keywordList, kindName = rcCoreMsg(kindInWords(kind));
    for (;;) {
        ZrString typed;
        name.clear();
        id = {};
        const int status = input.GetSymbolString(typed, true);
        // The document's input may be gone when the wait ends, which counts as a cancel.
        if (!documentInput() || status == UDStatus::Cancelled)
            return UDStatus::Cancelled;
        if (status == UDStatus::Null && (control & InputControl::AllowNull))
            return status;
        // These two are no answer for a linetype, although they are spelled like names. They can
        // still match a keyword or pass as free text.
        const bool isReserved =
            kind == SymUtil::kLinetype && (typed.equalsNoCase(L"BYLAYER") || typed.equalsNoCase(L"BYBLOCK"));
        const bool isName = !isReserved && zrdbIsValidSymbolName(typed);
        // A text that fails the name test is not looked up. Records come before keywords, so a
        // block that is called like an option is taken as the block.
        const bool isThere = isName && SymUtil::getSymbolId(kind, typed, id, database) == Zorv::eOk;
        if (isThere || (isName && may == SymbolMay::BeNew)) {
            name = typed;
            return UDStatus::Value;
        }
        short count = 0;
        ZrString candidates;
        // Keywords are tried before free text, or a request that takes any text could never return
        // an option.
        const int option = control & InputControl::MatchKeywords
                               ? input.CheckStringAgainstKeywords(typed, keywords, true, count, candidates)
                               : 0;
        if (option > 0)
            return option;
        if (control & InputControl::ArbitraryText)
            return UDStatus::Text;
        input.badinput(isName ? ZrString::format(rcCoreMsg(Message::NoSuchSymbol), kindName, typed)
                              : ZrString::format(rcCoreMsg(Message::NotASymbolName), kindName),
                       true);
    }
}
