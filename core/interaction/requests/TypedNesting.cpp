/*
 * Keeps its state between calls, so a text may come in pieces.
 */
#include "requests/TypedNesting.h"

void TypedNesting::read(wchar_t character)
{
    if (m_isComment) {
        m_isComment = character != L'\n';
    } else if (m_isInText) {
        // Needs the flag before the next line changes it: after two backslashes a quote closes the
        // text.
        m_isInText = m_isEscaped || character != L'"';
        m_isEscaped = !m_isEscaped && character == L'\\';
    } else if (character == L'"') {
        m_isInText = true;
    } else if (character == L';') {
        m_isComment = m_depth > 0;
    } else {
        m_depth += (character == L'(') - (character == L')');
    }
}

void TypedNesting::read(std::wstring_view text)
{
    for (const wchar_t each : text)
        read(each);
}
