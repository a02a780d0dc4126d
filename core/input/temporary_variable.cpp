/*
 * Writes the variable only where the value differs, and restores the earlier one only while the
 * variable still holds what was written.
 */
#include "input/temporary_variable.h"

#include "variables/system_variables.h"

TemporaryVariable::TemporaryVariable(const wchar_t* name, int value)
    : m_name(name), m_before(getSysVarInt(name, value)), m_value(value)
{
    if (m_before != m_value)
        setSysVarInt(m_name, m_value);
}

TemporaryVariable::~TemporaryVariable()
{
    if (m_before != m_value && getSysVarInt(m_name, m_before) == m_value)
        setSysVarInt(m_name, m_before);
}
