// What users write before the name of a command, and its parts.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrString.h"

// What stood before a command's name, in any order.
namespace CommandPrefix
{
inline constexpr int Global = 0x1;      // "_"
inline constexpr int Transparent = 0x2; // "'"
inline constexpr int BuiltIn = 0x4;     // "."
} // namespace CommandPrefix

class ZrEdCommandPrefixFlags
{
public:
    constexpr ZrEdCommandPrefixFlags(int bits = 0) : m_bits(bits) {}
    constexpr operator int() const { return m_bits; }
    constexpr ZrEdCommandPrefixFlags& operator|=(int bits)
    {
        m_bits |= bits;
        return *this;
    }
    constexpr ZrEdCommandPrefixFlags& operator&=(int bits)
    {
        m_bits &= bits;
        return *this;
    }

private:
    int m_bits;
};

// "_GROUP.NAME" into its pieces, in upper case.
Zorv::ErrorStatus parseCommandName(const wchar_t* text, ZrEdCommandPrefixFlags& prefix, ZrString& group,
                                   ZrString& name);
