// Another value of a system variable for as long as this lives. What the user sets meanwhile stays.
#pragma once

class TemporaryVariable
{
public:
    TemporaryVariable(const wchar_t* name, int value);
    ~TemporaryVariable();
    TemporaryVariable(const TemporaryVariable&) = delete;
    TemporaryVariable& operator=(const TemporaryVariable&) = delete;

private:
    const wchar_t* const m_name; // a literal
    const int m_before, m_value;
};
