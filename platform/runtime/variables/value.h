// A variable's value with its own text.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class VariableValue
{
public:
    VariableValue() = default;
    explicit VariableValue(const resbuf& value);

    short type() const { return m_item.restype; }
    const ZrString& text() const { return m_text; }
    bool isNumber() const { return type() == RTREAL || type() == RTSHORT || type() == RTLONG; }
    double number() const;
    resbuf borrowed() const; // its text lives as long as this value
    void copyTo(resbuf& value) const;
    // The same value as another type; false when it doesn't fit.
    bool convertTo(short type);
    bool operator==(const VariableValue& other) const;

private:
    resbuf m_item{nullptr, RTSHORT, {}};
    ZrString m_text;
};

wchar_t* newVariableText(const wchar_t* text); // from malloc, as list items own their texts
