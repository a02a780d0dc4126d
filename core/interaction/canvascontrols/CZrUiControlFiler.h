// Settings of controls as bytes, for modules that keep them from one run to the next.
//
//     CZrUiControlFiler written;
//     toolbar.streamOut(written);
//     CZrUiControlFiler kept(written.bytes());
//     const bool isWhole = toolbar.streamIn(kept);
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/ZrString.h"

class CZrUiControlFiler
{
public:
    enum AppData : std::uint16_t { OfControl = 1, ButtonId = 256, ButtonPicture = 512, ButtonData = 768 };

    CZrUiControlFiler() = default;
    explicit CZrUiControlFiler(std::string bytes) : m_bytes(std::move(bytes)) {}
    const std::string& bytes() const { return m_bytes; }

    template <std::integral Value> void write(Value value)
    {
        append(sizeof value, {pointer(value), sizeof value});
    }
    bool write(const ZrString& text); // false: it is too long
    void write(AppData tag, std::uint64_t value);

    // In the order in which they were written. False: something else comes next, or nothing.
    template <std::integral Value> bool read(Value& value)
    {
        return take(sizeof value, {reinterpret_cast<char*>(&value), sizeof value});
    }
    bool read(ZrString& text);
    bool read(AppData tag, std::uint64_t& value);

private:
    struct Place {
        char* bytes;
        std::size_t size;
    };
    template <class Value> static const char* pointer(const Value& value)
    {
        return reinterpret_cast<const char*>(&value);
    }
    void append(std::size_t length, std::string_view content);
    bool take(std::size_t length, Place place);
    bool takeHeader(std::size_t& length);

    std::string m_bytes;
    std::size_t m_at = 0; // that is read next
};
