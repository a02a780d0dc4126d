#include "database/ZrDbImpUndoController.h"

#include <algorithm>
#include <cwchar>

#include "database/classic_files.h"
#include "database/undo/controller_state.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpTransactionManager.h"
#include "runtime/ZrString.h"

ZrDbImpUndoController::ZrDbImpUndoController() : m(std::make_unique<Imp>()) {}

ZrDbImpUndoController::~ZrDbImpUndoController()
{
    cfclose(m_undoFile);
    cfclose(m_redoFile);
}

Zorv::ErrorStatus ZrDbImpUndoController::setAuto(bool on)
{
    m_auto = on;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::setControlFlag(int value)
{
    if (value < 0 || value > 2)
        return Zorv::eBadArgument;
    if (value != 2)
        disable();
    m_control = static_cast<short>(value);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::disable()
{
    for (AFILE** file : {&m_undoFile, &m_redoFile}) {
        cfclose(*file);
        *file = nullptr;
    }
    m_presses.clear();
    m_markCount = 0;
    m_groupLevel = 0;
    m_lastUndoCount = -1;
    m_endOfCommand = -1;
    m_logicalLength = 0;
    return Zorv::eOk;
}

bool ZrDbImpUndoController::isUndoAvailable() const
{
    return m_control != 0 && m_undoFile && m_undoFile->tell() > 0;
}

bool ZrDbImpUndoController::isMultiRedoAvailable() const
{
    return m_control != 0 && !redoFileAtEof();
}
bool ZrDbImpUndoController::redoFileAtEof() const
{
    return !m_redoFile || m_redoFile->tell() == 0;
}

// Forced states: the newest one that was not cleared yet holds.
void ZrDbImpUndoController::setForcedOn()
{
    m->forced.push_back(true);
}
void ZrDbImpUndoController::setForcedOff()
{
    m->forced.push_back(false);
}
void ZrDbImpUndoController::clearForcedOn()
{
    m->clearForced(true);
    if (m->forced.empty() && m_control == 0)
        ZrDbImpUndoController::disable(); // nobody may undo what was recorded for a moment
}
void ZrDbImpUndoController::clearForcedOff()
{
    m->clearForced(false);
}

void ZrDbImpUndoController::disableUndoRecording(bool disable)
{
    if (disable)
        setForcedOff();
    else
        clearForcedOff();
}

bool ZrDbImpUndoController::isRecording() const
{
    return m->forced.empty() ? m_control > 0 : m->forced.back();
}

// Writing

void ZrDbImpUndoController::openUndoFile()
{
    if (!writeFile())
        writeFile() = makeFile(!m_writesToRedo);
}

AFILE* ZrDbImpUndoController::makeFile(bool undo)
{
    AFILE* const file = openTempFileOnDisk(undo ? L"UNDO" : L"REDO", nullptr, true, true, false);
    return file ? file : openTempFileInMemory(L"UNDO");
}

long long ZrDbImpUndoController::startWrite(bool force)
{
    if (force && m_control < 0) {
        m_control = static_cast<short>(-m_control);
        m_auto = true;
    }
    if (!isRecording())
        return -1;
    openUndoFile();
    if (!m_writesToRedo && !m->redoing && !m_keepsRedo)
        dumbCheckAndResetRedoFile();
    return m_recordStart = writeFile()->tell();
}

void ZrDbImpUndoController::writeCode(unsigned short code)
{
    m_recordStart = writeFile()->tell();
    writeItem(&code, sizeof code);
}

void ZrDbImpUndoController::writeItem(const void* bytes, std::size_t size)
{
    AFILE* const file = writeFile();
    m->erasures = {};
    if (file && file->write(bytes, size) == size)
        return;
    // No room left: the drawing matters more than its history.
    if (file)
        zrdbHostApplicationServices()->alert(errMsg());
    disable();
    openUndoFile();
}

void ZrDbImpUndoController::endWrite()
{
    writeItem(&m_recordStart, sizeof m_recordStart);
}

void ZrDbImpUndoController::writeControl(unsigned short flags)
{
    if (startWrite(false) < 0)
        return;
    writeCode(flags | UndoRecord::Control);
    endWrite();
}

void ZrDbImpUndoController::writeOffset(long long offset)
{
    if (startWrite(false) < 0)
        return;
    writeCode(UndoControl::Offset | UndoRecord::Control);
    writeItem(&offset, sizeof offset);
    endWrite();
}

void ZrDbImpUndoController::writeCommandName(const wchar_t* name, bool tagged)
{
    if (startWrite(false) < 0)
        return;
    constexpr std::size_t longest = 8191; // the length field is read as a signed number
    const std::size_t characters = std::min(std::wcslen(name), longest - 1);
    const auto length = static_cast<unsigned short>((characters + 1) * sizeof(wchar_t));
    writeCode(UndoRecord::Control | UndoControl::CommandName | (tagged ? UndoControl::TaggedName : 0));
    writeItem(&length, sizeof length);
    writeItem(name, characters * sizeof(wchar_t));
    writeItem(L"", sizeof(wchar_t));
    endWrite();
}

void ZrDbImpUndoController::writeSysVar(const SysVarUndoDescriptor* variable, const void* value, int flags)
{
    if (startWrite(false) < 0)
        return;
    writeCode(static_cast<unsigned short>(UndoRecord::SystemVariable | variable->flags | flags));
    const int space = shownSpace();
    writeItem(&variable, sizeof variable);
    writeItem(&value, sizeof value);
    writeItem(&space, sizeof space);
    writeItem(value, static_cast<std::size_t>(variable->width));
    endWrite();
}

void ZrDbImpUndoController::writeString(ZrString& place)
{
    if (startWrite(false) < 0)
        return;
    const auto length = static_cast<unsigned>(place.size());
    const ZrString* const address = &place;
    writeCode(UndoRecord::Text);
    writeItem(&address, sizeof address);
    writeItem(&length, sizeof length);
    writeItem(place.c_str(), length * sizeof(wchar_t));
    endWrite();
}

void ZrDbImpUndoController::setDbMod(int bits)
{
    m->dbmod = bits ? m->dbmod | bits : 0;
}
int ZrDbImpUndoController::dbMod() const
{
    return m->dbmod;
}
const wchar_t* ZrDbImpUndoController::errMsg() const
{
    return L"There is no room left to record what can be undone. The changes so far can't be undone any "
           L"more.";
}

// Steps

Zorv::ErrorStatus ZrDbImpUndoController::writeBoundary(int kind, const wchar_t* name)
{
    constexpr int stepBegins = UndoControl::CommandBoundary, stepEnds = 16;
    if (kind == stepEnds)
        writeCommandName(name ? name : L"", false);
    else if (kind == stepBegins || kind == UndoControl::SubcommandBoundary ||
             kind == UndoControl::CommandBoundary2)
        writeControl(static_cast<unsigned short>(kind));
    else
        return Zorv::eBadArgument;
    if (kind == stepBegins && m_control == 1 && m_undoFile) { // only the newest step is kept
        m_undoFile->truncate(0);
        writeControl(static_cast<unsigned short>(kind));
    }
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::beginGroup()
{
    writeControl(UndoControl::GroupBegin);
    writeOffset(-1);
    m_groupLevel = 2;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::endGroup()
{
    if (m_groupLevel)
        writeControl(UndoControl::GroupEnd);
    m_groupLevel = 0;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::setMark()
{
    writeControl(UndoControl::Mark);
    writeOffset(-1);
    ++m_markCount;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::goBackToMark(int marks)
{
    for (int i = 0; i < marks; ++i)
        undoCommandInternal(UndoWalk::Steps, -1);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpUndoController::undoCommand(int steps)
{
    if (steps < 1)
        return Zorv::eBadArgument;
    return undoCommandInternal(UndoWalk::Steps, steps) == 0 ? Zorv::eOk : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrDbImpUndoController::redoCommand(int steps)
{
    if (redoFileAtEof())
        return Zorv::eNotApplicable;
    return multiRedoInternal(steps);
}

Zorv::ErrorStatus ZrDbImpUndoController::undoSubCommand(int count)
{
    undoSubCommandInternal(UndoWalk::Subcommands, count);
    return Zorv::eOk;
}

int ZrDbImpUndoController::undoSubCommandInternal(int mode, int count)
{
    return undoCommandInternal(mode, count);
}

ZrDbTransactionManager* ZrDbImpUndoController::createTransactionManager()
{
    return new ZrDbImpTransactionManager(this);
}

// The redo file

void ZrDbImpUndoController::resetRedoFile()
{
    if (m_redoFile)
        m_redoFile->truncate(0);
    m_presses.clear();
    m_lastUndoCount = -1;
}

void ZrDbImpUndoController::smartCheckAndResetRedoFile()
{
    if (m_inProgress)
        return;
    m_redoCheckPending = false;
    if (m_undoFile && m_undoFile->tell() > m_logicalLength)
        resetRedoFile();
}

void ZrDbImpUndoController::dumbCheckAndResetRedoFile()
{
    if (!m_inProgress && !redoFileAtEof())
        resetRedoFile();
}

void ZrDbImpUndoController::checkForUndoDataOverWrite(bool atCommandEnd, bool)
{
    // Written after the undo had ended: what could be redone no longer fits.
    if (m_endOfCommand >= 0 && m_undoFile && m_undoFile->tell() > m_endOfCommand)
        resetRedoFile();
    if (atCommandEnd)
        m_endOfCommand = -1;
}

long long ZrDbImpUndoController::findFlagBackward(AFILE* file, unsigned short flags, unsigned short& code)
{
    const long long here = file ? file->tell() : 0;
    long long found = -1;
    for (long long end = here, start = 0; found < 0 && end >= 10; end = start) {
        file->seek(end - 8);
        if (file->read(&start, sizeof start) != sizeof start || start < 0 || start >= end ||
            !file->seek(start) || file->read(&code, sizeof code) != sizeof code)
            break;
        if ((code & 0x1FFF) == ((code & 0x1FFC) | UndoRecord::Control) && (code & flags & 0x1FFC))
            found = start;
    }
    if (file)
        file->seek(here);
    return found;
}

// Previews

ZrDbImpUndoController::History::~History()
{
    cfclose(undoFile);
    cfclose(redoFile);
}

std::unique_ptr<ZrDbImpUndoController::History> ZrDbImpUndoController::takeState()
{
    auto history = std::make_unique<History>();
    std::swap(history->undoFile, m_undoFile);
    std::swap(history->redoFile, m_redoFile);
    std::swap(history->groupLevel, m_groupLevel);
    std::swap(history->markCount, m_markCount);
    std::swap(history->lastUndoCount, m_lastUndoCount);
    std::swap(history->endOfCommand, m_endOfCommand);
    std::swap(history->logicalLength, m_logicalLength);
    return history;
}

void ZrDbImpUndoController::giveState(std::unique_ptr<History> history)
{
    if (!history)
        return;
    disable();
    const auto preview = takeState(); // empty by now
    std::swap(history->undoFile, m_undoFile);
    std::swap(history->redoFile, m_redoFile);
    m_groupLevel = history->groupLevel;
    m_markCount = history->markCount;
    m_lastUndoCount = history->lastUndoCount;
    m_endOfCommand = history->endOfCommand;
    m_logicalLength = history->logicalLength;
}
