// A file of texts, one a line: key, tab, text with \n and \\ escaped. Made by tools/messages.
#pragma once

#include "runtime/text_keys.h"

#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

class ZrRxTextFile
{
public:
    // Null when there is no such file. Kept until the program ends.
    static const ZrRxTextFile* find(const ZrString& moduleName);

    bool load(const wchar_t* key, ZrString& text) const;
    bool load(unsigned number, ZrString& text) const;
    std::vector<ZrString> keysWith(const ZrString& beginning) const; // sorted

private:
    // Texts that the translation lacks stay English.
    ZrRxTextFile(std::string texts, std::string translation);
    void index(std::string_view texts);

    std::string m_texts, m_translation;
    std::unordered_map<std::string_view, std::string_view> m_escaped;
    mutable std::mutex m_mutex;
    mutable std::unordered_map<std::string_view, ZrString> m_read;
    // What was asked for; each prompt is such a text. None: it is missing, as that with the options of most
    // prompts.
    mutable std::unordered_map<unsigned, std::optional<ZrString>> m_numbered;
};
