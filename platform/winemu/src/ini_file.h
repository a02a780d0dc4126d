// One file of sections, kept in memory while the file on disk stays as it was: jobs write hundreds of values,
// one call each.
#pragma once

#include "runtime/ZrString.h"

#include <ctime>
#include <string>
#include <vector>

namespace zr
{
class IniFile
{
public:
    // As it is on disk now. The last file that was asked for is kept.
    static IniFile& open(const ZrString& path);

    struct Entry {
        std::wstring key; // empty for a line that is no value: a remark, a blank
        std::wstring value;
        std::string line; // as it stands in the file
    };
    struct Section {
        std::wstring name; // the lines before the first section have none
        std::string line;
        std::vector<Entry> entries;
    };

    const std::vector<Section>& sections() const { return m_sections; }
    Section* find(const wchar_t* section); // null when missing
    Entry* find(const wchar_t* section, const wchar_t* key);

    bool set(const wchar_t* section, const wchar_t* key, const wchar_t* value);
    bool removeKey(const wchar_t* section, const wchar_t* key);
    bool removeSection(const wchar_t* section);

private:
    void read();
    bool isCurrent() const;
    void noteState();
    bool write();
    bool append(const std::string& lines);

    struct State {
        unsigned long long file = 0;
        long long size = -1;
        timespec written{};
    };
    State stateOnDisk() const;

    ZrString m_path;
    State m_state;
    std::vector<Section> m_sections;
    bool m_lastLineIsOpen = false; // without its line feed
};
} // namespace zr
