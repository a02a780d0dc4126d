/*
 * Holds one list item together with its own copy of the text, and converts, compares and hands it
 * out either borrowed or copied.
 */
#include "runtime/variables/value.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <new>

VariableValue::VariableValue(const resbuf& value) : m_item(value)
{
    // The value stands alone, so it must not lead into the caller's list. For a text the pointer
    // in m_item remains the caller's; borrowed and copyTo replace it with one to or from m_text.
    m_item.next = nullptr;
    if (type() == RTSTR)
        m_text = value.value.stringValue;
}

double VariableValue::number() const
{
    switch (type()) {
    case RTSHORT: return m_item.value.shortValue;
    case RTLONG: return m_item.value.longValue;
    default: return m_item.value.realValue;
    }
}

resbuf VariableValue::borrowed() const
{
    resbuf item = m_item;
    if (type() == RTSTR)
        item.value.stringValue = const_cast<wchar_t*>(m_text.c_str());
    return item;
}

void VariableValue::copyTo(resbuf& value) const
{
    value.restype = type();
    value.value = m_item.value;
    if (type() == RTSTR)
        value.value.stringValue = newVariableText(m_text);
}

bool VariableValue::convertTo(short wanted)
{
    if (type() == wanted)
        return true;
    const bool isPoint = type() == RTPOINT || type() == RT3DPOINT;
    if (isPoint && (wanted == RTPOINT || wanted == RT3DPOINT)) {
        m_item.restype = wanted;
        return true;
    }
    if (!isNumber())
        return false;
    const double value = number();
    const auto fits = [value](double limit) {
        // Only whole numbers fit, and the limits are symmetric: 32767 becomes a short, while 2.5
        // and -32768 are refused. A refused value stays as it was.
        return std::floor(value) == value && std::abs(value) <= limit;
    };
    if (wanted == RTREAL)
        m_item.value.realValue = value;
    else if (wanted == RTSHORT && fits(0x7FFF))
        m_item.value.shortValue = static_cast<short>(value);
    else if (wanted == RTLONG && fits(0x7FFFFFFF))
        m_item.value.longValue = static_cast<std::int32_t>(value);
    else
        return false;
    m_item.restype = wanted;
    return true;
}

bool VariableValue::operator==(const VariableValue& other) const
{
    // Types must match first: short 1 and real 1.0 are not equal.
    if (type() != other.type())
        return false;
    if (type() == RTSTR)
        return m_text == other.m_text;
    if (isNumber())
        return number() == other.number();
    return std::equal(m_item.value.pointValue, m_item.value.pointValue + 3, other.m_item.value.pointValue);
}

wchar_t* newVariableText(const wchar_t* text)
{
    // Through ZrString, whose size leaves room for the closing zero below.
    const ZrString source(text);
    auto* copy = static_cast<wchar_t*>(std::malloc(sizeof(wchar_t) * (source.size() + 1)));
    if (!copy)
        throw std::bad_alloc();
    std::copy_n(source.c_str(), source.size() + 1, copy);
    return copy;
}
