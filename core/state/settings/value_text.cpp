/*
 * Turns configuration values into text and back. Each kind of value has its own textOf and read,
 * and the two functions at the end choose the pair through std::visit. A read that answers false
 * leaves its target as it was. A double whose short digits might not give it back exactly also
 * carries its bytes, in the same checked form that byte values use.
 */
#include "settings/value_text.h"

#include <cerrno>
#include <cmath>
#include <cstring>
#include <cwchar>

namespace
{

// Numbers that are round in hexadecimal, such as flags and sizes, are written so.
ZrString textOf(int number)
{
    const unsigned bits = static_cast<unsigned>(number);
    // Adding 1 brings the low twelve bits to 1 for 0x1000 and to 0 for 0xFFF, so 4096 and 4095 are
    // written in hexadecimal, 4097 is not. 0 and -1 would pass, too, and stay decimal.
    const bool isRound = number != 0 && number != -1 && ((bits + 1) & 0xFFF) <= 1;
    return isRound ? ZrString::format(L"0x%X", bits) : ZrString::format(L"%d", number);
}

bool read(const ZrString& text, int& number)
{
    wchar_t* end = nullptr;
    errno = 0;
    // Base 0 takes decimal, 0x and, after a leading 0, octal: 010 is 8. The wide type is needed
    // because -4096 is written as 0xFFFFF000.
    const long long value = std::wcstoll(text.c_str(), &end, 0);
    if (text.empty() || *end || std::iswspace(static_cast<wint_t>(text.front())))
        return false;
    number = static_cast<int>(static_cast<unsigned>(value)); // more bits than an int has are dropped
    return true;
}

// A CRC taken bit by bit, the lowest first; it stays within 16 bits, so two bytes hold it.
unsigned checksum(const ConfigurationBytes& bytes, std::size_t size)
{
    constexpr unsigned polynomial = 0xA001;
    unsigned sum = 0;
    for (std::size_t i = 0; i < size; ++i) {
        sum ^= bytes[i];
        for (int bit = 0; bit < 8; ++bit)
            sum = sum & 1 ? sum >> 1 ^ polynomial : sum >> 1;
    }
    return sum;
}

// Three bytes are four characters from blank to "_"; the last two bytes are a checksum.
constexpr wchar_t firstCharacter = L' ', lastCharacter = L'_';

ZrString textOf(ConfigurationBytes bytes)
{
    const unsigned sum = checksum(bytes, bytes.size());
    bytes.push_back(static_cast<unsigned char>(sum >> 8));
    bytes.push_back(static_cast<unsigned char>(sum));
    // Rounded up, without the characters that are only padding: 8 bytes of a double and 2 of
    // checksum give 14 characters, not 16.
    const std::size_t length = (bytes.size() * 4 + 2) / 3;
    bytes.resize((bytes.size() + 2) / 3 * 3);
    std::wstring text;
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const unsigned group = bytes[i] << 16 | bytes[i + 1] << 8 | bytes[i + 2];
        for (int shift = 18; shift >= 0; shift -= 6)
            text += static_cast<wchar_t>(firstCharacter + (group >> shift & 63));
    }
    return text.substr(0, length).c_str();
}

bool read(const ZrString& text, ConfigurationBytes& bytes)
{
    constexpr std::size_t shortest = 3;
    // A single character left over has 6 bits, less than a byte. Three give two bytes, so the size
    // below can't fall under zero.
    if (text.size() < shortest || text.size() % 4 == 1)
        return false;
    ConfigurationBytes found;
    unsigned group = 0;
    int bits = 0;
    for (const wchar_t c : text) {
        if (c < firstCharacter || c > lastCharacter)
            return false;
        group = group << 6 | static_cast<unsigned>(c - firstCharacter);
        bits += 6;
        if (bits >= 8)
            found.push_back(static_cast<unsigned char>(group >> (bits -= 8)));
    }
    const std::size_t size = found.size() - 2;
    if (checksum(found, size) != static_cast<unsigned>(found[size] << 8 | found[size + 1]))
        return false;
    found.resize(size);
    bytes = std::move(found);
    return true;
}

ZrString shortText(double number)
{
    return ZrString::format(L"%.11g", number);
}

// As it reads, where that is all of it; else its bytes stand behind it.
ZrString textOf(double number)
{
    constexpr double places = 10000, largest = 2147483647;
    const double scaled = std::fabs(number) * places;
    const ZrString text = shortText(number);
    // The last comparison catches a product that was only rounded to a whole number. NaN and
    // infinity fail the first one and get their bytes.
    if (scaled <= largest && scaled == std::floor(scaled) && scaled / places == std::fabs(number))
        return text;
    ConfigurationBytes bytes(sizeof number);
    std::memcpy(bytes.data(), &number, sizeof number);
    return ZrString::format(L"%s (%s)", text, textOf(bytes));
}

bool read(const ZrString& text, double& number)
{
    wchar_t* end = nullptr;
    const double value = std::wcstod(text.c_str(), &end);
    const std::size_t length = static_cast<std::size_t>(end - text.c_str());
    if (!length || std::iswspace(static_cast<wint_t>(text.front())))
        return false;
    const ZrString rest = text.substr(length);
    const bool hasBytes = rest.size() > 3 && rest.substr(0, 2) == L" (" && rest.back() == L')';
    if (!rest.empty() && !hasBytes)
        return false;
    // The readable number counts first; bytes that are damaged or of another length are ignored,
    // and the answer is still true.
    number = value;
    ConfigurationBytes bytes;
    if (hasBytes && read(rest.substr(2, rest.size() - 3), bytes) && bytes.size() == sizeof number) {
        double exact;
        std::memcpy(&exact, bytes.data(), sizeof exact);
        if (shortText(exact) == text.substr(0, length)) // else somebody has changed the number by hand
            number = exact;
    }
    return true;
}

ZrString textOf(const ZrString& text)
{
    return text;
}
ZrString textOf(std::monostate)
{
    return {};
}
bool read(const ZrString& text, ZrString& same)
{
    same = text;
    return true;
}
bool read(const ZrString& text, std::monostate&)
{
    return text.empty();
}

} // namespace

ZrString textOfValue(const ConfigurationData& data)
{
    return std::visit([](const auto& value) { return textOf(value); }, data);
}

bool valueFromText(const ZrString& text, const ConfigurationData& like, ConfigurationData& data)
{
    return std::visit(
        [&](auto value) {
            // `value` is a copy of what `like` holds: its type selects the read, its content is
            // overwritten.
            if (!read(text, value))
                return false;
            data = value;
            return true;
        },
        like);
}
