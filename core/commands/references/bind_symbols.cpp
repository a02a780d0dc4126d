/*
 * Binds symbols that came with a reference, such as its layers and blocks, to the drawing itself.
 * The command line, the dialog's ZorvXrefXBind and the call for applications each gather symbol
 * ids in their own way, and meet in bind(), which tells listeners before and after the work. The
 * command and the dialog find the ids by name through buildXdepList, while applications bring
 * their own, which are checked first.
 */
#include "references/bind_symbols.h"

#include <algorithm>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/symbol_tables.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "documents/ZrAxDocLock.h"
#include "hostui/command_dialogs.h"
#include "questions/questions.h"
#include "references/message_names.h"
#include "references/missing_files.h"
#include "references/private/reference_work.h"
#include "references/private/step_notice.h"
#include "variables/system_variables.h"

namespace
{

// Read in two ways: by keyword for the answer of the user, and by kind in isBindable.
struct BoundKind {
    const wchar_t* option;
    SymbolKind kind;
    unsigned name;
};

constexpr BoundKind kinds[] = {
    {L"Block", SymbolKind::Block, Message::KindDependentBlock},
    {L"LAyer", SymbolKind::Layer, Message::KindDependentLayer},
    {L"LType", SymbolKind::Linetype, Message::KindDependentLinetype},
    {L"Style", SymbolKind::TextStyle, Message::KindDependentTextStyle},
    {L"Dimstyle", SymbolKind::DimStyle, Message::KindDependentDimStyle},
};

Zorv::ErrorStatus bind(ZrDbDatabase* host, const ZrDbObjectIdArray& symbols, bool& skipsProxies)
{
    // Not used by name, but it lasts until the function returns and so spans the notices and the
    // binding.
    const ReferenceWork work;
    StepNotice notice(host, kBindSymbols);
    // The notice must know each symbol and its reference before it starts. If start() is refused,
    // nothing has been bound and no end is told.
    for (const ZrDbObjectId symbol : symbols)
        notice.add(symbol, ZrDbSymbolUtilities::getSymbolName(symbol), zrdbReferenceOf(symbol, host));
    if (const Zorv::ErrorStatus refused = notice.start(); refused != Zorv::eOk)
        return refused;
    const Zorv::ErrorStatus status = xbindGuts(symbols, host, getSysVarInt(L"BINDTYPE") != 0, skipsProxies);
    notice.end(status == Zorv::eOk);
    return status;
}

// Names that programs have registered are bound like the others, though no keyword stands for them.
bool isBindable(const ZrDbSymbolTableRecord& record)
{
    // The kind is known to the table and not to the record, so a record whose table can't be
    // opened is refused. Text styles that only stand for a shape file are refused too.
    const ZrDbObjectPointer<ZrDbSymbolTable> table(record.ownerId());
    const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
    return table && !(style && style->isShapeFile()) &&
           (table->symbolKind() == SymbolKind::Application ||
            std::ranges::find(kinds, table->symbolKind(), &BoundKind::kind) != std::end(kinds));
}

std::set<ZrString> outdatedAmong(const ZrDbObjectIdArray& symbols)
{
    // A set, so a reference is reported once, even if ten of its layers are bound.
    std::set<ZrString> references;
    for (const ZrDbObjectId symbol : symbols)
        references.insert(zrdbReferenceOf(symbol, curDwg));
    std::erase_if(references, [](const ZrString& name) { return !isOutdatedReference(name); });
    return references;
}

} // namespace

void cchXBIND()
{
    if (!curDwg)
        return;
    const BoundKind* const found = askWord(Message::AskBindKind).rowIn(kinds);
    if (!found)
        return;
    const BoundKind& chosen = *found;
    ZrString names;
    if (!askText({Message::AskSymbolsToBind, rcCoreMsg(chosen.name)}, names, {.kind = TextKind::Name})
             .isGiven())
        return;
    const ZrDbObjectIdArray symbols = buildXdepList(names, chosen.kind, curDwg);
    if (symbols.isEmpty())
        return say(Message::NoSuchDependent, rcCoreMsg(chosen.name), names);
    const std::set<ZrString> old = outdatedAmong(symbols); // once bound, nothing tells it
    bool skipsProxies = false;
    const Zorv::ErrorStatus status = bind(curDwg, symbols, skipsProxies);
    if (status != Zorv::eOk)
        return say(Message::ReferenceNotChanged, names, zorvErrorStatusText(status));
    // Reached only after success, since nothing old was bound otherwise.
    for (const ZrString& reference : old)
        sayShortfall(Message::OldIsBound, reference);
}

void ccXBIND()
{
    runInDialogOr<ZrApHostDialogXbind>(cchXBIND);
}

// The outcome stays in status and hasSkippedProxies for the caller to read. Without a host the
// current drawing is meant.
bool ZorvXrefXBind::applyChanges(ZrDbDatabase* host, const wchar_t*)
{
    status = names.isEmpty() ? Zorv::eNothingNamed : Zorv::eOk;
    if (!host)
        host = curDwg;
    ZrString patterns;
    // The names A and B become "A,B", the same form in which the command hands over what was
    // typed.
    for (const ZrString& name : names)
        patterns += (patterns.empty() ? L"" : L",") + name;
    if (const ZrDbObjectIdArray symbols = buildXdepList(patterns, kind, host); !symbols.isEmpty())
        status = bind(host, symbols, hasSkippedProxies);
    return status == Zorv::eOk;
}

Zorv::ErrorStatus zredXrefXBind(const ZrDbObjectIdArray& symbols, bool, ZrDbDatabase* host)
{
    host = host ? host : zrdbHostApplicationServices()->workingDatabase();
    if (symbols.isEmpty() || !host)
        return Zorv::eBadArgument;
    // The whole list is checked before the lock and the binding, so one wrong symbol leaves the
    // drawing unchanged. Symbols that come from no reference of this host are refused as well.
    for (const ZrDbObjectId symbol : symbols) {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(symbol);
        if (!record)
            return record.openStatus();
        if (!isBindable(*record) || zrdbReferenceOf(symbol, host).empty())
            return Zorv::eWrongKind;
    }
    // Held until bind() has returned, since the lock ends with this object.
    const ZrAxDocLock lock(host, L"XrefApi");
    if (lock.lockStatus() != Zorv::eOk)
        return Zorv::eLocked;
    bool skipsProxies = false;
    return bind(host, symbols, skipsProxies);
}
