/*
 * Keeps a multi-line text as contents with codes plus the measures of its frame, and works out its
 * extent from a layout when asked. placed() turns the stored Data into PlacedParagraphs, from
 * which drawing, extents, mask and exploding start, so they agree with each other. Setters pass
 * their checks to zr::change, while Data::fields checks some of what it reads. Transforming must
 * measure the old layout before it writes the new place, plane and sizes. Grip points are known by
 * their order alone, so the methods that list and move them have to change together.
 */
#include "database/ZrDbMText.h"

#include <algorithm>
#include <cmath>

#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/fields/background.h"
#include "database/held_fields.h"
#include "database/text/field_places.h"
#include "database/text/fonts_of_pieces.h"
#include "database/text/place.h"
#include "database/text/placed_paragraphs.h"
#include "database/text/used_style.h"
#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbText.h"
#include "geometry/classic_vectors.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbMText, L"ZrDbEntity", zrrxInstantiateClass<ZrDbMText>, 0, L"MTEXT")

ZR_FIELD_VERSION(ZrDbMText, 3)

using Status = Zorv::ErrorStatus;
using zr::LetterLook;
using zr::ParagraphLayout;

namespace
{

class Data : public ZrDbImpEntity
{
public:
    void fields(zr::Fields& f) override;

    ZrGeVector3d direction() const
    {
        const ZrGeVector3d x = plane.normal().perpVector(), y = plane.normal().crossProduct(x);
        return x * std::cos(rotation) + y * std::sin(rotation);
    }
    // Only the parts of way along the two axes count, so its length and any part along the normal
    // drop out. A way of 3x + 3y gives atan2(3, 3), an eighth of a turn.
    void setDirection(const ZrGeVector3d& way)
    {
        const ZrGeVector3d x = plane.normal().perpVector(), y = plane.normal().crossProduct(x);
        rotation = fixangle(std::atan2(way.dotProduct(y), way.dotProduct(x)));
    }
    void enlarge(double lines, double letters) // along the lines, and as letters are higher
    {
        // The mask's border is left alone because it is counted in text heights and so grows with
        // them.
        width *= lines;
        textHeight *= letters;
        height *= letters;
        columns.width *= lines;
        columns.gutter *= lines;
        for (double& own : columns.heights)
            own *= letters;
        // Higher letters get wider in proportion, so the contents take only the ratio left over: 3
        // along the lines and 2 in height leave 1.5. A ratio within 1e-9 of 1 skips withWidths.
        const double wider = lines / letters;
        contents = zr::withHeights(std::fabs(wider - 1) < 1e-9 ? contents : zr::withWidths(contents, wider),
                                   letters);
    }
    // The attachment counts from 1, row by row from the top left, so 6 gives side 2 and row 1.
    // Both need a value from 1 to 9, since 0 would give side -1.
    int side() const { return (attachment - 1) % 3; } // 0 left, 1 centre, 2 right
    int row() const { return (attachment - 1) / 3; }  // 0 top, 1 middle, 2 bottom
    bool hasColumns() const { return columns.kind != TextColumns::None; }

    ZrGePoint3d location;
    ZrDbExtrusion plane;
    double rotation = 0; // from the X axis of its plane
    double textHeight = 1, width = 0, height = 0, spacing = 1;
    ZrString contents;
    ZrDbStub* style = nullptr;
    signed char attachment = ZrDbMText::kTopLeft;
    bool isExact = false;
    TextMask mask;
    TextColumns columns;
};

bool isPossible(const TextMask& mask)
{
    return mask.kind <= TextMask::AsBackground && mask.border >= TextMask::narrowest &&
           mask.border <= TextMask::widest;
}

// The constructor hands the base class a Data, which makes this cast hold. The reference is
// writable even for a const text, so const methods must only read through it.
Data& data(const ZrDbMText* text)
{
    return static_cast<Data&>(*text->imp());
}

// A new field that affects the layout has to be passed on here too. With columns the paragraphs
// get the width of one column, and the text's own width is left out.
zr::PlacedParagraphs placed(const ZrDbMText* text)
{
    const Data& from = data(text);
    zr::PlacedParagraphs all;
    all.contents = from.contents;
    all.frame = {from.textHeight, from.hasColumns() ? from.columns.width : from.width,
                 from.attachment, from.spacing,
                 from.isExact,    from.columns,
                 from.height};
    all.origin = from.location;
    all.normal = from.plane.normal();
    all.x = from.direction();
    all.drawing = zr::drawingOf(*text);
    all.takeLook(from.style, from.textHeight);
    return all;
}

} // namespace

