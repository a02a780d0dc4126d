// A file of texts, one a line: key, tab, text with \n and \\ escaped. Made by tools/messages.
#pragma once

#include "runtime/text_keys.h"

#include <mutex>
#include <string>
#include <unordered_map>

class ZrRxTextFile
{
public:
    // Null when there is no such file. Kept until the program ends.
    static const ZrRxTextFile* find(const ZrString& moduleName);

    bool load(const wchar_t* key, ZrString& text) const;

private:
    explicit ZrRxTextFile(std::string bytes);

    std::string m_bytes;
    std::unordered_map<std::string_view, std::string_view> m_escaped;
    mutable std::mutex m_mutex;
    mutable std::unordered_map<std::string_view, ZrString> m_read;
};
