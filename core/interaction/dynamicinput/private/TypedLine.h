// Where the next character goes in a text that is typed at the pointer.
#pragma once

#include <algorithm>
#include <utility>

#include "pal/messages.h"
#include "runtime/ZrString.h"

// A long text moves on through its box: each key measures and paints all that is shown.
inline ZrString partUpTo(std::size_t place, const ZrString& text)
{
    constexpr std::size_t mostBefore = 60, mostBehind = 20;
    const std::size_t begin = place - std::min(place, mostBefore);
    return (begin > 0 ? L"\u2026" : L"") + text.substr(begin, place - begin + mostBehind);
}

class TypedLine
{
public:
    void toEnd() { m_behind = 0, m_isRefused = false; }
    void refuse() { m_isRefused = true; } // the next character begins anew; keys that edit keep the text
    void insert(ZrString& text, wchar_t character)
    {
        if (std::exchange(m_isRefused, false))
            text.clear();
        text.insert(place(text), ZrString(1, character));
    }

    // Left, Right, Home, End, Backspace and Delete. At the end Delete takes all. False: another key.
    bool press(ZrString& text, unsigned key)
    {
        const bool wasRefused = std::exchange(m_isRefused, false);
        const std::size_t at = place(text);
        switch (key) {
        case zr::Key::Left: m_behind = std::min(m_behind + 1, text.size()); return true;
        case zr::Key::Right: m_behind -= m_behind > 0; return true;
        case zr::Key::Home: m_behind = text.size(); return true;
        case zr::Key::End: m_behind = 0; return true;
        case zr::Key::Backspace:
            if (at > 0)
                text.erase(at - 1, 1);
            return true;
        case zr::Key::Delete:
            if (m_behind == 0) {
                text.clear();
            } else {
                text.erase(at, 1);
                --m_behind;
            }
            return true;
        default: m_isRefused = wasRefused; return false;
        }
    }

    // With a mark there, unless it is the end.
    ZrString shown(ZrString text) const
    {
        const std::size_t at = place(text);
        if (m_behind)
            text.insert(at, L"|");
        return partUpTo(at, text);
    }

private:
    std::size_t place(const ZrString& text) const { return text.size() - std::min(m_behind, text.size()); }

    std::size_t m_behind = 0; // characters
    bool m_isRefused = false;
};
