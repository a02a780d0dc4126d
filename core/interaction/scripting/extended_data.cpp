// What programs attach to objects: whether drawings can keep it, and how much of it fits.
#include <algorithm>
#include <cwchar>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHandle.h"
#include "scripting/message_names.h"
#include "scripting/object_lists.h"
#include "scripting/private/list_checks.h"
#include "scripting/private/named_objects.h"

namespace
{
// First and Last bound ranges that include both ends: 1012 passes as a point, while 1020 falls
// between the ranges and is refused.
enum Group {
    Text = 1000,
    Application = 1001,
    Brace = 1002,
    Layer = 1003,
    Bytes = 1004,
    Handle = 1005,
    FirstPoint = 1010,
    LastPoint = 1013,
    FirstReal = 1040,
    LastReal = 1042,
    ShortNumber = 1070,
    LongNumber = 1071
};

// Goes through one list from front to back, remembering the applications met and the depth of
// braces. Neither is reset, so each list needs a new Checker.
class Checker
{
public:
    // Stops at the first fault. An empty list passes; any other must begin with an application, to
    // which the data after it belongs.
    int check(const resbuf* item)
    {
        if (item && item->restype != Application)
            return ListError::NoApplication;
        for (; item; item = item->next)
            if (const int fault = checkItem(*item); fault != ListError::None)
                return fault;
        return m_openBraces ? wrongBraces(ListError::Braces) : ListError::None;
    }

private:
    int checkItem(const resbuf& item)
    {
        // The limits are inclusive: a text of 255 characters passes, one of 256 is refused.
        constexpr std::size_t longestText = 255, mostBytes = 127;
        const int code = item.restype;
        switch (code) {
        case Application: return checkApplication(item.value.stringValue);
        case Brace: return checkBrace(item.value.stringValue);
        case Text:
            return std::wcslen(item.value.stringValue) > longestText ? ListError::Text : ListError::None;
        case Layer: return checkLayer(item.value.stringValue);
        case Bytes:
            if (static_cast<std::size_t>(item.value.binaryValue.length) > mostBytes)
                say(Message::LongBytes); // they are kept nevertheless
            return ListError::None;
        case Handle: return checkHandle(item.value.stringValue);
        default: break;
        }
        // For points, reals and integers the code alone decides; their values are not looked at.
        if ((code >= FirstPoint && code <= LastPoint) || (code >= FirstReal && code <= LastReal) ||
            code == ShortNumber || code == LongNumber)
            return ListError::None;
        say(Message::UnknownDataGroup, code);
        return ListError::DataGroup;
    }

    int checkApplication(const ZrString& name)
    {
        // An application may begin only outside of braces, so the data of the one before must be
        // closed first.
        if (m_openBraces)
            return wrongBraces(ListError::NoApplication);
        const ZrDbObjectPointer<ZrDbSymbolTable> known(curDwg->tableId(SymbolKind::Application));
        if (!known || !known->has(name)) {
            say(Message::UnknownApplication, name);
            return ListError::NoSuchName;
        }
        // Case is ignored, so "MyApp" and "MYAPP" in one list count as the same application twice.
        if (std::ranges::any_of(m_applications,
                                [&](const ZrString& each) { return each.equalsNoCase(name); }))
            return ListError::SameApplication;
        m_applications.push_back(name);
        return ListError::None;
    }

    int checkBrace(const ZrString& text)
    {
        if (text != L"{" && text != L"}") {
            say(Message::NoBrace);
            return ListError::DataGroup;
        }
        // The depth is tested at each brace, not only at the end: "}" and then "{" would add up to
        // 0, but fails at once with -1. What is still open at the end is found by check().
        m_openBraces += text == L"{" ? 1 : -1;
        return m_openBraces < 0 ? wrongBraces(ListError::Braces) : ListError::None;
    }

    static int checkLayer(const ZrString& name)
    {
        ZrDbObjectId id;
        if (SymUtil::getSymbolId(SymUtil::kLayer, name, id, curDwg) == Zorv::eOk)
            return ListError::None;
        say(Message::UnknownLayer, name);
        return ListError::NoSuchName;
    }

    // A null handle passes, since it refers to nothing; any other must lead to an object in the
    // current drawing.
    static int checkHandle(const wchar_t* text)
    {
        const ZrDbHandle handle(text);
        ZrDbObjectId id;
        return handle.isNull() || curDwg->getZrDbObjectId(id, false, handle) == Zorv::eOk
                   ? ListError::None
                   : ListError::NoSuchObject;
    }

    // Always the same message, but the fault is the caller's choice, as a misplaced application
    // counts differently from a missing brace.
    static int wrongBraces(int fault)
    {
        say(Message::BracesUneven);
        return fault;
    }

    std::vector<ZrString> m_applications;
    // Never below 0 while the check goes on, so nonzero means open.
    int m_openBraces = 0;
};
} // namespace

// Size is measured only once the contents are in order; a list of exactly mostExtendedData still
// fits. Tells the user what is wrong with the size, but leaves it to the caller to refuse.
int faultOfExtendedData(const resbuf* list)
{
    const int fault = Checker().check(list);
    if (fault != ListError::None || zrdbExtendedDataSize(list) <= mostExtendedData)
        return fault;
    say(Message::TooMuchData);
    return ListError::TooMuchData;
}

int sizeOfExtendedData(const resbuf* list)
{
    // The drawing is tested first because the checks of applications, layers and handles all look
    // into it.
    const int fault = curDwg ? faultOfExtendedData(list) : ListError::NoSuchName;
    return fault == ListError::None ? zrdbExtendedDataSize(list) : refuse(fault, -1);
}

int roomForExtendedData(const zds_name* name)
{
    const ZrDbObjectPointer<ZrDbObject> object(objectNamed(name));
    // What is left is the limit less what the object already holds; -1 means that the name leads
    // to no object.
    return object ? mostExtendedData - zrdbExtendedDataSize(zrdbDataOfPrograms(*object).get()) : -1;
}
