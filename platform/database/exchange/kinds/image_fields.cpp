/*
 * Converts pictures, document pages, embedded documents and their definitions to the groups of
 * exchange files and back. In memory a place holds the whole sides of a picture and clip corners
 * are fractions of them; files have the sides of one pixel and corners in pixels, or scales and
 * inches for pages. The conversions therefore need a size, which comes from the definition or from
 * the file. Output with names goes to other programs and gets their kind of outlines, contrast and
 * photograph sides. A page read before its definition is in memory stays marked as measured in
 * inches until giveSizes runs.
 */
#include "database/exchange/kinds/image_fields.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "database/exchange/others/originals.h"
#include "database/exchange/others/others_forms.h"
#include "database/images/image_data.h"
#include "database/open_objects.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpDatabase.h"
#include "imaging/jpeg.h"
#include "imaging/resolution.h"

namespace zr
{

namespace
{

constexpr double pointsInInch = 72; // pages are measured in inches
constexpr int pageFlags = 280, pageContrast = 281;
constexpr int asItIs = 50; // contrast of pictures and pages

namespace ImageFlag
{
constexpr int Shown = 1, ShownTurned = 2, Clipped = 4, Transparent = 8;
}
namespace PageFlag
{
constexpr int Clipped = 1, Shown = 2, BlackAndWhite = 4, Inverted = 16;
}

// In pixels; 1 by 1 without a file.
ZrGePoint2d sizeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(id);
    // Callers divide by this size, so a definition that can't be opened or has no positive size
    // counts as 1 by 1.
    return definition && definition->width() > 0 && definition->height() > 0
               ? ZrGePoint2d(definition->width(), definition->height())
               : ZrGePoint2d(1, 1);
}

ZrGePoint2d inchesOf(ZrDbObjectId page)
{
    const ZrGePoint2d points = sizeOf(page);
    return {points.x / pointsInInch, points.y / pointsInInch};
}

std::vector<ZrGePoint2d> pointsOf(const FieldReader& f, int code)
{
    std::vector<ZrGePoint2d> points;
    // The y of a point follows its x with a code 10 higher. A y before the first x is dropped, and
    // a point without y keeps 0.
    for (const Group& group : f.from.fields())
        if (group.code == code)
            points.emplace_back(group.real, 0);
        else if (group.code == code + 10 && !points.empty())
            points.back().y = group.real;
    return points;
}

// Pixels are counted from the middle of the upper left one.
ZrGePoint2d toPixels(ZrGePoint2d corner, ZrGePoint2d size)
{
    // In a picture of 200 by 100 pixels the corner {0, 1} becomes (-0.5, -0.5) and {1, 0} becomes
    // (199.5, 99.5). Files count y downwards, corners here upwards.
    return {corner.x * size.x - 0.5, (1 - corner.y) * size.y - 0.5};
}
ZrGePoint2d fromPixels(ZrGePoint2d pixel, ZrGePoint2d size)
{
    return {(pixel.x + 0.5) / size.x, 1 - (pixel.y + 0.5) / size.y};
}

// Runs counterclockwise and repeats its first corner. holeIn recognizes outlines by exactly these
// five points.
constexpr ZrGePoint2d roundPicture[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
constexpr std::size_t slit = std::size(roundPicture); // behind these corners an outline goes inwards

// Old programs can't leave the inside out. One outline round the picture, along a slit to the hole, round
// that the other way and back shows them the same.
std::vector<ZrGePoint2d> outlineRoundHole(std::vector<ZrGePoint2d> hole)
{
    // Adds up twice the signed area, which is positive for a counterclockwise outline. Such a hole
    // is reversed, since it must run against the outline of the picture.
    double turn = 0;
    for (std::size_t i = 0; i < hole.size(); ++i) {
        const ZrGePoint2d &from = hole[i], &to = hole[(i + 1) % hole.size()];
        turn += from.x * to.y - to.x * from.y;
    }
    if (turn > 0)
        std::ranges::reverse(hole);
    std::vector<ZrGePoint2d> outline(std::begin(roundPicture), std::end(roundPicture));
    outline.insert(outline.end(), hole.begin(), hole.end());
    // The way back: the hole's first corner closes the hole, and the picture's first corner closes
    // the slit. The hole may not be empty here, which clipForOthers checks.
    outline.insert(outline.end(), {hole.front(), roundPicture[0]});
    return outline;
}

// Empty: it isn't such an outline.
std::vector<ZrGePoint2d> holeIn(const std::vector<ZrGePoint2d>& outline)
{
    constexpr std::size_t leastCorners = 3, wayBack = 2;
    const auto isSame = [](const ZrGePoint2d& one, const ZrGePoint2d& other) { return one.isEqualTo(other); };
    // The least is 5 + 3 + 2 = 10 corners: round the picture, a triangle and the way back. The
    // length has to be tested first, as the other tests reach for corners by index.
    if (outline.size() < slit + leastCorners + wayBack ||
        !std::equal(std::begin(roundPicture), std::end(roundPicture), outline.begin(), isSame) ||
        !isSame(outline.back(), roundPicture[0]) || !isSame(outline[outline.size() - wayBack], outline[slit]))
        return {};
    return {outline.begin() + slit, outline.end() - wayBack};
}

// Others repeat the first corner at the end.
bool isClosed(const std::vector<ZrGePoint2d>& outline)
{
    // Three corners and the repeated one are the least that can be closed, so the two corners of a
    // rectangle don't count as closed.
    return outline.size() > 3 && outline.front().isEqualTo(outline.back());
}

ZrDbImage::Clip clipForOthers(ZrDbImage::Clip clip, int release)
{
    constexpr int firstWithInverted = 29;
    // From this release on group 290 alone says that the inside is left out, and the corners stay
    // as they are.
    if (clip.isInverted && release < firstWithInverted && !clip.corners.empty()) {
        // outlineRoundHole returns to the first corner by itself, so a corner repeated before
        // would stand there twice.
        if (isClosed(clip.corners))
            clip.corners.pop_back();
        clip = {outlineRoundHole(allCorners(clip.corners)), false, clip.isOn};
    }
    // Two corners mean a rectangle and stay two. What outlineRoundHole made ends where it begins
    // and isn't lengthened again.
    if (clip.corners.size() > 2 && !isClosed(clip.corners))
        clip.corners.push_back(clip.corners.front());
    return clip;
}

// Partners take the pixels of a photograph as they lie in its file, which an editor may have turned since it
// was attached.
struct PixelTurn {
    int before = 1, now = 1; // see turnOfPhoto

    static PixelTurn forPartners(const FieldWriter& f, const ZrDbImageDefinition* definition)
    {
        // before and now stay equal here, so size gives back what it gets.
        if (!f.out.names() || !definition || !definition->turn())
            return {};
        const PictureHead head = readPictureHead(definition->getActiveFileName());
        // Where the head of the file can't be read its width isn't positive, and the photograph
        // counts as not turned since.
        return {definition->turn(), head.width > 0 ? head.turn : definition->turn()};
    }

    ZrGePoint2d size(ZrGePoint2d size) const
    {
        // Width and height change places only if one of the turns lies across and the other
        // doesn't: 300 by 200 then becomes 200 by 300.
        return photoTurn(before).isAcross() != photoTurn(now).isAcross() ? ZrGePoint2d(size.y, size.x) : size;
    }
    ZrGePoint2d corner(ZrGePoint2d corner) const
    {
        // The dot products give the corner's coordinates along the turned sides. This holds as
        // long as the sides of a default place have length 1 and stand at right angles.
        const ZrDbImage::Place sides = turned({}, before, now);
        const ZrGeVector3d way = ZrGePoint3d(corner.x, corner.y, 0) - sides.origin;
        return {way.dotProduct(sides.u), way.dotProduct(sides.v)};
    }
};

} // namespace

void fields(FieldWriter& f, ZrDbRasterImage& image)
{
    const PixelTurn turn =
        PixelTurn::forPartners(f, ZrDbObjectPointer<ZrDbImageDefinition>(image.definitionId()).object());
    // Place, size and corners must go through the same turn, or the outline would no longer fit
    // the picture.
    const ZrDbImage::Place place = turned(image.place(), turn.before, turn.now);
    const ZrDbImage::Clip clip = f.out.names() ? clipForOthers(image.clip(), f.out.release()) : image.clip();
    const ZrGePoint2d size = turn.size(sizeOf(image.definitionId()));
    f.put(90, 0);
    f.put(10, place.origin);
    // Files have the side of one pixel: a picture 400 pixels wide and 20 long gets 0.05. The
    // reader multiplies by the size in group 13 again.
    f.put(11, place.u / size.x);
    f.put(12, place.v / size.y);
    f.put(13, size);
    f.put(340, image.definitionId());
    f.put(70, (image.isImageShown() ? ImageFlag::Shown | ImageFlag::ShownTurned : 0) |
                  (clip.isOn ? ImageFlag::Clipped : 0) |
                  (image.look().isOpaque ? 0 : ImageFlag::Transparent));
    f.put(280, clip.isOn);
    f.put(281, image.look().brightness);
    f.put(282, image.look().contrast);
    f.put(283, image.look().fade);
    constexpr int rectangle = 1, polygon = 2;
    // Corners are turned as fractions, before toPixels, because size is already that of the turned
    // picture.
    std::vector<ZrGePoint2d> corners = clip.corners;
    for (ZrGePoint2d& corner : corners)
        corner = turn.corner(corner);
    // An unclipped picture is written as one rectangle over all of it, which the reader turns back
    // into no corners.
    if (corners.empty())
        corners = {{0, 1}, {1, 0}};
    f.put(71, corners.size() == 2 ? rectangle : polygon);
    f.put(91, corners.size());
    for (const ZrGePoint2d& corner : corners)
        f.put(14, toPixels(corner, size));
    f.put(290, clip.isInverted);
}

void fields(FieldReader& f, ZrDbRasterImage& image)
{
    ZrGePoint2d size = f.valueOr(13, ZrGePoint2d(1, 1));
    // fromPixels divides by this size, so a missing, zero or negative one becomes 1.
    size = {std::max(size.x, 1.0), std::max(size.y, 1.0)};
    image.setPlace({f.valueOr(10, ZrGePoint3d()), f.valueOr(11, ZrGeVector3d::kXAxis) * size.x,
                    f.valueOr(12, ZrGeVector3d::kYAxis) * size.y});
    image.setDefinitionId(f.valueOr(340, ZrDbObjectId()));
    const int flags = f.valueOr(70, ImageFlag::Shown);
    image.setImageShown(flags & ImageFlag::Shown);
    image.setLook(
        {f.valueOr(281, 50), f.valueOr(282, 50), f.valueOr(283, 0), !(flags & ImageFlag::Transparent)});
    ZrDbImage::Clip clip{pointsOf(f, 14), f.valueOr(290, 0) != 0, f.valueOr(280, 0) != 0};
    for (ZrGePoint2d& corner : clip.corners)
        corner = fromPixels(corner, size);
    // holeIn compares with corners between 0 and 1, so it has to come after fromPixels. An outline
    // along a slit counts as inverted whatever group 290 says.
    if (std::vector<ZrGePoint2d> hole = holeIn(clip.corners); !hole.empty())
        clip = {std::move(hole), true, clip.isOn};
    if (clip.corners.size() == 2 && clip.corners[0].isEqualTo({0, 1}) && clip.corners[1].isEqualTo({1, 0}))
        clip.corners.clear(); // all of it
    image.setClip(std::move(clip));
}

// Documents of other programs

// Files have the upper left and the lower right corner alone.
void fields(FieldWriter& f, ZrDbOle2Frame& frame)
{
    ZrDbExtents box;
    frame.getGeomExtents(box);
    const ZrGePoint3d low = box.minPoint(), high = box.maxPoint();
    const ZrDbOle2Frame::Document& document = frame.document();
    f.put(70, document.version);
    f.put(3, document.name);
    f.put(10, ZrGePoint3d(low.x, high.y, low.z));
    f.put(11, ZrGePoint3d(high.x, low.y, low.z));
    f.put(71, document.kind);
    f.put(72, document.space);
    f.put(90, document.bytes.size());
    f.out.bytes(310, {reinterpret_cast<const unsigned char*>(document.bytes.data()), document.bytes.size()});
    f.put(1, ZrString(L"OLE"));
}

void fields(FieldReader& f, ZrDbOle2Frame& frame)
{
    const ZrGePoint3d from = f.valueOr(10, ZrGePoint3d()), to = f.valueOr(11, ZrGePoint3d());
    // The two corners may come in either order: the lesser coordinates and absolute lengths make
    // the sides run right and up.
    const ZrGePoint3d low(std::min(from.x, to.x), std::min(from.y, to.y), from.z);
    const auto side = [](double length) { return length ? std::abs(length) : 1; }; // else nobody would see it
    frame.setPlace({low, {side(to.x - from.x), 0, 0}, {0, side(to.y - from.y), 0}});
    ZrDbOle2Frame::Document document;
    f.get(3, document.name);
    f.get(70, document.version);
    f.get(71, document.kind);
    f.get(72, document.space);
    bool hasBegun = false; // a picture of it may stand before it, in the same groups
    for (const Group& group : f.from.fields()) {
        hasBegun |= group.code == 90;
        if (hasBegun && group.code == 310)
            appendBytes(f.from, group, document.bytes);
    }
    frame.setDocument(std::move(document));
}

// Pages

// This program shows such pages in color.
static bool isBlackAndWhiteForOthers(const ObjectGroups& came)
{
    const Group* const flags = came.find(pageFlags);
    return flags && flags->integer & PageFlag::BlackAndWhite;
}

// Theirs goes up to 100, which shows a page as it is; here 50 does. Older versions gave them 50 for that.
static int contrastFromOthers(int theirs)
{
    // 100 and 99 become 50 and 60 becomes 30, but 50 stays 50, though halving would make it 25.
    return theirs == asItIs ? asItIs : std::clamp((theirs + 1) / 2, 0, asItIs);
}
static int contrastForOthers(const ObjectGroups& came, int contrast)
{
    // Halving loses odd numbers: 59 is read as 30, which would go back as 60. So the number that
    // came is written again as long as it still leads to the present contrast.
    const Group* const theirs = came.find(pageContrast);
    return theirs && contrastFromOthers(static_cast<int>(theirs->integer)) == contrast
               ? static_cast<int>(theirs->integer)
               : std::min(contrast, asItIs) * 2;
}

void fields(FieldWriter& f, ZrDbUnderlayReference& page)
{
    const ImageData& data = dataOf(&page);
    const ZrGePoint2d inches = inchesOf(data.definition);
    // Files measure the angle within the page's own plane, so the side is brought there from the
    // world first.
    const ZrGeVector3d u = ZrGeMatrix3d::worldToPlane(data.normal()) * data.place.u;
    const WrittenGroups came(f.out.names() ? numbersOfOriginal(page) : std::string());
    f.put(340, page.definitionId());
    f.put(10, ZrGeMatrix3d::worldToPlane(data.normal()) * data.place.origin);
    // The scale is drawing units for an inch: a page 612 points wide has 8.5 inches, and a side of
    // 17 gives 2.
    f.put(41, data.place.u.length() / inches.x);
    f.put(42, data.place.v.length() / inches.y);
    f.put(43, 1.0);
    f.putAngle(50, std::atan2(u.y, u.x));
    f.put(210, data.normal());
    f.put(pageFlags, (data.clip.isOn ? PageFlag::Clipped : 0) | (data.isShown ? PageFlag::Shown : 0) |
                         (isBlackAndWhiteForOthers(came) ? PageFlag::BlackAndWhite : 0) |
                         (data.clip.isInverted ? PageFlag::Inverted : 0));
    f.put(pageContrast, f.out.names() ? contrastForOthers(came, data.look.contrast) : data.look.contrast);
    f.put(282, data.look.fade);
    for (const ZrGePoint2d& corner : data.clip.corners)
        f.put(11, ZrGePoint2d(corner.x * inches.x, corner.y * inches.y));
}

static void giveSize(ImageData& data)
{
    // Expects place and corners still in inches. A definition without a width first gets the size
    // of its picture, so that inchesOf finds it just below.
    if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(data.definition, ZrDb::kForWrite);
        definition && definition->width() == 0) {
        if (const auto picture = shownPicture({definition->getActiveFileName(), pageOf(*definition)}))
            definition->setSize(picture->width, picture->height);
    }
    const ZrGePoint2d inches = inchesOf(data.definition);
    // The side was as long as one inch of the page and now covers all of it, while the corners go
    // from inches to fractions.
    data.place.u *= inches.x;
    data.place.v *= inches.y;
    for (ZrGePoint2d& corner : data.clip.corners)
        corner = {corner.x / inches.x, corner.y / inches.y};
    // Otherwise giveSizes would scale the same page once more.
    data.isInInches = false;
}

