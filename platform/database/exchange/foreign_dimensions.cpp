// Some programs write dimensions without a picture. This draws a plain one: lines and the text.
#include "database/exchange/foreign.h"

#include <cmath>
#include <numbers>

#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"

namespace zr
{

namespace
{

enum DimensionKind : int {
    Turned = 0,
    Aligned = 1,
    Angular = 2,
    Diameter = 3,
    Radius = 4,
    AngularByPoints = 5,
    Ordinate = 6
};
// The low three bits hold the kind and higher ones are flags, so 70 (64 + 6) gives kind 6,
// Ordinate, with the isOfX flag set.
constexpr int kindBits = 7;

class Drawer
{
public:
    explicit Drawer(const FieldReader& f) : m_fields(f), m_kind(f.valueOr(70, 0) & kindBits) {}

    std::vector<ZrDbEntity*> draw()
    {
        const ZrGePoint3d at = point(10);
        ZrGePoint3d middle = at;
        double measured = 0;
        switch (m_kind) {
        case Turned:
        case Aligned: {
            const ZrGePoint3d first = point(13), second = point(14);
            const double angle = m_fields.angle(50);
            const ZrGeVector3d along = m_kind == Turned ? ZrGeVector3d(std::cos(angle), std::sin(angle), 0)
                                                        : (second - first).normal();
            // Both measured points are dropped onto the line through at in the direction along,
            // which must have length 1 for this. With angle 0, at (0, 5), first (1, 0) and second
            // (4, 2), from is (1, 5), to is (4, 5) and 3 is measured, not the slanted distance.
            const ZrGePoint3d from = at + along * (first - at).dotProduct(along),
                              to = at + along * (second - at).dotProduct(along);
            line(first, from);
            line(second, to);
            line(from, to);
            middle = from + (to - from) / 2;
            measured = from.distanceTo(to);
            break;
        }
        case Diameter:
        case Radius:
            line(at, point(15));
            middle = at + (point(15) - at) / 2;
            measured = at.distanceTo(point(15));
            break;
        case Ordinate:
            line(point(13), point(14));
            middle = point(14);
            // The flag is read from the whole group again, as m_kind has lost it to the mask.
            measured = m_fields.valueOr(70, 0) & isOfX ? point(13).x : point(13).y;
            break;
        case Angular: measured = angleBetween(point(14) - point(13), at - point(15)); break;
        default: measured = angleBetween(point(13) - point(15), point(14) - point(15));
        }
        // Place and value that come with the dimension win over those worked out above.
        write(m_fields.valueOr(11, middle), m_fields.valueOr(42, measured));
        // This empties m_made, so a Drawer can draw only once. The caller owns the entities from
        // here on.
        return std::move(m_made);
    }

private:
    static constexpr int isOfX = 64; // else of Y

    static double angleBetween(const ZrGeVector3d& a, const ZrGeVector3d& b)
    {
        // The result lies between 0 and pi. The lengths of a and b cancel out, so neither has to
        // be a unit vector: (1, 0, 0) and (0, 2, 0) give atan2(2, 0), which is 90 degrees.
        return std::atan2(a.crossProduct(b).length(), a.dotProduct(b));
    }

    ZrGePoint3d point(int code) const { return m_fields.valueOr(code, ZrGePoint3d()); }

    // T must be exactly the type that the variable has in the header value, or std::get throws.
    // That is why DIMDEC is asked for as std::int16_t and not as int. The usual value counts only
    // if the style isn't found.
    template <class T> T ofStyle(const wchar_t* variable, T usual) const
    {
        ZrDbStub* const style = m_fields.getName(3, SymbolKind::DimStyle);
        const auto* const record = style ? ZrDbDimStyleTableRecord::cast(style->slowObject()) : nullptr;
        return record ? std::get<T>(zrdbName2HdrMethod()->lookupHdrMethod(variable)->get(record->values()))
                      : usual;
    }

    void line(const ZrGePoint3d& from, const ZrGePoint3d& to)
    {
        // Points that coincide would give a line without length or direction.
        if (from.distanceTo(to) > 0)
            m_made.push_back(new ZrDbLine(from, to));
    }

    void write(const ZrGePoint3d& place, double measured)
    {
        const bool isAngle = m_kind == Angular || m_kind == AngularByPoints;
        const int decimals = isAngle ? 0 : ofStyle<std::int16_t>(L"DIMDEC", 4);
        ZrString value =
            ZrString::format(L"%.*f", decimals, isAngle ? measured * 180 / std::numbers::pi : measured);
        if (isAngle)
            value += L"\u00B0";
        ZrString words = m_fields.valueOr(1, ZrString());
        // An empty text means the bare value. In other texts the value replaces each <>, so "R<>"
        // with 12.5 and one decimal becomes "R12.5", and a text without <> stays as it is.
        if (words.empty())
            words = L"<>";
        const double scale = ofStyle(L"DIMSCALE", 1.0), height = ofStyle(L"DIMTXT", 1.0);
        auto* const text = new ZrDbMText;
        text->setContents(words.replaceAll(L"<>", value));
        // A scale of 0 or less counts as 1, since the text would have no height otherwise.
        text->setTextHeight(height * (scale > 0 ? scale : 1));
        text->setTextStyle(m_fields.finder.usualTextStyle());
        text->setAttachment(ZrDbMText::kMiddleCenter);
        text->setLocation(place);
        m_made.push_back(text);
    }

    const FieldReader& m_fields;
    const int m_kind;
    std::vector<ZrDbEntity*> m_made;
};

} // namespace

std::vector<ZrDbEntity*> drawDimension(const ObjectGroups& from, ObjectFinder& finder)
{
    // Longer type names with this ending are drawn too; for other types the result is empty.
    if (!from.type().ends_with("DIMENSION"))
        return {};
    const FieldReader fields(from, finder);
    std::vector<ZrDbEntity*> pieces = Drawer(fields).draw();
    for (ZrDbEntity* const piece : pieces) {
        // Layer 0 and the colour by block let the pieces follow the reference that shows them,
        // once they are in a block.
        piece->impEntity()->layer = finder.layer("0");
        piece->impEntity()->color = ZrCmEntityColor(ZrCm::kByBlock);
    }
    return pieces;
}

} // namespace zr
