/*
 * Keeps the undo history of one document: it records modes and regenerations, guards groups, marks
 * and redo, and leaves the undoing itself to the base class. DBMOD holds three bytes of change
 * bits, and m->marks ties them to positions in the undo file, so that undo and redo can restore
 * them. A writer sets its bits, opens a record with beginRecord, writes its items and closes it
 * with endWrite.
 */
#include "undo/ZrDocUndoController.h"

#include "application/host_hooks.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"
#include "undo/undo_records.h"
#include "undo/undo_services.h"

UndoServices& undoServices()
{
    static UndoServices services;
    return services;
}

ZrDocUndoController::ZrDocUndoController(ZrApDocument* document) : m(std::make_unique<State>(document)) {}

ZrDocUndoController::~ZrDocUndoController() = default;

ZrApDocument* ZrDocUndoController::document() const
{
    return m->document;
}

int ZrDocUndoController::getStartSeqNum() const
{
    return m->sequenceNumber;
}

ZrDbTransactionManager* ZrDocUndoController::createTransactionManager()
{
    return undoServices().makeTransactions(this);
}

// --- What has changed ---

namespace
{

// Each byte holds the same bits; an automatic save clears the second one only.
constexpr int SinceSave = 0xFF;
constexpr int SinceAutosave = 0xFF00;
constexpr int SinceStep = 0xFF0000; // what the open step has changed

} // namespace

void ZrDocUndoController::setDbMod(int bits)
{
    ZrDocGlobals& globals = *m->document->globals();
    const auto length = [this] { return m_undoFile ? m_undoFile->tell() : 0; };
    // Zero means saved: all three bytes are cleared and the present position in the undo file is
    // noted as the saved state. This stands before the test for ignored changes, so that it works
    // even then.
    if (!bits) {
        globals.setDbmodValue(0);
        m->marks.wasSaved(length());
        return;
    }
    if (changesAreIgnored())
        return;
    const int before = globals.dbmod();
    // A change that isn't recorded can't be undone, so the noted positions are given up. Otherwise
    // a position is noted only when a bit is new, with the bits that were set before it.
    if (!isRecording())
        m->marks.forget();
    else if ((bits & ~before) && !m_writesToRedo && !undoOrRedoInProgress())
        m->marks.changes(length(), before & SinceSave);
    if (!(before & SinceAutosave))
        globals.ResetLastAutoSaveMSecs(); // minutes count from the first change
    // The second byte takes all bits since the save, the third only adds the new ones: 0x000001
    // before and bits of 4 give 0x040505. The bits must fit into one byte, or they would run into
    // the next.
    const int both = (before & SinceSave) | bits;
    globals.setDbmodValue(both | both << 8 | (before & SinceStep) | bits << 16);
    if (bits & DbMod::Entities)
        globals.SetModifiedEntityCount(globals.GetModifiedEntityCount() + 1, 0);
}

int ZrDocUndoController::dbMod() const
{
    return m->document->globals()->dbmod() & SinceSave;
}

// Whoever goes back to look at something wants to go forward again: only changed objects end that.
void ZrDocUndoController::holdRedo()
{
    if (m_keepsRedo || !isKeptForRedo())
        return;
    m_keepsRedo = true;
    // From here on settleRedo judges what was written; the step byte is emptied for the same
    // reason.
    m->redoKeptFrom = m_undoFile->tell();
    ZrDocGlobals& globals = *m->document->globals();
    globals.setDbmodValue(globals.dbmod() & ~SinceStep);
}

void ZrDocUndoController::settleRedo()
{
    if (!std::exchange(m_keepsRedo, false))
        return;
    if (hasChangedObjects())
        resetRedoFile();
    syncLogicalLength();
}

// Showing a sheet writes to objects, too, but doesn't count as a change. And what was taken back is no more.
bool ZrDocUndoController::hasChangedObjects() const
{
    constexpr int objects = (DbMod::Entities | DbMod::Symbols) << 16;
    // The bits are a quick first test. Only if they are set are the records read, backwards to the
    // position that holdRedo noted.
    if (!(m->document->globals()->dbmod() & SinceStep & objects))
        return false;
    ControlRecords records(m_undoFile);
    while (records.previousAny() && records.position() >= m->redoKeptFrom)
        if (records.hasChangedObject())
            return true;
    return false;
}