ZrDbMText::ZrDbMText() : ZrDbEntity(new Data) {}

const ZrString& ZrDbMText::contents() const
{
    return data(this).contents;
}
ZrString ZrDbMText::text() const
{
    const zr::PlacedParagraphs from = placed(this);
    return zr::plainText(zr::readParagraphs(from.contents, from.look, from.drawing));
}
ZrDbObjectId ZrDbMText::textStyle() const
{
    return data(this).style;
}
double ZrDbMText::textHeight() const
{
    return data(this).textHeight;
}
double ZrDbMText::width() const
{
    return data(this).width;
}
double ZrDbMText::height() const
{
    return data(this).height;
}
ZrDbMText::AttachmentPoint ZrDbMText::attachment() const
{
    return static_cast<AttachmentPoint>(data(this).attachment);
}
ZrDbMText::LineSpacingStyle ZrDbMText::lineSpacingStyle() const
{
    return data(this).isExact ? kExactly : kAtLeast;
}
double ZrDbMText::lineSpacingFactor() const
{
    return data(this).spacing;
}
const TextColumns& ZrDbMText::columns() const
{
    return data(this).columns;
}
const TextMask& ZrDbMText::mask() const
{
    return data(this).mask;
}
ZrGePoint3d ZrDbMText::location() const
{
    return data(this).location;
}
ZrGeVector3d ZrDbMText::normal() const
{
    return data(this).plane.normal();
}
ZrGeVector3d ZrDbMText::direction() const
{
    return data(this).direction();
}
double ZrDbMText::rotation() const
{
    return data(this).rotation;
}

Status ZrDbMText::setContents(const wchar_t* contents)
{
    return zr::change(this, true, [&] { data(this).contents = contents; });
}
Status ZrDbMText::setTextStyle(ZrDbObjectId style)
{
    return zr::change(this, true, [&] { data(this).style = style; });
}
Status ZrDbMText::setTextHeight(double height)
{
    return zr::change(this, std::isfinite(height) && height > 0, [&] { data(this).textHeight = height; });
}
Status ZrDbMText::setWidth(double width)
{
    // Zero means that no width is given; widthOfAll() then takes that of the layout. A height of 0
    // works alike in heightOfColumn().
    return zr::change(this, std::isfinite(width) && width >= 0, [&] { data(this).width = width; });
}
Status ZrDbMText::setHeight(double height)
{
    return zr::change(this, std::isfinite(height) && height >= 0, [&] { data(this).height = height; });
}
Status ZrDbMText::setAttachment(AttachmentPoint attachment)
{
    return zr::change(this, attachment >= kTopLeft && attachment <= kBottomRight,
                      [&] { data(this).attachment = static_cast<signed char>(attachment); });
}
Status ZrDbMText::setLineSpacingStyle(LineSpacingStyle style)
{
    return zr::change(this, style == kAtLeast || style == kExactly,
                      [&] { data(this).isExact = style == kExactly; });
}
Status ZrDbMText::setLineSpacingFactor(double factor)
{
    constexpr double least = 0.25, most = 4;
    return zr::change(this, factor >= least && factor <= most, [&] { data(this).spacing = factor; });
}
Status ZrDbMText::setColumns(const TextColumns& columns)
{
    return zr::change(this, columns.isPossible(), [&] { data(this).columns = columns; });
}
Status ZrDbMText::setMask(const TextMask& mask)
{
    return zr::change(this, isPossible(mask), [&] { data(this).mask = mask; });
}
Status ZrDbMText::setLocation(const ZrGePoint3d& location)
{
    return zr::setValue(this, data(this).location, location);
}
Status ZrDbMText::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).plane, normal);
}
Status ZrDbMText::setDirection(const ZrGeVector3d& direction)
{
    // A direction along the normal has no part in the plane, so no angle could be taken from it.
    return zr::change(this, zr::isFinite(direction) && !direction.isParallelTo(normal()),
                      [&] { data(this).setDirection(direction); });
}
Status ZrDbMText::setRotation(double angle)
{
    return zr::setValue(this, data(this).rotation, angle);
}

