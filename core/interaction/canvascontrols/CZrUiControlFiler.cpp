#include "canvascontrols/CZrUiControlFiler.h"

#include <algorithm>
#include <cstring>

namespace
{
// Before each value.
struct Header {
    static constexpr std::uint16_t valid = 0xABCD;
    std::uint16_t mark = valid, length = 0;
};
constexpr std::size_t longestText = 8191;                 // characters with the zero behind them
constexpr std::size_t dataLength = sizeof(std::uint64_t); // the tag before it isn't counted
} // namespace

void CZrUiControlFiler::append(std::size_t length, std::string_view content)
{
    const Header header{Header::valid, static_cast<std::uint16_t>(length)};
    m_bytes.append(pointer(header), sizeof header).append(content);
}

bool CZrUiControlFiler::write(const ZrString& text)
{
    const std::size_t size = (text.size() + 1) * sizeof(wchar_t);
    if (text.size() + 1 > longestText)
        return false;
    append(size, {reinterpret_cast<const char*>(text.c_str()), size});
    return true;
}

void CZrUiControlFiler::write(AppData tag, std::uint64_t value)
{
    append(dataLength, std::string(pointer(tag), sizeof tag) + std::string(pointer(value), sizeof value));
}

bool CZrUiControlFiler::takeHeader(std::size_t& length)
{
    Header header;
    if (m_bytes.size() - m_at < sizeof header)
        return false;
    std::memcpy(&header, &m_bytes[m_at], sizeof header);
    m_at += sizeof header;
    length = header.length;
    return header.mark == Header::valid;
}

bool CZrUiControlFiler::take(std::size_t wanted, Place place)
{
    std::size_t length = 0;
    if (!takeHeader(length) || length != wanted || m_bytes.size() - m_at < place.size)
        return false;
    std::copy_n(&m_bytes[m_at], place.size, place.bytes);
    m_at += place.size;
    return true;
}

bool CZrUiControlFiler::read(ZrString& text)
{
    std::size_t length = 0;
    if (!takeHeader(length) || length % sizeof(wchar_t) || m_bytes.size() - m_at < length)
        return false;
    std::wstring characters(length / sizeof(wchar_t), L'\0');
    std::copy_n(&m_bytes[m_at], length, reinterpret_cast<char*>(characters.data()));
    m_at += length;
    text = characters.c_str(); // up to the zero
    return true;
}

bool CZrUiControlFiler::read(AppData tag, std::uint64_t& value)
{
    char content[sizeof tag + sizeof value];
    if (!take(dataLength, {content, sizeof content}) || std::memcmp(content, &tag, sizeof tag) != 0)
        return false;
    std::memcpy(&value, content + sizeof tag, sizeof value);
    return true;
}