void ZrDocUndoController::endRedo()
{
    dumbCheckAndResetRedoFile();
}

void ZrDocUndoController::changedForGood(int bits)
{
    setDbMod(bits);
    // Without the noted positions no undo can bring DBMOD back to zero. After bits of 0 they must
    // stay, because setDbMod has just noted the saved state.
    if (bits)
        m->marks.forget();
}

void ZrDocUndoController::followUndo()
{
    constexpr int all = 2;
    const long long length = m_undoFile ? m_undoFile->tell() : 0;
    followUndoOfProgram();
    if (m->marks.isBeforeSave(length))
        return changedForGood(DbMod::Entities); // the file has what is gone
    ZrDocGlobals& globals = *m->document->globals();
    const std::optional<int> bits =
        m_control == all && m_undoFile ? m->marks.undoneTo(length, dbMod()) : std::nullopt;
    // An answer of 0 turns 0x010101 into 0x010000: both save bytes are emptied, the step byte
    // stays. Other bits keep the autosave byte, too, and no answer leaves DBMOD alone.
    if (bits) // what was saved needs no rescue
        globals.setDbmodValue((*bits ? *bits | (globals.dbmod() & SinceAutosave) : 0) |
                              (globals.dbmod() & SinceStep));
}

void ZrDocUndoController::followRedo()
{
    followRedoOfProgram();
    if (const std::optional<int> bits = m_undoFile ? m->marks.redoneTo(m_undoFile->tell()) : std::nullopt)
        setDbMod(*bits);
}

bool ZrDocUndoController::changedSinceAutosave() const
{
    return (m->document->globals()->dbmod() & SinceAutosave) != 0;
}

void ZrDocUndoController::wasAutosaved()
{
    m->document->globals()->setDbmodValue(dbMod());
}

// --- Marks, groups and what applications may undo ---

Zorv::ErrorStatus ZrDocUndoController::setAuto(bool on)
{
    const Status status = ZrDbImpUndoController::setAuto(on);
    if (status == Zorv::eOk)
        zredSendUndoSubcommandAuto(4, m_auto);
    return status;
}

Zorv::ErrorStatus ZrDocUndoController::setControlFlag(int value)
{
    const Status status = ZrDbImpUndoController::setControlFlag(value);
    if (status == Zorv::eOk)
        zredSendUndoSubcommandControl(4, m_control);
    return status;
}

Zorv::ErrorStatus ZrDocUndoController::beginGroup()
{
    if (m_control != 2)
        return Zorv::eNoUndo;
    zredSendUndoSubcommandBegin(0);
    beginGroupsOfProgram();
    // What was held back has to be written before the border, or it would belong to the group.
    // While an automatic group is pending, the base class isn't asked for another one.
    writeUnwritten();
    return m->autoGroupPending ? Zorv::eOk : ZrDbImpUndoController::beginGroup();
}

Zorv::ErrorStatus ZrDocUndoController::endGroup()
{
    if (m_control != 2)
        return Zorv::eNoUndo;
    zredSendUndoSubcommandEnd(0);
    beginGroupsOfProgram();
    writeUnwritten();
    return ZrDbImpUndoController::endGroup();
}

Zorv::ErrorStatus ZrDocUndoController::setMark()
{
    if (m_control != 2)
        return Zorv::eNoUndo;
    zredSendUndoSubcommandMark(0);
    writeUnwritten();
    return ZrDbImpUndoController::setMark();
}

Zorv::ErrorStatus ZrDocUndoController::goBackToMark(int marks)
{
    if (m_control != 2)
        return Zorv::eNoUndo;
    Status status = Zorv::eOk;
    // One mark at a time, so that each is announced; the first failure ends the loop.
    for (; marks > 0 && status == Zorv::eOk; --marks) {
        zredSendUndoSubcommandBack(0);
        status = ZrDbImpUndoController::goBackToMark(1);
    }
    return status;
}