Status ZrDbMText::enlarge(double factor)
{
    return zr::change(this, std::isfinite(factor) && factor > 0, [&] { data(this).enlarge(factor, factor); });
}

double ZrDbMText::actualWidth() const
{
    return placed(this).layout().width;
}
double ZrDbMText::actualHeight() const
{
    return placed(this).layout().height;
}

Status ZrDbMText::getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const
{
    placed(this).appendCorners(zr::PlacedParagraphs::Boxes::OfAll, corners);
    return Zorv::eOk;
}

Status ZrDbMText::getBoundingPointsByLine(ZrArray<ZrGePoint3d>& corners) const
{
    placed(this).appendCorners(zr::PlacedParagraphs::Boxes::OfLines, corners);
    return Zorv::eOk;
}

ZrArray<ZrGePoint3d> ZrDbMText::cornersOfMask() const
{
    ZrArray<ZrGePoint3d> corners;
    if (mask().kind == TextMask::None)
        return corners;
    getBoundingPoints(corners);
    // The border is counted in text heights, and the narrowest one adds nothing. With narrowest +
    // 0.5 and letters 2 high, each side moves out by 1.
    const double border = (mask().border - TextMask::narrowest) * textHeight();
    const ZrGeVector3d x = direction() * border, y = normal().crossProduct(x);
    // One way for each corner: lower left, lower right, upper right, upper left. This relies on
    // getBoundingPoints() giving at most four corners in that order; another order would fold the
    // mask.
    const ZrGeVector3d ways[] = {-x - y, x - y, x + y, -x + y};
    for (int i = 0; i < corners.length(); ++i)
        corners[i] += ways[i];
    return corners;
}

void ZrDbMText::drawMask(ZrGiWorldDraw& draw) const
{
    const ZrArray<ZrGePoint3d> corners = cornersOfMask();
    if (!corners.isEmpty())
        fillPolygon(draw, corners.length(), corners.data(),
                    mask().kind == TextMask::Coloured ? mask().colour : backgroundColour());
}

void ZrDbMText::show(zr::WrittenParagraphs& written) const
{
    written.update(placed(this));
}

void Data::fields(zr::Fields& f)
{
    // The same calls read and write, so their order is the stored order. Later fields stand behind
    // since() with the version that brought them, and a further one needs a new version at the
    // end.
    ZrDbImpEntity::fields(f);
    f(0, plane);
    f(0, location);
    for (double* const value : {&rotation, &textHeight, &width, &height, &spacing})
        f(0, *value);
    f(0, contents);
    f(0, style);
    f.byte(0, attachment);
    f(0, isExact);
    if (f.since(ZrDbMText::desc(), 2)) {
        f.byte(0, mask.kind);
        f(0, mask.border);
        f(0, mask.colour);
    }
    if (f.since(ZrDbMText::desc(), 3)) {
        f.byte(0, columns.kind);
        f.count(0, columns.count);
        f(0, columns.width);
        f(0, columns.gutter);
        f.list(columns.heights, [&](double& each) { f(0, each); });
    }
    // Stored values don't pass through the setters, so they are checked here. An attachment of 0
    // would make endOfColumn() index before its table. Impossible masks and columns fall back to
    // their defaults as a whole.
    if (f.reads() && (attachment < ZrDbMText::kTopLeft || attachment > ZrDbMText::kBottomRight))
        attachment = ZrDbMText::kTopLeft;
    if (f.reads() && !isPossible(mask))
        mask = {};
    if (f.reads() && !columns.isPossible())
        columns = {};
}

bool ZrDbMText::subWorldDraw(ZrGiWorldDraw* draw)
{
    // The mask comes first because it would cover letters drawn before it.
    drawMask(*draw);
    zr::markFields(*this, *draw);
    placed(this).draw(*draw);
    return true;
}

Status ZrDbMText::subGetGeomExtents(ZrDbExtents& extents) const
{
    ZrArray<ZrGePoint3d> corners;
    getBoundingPoints(corners);
    corners.append(cornersOfMask());
    // A text without any corners still counts as a point, which keeps the extents from staying
    // empty.
    if (corners.isEmpty())
        corners.append(location());
    extents = {};
    for (const ZrGePoint3d& corner : corners)
        extents.grow(corner);
    return Zorv::eOk;
}

