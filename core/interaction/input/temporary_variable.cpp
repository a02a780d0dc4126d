#include "input/temporary_variable.h"

#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
int read(const wchar_t* name, int fallback)
{
    return getSysVarInt(name, fallback);
}
double read(const wchar_t* name, double fallback)
{
    return getSysVarReal(name, fallback);
}
// It is put back, so there is nothing to undo: LIST by a fence would be a step that has changed something.
void write(const wchar_t* name, int value)
{
    const WithoutUndo unrecorded;
    setSysVarInt(name, value);
}
void write(const wchar_t* name, double value)
{
    const WithoutUndo unrecorded;
    setSysVarReal(name, value);
}
} // namespace

template <class Value>
TemporaryValue<Value>::TemporaryValue(const wchar_t* name, Value value)
    : m_name(name), m_before(read(name, value)), m_value(value)
{
    if (m_before == m_value)
        return;
    write(m_name, m_value);
    m_value = read(m_name, m_value); // angles are kept within a turn
}

template <class Value> TemporaryValue<Value>::~TemporaryValue()
{
    if (m_before != m_value && read(m_name, m_before) == m_value)
        write(m_name, m_before);
}

template class TemporaryValue<int>;
template class TemporaryValue<double>;
