/*
 * Turns multilines and their styles into rows of exchange groups and back. A multiline goes out
 * vertex by vertex: the point, the directions of segment and mitre, then for each line the lengths
 * at which it shows along the segment. Reading walks the same rows in order, because a group
 * belongs to the vertex and line begun last, and turns the gaps between those lengths into the
 * cuts kept in the multiline's data. Style elements work alike, each begun by its offset.
 */
#include "database/exchange/kinds/mline_fields.h"

#include <numbers>

#include "database/exchange/fields.h"
#include "database/multilines/mline_data.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"

namespace zr
{

namespace
{

// Written for an element whose linetype has no name. Reading skips it, so such an element's
// linetype stays unset.
constexpr const wchar_t* ofMultiline = L"BYLAYER";

namespace MlineFlag
{
// A closed multiline with vertices and both ends drawn gives 1 + 2 = 3. Reading ignores
// HasVertices and goes by the vertices it finds.
constexpr int HasVertices = 1, Closed = 2, NoStart = 4, NoEnd = 8;
}

// How far a line lies from the vertex, then where on the segment it begins, ends, begins again … as lengths
// from the corner. The last end is left out where it is the next corner.
std::vector<double> valuesOf(const MlineGeometry& geometry, int vertex, int line, ZrGeVector2d across)
{
    // The distance runs along the mitre, not square to the segment: at a right-angled bend an
    // offset of 1 lies about 1.414 from the vertex.
    const double offset = geometry.offsets[line];
    std::vector<double> values{(geometry.corner(vertex, offset) - geometry.path[vertex]).dotProduct(across)};
    if (vertex >= geometry.segments()) {
        values.push_back(0); // others want as many there as at each corner
        return values;
    }
    const MlineGeometry::Span whole = geometry.span(vertex, offset);
    for (const MlineGeometry::Span& part : geometry.visible(vertex, line)) {
        values.push_back(part.from - whole.from);
        if (part.to < whole.to)
            values.push_back(part.to - whole.from);
    }
    return values;
}

// Turns one line's values back into what is missing from it. The values count from the line's own
// corner and cuts from the vertex, so corner is added to each: with corner 1, the lengths 0, 4, 6
// become one cut from 5 to 7.
void addCuts(const std::vector<double>& values, int segment, int line, double corner,
             std::vector<MlineCut>& cuts)
{
    constexpr double far = MlineCut::farAway;
    if (values.size() < 2) {
        cuts.push_back({segment, line, -far, far});
        return;
    }
    // A first beginning after the corner means the line is missing before it.
    if (values[1] > 0)
        cuts.push_back({segment, line, -far, corner + values[1]});
    // From 2 on, values pair up as an end and the next beginning. An end without a partner cuts
    // the rest of the segment.
    for (std::size_t i = 2; i < values.size(); i += 2)
        cuts.push_back(
            {segment, line, corner + values[i], i + 1 < values.size() ? corner + values[i + 1] : far});
}

} // namespace

void fields(FieldWriter& f, ZrDbMline& mline)
{
    const MlineData& data = dataOf(&mline);
    const MlineGeometry geometry = geometryOf(&mline, lookOf(&mline));
    const ZrDbObjectPointer<ZrDbMlineStyle> style(mline.style());
    // Without a segment there is no direction to write, so the count is 0 and the vertices go out
    // alone.
    const int lines = geometry.segments() ? static_cast<int>(geometry.offsets.size()) : 0;
    f.put(2, style ? style->name() : ZrString(L"STANDARD"));
    f.put(340, mline.style());
    f.put(40, data.scale);
    f.put(70, data.justification);
    f.put(71, (data.path.empty() ? 0 : MlineFlag::HasVertices) | (data.isClosed ? MlineFlag::Closed : 0) |
                  (data.isCutAtStart ? MlineFlag::NoStart : 0) | (data.isCutAtEnd ? MlineFlag::NoEnd : 0));
    f.put(72, mline.numVertices());
    f.put(73, lines);
    f.put(10, mline.vertexAt(0));
    f.put(210, mline.normal());
    // The geometry is two-dimensional, in the multiline's own plane; its directions have to be
    // turned into space before they are written.
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(mline.normal());
    const auto putVector = [&](int code, ZrGeVector2d v) {
        f.put(code, toWorld * ZrGeVector3d(v.x, v.y, 0));
    };
    for (int vertex = 0; vertex < mline.numVertices(); ++vertex) {
        f.put(11, mline.vertexAt(vertex));
        if (!lines)
            continue;
        // Made a unit vector so that the dot product in valuesOf is a true length; at a bend the
        // corner for offset 1 is farther away than 1.
        const ZrGeVector2d across = (geometry.corner(vertex, 1) - geometry.path[vertex]).normal();
        // The last vertex of an open multiline begins no segment, so it repeats the direction of
        // the one before.
        putVector(12, geometry.direction(std::min(vertex, geometry.segments() - 1)));
        putVector(13, across);
        for (int line = 0; line < lines; ++line) {
            const std::vector<double> values = valuesOf(geometry, vertex, line, across);
            f.put(74, values.size());
            for (const double value : values)
                f.put(41, value);
            f.put(75, 0);
        }
    }
}

void fields(FieldReader& f, ZrDbMline& mline)
{
    // The handle goes first; the name counts only where that gives no style and there is a drawing
    // to search.
    ZrDbObjectId style = f.valueOr(340, ZrDbObjectId());
    if (ZrString name; style.isNull() && f.finder.drawing() && f.get(2, name))
        style = mlStyleNamed(*f.finder.drawing(), name);
    mline.setStyle(style);
    mline.setScale(f.valueOr(40, 1.0));
    mline.setJustification(f.valueOr(70, ZrDbMline::Top));
    mline.setNormal(f.valueOr(210, ZrGeVector3d::kZAxis));
    std::vector<ZrGePoint3d> vertices;
    std::vector<MlineCut> cuts;
    std::vector<double> values;
    ZrGeVector3d along, across;
    int line = -1;
    std::int64_t expected = 0;
    for (const Group& group : f.from.fields()) {
        // The tens of a code tell the coordinate: 11 gives 0 for x, 21 gives 1 for y, 31 gives 2
        // for z.
        const int axis = group.code / 10 - 1;
        switch (group.code) {
        case 11:
            vertices.emplace_back();
            // Lines count anew at each vertex; the first 74 after it makes this 0.
            line = -1;
            [[fallthrough]];
        case 21:
        case 31:
            if (!vertices.empty())
                vertices.back().data()[axis] = group.real;
            break;
        case 12:
        case 22:
        case 32: along[axis] = group.real; break;
        case 13:
        case 23:
        case 33: across[axis] = group.real; break;
        case 74:
            ++line;
            expected = group.integer;
            values.clear();
            break;
        case 41:
            values.push_back(group.real);
            // Waits for the last value announced by 74. The directions of this vertex must have
            // come by then, as their dot product takes the distance along the mitre to one along
            // the segment: 1.414 * 0.707 puts the corner 1 from the vertex.
            if (static_cast<std::int64_t>(values.size()) == expected)
                addCuts(values, static_cast<int>(vertices.size()) - 1, line,
                        values.front() * across.dotProduct(along), cuts);
            break;
        default: break;
        }
    }
    // Vertices already there give way only if the file brings some; otherwise they stay.
    while (!vertices.empty() && mline.numVertices() > 0) // a list program changes one that has some
        mline.removeLastSeg();
    for (const ZrGePoint3d& vertex : vertices)
        mline.appendSeg(vertex);
    const int flags = f.valueOr(71, 0);
    mline.setClosedMline(flags & MlineFlag::Closed && vertices.size() > 2);
    MlineData& data = dataOf(&mline);
    data.isCutAtStart = flags & MlineFlag::NoStart;
    data.isCutAtEnd = flags & MlineFlag::NoEnd;
    // An open multiline of 4 vertices has 3 segments, a closed one 4. Cuts noted at the last
    // vertex of an open one belong to no segment and are dropped below.
    const int segments = mline.numVertices() - (mline.closedMline() ? 0 : 1);
    std::erase_if(cuts, [=](const MlineCut& cut) { return !cut.isSound() || cut.segment >= segments; });
    data.cuts = std::move(cuts);
}

void fields(FieldWriter& f, ZrDbMlineStyle& style)
{
    const ZrDbMlineStyle::Look& look = style.look();
    f.put(2, style.name());
    f.put(70, flagsOf(look));
    f.put(3, look.description);
    writeColor(f.out, look.fill);
    // Both angles go out as right angles whatever the style, and reading passes over them.
    for (const int angleOfEnd : {51, 52})
        f.putAngle(angleOfEnd, std::numbers::pi / 2);
    f.put(71, look.elements.size());
    for (const ZrDbMlineStyle::Element& element : look.elements) {
        f.put(49, element.offset);
        writeColor(f.out, element.color);
        const ZrString linetype = ZrDbSymbolUtilities::getSymbolName(element.linetype);
        f.put(6, linetype.empty() ? ZrString(ofMultiline) : linetype);
    }
}

void fields(FieldReader& f, ZrDbMlineStyle& style)
{
    ZrDbMlineStyle::Look look;
    look.description = f.valueOr(3, ZrString());
    takeFlags(look, f.valueOr(70, 0));
    for (const Group& group : f.from.fields()) {
        // Before the first 49 a color is the fill's, afterwards the newest element's. The
        // reference is taken afresh for each group because push_back may move the elements.
        ZrCmColor& color = look.elements.empty() ? look.fill : look.elements.back().color;
        switch (group.code) {
        case 49: look.elements.push_back({.offset = group.real}); break;
        case 62: color = ZrCmColor::fromIndex(static_cast<short>(group.integer)); break;
        case 420:
            // Red, green and blue are packed into one number: 0xFF8000 gives 255, 128, 0.
            color.setRGB(static_cast<std::uint8_t>(group.integer >> 16),
                         static_cast<std::uint8_t>(group.integer >> 8),
                         static_cast<std::uint8_t>(group.integer));
            break;
        case 6:
            if (const ZrString name = decoded(group.text);
                !look.elements.empty() && !name.equalsNoCase(ofMultiline))
                look.elements.back().linetype = f.finder.byName(SymbolKind::Linetype, name);
            break;
        default: break;
        }
    }
    style.setName(f.valueOr(2, ZrString()));
    style.setLook(std::move(look));
}

} // namespace zr
