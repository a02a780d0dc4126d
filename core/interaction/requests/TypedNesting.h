// Where a typed text stands: within brackets and quotes blanks don't end it, and in the texts of a list
// program tabs are what they are.
#pragma once

#include <string_view>

class TypedNesting
{
public:
    explicit TypedNesting(int depth = 0, bool isInText = false) : m_depth(depth), m_isInText(isInText) {}

    void read(wchar_t character);
    void read(std::wstring_view text);

    bool isOpen() const { return m_depth > 0 || m_isInText; }
    bool isInTextOfProgram() const { return m_depth > 0 && m_isInText; }

private:
    int m_depth;
    bool m_isInText;
    bool m_isEscaped = false; // the next character, by a backslash
    bool m_isComment = false; // of a program, up to the end of its line
};
