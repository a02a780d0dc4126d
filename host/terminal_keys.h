// Makes keys of the bytes that a terminal sends.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct TerminalKey {
    std::wstring text; // typed; empty for a key without a character
    int key = 0;
    int modifiers = 0;
    enum Meaning { Typed, Break, End } meaning = Typed; // Escape or Ctrl+C; Ctrl+D
};

class TerminalKeys
{
public:
    // What is cut off at the end waits for its rest.
    std::vector<TerminalKey> read(std::string_view bytes);
    // An Escape that waits was the key itself, not the beginning of another one.
    bool holdsEscape() const { return m_rest.starts_with('\x1B'); }
    std::vector<TerminalKey> endOfBurst();

private:
    std::string m_rest;
};
