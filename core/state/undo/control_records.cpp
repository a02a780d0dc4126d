#include "undo/private/control_records.h"

#include <string>

#include "database/SysVarUndoDescriptor.h"
#include "database/undo_codes.h"

bool ControlRecords::previous()
{
    while (m_position >= 8) {
        long long start = -1;
        m_file->clearStatus();
        m_file->seek(m_position - 8);
        if (m_file->read(&start, sizeof start) != sizeof start || start < 0 || start >= m_position)
            return false;
        m_position = start;
        m_file->seek(start);
        if (m_file->read(&m_code, sizeof m_code) != sizeof m_code)
            return false;
        if (m_withVariables && isVariable())
            return true;
        const int kind = m_code & UndoRecord::KindMask;
        if (kind == UndoRecord::Control || kind == UndoRecord::Control2)
            return true;
        m_hasPassedChanges = true;
    }
    return false;
}

ZrString ControlRecords::name()
{
    unsigned short length = 0;
    m_file->seek(m_position + static_cast<long long>(sizeof m_code));
    if (m_file->read(&length, sizeof length) != sizeof length)
        return {};
    std::wstring text(length / sizeof(wchar_t), L'\0');
    m_file->read(text.data(), length);
    return ZrString(text.c_str());
}

bool ControlRecords::isVariable() const
{
    constexpr unsigned short silent = 0x1000;
    return (m_code & ~silent) == UndoRecord::SystemVariable;
}

ZrString ControlRecords::variable()
{
    const SysVarUndoDescriptor* descriptor = nullptr;
    m_file->seek(m_position + static_cast<long long>(sizeof m_code));
    const bool isRead = m_file->read(&descriptor, sizeof descriptor) == sizeof descriptor;
    return isRead && descriptor ? ZrString(descriptor->name) : ZrString();
}
