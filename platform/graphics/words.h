// Small words that travel with everything that is drawn: colours, line attributes, modes.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

// 32 bits, the top byte names the method.
struct ComplexColor {
    enum Method : std::uint32_t {
        ByLayer = 0xC0, // layer index, looked up when painting
        ByBlock = 0xC1,
        True = 0xC2,  // red, green, blue
        Index = 0xC3, // signed 16 bits of the palette
        Pen = 0xC4,
        Foreground = 0xC5,
        LayerOff = 0xC6,
        LayerFrozen = 0xC7,
        None = 0xC8
    };

    std::uint32_t word = 0xC2000000;

    constexpr ComplexColor() = default;
    constexpr explicit ComplexColor(std::uint32_t word) : word(word) {}
    static constexpr ComplexColor layer(std::uint32_t index) { return ComplexColor(0xC0000000 | index); }
    static constexpr ComplexColor index(int index) { return ComplexColor(0xC3000000 | (index & 0xFFFF)); }
    static constexpr ComplexColor rgb(int red, int green, int blue)
    {
        return ComplexColor(0xC2000000u | static_cast<unsigned>(red << 16 | green << 8 | blue));
    }

    static constexpr ComplexColor bgr(unsigned word) // blue highest, as settings keep it
    {
        return rgb(word & 0xFF, word >> 8 & 0xFF, word >> 16 & 0xFF);
    }

    constexpr std::uint32_t method() const { return word >> 24; }
    constexpr std::uint32_t layerIndex() const { return word & 0xFFFFFF; }
    constexpr int paletteIndex() const { return static_cast<std::int16_t>(word & 0xFFFF); }
    constexpr bool operator==(const ComplexColor&) const = default;
};

// How wide strokes end, and what fills the gap where two of them meet.
enum class LineEnd : std::uint8_t { Round = 0, Butt = 1, Square = 2, RoundThenButt = 3 };
enum class LineJoin : std::uint8_t { Round = 0, Mitre = 1, Bevel = 2 };

struct VrelLineAttributes {
    std::uint32_t word = 0;

    static constexpr std::uint32_t weightByLayer = 1u << 5;
    static constexpr std::uint32_t undashedPath = 1u << 23;    // for picking in gaps, never painted
    static constexpr std::uint32_t onlyHighlighted = 1u << 24; // picked as ever, painted while it stands out
    static constexpr std::uint32_t flatAtEnd = 1u << 25; // round where the stroke begins; on screens only
    static constexpr std::uint32_t customWeight = 1u << 26;
    static constexpr std::uint32_t neverMerges = 1u << 27; // hides what it crosses, also where lines merge
    static constexpr std::uint32_t pointSize = 1u << 28;   // the weight index is a size in pixels
    static constexpr std::uint32_t neverPicked = 1u << 29; // painted as ever

    static constexpr std::uint32_t hairline = pointSize | 1; // whatever widths objects have

    constexpr VrelLineAttributes() = default;
    constexpr VrelLineAttributes(std::uint32_t word) : word(word) {}
    constexpr int weightIndex() const { return word & 31; }
    constexpr bool isLineWeightByLayer() const { return word & weightByLayer; }
    constexpr bool isLineweightDefault() const { return (word & 0xFF) == 0; }
    constexpr int joinStyle() const { return word >> 8 & 3; }
    constexpr int linePattern() const { return word >> 10 & 63; }
    constexpr int endStyle() const { return word >> 16 & 3; }
    constexpr LineEnd ends() const
    {
        return word & flatAtEnd  ? LineEnd::RoundThenButt
               : endStyle() == 3 ? LineEnd::Round
                                 : LineEnd(endStyle());
    }
    constexpr LineJoin joins() const { return joinStyle() == 3 ? LineJoin::Round : LineJoin(joinStyle()); }
    static constexpr VrelLineAttributes with(int weightIndex, LineEnd ends, LineJoin joins)
    {
        return static_cast<std::uint32_t>(weightIndex) | static_cast<std::uint32_t>(joins) << 8 |
               static_cast<std::uint32_t>(ends) << 16;
    }
    constexpr int getFillstyle() const
    {
        const int bits = word >> 18 & 31;
        return (bits & 16 ? bits - 32 : bits) & 63;
    }
    constexpr bool operator==(const VrelLineAttributes&) const = default;
};

struct VrelTransparency {
    std::uint32_t word = 0; // 0 is opaque; method 2 has alpha in the low byte, 255 opaque

    constexpr VrelTransparency() = default;
    constexpr VrelTransparency(std::uint32_t word) : word(word) {}
    constexpr int alpha() const { return word >> 24 == 2 ? word & 0xFF : 255; }
    constexpr bool operator==(const VrelTransparency&) const = default;
};

// Layers of the picture, see the order in which they are painted in paint/painter.cpp.
enum DrawingMode : int {
    kMainMode = 0, // regenerated objects; the only one with a draw order
    kImageMode = 1,
    kPreviewMode = 2,
    kHighlightDragMode = 3,
    kHighlightMode = 4,
    kRenderMode = 5,
    kHighlightStrokeMode = 6,
    kDirectMode = 7,
    kGripMode = 8,
    kTopmostMode = 9,
    kContrastMode = 10,
    kFirstContrastMode = 11,
    kDragMode = 12,
    kFeedbackMode = 13,
    kStrokeMode = 14,
    kCursorAidMode = 15,
    kNoMode = 16
};
inline constexpr int drawingModes = 16;

// What kind of object a segment or a nested entity is.
using SegmentHint = int;
namespace SegmentHints
{
inline constexpr SegmentHint Entity = 0;
inline constexpr SegmentHint OldPolyline = 1;
inline constexpr SegmentHint Insert = -3;
inline constexpr SegmentHint InsertWithAttributes = -13;
inline constexpr SegmentHint Attribute = -14;
inline constexpr SegmentHint Dimension = -15;
inline constexpr SegmentHint OwnStrokes = -18; // strokes of a container itself
} // namespace SegmentHints

// Dash lengths of a primitive, positive drawn and negative left out; none draws solid lines.
class VrelLineType
{
public:
    static const VrelLineType None;

    VrelLineType() = default;
    explicit VrelLineType(std::vector<double> dashes)
        : m_dashes(std::make_shared<std::vector<double>>(std::move(dashes)))
    {
    }

    bool isSolid() const { return !m_dashes || m_dashes->empty(); }
    const std::vector<double>& dashes() const;
    VrelLineType doScale(double factor) const; // drawing units to logical ones

private:
    std::shared_ptr<const std::vector<double>> m_dashes;
};

// What happened to layers since their segments were drawn, one code a layer.
class LayerChanges
{
public:
    enum Code : std::uint8_t { NoChange = 0, Frozen = 1, Visible = 2, Hidden = 3, NewWeight = 4 };

    void set(int layer, Code code, int weightIndex = 0);
    Code code(int layer) const;
    int weightIndex(int layer) const;
    bool isEmpty() const { return m_codes.empty(); }

private:
    std::vector<std::uint8_t> m_codes, m_weights;
};

// One display vector: two points in display coordinates.
struct spoint {
    std::int32_t x1, y1, x2, y2;
};

struct spolygon {
    std::int16_t count;
    std::int16_t unused;
    std::int32_t points[1][2];
};
