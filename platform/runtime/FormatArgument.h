// One value for the formatter. It brings its kind along, so a text that asks for another kind prints oddly
// but never crashes: texts are translated, and stand far from their calls.
#pragma once

#include <cstddef>
#include <initializer_list>

class FormatArgument
{
public:
    enum class Kind : unsigned char { Signed, Unsigned, Character, Real, Text, Bytes, Address };

    constexpr FormatArgument(bool value) : FormatArgument(Kind::Signed, sizeof(int), value) {}
    constexpr FormatArgument(char value) : FormatArgument(Kind::Character, sizeof value, value) {}
    constexpr FormatArgument(wchar_t value) : FormatArgument(Kind::Character, sizeof value, value) {}
    constexpr FormatArgument(signed char value) : FormatArgument(Kind::Signed, sizeof value, value) {}
    constexpr FormatArgument(unsigned char value) : FormatArgument(Kind::Unsigned, sizeof value, value) {}
    constexpr FormatArgument(short value) : FormatArgument(Kind::Signed, sizeof value, value) {}
    constexpr FormatArgument(unsigned short value) : FormatArgument(Kind::Unsigned, sizeof value, value) {}
    constexpr FormatArgument(int value) : FormatArgument(Kind::Signed, sizeof value, value) {}
    constexpr FormatArgument(unsigned value) : FormatArgument(Kind::Unsigned, sizeof value, value) {}
    constexpr FormatArgument(long value) : FormatArgument(Kind::Signed, sizeof value, value) {}
    constexpr FormatArgument(unsigned long value)
        : FormatArgument(Kind::Unsigned, sizeof value, static_cast<long long>(value))
    {
    }
    constexpr FormatArgument(long long value) : FormatArgument(Kind::Signed, sizeof value, value) {}
    constexpr FormatArgument(unsigned long long value)
        : FormatArgument(Kind::Unsigned, sizeof value, static_cast<long long>(value))
    {
    }
    constexpr FormatArgument(double value) : m_kind(Kind::Real), m_real(value) {}
    constexpr FormatArgument(const wchar_t* value) : m_kind(Kind::Text), m_text(value) {}
    constexpr FormatArgument(const char* value) : m_kind(Kind::Bytes), m_bytes(value) {} // UTF-8
    constexpr FormatArgument(decltype(nullptr)) : m_kind(Kind::Text), m_text(nullptr) {}
    constexpr FormatArgument(const void* value) : m_kind(Kind::Address), m_address(value) {}

    template <class String>
    requires requires(const String& string) { FormatArgument(string.c_str()); }
    FormatArgument(const String& string) : FormatArgument(string.c_str()) {}

    template <class Enum>
    requires(__is_enum(Enum)) constexpr FormatArgument(Enum value)
        : FormatArgument(Kind::Signed, sizeof value, static_cast<long long>(value))
    {
    }

    Kind kind() const { return m_kind; }
    bool isWhole() const { return m_kind <= Kind::Character; }
    int size() const { return m_size; } // of a whole number, in bytes
    long long whole() const { return m_whole; }
    double real() const { return m_real; }
    const wchar_t* text() const { return m_text; }
    const char* bytes() const { return m_bytes; }
    const void* address() const { return m_address; }

private:
    constexpr FormatArgument(Kind kind, std::size_t size, long long value)
        : m_kind(kind), m_size(static_cast<unsigned char>(size)), m_whole(value)
    {
    }

    Kind m_kind;
    unsigned char m_size = 0;
    union {
        long long m_whole;
        double m_real;
        const wchar_t* m_text;
        const char* m_bytes;
        const void* m_address;
    };
};

using FormatArguments = std::initializer_list<FormatArgument>;

namespace zr
{

// Cuts what has no room, always ends with a zero (unless size is 0), and answers the length written.
std::size_t formatInto(wchar_t* buffer, std::size_t size, const wchar_t* text, FormatArguments arguments);

} // namespace zr
