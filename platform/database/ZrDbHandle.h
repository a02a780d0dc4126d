// The lasting number of an object: unlike an id it is the same in every run, and is saved.
#pragma once

#include <compare>
#include <cstdint>

class ZrString;

class ZrDbHandle
{
public:
    constexpr ZrDbHandle() = default;
    constexpr explicit ZrDbHandle(std::uint64_t value) : m_value(value) {}
    explicit ZrDbHandle(const wchar_t* hex); // 0 when it is no number
    explicit ZrDbHandle(const unsigned char (&old)[8]);

    constexpr bool isNull() const { return m_value == 0; }
    constexpr std::uint64_t value() const { return m_value; }
    constexpr std::strong_ordering operator<=>(const ZrDbHandle&) const = default;

    template <std::size_t size> void getIntoAsciiBuffer(wchar_t (&buffer)[size]) const
    {
        static_assert(size > 16);
        writeHex(buffer);
    }
    ZrString toString() const;
    void copyToOldType(unsigned char (&old)[8]) const; // highest byte first

private:
    void writeHex(wchar_t* buffer) const;

    std::uint64_t m_value = 0;
};

// The old form, eight bytes.
void handasc(const unsigned char (&old)[8], wchar_t* hex);
bool aschand(const wchar_t* hex, unsigned char (&old)[8]); // false: no number
int cmphandle(const unsigned char (&a)[8], const unsigned char (&b)[8]);
bool isnulhnd(const unsigned char (&old)[8]);
void clrhandle(unsigned char (&old)[8]);
