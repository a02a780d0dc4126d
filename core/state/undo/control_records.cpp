/*
 * Walks backwards through the records of an undo or redo file and tells what the present one is.
 * previousAny moves to a record and reads its code, which the questions then use; previous stops
 * only at borders and, if wanted, variables. The file position is shared by all of them.
 */
#include "undo/private/control_records.h"

#include <string>

#include "database/SysVarUndoDescriptor.h"
#include "database/undo_codes.h"
#include "variables/asymb.h"

bool ControlRecords::previousAny()
{
    if (m_position < 8)
        return false;
    long long start = -1;
    m_file->clearStatus();
    m_file->seek(m_position - 8);
    // The last 8 bytes of a record hold its own start: with the position at 60, a 40 read at 52
    // leads to 40. A start that isn't smaller ends the walk, so it can't run in circles.
    if (m_file->read(&start, sizeof start) != sizeof start || start < 0 || start >= m_position)
        return false;
    m_position = start;
    m_file->seek(start);
    return m_file->read(&m_code, sizeof m_code) == sizeof m_code;
}

bool ControlRecords::previous()
{
    while (previousAny()) {
        if (isControl() || (m_withVariables && isVariable()))
            return true;
        m_hasPassedChanges = true;
    }
    return false;
}

bool ControlRecords::isControl() const
{
    const int kind = m_code & UndoRecord::KindMask;
    return kind == UndoRecord::Control || kind == UndoRecord::Control2;
}

bool ControlRecords::hasChangedObject() const
{
    switch (m_code & UndoRecord::KindMask) {
    case UndoRecord::Object:
    // The comparison gets no position, so ask right after previousAny, which leaves the file just
    // behind the code; name and variable move it.
    case UndoRecord::ObjectCreation: return !zrdbIsAsRecorded(m_file, m_code);
    case UndoRecord::DbSpecial:
    case UndoRecord::XrefRestore: return true;
    default: return false;
    }
}

bool ControlRecords::isWithoutEffect() const
{
    return has(UndoControl::SubcommandBoundary | UndoControl::TransactionBoundary) ||
           (!isControl() && zrdbIsAsRecorded(m_file, m_code));
}

bool ControlRecords::isAnswer()
{
    const asymb* const row = isVariable() ? findSysvar(variable().c_str(), true) : nullptr;
    return row && row->home == VariableHome::Document;
}

ZrString ControlRecords::name()
{
    unsigned short length = 0;
    m_file->seek(m_position + static_cast<long long>(sizeof m_code));
    if (m_file->read(&length, sizeof length) != sizeof length)
        return {};
    // The length counts bytes, not characters.
    std::wstring text(length / sizeof(wchar_t), L'\0');
    m_file->read(text.data(), length);
    return ZrString(text.c_str());
}

void ControlRecords::replaceBy(int flags)
{
    // Only the code is overwritten; the record keeps its length and its start at the end, so the
    // walk still passes it.
    m_code = static_cast<unsigned short>(UndoRecord::Control | flags);
    m_file->seek(m_position);
    m_file->write(&m_code, sizeof m_code);
}

bool ControlRecords::isVariable() const
{
    constexpr unsigned short silent = 0x1000;
    return (m_code & ~silent) == UndoRecord::SystemVariable;
}

ZrString ControlRecords::variable()
{
    // The record holds a pointer instead of a name, so it has a meaning only within the process
    // that wrote it.
    const SysVarUndoDescriptor* descriptor = nullptr;
    m_file->seek(m_position + static_cast<long long>(sizeof m_code));
    const bool isRead = m_file->read(&descriptor, sizeof descriptor) == sizeof descriptor;
    return isRead && descriptor ? ZrString(descriptor->name) : ZrString();
}
