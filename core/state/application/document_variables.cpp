/*
 * Changes the settings of a document along one path: announce, record the old value for undo,
 * assign, announce the outcome. The two macros turn each row of the included list into a getter
 * and a setter, and the setters all end in set(), where the flags choose undo and notices. Below
 * them are a stack for dbmod and a guard that holds the user's undo off for a while.
 */
#include "application/document_variables.h"

#include "application/private/doc_globals_state.h"
#include "database/ZrDbImpUndoController.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrDocImpLock.h"
#include "notices/editor_notices.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"

namespace
{
// The history that records changes of this document; null: it has none.
Zorv::ErrorStatus findHistory(ZrDocGlobals* globals, ZrDocUndoController*& history)
{
    const ZrApDocImpDocument* document = globals->document();
    if (!document)
        return Zorv::eNoDocument;
    const ZrDocImpLock* lock = document->lock();
    // A document without a lock, or with locking disabled altogether, passes; otherwise the lock
    // must belong to the caller.
    if (lock && !ZrDbImpLock::m_bLockingDisabled && !lock->slowIsMyLock())
        return Zorv::eLocked;
    // May be null together with eOk. The callers then go on without recording, so they test the
    // pointer and not just the status.
    history = document->documentUndoController();
    return Zorv::eOk;
}

template <class T> void record(ZrDocUndoController& history, const SysVarUndoDescriptor& variable, T& place)
{
    history.writeSysVar(&variable, &place, 0);
}
// Chosen over the template for text, whose descriptor has size 0: the string is written as such
// and not as the bytes of its object.
void record(ZrDocUndoController& history, const SysVarUndoDescriptor&, ZrString& place)
{
    history.writeString(place);
}

template <class T>
Zorv::ErrorStatus set(ZrDocGlobals& globals, const SysVarUndoDescriptor& variable, T& place, const T& value,
                      short flags)
{
    // Listeners hear of the change before anything is checked, so the closing notice has to follow
    // on failure as well.
    if (flags & SetVariable::Notices)
        globals.sysVarWillChange(variable.name);
    ZrDocUndoController* history = nullptr;
    // Without the Undo flag neither document nor lock is looked at, and the value is assigned in
    // any case.
    const Zorv::ErrorStatus status = flags & SetVariable::Undo ? findHistory(&globals, history) : Zorv::eOk;
    // Must come before the assignment: place still holds the old value, which is what undo needs.
    if (history)
        record(*history, variable, place);
    if (status == Zorv::eOk)
        place = value;
    // Sent after a refusal too, with false, so that each first notice has its second.
    if (flags & SetVariable::Notices)
        globals.sysVarChanged(variable.name, status == Zorv::eOk);
    return status;
}
} // namespace

Zorv::ErrorStatus RecordDocVarUndoInfo(ZrDocGlobals* globals, const SysVarUndoDescriptor* variable,
                                       const void* value)
{
    // For values that the caller changes by itself: call this first, and change nothing if the
    // status isn't eOk.
    ZrDocUndoController* history = nullptr;
    const Zorv::ErrorStatus status = findHistory(globals, history);
    if (history)
        history->writeSysVar(variable, value, 0);
    return status;
}

// The getter's name is also the name of the field in m->variables. L"" before the stringised name
// makes a wide literal: ABC becomes L"ABC".
#define ZR_VALUE(variableName, getter, setter, type)                                                         \
    type ZrDocGlobals::getter() const                                                                        \
    {                                                                                                        \
        return m->variables.getter;                                                                          \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDocGlobals::setter(type value, short flags)                                          \
    {                                                                                                        \
        static constexpr SysVarUndoDescriptor variable{L"" #variableName, sizeof(type)};                     \
        return set(*this, variable, m->variables.getter, value, flags);                                      \
    }
// The row with the limit is looked up once, at the first call. Text that is too long is refused
// before set(), so nobody is notified and nothing recorded; with a limit of 255, 255 characters
// pass and 256 don't. Rows of another type have no limit here.
#define ZR_TEXT(variableName, getter, setter)                                                                \
    const ZrString& ZrDocGlobals::getter() const                                                             \
    {                                                                                                        \
        return m->variables.getter;                                                                          \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDocGlobals::setter(const wchar_t* text, short flags)                                 \
    {                                                                                                        \
        static constexpr SysVarUndoDescriptor variable{L"" #variableName, 0};                                \
        static const asymb& row = sysvar(variable.name);                                                     \
        const ZrString value = text;                                                                         \
        if (row.type == VariableType::Text && value.size() > static_cast<std::size_t>(row.greatest))         \
            return Zorv::eBadArgument;                                                                       \
        return set(*this, variable, m->variables.getter, value, flags);                                      \
    }
#include "application/document_variables.inc"
#undef ZR_VALUE
#undef ZR_TEXT

Zorv::ErrorStatus ZrDocGlobals::SetCurrentLongTransaction(ZrDbObjectId id)
{
    return setLongTransaction(id, SetVariable::Undo | SetVariable::Notices);
}

void ZrDocGlobals::setSysvarOverruleActive(int flag, bool active)
{
    // Flags 0 to 7 fit the unsigned char: flag 3 gives bit 8. Any other flag gives 0, which writes
    // the old flags back unchanged.
    const int bit = flag >= 0 && flag < 8 ? 1 << flag : 0;
    const int flags = active ? sysvarOverruleFlags() | bit : sysvarOverruleFlags() & ~bit;
    setSysvarOverruleFlags(static_cast<unsigned char>(flags), SetVariable::Undo);
}

bool ZrDocGlobals::sysvarOverruleActive(int flag) const
{
    return flag >= 0 && flag < 8 && sysvarOverruleFlags() & 1 << flag;
}

void ZrDocGlobals::sysVarWillChange(const wchar_t* name)
{
    zredSendSysVarWillChange(name);
}
void ZrDocGlobals::sysVarChanged(const wchar_t* name, bool success)
{
    zredSendSysVarChanged(name, success);
}

void ZrDocGlobals::pushDbmod()
{
    m->dbmodStack.push_back(dbmod());
}

// Needs an earlier pushDbmod(); the last value pushed is the first restored.
Zorv::ErrorStatus ZrDocGlobals::popDbmod()
{
    if (m->dbmodStack.empty())
        return Zorv::eEmptyStack;
    setDbmodValue(m->dbmodStack.back());
    m->dbmodStack.pop_back();
    return Zorv::eOk;
}

UndoUserOffHelper::UndoUserOffHelper()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocImpDocument* document = documents ? documents->curDocumentImp() : nullptr;
    // With no document or no history m_controller stays null, and the destructor does nothing.
    if (!document || !(m_controller = document->documentUndoController()))
        return;
    m_controller->setForcedOff();
    // True makes the watcher report the end with a single document interface too. The history is
    // reached through the document, so the destructor must not touch it once that is gone.
    m_watcher.setDocToWatch(document, true);
}

UndoUserOffHelper::~UndoUserOffHelper()
{
    if (m_controller && !m_watcher.isDestroyed())
        m_controller->clearForcedOff();
}