namespace
{

// Applications may undo while no command runs; then nobody has locked the document yet.
class LockForApplication
{
public:
    LockForApplication(ZrApDocument* document, const wchar_t* name)
    {
        // m_document is set only if the lock was taken here, so the destructor leaves a lock alone
        // that was there before, and does nothing after a failure.
        if (document->myLockMode() != ZrAp::kNotLocked)
            return;
        m_status = zrDocManagerPtr()->lockDocument(document, ZrAp::kWrite, name, nullptr, false);
        if (m_status == Zorv::eOk)
            m_document = document;
    }
    ~LockForApplication()
    {
        if (m_document)
            zrDocManagerPtr()->unlockDocument(m_document);
    }
    LockForApplication(const LockForApplication&) = delete;
    LockForApplication& operator=(const LockForApplication&) = delete;

    Zorv::ErrorStatus status() const { return m_status; }

private:
    ZrApDocument* m_document = nullptr;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

} // namespace

Notice<> programMovesInHistory;

Zorv::ErrorStatus ZrDocUndoController::undoCommand(int steps)
{
    if (!m_control)
        return Zorv::eNoUndo;
    zredSendUndoSubcommandNumber(0, steps);
    // The lock has a name so that it lasts until the base class is done. The open step is touched
    // only behind the check, so a refused lock leaves it as it was.
    const LockForApplication lock(m->document, L"UNDO_API");
    if (lock.status() != Zorv::eOk)
        return lock.status();
    programMovesInHistory.tell();
    forgetOpenStep();
    return ZrDbImpUndoController::undoCommand(steps);
}

Zorv::ErrorStatus ZrDocUndoController::redoCommand(int steps)
{
    if (!m_control)
        return Zorv::eNoUndo;
    // Has to come first: it may empty the redo file, and the question below must see that.
    settleRedo();
    if (!isMultiRedoAvailable())
        return Zorv::eNotApplicable;
    if (m_lastUndoCount <= 0)
        return Zorv::eNoUndo;
    if (steps < -1)
        return Zorv::eBadArgument;
    zredSendRedoSubcommandNumber(0, steps);
    const LockForApplication lock(m->document, L"MREDO_API");
    if (lock.status() != Zorv::eOk)
        return lock.status();
    programMovesInHistory.tell();
    forgetOpenStep();
    // While this is set, setDbMod notes no positions for what redo changes. The count of -1
    // afterwards makes a further call answer eNoUndo until an undo has set it again.
    setUndoOrRedoInProgress(true);
    multiRedoInternal(steps);
    setUndoOrRedoInProgress(false);
    m_lastUndoCount = -1;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDocUndoController::multiRedoInternal(int count)
{
    m->unwritten.clear();
    return ZrDbImpUndoController::multiRedoInternal(count);
}

bool ZrDocUndoController::redoUndone()
{
    if (m_lastUndoCount <= 0)
        return false;
    m->unwritten.clear();
    redoLastUndo();
    m_lastUndoCount = -1;
    return true;
}

ZrString ZrDocUndoController::redoInput()
{
    const ZrDocUndoController* const history = curDocUndoController();
    return history && history->controlFlag() && history->isMultiRedoAvailable() ? ZrString(L"_.MREDO\n1\n")
                                                                                : ZrString(L"_.REDO\n");
}

Zorv::ErrorStatus ZrDocUndoController::undoSubCommand(int steps)
{
    undoSubCommandInternal(UndoWalk::Subcommands, steps);
    return Zorv::eOk;
}

int ZrDocUndoController::undoSubCommandInternal(int mode, int steps)
{
    zredSendSubcommandsWillBeUndone(steps);
    return ZrDbImpUndoController::undoSubCommandInternal(mode, steps);
}

Zorv::ErrorStatus ZrDocUndoController::writeBoundary(int kind, const wchar_t* name)
{
    // Starts and ends of commands go through the command scan, which opens and closes steps; other
    // kinds are plain control records.
    if (kind == UndoBoundary::CommandStart)
        commandScanStart(name ? name : L"", {});
    else if (kind == UndoBoundary::CommandEnd)
        commandScanEnd(false);
    else
        writeControl(static_cast<unsigned short>(kind));
    zredSendUndoWriteBoundary(kind);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDocUndoController::disable()
{
    ZrDbImpUndoController::disable();
    // The history begins again at position 0. In an unchanged drawing that is the saved state; in
    // a changed one no undo leads back to it.
    if (dbMod())
        m->marks.forget();
    else
        m->marks.wasSaved(0);
    m->name.clear();
    m->command.clear();
    m->autoGroupPending = false;
    m->groupClosePending = false;
    if (m->program)
        m->program->from = ProgramStep::nowhere;
    m_auto = false;
    m_keepsRedo = false;
    return Zorv::eOk;
}

void ZrDocUndoController::forgetSteps()
{
    const bool isAuto = m_auto;
    // A group that was only pending counts as open, so level 0 becomes 1. m_auto is put back
    // directly below, since setAuto would announce it.
    const short group = m_groupLevel ? m_groupLevel : static_cast<short>(m->autoGroupPending);
    disable();
    m_auto = isAuto;
    m_groupLevel = group;
}

// --- Records ---

int ZrDocUndoController::beginRecord(int code)
{
    if (!isRecording() || startWrite(false) < 0)
        return -1;
    writeCode(static_cast<unsigned short>(code));
    return code;
}

void ZrDocUndoController::writeMode(short flags, const void* location, short size, bool markModified)
{
    UndoLocation place;
    if (location && size > 0) {
        place = findUndoLocation(m->document, location, size);
        if (!place.isThere())
            return; // memory that may be gone by the time of the undo
        // Before the record begins, because setDbMod notes the position in the file, and undoing
        // this record has to lead back to that point.
        if (markModified)
            setDbMod(DbMod::Variables);
    }
    if (beginRecord(UndoRecord::Mode | flags) < 0)
        return;
    // Whoever reads the record depends on this order: place, size, value. Without a place no value
    // follows, whatever the size says.
    writeItem(&place, sizeof place);
    writeItem(&size, sizeof size);
    if (place.isThere())
        writeItem(location, static_cast<std::size_t>(size));
    endWrite();
}

void ZrDocUndoController::writeLayoutCode(int code)
{
    if (beginRecord(UndoRecord::Mode | UndoMode::LayoutCode) < 0)
        return;
    // The layout is that of writeMode, but the code travels inside the place, and no value
    // follows.
    const UndoLocation place{-1, 0, code};
    const short size = 0;
    writeItem(&place, sizeof place);
    writeItem(&size, sizeof size);
    endWrite();
}

void ZrDocUndoController::writeEntityRegenCode(short kind, ZrDbObjectId entity, int typeCode)
{
    constexpr unsigned short partOfComplex = 0x0400;
    // The sign doesn't matter: 12 and -12 both set the flag. The overload without a type passes 0,
    // which doesn't.
    const int type = std::abs(typeCode);
    const bool isPart = type == 12 || type == 16 || type == 17 || type == 20;
    setDbMod(DbMod::Entities);
    if (beginRecord(UndoRecord::EntityRegeneration | kind | (isPart ? partOfComplex : 0)) < 0)
        return;
    writeItem(&entity, sizeof entity);
    endWrite();
}

void ZrDocUndoController::writeEntityRegenCode(short kind, ZrDbObjectId entity)
{
    writeEntityRegenCode(kind, entity, 0);
}

// --- Who wants to know what is possible ---

void ZrDocUndoController::addReactor(ZrUndoRedoReactor* reactor)
{
    // The controller is a reactor manager itself but hands this and the calls below on to
    // m->listeners.
    m->listeners.addReactor(reactor);
}

void ZrDocUndoController::removeReactor(ZrUndoRedoReactor* reactor)
{
    m->listeners.removeReactor(reactor);
}

void ZrDocUndoController::notifyUndoRedoStackChanged()
{
    m->listeners.notifyUndoRedoStackChanged();
}

bool ZrDocUndoController::isCombinedUndoAvailable(QueryType query) const
{
    return m->listeners.isCombinedUndoAvailable(query);
}

bool ZrDocUndoController::isCombinedRedoAvailable() const
{
    return m->listeners.isCombinedRedoAvailable();
}

void ZrDocUndoController::startTrackingCommandUndoState()
{
    m->listeners.startTrackingCommandUndoState();
}
