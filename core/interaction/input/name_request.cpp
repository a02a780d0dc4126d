// Names of layers, blocks and the like.
#include <functional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/symbol_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/symbol_request.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

namespace
{
using Find = std::function<bool(const ZrString& name, ZrDbObjectId& id)>;

// A kind that isn't listed gets the words for a dimension style.
unsigned kindInWords(SymUtil::symEnumType kind)
{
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
    return scriptHost() ||
           (throat && (throat->scriptControl()->isScriptActive() || throat->menuData().isRunning()));
}

// Asks until the answer is a name that `find` knows, or that may be new.
class NameRequest
{
public:
    // The members copy the control bits before AlreadyRead is removed from the packet, so run can
    // still see that text is waiting while later reads ask for new input.
    NameRequest(CZrGetUserInput& input, const ZrDbDatabase* database, unsigned wanted, unsigned kind,
                Find find)
        : m_input(input), m_database(database), m_wanted(wanted), m_kind(rcCoreMsg(kind)),
          m_isLinetype(kind == Message::KindLinetype), m_control(input.packet().controlBits),
          m_keywords(input.packet().keywordList), m_find(std::move(find))
    {
        input.packet().controlBits &= ~InputControl::AlreadyRead;
    }

    // An existing name wins, then a permitted new one, then an option and last arbitrary text. An
    // answer that is none of these gets a message, and the question is put again.
    int run(ZrString& name, ZrDbObjectId& id)
    {
        for (bool isRead = m_control & InputControl::AlreadyRead;; isRead = false) {
            name.clear();
            id = {};
            ZrString typed; // what was read before can only be an option
            const int status = isRead ? static_cast<int>(UDStatus::Value)
                                      : m_input.GetSymbolString(typed, m_database && m_database->extnames());
            // The document may have gone during the read, so this is checked before the answer is
            // looked up.
            if (!documentInput() || status == UDStatus::Cancelled)
                return UDStatus::Cancelled;
            if (status == UDStatus::Null && (m_control & InputControl::AllowNull))
                return status;
            // For a new name id stays null, which is how the caller can tell it from an existing
            // one.
            const bool isThere = isFound(typed, id), isName = isThere || mayBeName(typed);
            if (isThere || (isName && m_wanted & (SymbolWanted::New | SymbolWanted::Any))) {
                name = typed;
                return UDStatus::Value;
            }
            // What matchKeyword returns becomes the status as it stands; 0 means that no option
            // was meant.
            if (const int option = optionMeant())
                return option;
            if (m_control & InputControl::ArbitraryText)
                return UDStatus::Text;
            // A well-formed name that wasn't found is repeated in the message; a malformed one
            // isn't.
            m_input.badinput(isName ? ZrString::format(rcCoreMsg(Message::NoSuchSymbol), m_kind, typed)
                                    : ZrString::format(rcCoreMsg(Message::NotASymbolName), m_kind),
                             true);
        }
    }

private:
    // Exchange files bring layers "EG/OG", a name that no new one may have. Those with a star in front are
    // the program's own.
    bool isFound(const ZrString& name, ZrDbObjectId& id) const
    {
        // A name such as "PLAN|WALLS" is passed over only if New or OwnOnly is wanted; otherwise
        // it is looked up like the rest. One with a star in front isn't looked up at all.
        const bool isOthers = name.starts_with(L"*") || (isOwn() && name.find(L'|') != ZrString::npos);
        if (!name.empty() && !isOthers && !isOption(name) && m_find(name, id))
            return true;
        // The search may have written to id before it failed.
        id = {};
        return false;
    }

    bool mayBeName(const ZrString& name) const
    {
        return !isOption(name) && mayBeSymbolName(name, isOwn(), m_database);
    }

    bool isOwn() const { return m_wanted & (SymbolWanted::New | SymbolWanted::OwnOnly); }

