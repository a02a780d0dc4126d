/*
 * Reads and sets variables through the one resbuf in m_value. A read can leave text there that
 * must be freed, so getVar and the destructor call releaseText first. The typed setters write the
 * type code and the value themselves before they hand the record on.
 */
#include "modules/variables/ZrSysVar.h"

#include "database/classic_lists.h"
#include "variables/system_variables.h"

CZrSysVar::~CZrSysVar()
{
    releaseText();
}

bool CZrSysVar::getVar(const wchar_t* name)
{
    releaseText();
    return zredGetVar(name, &m_value) == ListStatus::Normal;
}

bool CZrSysVar::setVar(const wchar_t* name)
{
    return zredSetVar(name, &m_value) == ListStatus::Normal;
}

// Frees the text that a read has left.
void CZrSysVar::releaseText()
{
    if (m_value.restype == RTSTR)
        zrutDelString(m_value.value.stringValue);
}

int CZrSysInt::setInt(const wchar_t* name, int value)
{
    m_value.restype = RTSHORT;
    // Cut to 16 bits: 70000 would go in as 4464.
    m_value.value.shortValue = static_cast<short>(value);
    return zredSetVar(name, &m_value);
}

int CZrSysLong::setLong(const wchar_t* name, long value)
{
    m_value.restype = RTLONG;
    m_value.value.longValue = static_cast<int>(value);
    return zredSetVar(name, &m_value);
}

int CZrSysReal::setReal(const wchar_t* name, double value)
{
    m_value.restype = RTREAL;
    m_value.value.realValue = value;
    return zredSetVar(name, &m_value);
}

int CZrSysBool::setBool(const wchar_t* name, bool value)
{
    m_value.restype = RTSHORT;
    m_value.value.shortValue = value;
    return zredSetVar(name, &m_value);
}

const ZrString& CZrSysStr::getStr(const wchar_t* name)
{
    if (getVar(name) && m_value.restype == RTSTR)
        m_text = m_value.value.stringValue;
    return m_text;
}

int CZrSysStr::setStr(const wchar_t* name, const wchar_t* text)
{
    // Null counts as empty text. The copy also keeps the buffer alive during the call.
    ZrString given = text ? text : L"";
    m_value.restype = RTSTR;
    m_value.value.stringValue = const_cast<wchar_t*>(given.c_str()); // only read
    const int status = zredSetVar(name, &m_value);
    // `given` owns this buffer and ends with the method; left in the record, releaseText would
    // free it a second time.
    m_value.value.stringValue = nullptr;
    // After a refused set the kept text is empty, not the one before.
    m_text = status == ListStatus::Normal ? given : ZrString();
    return status;
}