void fields(FieldReader& f, ZrDbUnderlayReference& page)
{
    ZrGeVector3d normal = f.valueOr(210, ZrGeVector3d::kZAxis);
    // A zero vector has no direction to normalize, so the page then lies flat.
    if (normal.isZeroLength())
        normal = ZrGeVector3d::kZAxis;
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(normal.normal());
    const double angle = f.angle(50);
    const ZrGeVector3d along(std::cos(angle), std::sin(angle), 0), up(-along.y, along.x, 0);
    page.setPlace({toWorld * f.valueOr(10, ZrGePoint3d()), toWorld * along * f.valueOr(41, 1.0),
                   toWorld * up * f.valueOr(42, 1.0)});
    page.setDefinitionId(f.valueOr(340, ZrDbObjectId()));
    const int flags = f.valueOr(pageFlags, PageFlag::Shown);
    page.setImageShown(flags & PageFlag::Shown);
    const int contrast = f.valueOr(pageContrast, asItIs);
    // Files of this program hold the contrast as it is here, unless they were written for others,
    // whose numbers go up to 100.
    const bool isAsHere = f.from.isOurs() && !f.from.isForOthers;
    page.setLook({.contrast = isAsHere ? contrast : contrastFromOthers(contrast), .fade = f.valueOr(282, 0)});
    page.setClip({pointsOf(f, 11), (flags & PageFlag::Inverted) != 0, (flags & PageFlag::Clipped) != 0});
    ImageData& data = dataOf(&page);
    data.isInInches = true;
    // With no definition there is nothing to wait for. One that isn't in memory yet leaves the
    // page to giveSizes.
    if (!data.definition || data.definition->objectInMemory())
        giveSize(data);
}

