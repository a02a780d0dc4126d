// Reading a file of records from its end. Undo reads the undo file and copies each control record to the redo
// file as it meets it; redo does the same the other way round, so afterwards the undo file is what it was.
//
// A step stands in the undo file as boundary, records, name; in the redo file as name, records, boundary.
// There its boundary comes first and opens it, and the next step's boundary, which stays in the file, ends
// it.
#include <cstring>
#include <string>
#include <vector>

#include "database/classic_files.h"
#include "database/host/editor_calls.h"
#include "database/undo/controller_state.h"
#include "database/xref/references.h"
#include "runtime/abort.h"
#include "runtime/ZrString.h"

using namespace UndoControl;

struct ZrDbImpUndoController::Walk {
    int mode;
    int left; // steps to go; -1: to the mark, or all
    bool redo;
    int steps = 0;
    bool changes = false; // something was restored
    bool content = false; // the step at hand has records or a name
    bool open = false;    // redo: what opens the step has been read
    bool inGroup = false;
    bool closing = false; // only the boundary in front may still belong to the step
    bool atMark = false;  // the mark was looked for and is found
    long long end = 0;    // of the record at hand
};

static unsigned short flagsOf(unsigned short code)
{
    return code & 0x1FFC;
}

bool ZrDbImpUndoController::readItem(void* bytes, std::size_t size)
{
    if (m_readFile->read(bytes, size) == size)
        return true;
    zrrx_abort(ZrString::format(L"!UNDOCMD %d", m_code)); // the file is ours alone
}

int ZrDbImpUndoController::undoCommandInternal(int mode, int count)
{
    if (!m_undoFile || m_undoFile->tell() == 0 || m_writesToRedo || m->redoing)
        return Zorv::eNotApplicable;
    const long long redoEnd = m_redoFile ? m_redoFile->tell() : 0;

    m->forced.push_back(true); // the records that undo reads must be answered by others
    m_writesToRedo = true;
    openUndoFile();
    m->steps = 0;
    m->changed = false;
    undoInternal(mode, count, m_undoFile);
    m_writesToRedo = false;
    m->clearForced(true);
    beginEpoch();
    zr::followUndo(m->databases);

    if (mode == UndoWalk::Steps)
        m_lastUndoCount = m->steps;
    else
        m_redoFile->truncate(redoEnd); // nobody wants back what a command has taken back by itself
    return m->changed || m->steps > 0 ? 0 : Zorv::eNotApplicable;
}

Zorv::ErrorStatus ZrDbImpUndoController::multiRedoInternal(int count)
{
    return redo(UndoWalk::Steps, count);
}

Zorv::ErrorStatus ZrDbImpUndoController::redoLastUndo()
{
    return redo(UndoWalk::CountedSteps, m_lastUndoCount);
}

Zorv::ErrorStatus ZrDbImpUndoController::redo(int mode, int count)
{
    if (redoFileAtEof() || m_writesToRedo || m->redoing)
        return Zorv::eNotApplicable;
    m->forced.push_back(true);
    m->redoing = true;
    openUndoFile();
    undoInternal(mode, count, m_redoFile);
    m->redoing = false;
    m->clearForced(true);
    m_lastUndoCount = m_lastUndoCount > m->steps ? m_lastUndoCount - m->steps : -1;
    beginEpoch();
    zr::followUndo(m->databases);
    return Zorv::eOk;
}

void ZrDbImpUndoController::undoInternal(int mode, int count, AFILE* file)
{
    m_readFile = file;
    m_readPosition = file->tell();
    walk(mode, count);
}

void ZrDbImpUndoController::walk(int mode, int count)
{
    Walk walk{mode, count, m->redoing};
    while (walk.left != 0 && m_readPosition >= 8) {
        walk.end = m_readPosition;
        m_readFile->clearStatus();
        m_readFile->seek(m_readPosition - 8);
        readItem(&m_readPosition, sizeof m_readPosition);
        if (m_readPosition < 0 || m_readPosition >= walk.end)
            zrrx_abort(L"!UNDOCMD 2");
        m_readFile->seek(m_readPosition);
        readItem(&m_code, sizeof m_code);
        const unsigned short kind = m_code & UndoRecord::KindMask;
        if (kind == UndoRecord::Control || kind == UndoRecord::Control2) {
            readControl(walk);
        } else if (walk.closing) {
            putBack(walk);
        } else {
            readRecord();
            walk.changes = walk.content = true;
        }
    }
    if (walk.left != 0 && (walk.content || walk.closing)) // the start of the file ends it too
        finishStep(walk);
    m_readFile->clearStatus();
    m_readFile->truncate(m_readPosition);
    m_readFile->seek(m_readPosition);
    m->steps = walk.steps;
    m->changed = walk.changes;
}

void ZrDbImpUndoController::finishStep(Walk& walk)
{
    walk.steps += walk.content || !walk.atMark; // the mark alone is no step
    if (walk.left > 0)
        --walk.left;
    if (walk.atMark)
        walk.left = 0;
    walk.content = walk.open = walk.inGroup = walk.closing = false;
}

