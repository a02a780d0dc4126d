// What waits in a throat to be read: typed keys, longer texts, function keys and pointer events.
#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

#include "throat/CCmdThroat.h"

// Flags of keys
constexpr unsigned short quietKey = 0x8000; // of a program that doesn't want it shown
constexpr unsigned short editingKey = 2;    // changes the line's text, or where the caret stands

// Neither ends a text nor does anything else than stand in it.
constexpr bool isPlain(unsigned key)
{
    constexpr unsigned firstControl = 127, lastControl = 159;
    return key > L' ' && (key < firstControl || key > lastControl);
}

// Typed keys. A burst that nobody reads replaces what was pending, so a stuck command never answers with
// stale keys; longer texts belong into DynamicTexts.
class KeyQueue
{
public:
    using Key = CCmdThroat::tagKeyboardBufItem;
    static constexpr size_t Room = 1022;

    void put(const Key& key);
    void put(const wchar_t* text, int n, int source, unsigned short flags);
    bool take(Key& key);
    void takePlainText(std::wstring& text, bool isQuiet);
    void clear();

    bool isEmpty() const { return m_read == m_keys.size(); }
    bool beginsWithWord() const; // not with Enter, or a key of another kind
    int written() const { return static_cast<int>(m_keys.size()); } // since it was last empty
    bool hasRoomFor(int n) const { return m_keys.size() + n < Room; }

private:
    std::vector<Key> m_keys;
    size_t m_read = 0;
};

// Texts that are never cut and keep their order.
class DynamicTexts
{
public:
    void put(const wchar_t* text, int n, int source, bool noEcho);
    bool take(CCmdThroat::tagKeyboardBufItem& key);
    void clear() { m_texts.clear(); }
    bool isEmpty() const { return m_texts.empty(); }
    int length() const;

private:
    struct Text {
        std::wstring characters;
        size_t read;
        int source;
        bool noEcho;
    };
    std::deque<Text> m_texts;
};

// Virtual keys behind the key code DeviceKey::Special.
class SpecialKeys
{
public:
    void put(int virtualKey);
    int take(); // −1: none

private:
    std::array<int, 10> m_keys{};
    size_t m_write = 0;
    size_t m_read = 0;
};

struct PointerMessage {
    unsigned short message = 0;
    int x = 0;
    int y = 0; // from the lower edge of the view
    unsigned short buttons = 0;
    unsigned flags = 0;
    CCmdThroat::MouseCallback callback = nullptr;
};

class PointerQueue
{
public:
    static constexpr size_t Room = 98;

    void put(const PointerMessage& message);
    bool take(PointerMessage& message);
    const PointerMessage* next() const { return isEmpty() ? nullptr : &m_messages[m_read]; }
    void clear();
    bool isEmpty() const { return m_read == m_messages.size(); }
    bool holds(unsigned short message, int x) const;

private:
    std::vector<PointerMessage> m_messages;
    size_t m_read = 0;
};