Status ZrDbMText::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(location(), normal()), plane, planarity);
}

void ZrDbMText::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

// Of the middle one's baseline above the place of the text. Leaning letters stand on it.
static double heightOfLines(const zr::PlacedParagraphs& text)
{
    // The baseline of a line centred on the middle is half a letter height below it. With the
    // middle 5 above the location and letters 2 high, the result is 4.
    return (text.middle() - text.origin).dotProduct(text.y()) - text.look.height / 2;
}

// A mirrored text is seen from behind, or stays readable in the same place when the drawing asks for that.
// Uneven matrices stretch the column along its lines, and letters by what they are higher.
Status ZrDbMText::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& text = data(this);
    const ZrGeVector3d along = direction(), rise = normal().crossProduct(along);
    ZrGeVector3d x = matrix * along, y = matrix * rise;
    ZrGeVector3d up = x.crossProduct(y);
    // A matrix that flattens the text leaves no plane. Nothing has been written yet, so the text
    // stays unchanged; the negated comparison also catches a length that is not a number.
    if (!(up.length() > 0))
        return Zorv::eSingular;
    ZrGePoint3d location = matrix * text.location;
    if (const auto reader = zr::readerOf(zr::drawingOf(*this), along, rise);
        reader && up.dotProduct(zr::frontAfter(matrix, normal())) < 0) {
        // The layout's middle has to stay where the matrix puts it. A reversed axis makes the text
        // run the other way from its location, so the location first moves by twice the middle's
        // distance along it: with the middle 5 to the right it moves 10, and the text runs 5 back.
        // Turning one axis also flips the cross product, so up is negated with it.
        const ZrGeVector3d middle = placed(this).middle() - text.location;
        const double right = middle.dotProduct(along), high = middle.dotProduct(rise);
        ZrGeVector3d& turned = zr::runsBack(along, x, normal(), *reader) ? x : y;
        location += turned * (2 * (&turned == &x ? right : high));
        turned.negate();
        up.negate();
    }
    up /= up.length();
    const auto exact = [](double factor) { // turning and moving keep all measures
        return std::fabs(factor - 1) < 1e-12 ? 1 : factor;
    };
    // The image of the rise is split: letters is its part square to the lines, slide its part
    // along them. For x = (1, 0) and y = (0.5, 1), lines and letters are 1 and slide is 0.5. This
    // needs up at length 1, so it follows the division.
    const double lines = exact(x.length()), letters = exact(y.dotProduct(up.crossProduct(x)) / x.length()),
                 slide = y.dotProduct(x) / x.length();
    if (std::fabs(slide) > 1e-9 * letters) {
        // The frame can't slant, so the slide goes into the leaning of the letters, and the
        // location moves by slide times the height of the middle baseline to keep that line in
        // place. With a slide of 0.5 and no stretching, upright letters get atan(0.5), about 26.6
        // degrees. Both calls of placed() need the old measures, so they come before the writes
        // below.
        location += x * (slide / x.length() * heightOfLines(placed(this)));
        text.contents = zr::withLeans(text.contents, placed(this).look.obliquing, [&](double angle) {
            return std::atan((std::tan(angle) * lines + slide) / letters);
        });
    }
    text.location = location;
    // The plane goes before the direction, since setDirection() measures from the axes of the
    // plane it finds.
    text.plane.set(up, 0);
    text.setDirection(x);
    text.enlarge(lines, letters);
    return Zorv::eOk;
}

namespace
{

// Objects that show the same without codes.
class PiecesOfText
{
public:
    PiecesOfText(const ZrDbMText& text, ZrArray<void*>& pieces, zr::FieldPlaces* fields = nullptr)
        : m_text(text), m_paragraphs(placed(&text)), m_pieces(pieces), m_fields(fields)
    {
    }