// The record belongs to the next step, or to none that may be taken.
void ZrDbImpUndoController::putBack(Walk& walk)
{
    m_readPosition = walk.end;
    finishStep(walk);
}

void ZrDbImpUndoController::copyControl()
{
    writeCode(m_code);
    if (m_code & Offset) {
        long long offset;
        readItem(&offset, sizeof offset);
        writeItem(&offset, sizeof offset);
    }
    endWrite();
    controlPassed(flagsOf(m_code));
}

void ZrDbImpUndoController::copyCommandName()
{
    unsigned short length;
    readItem(&length, sizeof length);
    std::vector<wchar_t> name(length / sizeof(wchar_t) + 1);
    readItem(name.data(), length);
    writeCode(m_code);
    writeItem(&length, sizeof length);
    writeItem(name.data(), length);
    endWrite();
    commandNamePassed(name.data(), m_code & TaggedName);
}

void ZrDbImpUndoController::readControl(Walk& walk)
{
    const unsigned short flags = flagsOf(m_code);
    if (walk.mode == UndoWalk::Subcommands) {
        passInCommand(walk);
    } else if (flags & CommandName) {
        if (walk.closing)
            return putBack(walk);
        copyCommandName();
        walk.content = true;
    } else if (walk.mode == UndoWalk::Transactions) {
        copyControl();
        if (flags & TransactionBoundary)
            finishStep(walk);
    } else if (flags & (CommandBoundary | CommandBoundary2)) {
        passBoundary(walk);
    } else if (walk.closing) {
        putBack(walk);
    } else if (flags & GroupBegin) {
        passGroupBegin(walk);
    } else if (flags & GroupEnd) {
        passGroupEnd(walk);
    } else {
        copyControl();
        if (flags & UndoControl::Mark)
            passMark(walk);
    }
}

// An undo inside a command: marks with nothing behind them are passed over, so a command may write one before
// each change as well as after it.
void ZrDbImpUndoController::passInCommand(Walk& walk)
{
    const unsigned short flags = flagsOf(m_code);
    if (flags & (CommandBoundary | CommandBoundary2 | CommandName | GroupBegin | GroupEnd)) {
        m_readPosition = walk.end;
        walk.steps += walk.content;
        walk.left = 0;
        return;
    }
    copyControl();
    if ((flags & SubcommandBoundary) && walk.content)
        finishStep(walk);
}

void ZrDbImpUndoController::passBoundary(Walk& walk)
{
    const bool endsRedo = walk.redo && walk.open && walk.content && !walk.inGroup;
    if (endsRedo)
        return putBack(walk);
    copyControl();
    if (walk.redo)
        walk.open = true;
    else if (walk.closing || (walk.content && !walk.inGroup))
        finishStep(walk);
}

void ZrDbImpUndoController::passGroupBegin(Walk& walk)
{
    if (walk.redo) {
        if (walk.content)
            return putBack(walk);
        walk.open = walk.inGroup = true;
    } else if (walk.inGroup) {
        walk.inGroup = false;
        walk.closing = true;
    } else { // a group that was never closed
        m_groupLevel = 0;
        walk.content = true;
    }
    copyControl();
}

void ZrDbImpUndoController::passGroupEnd(Walk& walk)
{
    walk.inGroup = !walk.redo;
    walk.content = true;
    copyControl();
}

void ZrDbImpUndoController::passMark(Walk& walk)
{
    if (walk.inGroup)
        return;
    m_markCount += walk.redo ? 1 : -1;
    if (!walk.redo && walk.left < 0)
        walk.atMark = walk.closing = true;
}

// Readers: what is there now goes to the other file, then the old value takes its place.

void ZrDbImpUndoController::readRecord()
{
    switch (m_code & UndoRecord::KindMask) {
    case UndoRecord::Object: return zrdbUndo(m_readFile, m_code, nullptr);
    case UndoRecord::ObjectCreation: return zrdbRedoCreation(m_readFile, m_code);
    case UndoRecord::DbSpecial: return readMove();
    case UndoRecord::SystemVariable: return readSysVar();
    case UndoRecord::HeaderVariable: return readHdrVar();
    case UndoRecord::Text: return readString();
    default: return;
    }
}

void ZrDbImpUndoController::readSysVar()
{
    const SysVarUndoDescriptor* variable;
    void* place;
    int space = 0;
    readItem(&variable, sizeof variable);
    readItem(&place, sizeof place);
    readItem(&space, sizeof space);
    std::vector<char> value(static_cast<std::size_t>(variable->width));
    readItem(value.data(), value.size());
    place = placeOf(*variable, place, space);
    if (!place)
        return;
    writeSysVar(variable, place, flagsOf(m_code));
    const zr::VariableNotice notice(variable->name);
    std::memcpy(place, value.data(), value.size());
    valueIsBack(place);
}

void ZrDbImpUndoController::readString()
{
    ZrString* place;
    unsigned length;
    readItem(&place, sizeof place);
    readItem(&length, sizeof length);
    std::wstring text(length, L' ');
    readItem(text.data(), length * sizeof(wchar_t));
    writeString(*place);
    *place = text;
    valueIsBack(place);
}
