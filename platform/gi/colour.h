// Colours and transparencies of entities, layers and settings.
#pragma once

#include <cstdint>

#include "runtime/ZrString.h"

namespace ZrCm
{

// The top byte of a colour word.
enum ColorMethod : std::uint8_t {
    kByLayer = 0xC0,
    kByBlock = 0xC1,
    kTrueColor = 0xC2, // red, green and blue in the low bytes
    kByIndex = 0xC3,   // a signed index in the low 16 bits; negative in a layer that is off
    kByPen = 0xC4,
    kForeground = 0xC5,
    kLayerOff = 0xC6,
    kLayerFrozen = 0xC7,
    kNone = 0xC8
};

inline constexpr short indexByBlock = 0;
inline constexpr short indexForeground = 7;
inline constexpr short indexByLayer = 256;
inline constexpr short indexNone = 257;

} // namespace ZrCm

// One 32-bit word: what an entity stores.
class ZrCmEntityColor
{
public:
    constexpr ZrCmEntityColor() = default; // black
    constexpr ZrCmEntityColor(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
        : m_word(wordOf(ZrCm::kTrueColor, red << 16 | green << 8 | blue))
    {
    }
    constexpr explicit ZrCmEntityColor(ZrCm::ColorMethod method) : m_word(wordOf(method, 0)) {}
    static constexpr ZrCmEntityColor fromIndex(short index)
    {
        ZrCmEntityColor color;
        color.setColorIndex(index);
        return color;
    }

    constexpr ZrCm::ColorMethod colorMethod() const { return static_cast<ZrCm::ColorMethod>(m_word >> 24); }
    constexpr bool isByLayer() const { return colorMethod() == ZrCm::kByLayer; }
    constexpr bool isByBlock() const { return colorMethod() == ZrCm::kByBlock; }
    constexpr bool isByIndex() const { return colorMethod() == ZrCm::kByIndex; }
    constexpr bool isByRGB() const { return colorMethod() == ZrCm::kTrueColor; }
    constexpr bool isNone() const { return colorMethod() == ZrCm::kNone; }

    short colorIndex() const; // of a true colour the nearest of 1 to 255
    // By block, by layer and none become methods of their own and read back as these numbers.
    constexpr void setColorIndex(short index)
    {
        m_word = index == ZrCm::indexByBlock   ? wordOf(ZrCm::kByBlock, 0)
                 : index == ZrCm::indexByLayer ? wordOf(ZrCm::kByLayer, 0)
                 : index == ZrCm::indexNone    ? wordOf(ZrCm::kNone, 0)
                                               : wordOf(ZrCm::kByIndex, static_cast<std::uint16_t>(index));
    }

    std::uint32_t getRGB() const; // 0x00RRGGBB, also of an index
    constexpr void setRGB(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
    {
        *this = ZrCmEntityColor(red, green, blue);
    }
    std::uint8_t red() const { return static_cast<std::uint8_t>(getRGB() >> 16); }
    std::uint8_t green() const { return static_cast<std::uint8_t>(getRGB() >> 8); }
    std::uint8_t blue() const { return static_cast<std::uint8_t>(getRGB()); }

    constexpr std::uint32_t getRGBM() const { return m_word; } // the whole word
    constexpr void setRGBM(std::uint32_t word) { m_word = word; }
    static std::uint32_t makeRGB(std::uint32_t word); // any colour word as a true colour

    // Display words carry the number of the layer whose colour counts.
    constexpr int layerIndex() const { return static_cast<int>(m_word & 0xFFFFFF); }
    constexpr void setLayerIndex(int index)
    {
        m_word = wordOf(ZrCm::kByLayer, static_cast<std::uint32_t>(index));
    }
    void setLayerOff();

    constexpr bool operator==(const ZrCmEntityColor&) const = default;

    static std::uint32_t paletteColor(std::uint8_t index); // 0x00RRGGBB of the standard palette
    static std::uint8_t nearestIndex(std::uint8_t red, std::uint8_t green, std::uint8_t blue);

private:
    static constexpr std::uint32_t wordOf(ZrCm::ColorMethod method, std::uint32_t value)
    {
        return static_cast<std::uint32_t>(method) << 24 | (value & 0xFFFFFF);
    }

    std::uint32_t m_word = 0xC2000000;
};

// The same with the names that a colour book gives it. Most have none, so they stand behind one pointer.
class ZrCmColor
{
public:
    ZrCmColor() = default;
    ZrCmColor(const ZrCmEntityColor& color) : m_color(color) {}
    ZrCmColor(const ZrCmColor& other);
    ZrCmColor(ZrCmColor&& other) noexcept : m_color(other.m_color), m_names(other.m_names)
    {
        other.m_names = nullptr;
    }
    ZrCmColor& operator=(const ZrCmColor& other);
    ZrCmColor& operator=(ZrCmColor&& other) noexcept;
    ~ZrCmColor() { delete m_names; }
    static ZrCmColor fromIndex(short index) { return ZrCmEntityColor::fromIndex(index); }

    const ZrCmEntityColor& entityColor() const { return m_color; }
    ZrCm::ColorMethod colorMethod() const { return m_color.colorMethod(); }
    bool isByLayer() const { return m_color.isByLayer(); }
    bool isByBlock() const { return m_color.isByBlock(); }
    bool isByIndex() const { return m_color.isByIndex(); }
    bool isByRGB() const { return m_color.isByRGB(); }
    bool isNone() const { return m_color.isNone(); }
    short colorIndex() const { return m_color.colorIndex(); }
    std::uint32_t getRGB() const { return m_color.getRGB(); }
    std::uint32_t getRGBM() const { return m_color.getRGBM(); }
    std::uint8_t red() const { return m_color.red(); }
    std::uint8_t green() const { return m_color.green(); }
    std::uint8_t blue() const { return m_color.blue(); }

    // A new value takes the names away.
    void setColorIndex(short index);
    void setRGB(std::uint8_t red, std::uint8_t green, std::uint8_t blue);
    void setRGBM(std::uint32_t word);
    void reset(); // no colour

    ZrString bookName() const;
    ZrString colorName() const;
    void setNames(const ZrString& book, const ZrString& color);
    bool hasNames() const { return m_names; }
    ZrString dictionaryKey() const;       // "book$colour", empty without names
    ZrString colorNameForDisplay() const; // the colour's name, else its number or "red,green,blue"

    bool operator==(const ZrCmColor& other) const;

private:
    struct Names {
        ZrString book, color;
    };

    ZrCmEntityColor m_color;
    Names* m_names = nullptr;
};

class ZrCmTransparency
{
public:
    enum Method : std::uint8_t { kByLayer = 0, kByBlock = 1, kByAlpha = 2 };

    constexpr ZrCmTransparency() = default; // by layer
    constexpr explicit ZrCmTransparency(std::uint8_t alpha) { setAlpha(alpha); }
    constexpr explicit ZrCmTransparency(Method method) { setMethod(method); }

    constexpr Method method() const { return static_cast<Method>(m_word >> 24); }
    constexpr void setMethod(Method method)
    {
        m_word = static_cast<std::uint32_t>(method) << 24 | (method == kByAlpha ? 255 : 0);
    }
    constexpr bool isByLayer() const { return method() == kByLayer; }
    constexpr bool isByBlock() const { return method() == kByBlock; }
    constexpr bool isByAlpha() const { return method() == kByAlpha; }

    constexpr std::uint8_t alpha() const { return isByAlpha() ? static_cast<std::uint8_t>(m_word) : 255; }
    constexpr void setAlpha(std::uint8_t alpha) { m_word = std::uint32_t{kByAlpha} << 24 | alpha; }
    constexpr void setAlphaPercent(double share) // 0 clear … 1 solid
    {
        const double part = share < 0 ? 0 : share > 1 ? 1 : share;
        setAlpha(static_cast<std::uint8_t>(part * 255 + 0.5));
    }
    constexpr bool isOpaque() const { return alpha() == 255; }
    constexpr bool isClear() const { return alpha() == 0; }

    constexpr std::uint32_t word() const { return m_word; }
    constexpr void setWord(std::uint32_t word) { m_word = word; }
    constexpr bool operator==(const ZrCmTransparency&) const = default;

private:
    std::uint32_t m_word = 0;
};