    void add(const ParagraphLayout::Letters& letters)
    {
        const LetterLook& look = letters.look;
        if (ZrString(letters.text).trim().empty())
            return;
        auto* const line = new ZrDbText;
        line->setNormal(m_text.normal());
        line->setTextStyle(m_text.textStyle());
        // The comparison needs the style set above; a run gets fonts of its own only where they
        // differ from the style's.
        if (!zr::areSameFonts(*look.fonts, line->fonts(m_paragraphs.drawing)))
            zr::setOwnFonts(*line, *look.fonts);
        // In a single text %% starts a code and %%% is a percent sign, so each %% of the plain
        // text becomes two of these. The codes for lines are put in front afterwards, otherwise
        // they would be escaped as well.
        const auto written = [](ZrString plain) { return plain.replaceAll(L"%%", L"%%%%%%"); };
        line->setTextString((look.isUnderlined ? L"%%u" : L"") + ZrString(look.isOverlined ? L"%%o" : L"") +
                            (look.isStruckThrough ? L"%%k" : L"") +
                            (m_fields ? m_fields->typed(letters.text, written) : written(letters.text)));
        line->setPosition(m_paragraphs.at(letters.start));
        line->setRotation(m_text.rotation());
        line->setHeight(look.height);
        line->setWidthFactor(look.widthFactor);
        line->setObliquing(look.obliquing);
        add(line, look.color);
    }

    void add(const ParagraphLayout::Bar& bar)
    {
        auto* const line = new ZrDbLine(m_paragraphs.at(bar.from), m_paragraphs.at(bar.to));
        line->setNormal(m_text.normal());
        add(line, bar.color);
    }

    void addAll()
    {
        const ParagraphLayout layout = m_paragraphs.layout();
        for (const ParagraphLayout::Letters& letters : layout.letters)
            if (letters.look.tracking == 1)
                add(letters);
            else // single texts have no tracking
                for (const ParagraphLayout::Letters& letter : zr::oneByOne(letters))
                    add(letter);
        for (const ParagraphLayout::Bar& bar : layout.bars)
            add(bar);
    }

private:
    void add(ZrDbEntity* piece, const ZrCmEntityColor& color)
    {
        // The copied properties include the colour, so a colour from the codes is set after them;
        // with none given, the text's own stays.
        piece->setPropertiesFrom(&m_text);
        if (!color.isNone())
            piece->setColor(color);
        m_pieces.append(piece);
    }

    const ZrDbMText& m_text;
    const zr::PlacedParagraphs m_paragraphs;
    ZrArray<void*>& m_pieces;
    zr::FieldPlaces* const m_fields;
};

} // namespace

Status ZrDbMText::subExplode(ZrArray<void*>& pieces) const
{
    PiecesOfText(*this, pieces).addAll();
    return Zorv::eOk;
}

std::vector<ZrString> zr::piecesWithFields(const ZrDbMText& text)
{
    // The pieces are made only to be asked for what they show. Each goes into a unique_ptr at its
    // turn and is deleted once its string is taken. Bars give entries too, behind those of the
    // letters.
    ZrArray<void*> pieces;
    FieldPlaces fields(text);
    PiecesOfText(text, pieces, &fields).addAll();
    std::vector<ZrString> shown;
    for (void* const piece : pieces)
        shown.push_back(zrdbShownText(std::unique_ptr<ZrDbEntity>(static_cast<ZrDbEntity*>(piece)).get()));
    return shown;
}

// The column's end, seen from the location, is as far as its width, half of it, or on the left.
static double endOfColumn(int side)
{
    // Callers divide a drag by this factor. For centred text a drag of 3 changes the width by 6,
    // and the negative entry makes a drag to the left widen a text attached on the right.
    constexpr double ends[] = {1, 0.5, -1};
    return ends[side];
}

static double widthOfAll(const ZrDbMText& text)
{
    const bool isGiven = text.width() > 0 && !data(&text).hasColumns();
    return isGiven ? text.width() : text.actualWidth();
}

// How high a column may get, or has become.
static double heightOfColumn(const Data& text, const ParagraphLayout& layout, std::size_t column)
{
    // The common height holds for every column while there are no own ones. A missing or zero
    // height means none is given, and the layout's is taken, so column has to lie within the
    // layout.
    const std::vector<double>& own = text.columns.heights;
    const double given = own.empty() ? text.height : column < own.size() ? own[column] : 0;
    return given > 0 ? given : layout.columns[column];
}