    // For linetypes, ByLayer and ByBlock count neither as found nor as new names, so that they get
    // through to the keywords. For other kinds they are treated like any name.
    bool isOption(const ZrString& name) const // commands offer these two
    {
        return m_isLinetype && (zrdbIsReservedString(name, ZrDb::kByLayerName) ||
                                zrdbIsReservedString(name, ZrDb::kByBlockName));
    }

    // Matches tbfr and not the typed name, because text that was read before the request is only
    // there.
    int optionMeant()
    {
        short count = 0;
        ZrString candidates;
        return m_control & InputControl::MatchKeywords
                   ? matchKeyword(tbfr, m_keywords, true, count, candidates)
                   : 0;
    }

    CZrGetUserInput& m_input;
    const ZrDbDatabase* const m_database;
    const unsigned m_wanted;
    const ZrString m_kind;
    const bool m_isLinetype;
    const unsigned m_control;
    const ZrString m_keywords;
    const Find m_find;
};
} // namespace

// Reads a name, takes off its quotes and outer spaces, and makes the result the input again.
// Spaces can be part of the answer only if they are allowed and no script, macro or script host is
// answering.
int CZrGetUserInput::GetSymbolString(ZrString& name, bool allowSpaces)
{
    const bool isLine = allowSpaces && !readsFromProgram();
    const int status = getdats(isLine ? StringMode::Line : StringMode::Field);
    name = inputBuf();
    // The second quote has to be the last character: "A B" in quotes loses both, while a name with
    // another quote inside stays as typed. The test of the size keeps front away from empty text.
    if (name.size() > 1 && name.front() == L'"' && name.find(L'"', 1) == name.size() - 1)
        name = name.substr(1, name.size() - 2);
    // Trimming comes after the quotes are gone, so spaces just inside them are removed too.
    name.trim();
    setInput(name);
    return status;
}

// Runs a NameRequest whose search asks the symbol table of this kind. A result other than eOk
// counts as not found.
int getSymbol(CZrGetUserInput& input, SymUtil::symEnumType kind, ZrString& name, ZrDbObjectId& id,
              const ZrDbDatabase* database, unsigned wanted)
{
    const auto find = [=](const ZrString& typed, ZrDbObjectId& found) {
        return SymUtil::getSymbolId(kind, typed, found, database) == Zorv::eOk;
    };
    return NameRequest(input, database, wanted, kindInWords(kind), find).run(name, id);
}

// Runs the same request as getSymbol, but searches the material dictionary. The dictionary comes
// from the database, so a null database ends the call with both results emptied.
int getMaterial(CZrGetUserInput& input, ZrString& name, ZrDbObjectId& id, const ZrDbDatabase* database,
                unsigned wanted)
{
    name.clear();
    id = {};
    if (!database)
        return UDStatus::NoDocument;
    // Takes the name by value, because a reserved name is exchanged for the spelling that
    // zrdbGetReservedString gives before the dictionary is searched. The caller's text stays as
    // typed.
    const auto find = [=](ZrString typed, ZrDbObjectId& found) {
        for (const auto reserved : {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kGlobalName})
            if (zrdbIsReservedString(typed, reserved))
                typed = zrdbGetReservedString(reserved, false);
        // Opened anew for each search, so the dictionary isn't held open while the user types.
        const ZrDbObjectPointer<ZrDbDictionary> materials(database->materialDictionaryId());
        return materials && materials->getAt(typed, found) == Zorv::eOk;
    };
    return NameRequest(input, database, wanted, Message::KindMaterial, find).run(name, id);
}

// The older rules hold only for a database with extnames off; a null database gets the newer ones.
bool mayBeSymbolName(const wchar_t* name, bool isOwn, const ZrDbDatabase* database)
{
    const bool isOld = database && !database->extnames();
    return isOld ? zrdbIsValidOldSymbolName(name, !isOwn) : zrdbIsValidSymbolName(name, !isOwn);
}

bool mayBeNewName(const wchar_t* name)
{
    return mayBeSymbolName(name, true, curDwg);
}
