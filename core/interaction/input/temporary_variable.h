// Another value of a system variable for as long as this lives. What the user sets meanwhile stays.
#pragma once

template <class Value> class TemporaryValue // int or double
{
public:
    TemporaryValue(const wchar_t* name, Value value);
    ~TemporaryValue();
    TemporaryValue(const TemporaryValue&) = delete;
    TemporaryValue& operator=(const TemporaryValue&) = delete;

private:
    const wchar_t* const m_name; // a literal
    const Value m_before;
    Value m_value;
};

using TemporaryVariable = TemporaryValue<int>;
using TemporaryReal = TemporaryValue<double>;