// Their heights end there, or begin where the text is attached at its bottom.
static void appendEndsOfColumns(const ZrDbMText& text, ZrArray<ZrGePoint3d>& points)
{
    const Data& from = data(&text);
    const zr::PlacedParagraphs paragraphs = placed(&text);
    const ParagraphLayout layout = paragraphs.layout();
    const std::size_t count = from.columns.heights.empty() ? 1 : layout.columns.size();
    for (std::size_t i = 0; i < count; ++i) {
        // Places are counted from the location: centred text begins half the layout's width to its
        // left, right-attached text a whole one. Likewise top is 0, half or all of the layout's
        // height. In a middle row with a layout 10 high, a column of 6 ends at 5 - 6 = -1.
        const double left = -layout.width * from.side() / 2 +
                            static_cast<double>(i) * (from.columns.width + from.columns.gutter);
        const double height = heightOfColumn(from, layout, i), top = layout.height * from.row() / 2;
        points.append(
            paragraphs.at({left + from.columns.width / 2, from.row() == 2 ? height : top - height}));
    }
}

Status ZrDbMText::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The index is how subMoveGripPointsAt() knows a point: 0 the location, 1 the end of the
    // width, 2 and up the columns.
    points.append(location());
    points.append(location() + direction() * (widthOfAll(*this) * endOfColumn(data(this).side())));
    if (data(this).hasColumns())
        appendEndsOfColumns(*this, points);
    return Zorv::eOk;
}

// All columns get the same width.
static bool changeWidth(ZrDbMText& object, double wanted)
{
    Data& text = data(&object);
    double& width = text.hasColumns() ? text.columns.width : text.width;
    if (text.hasColumns()) {
        // The wanted width covers the columns and the gutters between them. Adding one gutter
        // gives every column an equal share: 3 columns with gutters of 2 and 40 wanted give 42 / 3
        // - 2 = 12, and 3 * 12 + 2 * 2 is 40 again. Static columns count as many as were set,
        // whatever the layout fills.
        const auto count = static_cast<double>(placed(&object).layout().columns.size());
        const double all = text.columns.kind == TextColumns::Static ? text.columns.count : count;
        wanted = (wanted + text.columns.gutter) / all - text.columns.gutter;
    }
    if (wanted > 0)
        width = wanted;
    return wanted > 0;
}

static bool changeHeight(ZrDbMText& object, std::size_t column, double growth)
{
    Data& text = data(&object);
    const ParagraphLayout layout = placed(&object).layout();
    std::vector<double>& own = text.columns.heights;
    const bool isThere = column < (own.empty() ? 1 : layout.columns.size());
    const double wanted = isThere ? heightOfColumn(text, layout, column) + growth : 0;
    if (!(wanted > 0))
        return false;
    // Columns skipped by the resize get 0, which means no given height, so they keep following the
    // layout.
    if (!own.empty() && column >= own.size())
        own.resize(column + 1);
    (own.empty() ? text.height : own[column]) = wanted;
    return true;
}

Status ZrDbMText::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    constexpr int firstHeight = 2;
    Data& text = data(this);
    bool isPossible = true;
    // The location wins over other grips, because moving it carries the whole text along.
    if (indices.contains(0)) {
        text.location += offset;
    } else if (indices.contains(1)) {
        isPossible =
            changeWidth(*this, widthOfAll(*this) + offset.dotProduct(direction()) / endOfColumn(text.side()));
    } else if (text.hasColumns()) {
        const double up = offset.dotProduct(normal().crossProduct(direction()));
        for (int i = 0; i < indices.length() && isPossible; ++i)
            isPossible = changeHeight(*this, static_cast<std::size_t>(indices[i] - firstHeight),
                                      text.row() == 2 ? up : -up);
    }
    return isPossible ? Zorv::eOk : Zorv::eNotApplicable;
}

Status ZrDbMText::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(location());
    return Zorv::eOk;
}

Status ZrDbMText::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (!indices.isEmpty())
        data(this).location += offset;
    return Zorv::eOk;
}

Status ZrDbMText::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    return zr::answerInsertion(location(), mode, points);
}

bool replaceStringInMText(ZrDbMText* text, const wchar_t* find, const wchar_t* replace)
{
    // An empty string to find is refused, while an empty replacement is let through. True means
    // that at least one place was replaced.
    if (!text || !find || !*find || !replace)
        return false;
    TextEditor editor(*text);
    return editor.replaceAll(find, replace, TextEditor::Find::Exact) > 0;
}
