// Text of all layers: one pointer to a shared, counted text that is copied when somebody changes it. So
// copies cost nothing, and may go to other threads. The empty text needs no memory.
#pragma once

#include "runtime/FormatArgument.h"

class ZrRxResourceInstance;

class ZrString
{
public:
    using size_type = std::size_t;
    using value_type = wchar_t;
    using const_iterator = const wchar_t*;
    static constexpr size_type npos = static_cast<size_type>(-1);

    constexpr ZrString() noexcept = default;
    ZrString(const wchar_t* text); // null: the empty text
    ZrString(const wchar_t* text, size_type length);
    ZrString(size_type count, wchar_t character);
    ZrString(const ZrRxResourceInstance& resources, unsigned number); // empty when missing
    ZrString(const ZrString& other) noexcept : m_shared(other.m_shared) { keep(); }
    ZrString(ZrString&& other) noexcept : m_shared(other.m_shared) { other.m_shared = nullptr; }
    ~ZrString() { release(); }

    // std::wstring, std::wstring_view and their like.
    template <class Text>
    requires requires(const Text& text)
    {
        static_cast<const wchar_t*>(text.data());
        text.size();
        text.substr(0);
    }
    ZrString(const Text& text) : ZrString(text.data(), text.size()) {}

    ZrString& operator=(const ZrString& other) noexcept
    {
        other.keep();
        release();
        m_shared = other.m_shared;
        return *this;
    }
    ZrString& operator=(ZrString&& other) noexcept
    {
        swap(other);
        return *this;
    }
    ZrString& operator=(const wchar_t* text) { return *this = ZrString(text); }
    void swap(ZrString& other) noexcept
    {
        Shared* mine = m_shared;
        m_shared = other.m_shared;
        other.m_shared = mine;
    }

    // Reading
    const wchar_t* c_str() const noexcept { return m_shared ? m_shared->text : L""; }
    const wchar_t* data() const noexcept { return c_str(); }
    operator const wchar_t*() const noexcept { return c_str(); }
    explicit operator bool() const = delete; // would mean the pointer: ask empty()
    size_type size() const noexcept { return m_shared ? m_shared->length : 0; }
    size_type length() const noexcept { return size(); }
    bool empty() const noexcept { return size() == 0; }
    const_iterator begin() const noexcept { return c_str(); }
    const_iterator end() const noexcept { return c_str() + size(); }
    wchar_t front() const noexcept { return c_str()[0]; } // 0 when empty
    wchar_t back() const noexcept { return empty() ? L'\0' : c_str()[size() - 1]; }
    template <class Index> wchar_t operator[](Index index) const noexcept
    {
        return c_str()[static_cast<size_type>(index)];
    }

    // Searching: npos when not found
    size_type find(const wchar_t* text, size_type from = 0) const;
    size_type find(wchar_t character, size_type from = 0) const;
    size_type rfind(const wchar_t* text, size_type from = npos) const;
    size_type rfind(wchar_t character, size_type from = npos) const;
    size_type find_first_of(const wchar_t* characters, size_type from = 0) const;
    size_type find_last_of(const wchar_t* characters, size_type from = npos) const;
    size_type find_first_not_of(const wchar_t* characters, size_type from = 0) const;
    bool starts_with(const wchar_t* text) const;
    bool ends_with(const wchar_t* text) const;

    // Taking pieces: positions beyond the end give the empty text
    ZrString substr(size_type from, size_type count = npos) const;
    // The next piece between separators at or after position, which moves behind it; empty pieces are
    // skipped. Position is -1 after the last one.
    ZrString tokenize(const wchar_t* separators, int& position) const;

    // Changing
    ZrString& append(const wchar_t* text);
    ZrString& append(const ZrString& text) { return append(text.c_str(), text.size()); }
    ZrString& append(const wchar_t* text, size_type length);
    ZrString& append(size_type count, wchar_t character);
    ZrString& operator+=(const ZrString& text) { return append(text); }
    ZrString& operator+=(const wchar_t* text) { return append(text); }
    ZrString& operator+=(wchar_t character) { return append(1, character); }
    void push_back(wchar_t character) { append(1, character); }
    ZrString& insert(size_type position, const wchar_t* text) { return replace(position, 0, text); }
    ZrString& erase(size_type position = 0, size_type count = npos) { return replace(position, count, L""); }
    ZrString& replace(size_type position, size_type count, const wchar_t* text);
    ZrString& replaceAll(const wchar_t* old, const wchar_t* with);
    void setAt(size_type position, wchar_t character);
    void reserve(size_type length);
    void clear() noexcept
    {
        release();
        m_shared = nullptr;
    }
    ZrString& makeUpper();
    ZrString& makeLower();
    ZrString& trimLeft(const wchar_t* characters = blanks);
    ZrString& trimRight(const wchar_t* characters = blanks);
    ZrString& trim(const wchar_t* characters = blanks) { return trimRight(characters).trimLeft(characters); }
    static constexpr const wchar_t* blanks = L" \t\r\n\v\f";

    // Below 0, 0, above 0
    int compare(const wchar_t* other) const;       // by code point
    int compareNoCase(const wchar_t* other) const; // by the rule that makes names equal
    int collateNoCase(const wchar_t* other) const; // as the user's language sorts
    bool equalsNoCase(const wchar_t* other) const { return compareNoCase(other) == 0; }

    // The one formatter: %s wide text, %hs bytes, %d %x %f %g … as in C, %.12q0 in the drawing's own units.
    template <class... Values> static ZrString format(const wchar_t* text, const Values&... values)
    {
        return formatV(text, {FormatArgument(values)...});
    }
    static ZrString formatV(const wchar_t* text, FormatArguments arguments);

    bool loadString(const ZrRxResourceInstance& resources, unsigned number); // unchanged when missing

    friend bool operator==(const ZrString& a, const ZrString& b) { return a.compareWhole(b) == 0; }
    friend bool operator==(const ZrString& a, const wchar_t* b) { return a.compare(b) == 0; }
    friend int operator<=>(const ZrString& a, const ZrString& b) { return a.compareWhole(b); }
    friend int operator<=>(const ZrString& a, const wchar_t* b) { return a.compare(b); }
    friend ZrString operator+(ZrString a, const ZrString& b) { return static_cast<ZrString&&>(a += b); }
    friend ZrString operator+(ZrString a, const wchar_t* b) { return static_cast<ZrString&&>(a += b); }
    friend ZrString operator+(ZrString a, wchar_t b) { return static_cast<ZrString&&>(a += b); }
    friend ZrString operator+(const wchar_t* a, const ZrString& b) { return ZrString(a) + b; }
    friend ZrString operator+(wchar_t a, const ZrString& b) { return ZrString(1, a) + b; }
    friend ZrString operator+(const ZrString&, int) = delete; // would move the pointer
    friend ZrString operator+(int, const ZrString&) = delete;

private:
    struct Shared {
        int uses;
        unsigned length, capacity;
        wchar_t text[1];
    };

    void keep() const noexcept
    {
        if (m_shared)
            __atomic_add_fetch(&m_shared->uses, 1, __ATOMIC_RELAXED);
    }
    void release() noexcept
    {
        if (m_shared && __atomic_sub_fetch(&m_shared->uses, 1, __ATOMIC_ACQ_REL) == 0)
            free(m_shared);
    }
    static Shared* allocate(size_type capacity);
    static void free(Shared* shared) noexcept;
    wchar_t* writable(size_type capacity); // ours alone, with room for so many characters
    void setLength(size_type length);
    int compareWhole(const ZrString& other) const; // also behind a zero

    Shared* m_shared = nullptr;
};
