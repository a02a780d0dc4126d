/*
 * Builds percent-encoded text: a byte from the kept set passes as it is, and a different one
 * becomes a percent sign with two capital hex digits.
 */
#include "runtime/addresses.h"

namespace zr
{
std::string percentEncoded(std::string_view bytes)
{
    constexpr std::string_view kept = "!'()*-._~0123456789"
                                      "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const char byte : bytes) {
        // Unsigned, or a byte above 0x7F would give a negative index: 0xE9 gives 14 and 9, so %E9.
        const auto code = static_cast<unsigned char>(byte);
        if (kept.find(byte) != kept.npos)
            text += byte;
        else
            text += {'%', digits[code / 16], digits[code % 16]};
    }
    return text;
}
} // namespace zr
