// Words that a prompt takes in place of a value. Each has a name for programs, one that the user types, and
// one that the prompt shows.
#pragma once

#include <vector>

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrEdKeyword
{
public:
    ZrEdKeyword() = default;
    ZrEdKeyword(ZrString globalName, ZrString localName, ZrString displayName, bool visible = true,
                bool enabled = true)
        : m_globalName(std::move(globalName)), m_localName(std::move(localName)),
          m_displayName(std::move(displayName)), m_visible(visible), m_enabled(enabled)
    {
    }

    const ZrString& globalName() const { return m_globalName; }
    const ZrString& localName() const { return m_localName; }
    const ZrString& displayName() const { return m_displayName; }
    bool visible() const { return m_visible; }
    bool enabled() const { return m_enabled; }
    void setGlobalName(const ZrString& name) { m_globalName = name; }
    void setLocalName(const ZrString& name) { m_localName = name; }
    void setDisplayName(const ZrString& name) { m_displayName = name; }
    void setVisible(bool visible) { m_visible = visible; }
    void setEnabled(bool enabled) { m_enabled = enabled; }

private:
    ZrString m_globalName, m_localName, m_displayName;
    bool m_visible = true, m_enabled = true;
};

class ZrEdKeywordCollection
{
public:
    int count() const { return static_cast<int>(m_keywords.size()); }
    const ZrEdKeyword& operator[](int index) const { return m_keywords.at(static_cast<std::size_t>(index)); }
    void addKeyword(const ZrString& globalName, const ZrString& localName, const ZrString& displayName,
                    bool visible = true, bool enabled = true);
    void clear();

    // By their names for programs. False: there is no such word; only an enabled one can be the default.
    bool setDefaultKeyword(const ZrString& globalName);
    bool setKeywordEnabled(const ZrString& globalName, bool enabled);
    bool setKeywordVisible(const ZrString& globalName, bool visible);
    const ZrEdKeyword& defaultKeyword() const { return m_default; }
    bool useDefaultKeyword() const; // Enter means it

    ZrString displayString(bool showsDefault) const; // "[Diameter/Radius] <Radius>"
    ZrString initGetString() const;                  // "Ja Nein _ Yes No", as requests take them
    static ZrEdKeywordCollection fromInitGetString(const ZrString& text);

private:
    ZrEdKeyword* find(const ZrString& globalName);

    std::vector<ZrEdKeyword> m_keywords;
    ZrEdKeyword m_default;
};

// Reads prompts such as "Specify radius [Diameter/2Points]", with the words' names for programs in the same
// order.
namespace ZrEdPromptParser
{
bool parse(const ZrString& prompt, const ZrString& globalNames, ZrString& message,
           ZrEdKeywordCollection& keywords); // names between blanks
bool parse(const ZrString& prompt, const std::vector<ZrString>& globalNames, ZrString& message,
           ZrEdKeywordCollection& keywords);
ZrString parseLocalKeyword(const ZrString& displayed); // what the user types for it; empty: nothing
} // namespace ZrEdPromptParser