void giveSizes(ZrDbImpDatabase& drawing)
{
    drawing.forEachOf<ZrDbUnderlayReference>([](ZrDbStub& stub) {
        auto* const page = ZrDbUnderlayReference::cast(stub.objectInMemory());
        // Pages whose definition was there when they were read have their size already and are
        // passed over.
        if (page && dataOf(page).isInInches)
            giveSize(dataOf(page));
    });
}

// Definitions

constexpr int turnOfPixels = 70; // here alone

static void writePicture(FieldWriter& f, const ZrDbRasterImageDef& definition, const ZrGePoint2d& size)
{
    f.put(90, 0);
    f.put(1, definition.getSourceFileName());
    f.put(10, size);
    f.put(11, ZrGePoint2d(1, 1));
    f.put(280, 1); // it is loaded
    f.put(281, 0); // its pixels have no size
}

void fields(FieldWriter& f, ZrDbRasterImageDef& definition)
{
    const ZrGePoint2d size(definition.width(), definition.height()),
        turned = PixelTurn::forPartners(f, &definition).size(size);
    if (f.out.names())
        writeInForm(f, "picture", definition, [&](FieldWriter& own, const ZrDbRasterImageDef& each) {
            writePicture(own, each, turned);
        });
    else {
        writePicture(f, definition, size);
        // Others don't get the turn, since the size written for them already allows for it.
        f.put(turnOfPixels, definition.turn());
    }
}

void fields(FieldReader& f, ZrDbRasterImageDef& definition)
{
    const ZrGePoint2d size = f.valueOr(10, ZrGePoint2d());
    definition.setUnderlayItem(f.valueOr(1, ZrString()), L"", L"");
    definition.setSize(size.x, size.y);
    // Group 70 has this meaning in this program's files alone, so it isn't taken from others.
    if (f.from.isOurs())
        definition.setTurn(f.valueOr(turnOfPixels, 0));
}

void fields(FieldWriter& f, ZrDbUnderlayDefinition& definition)
{
    f.put(1, definition.getSourceFileName());
    f.put(2, definition.getItemName());
}

void fields(FieldReader& f, ZrDbUnderlayDefinition& definition)
{
    definition.setUnderlayItem(f.valueOr(1, ZrString()), L"", f.valueOr(2, ZrString()));
}

} // namespace zr
