/*
 * Places pictures in a drawing: raster images, wipeouts that hide what lies behind them, and pages
 * of PDF, DWF and DGN files. A picture has an origin and two edge vectors, and clip corners are
 * counted along these edges from 0 to 1. Drawing paints the content within the clip and then, if
 * the header wants it, the frame; extents and edges come from the same outlines as the frame.
 * Setters, grips, transformations and reading all refuse a place without area, because the way
 * from the drawing to the picture is an inverse. At the end, all pictures of a changed file are
 * refitted.
 */
#include "database/ZrDbImage.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/host/texts.h"
#include "database/images/image_data.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"
#include "geometry/area.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiClipBoundary.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"
#include "imaging/jpeg.h"
#include "imaging/ZrGiImageBGRA32.h"

ZR_RX_CLASS(ZrDbImage, L"ZrDbEntity", nullptr)
ZR_RX_CLASS(ZrDbRasterImage, L"ZrDbImage", zrrxInstantiateClass<ZrDbRasterImage>, 0, L"IMAGE")
ZR_RX_CLASS(ZrDbWipeout, L"ZrDbRasterImage", zrrxInstantiateClass<ZrDbWipeout>, 0, L"WIPEOUT")
ZR_RX_CLASS(ZrDbUnderlayReference, L"ZrDbImage", nullptr)
ZR_RX_CLASS(ZrDbPdfReference, L"ZrDbUnderlayReference", zrrxInstantiateClass<ZrDbPdfReference>, 0,
            L"PDFUNDERLAY")
ZR_RX_CLASS(ZrDbDwfReference, L"ZrDbUnderlayReference", zrrxInstantiateClass<ZrDbDwfReference>, 0,
            L"DWFUNDERLAY")
ZR_RX_CLASS(ZrDbDgnReference, L"ZrDbUnderlayReference", zrrxInstantiateClass<ZrDbDgnReference>, 0,
            L"DGNUNDERLAY")

// Drawings that are read have to find them.
[[maybe_unused]] static const bool registered = [] {
    // Bases stand before the classes that name them as parent, and a new class has to keep to that
    // order.
    for (const auto init :
         {ZrDbImage::rxInit, ZrDbRasterImage::rxInit, ZrDbWipeout::rxInit, ZrDbUnderlayReference::rxInit,
          ZrDbPdfReference::rxInit, ZrDbDwfReference::rxInit, ZrDbDgnReference::rxInit})
        init();
    return true;
}();

using Status = Zorv::ErrorStatus;

namespace
{
using Data = zr::ImageData;

Data& data(const ZrDbImage* image)
{
    return zr::dataOf(image);
}

// Lower left, lower right, upper right, upper left. The grips rely on this order: corners 1 and 2
// are on the right, 2 and 3 at the top.
constexpr ZrGePoint2d wholePicture[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};

std::vector<ZrGePoint3d> inWorld(const ZrDbImage::Place& place, std::span<const ZrGePoint2d> corners)
{
    std::vector<ZrGePoint3d> points;
    for (const ZrGePoint2d& corner : corners)
        points.push_back(place.origin + place.u * corner.x + place.v * corner.y);
    return points;
}

// How far the whole picture reaches, counted in edges of the place. Without a definition it is (1,
// 1), the place itself.
ZrGePoint2d farCorner(const Data& own)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(own.definition);
    return definition ? definition->farCorner() : ZrGePoint2d(1, 1);
}

// Of all that its file shows by now.
ZrDbImage::Place wholePlace(const Data& own)
{
    const ZrGePoint2d far = farCorner(own);
    // With a far corner of (2, 1) the picture is twice as wide as its place and just as high.
    return {own.place.origin, own.place.u * far.x, own.place.v * far.y};
}

// Corners that can be pulled.
std::vector<ZrGePoint3d> cornersOf(const Data& own)
{
    return own.isClipped() ? inWorld(own.place, zr::allCorners(own.clip.corners))
                           : inWorld(wholePlace(own), wholePicture);
}

// Round what shows. Left out parts have an outline as well. Whoever cuts a corner off draws past the picture,
// where nothing of it lies.
std::vector<std::vector<ZrGePoint3d>> outlines(const Data& own)
{
    std::vector<std::vector<ZrGePoint3d>> loops;
    const ZrGePoint2d far = farCorner(own);
    // Parts inside the clip are kept, or those outside it when the clip is inverted. Their corners
    // are on the picture, so inWorld() brings them into the drawing.
    if (own.isClipped())
        for (const std::vector<ZrGePoint2d>& part :
             zr::partsOf({{0, 0}, {far.x, 0}, far, {0, far.y}}, zr::allCorners(own.clip.corners),
                         !own.clip.isInverted))
            loops.push_back(inWorld(own.place, part));
    if (loops.empty()) // nothing is left: it can be found by that
        loops.push_back(cornersOf(own));
    return loops;
}

bool hasArea(const ZrDbImage::Place& place)
{
    // The second limit is the sine of the angle between the edges, so long edges can't make up for
    // being nearly parallel. With edges of 1e6 and a sine of 1e-13 the area is 0.1, well over the
    // first limit, but the second one asks for more than 1.
    constexpr double leastArea = 1e-20,
                     leastSine = 1e-12; // else no way leads from the drawing to the picture
    const double area = place.u.crossProduct(place.v).length();
    return zr::isFinite(place.origin) && zr::isFinite(place.u) && zr::isFinite(place.v) && area > leastArea &&
           area > leastSine * place.u.length() * place.v.length();
}

bool hasArea(const std::vector<ZrGePoint2d>& corners)
{
    // Both sides of the box round the corners are measured, so a single point or an upright or
    // level line is refused.
    constexpr double leastSide = 1e-9;
    if (corners.empty())
        return true; // all of the picture
    ZrGePoint2d low = corners[0], high = low;
    for (const ZrGePoint2d& corner : corners) {
        if (!zr::isFinite(corner))
            return false;
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return high.x - low.x > leastSide && high.y - low.y > leastSide;
}

// Limits drawing to the clip for as long as it lives. Its scope therefore decides what is cut: the
// content, but not the frame drawn after it.
class ShownPart
{
public:
    ShownPart(const Data& own, ZrGiWorldDraw& draw) : m_geometry(draw.geometry())
    {
        if (!own.isClipped())
            return;
        ZrGiClipBoundary boundary;
        boundary.points = own.clip.corners;
        boundary.isInverted = own.clip.isInverted;
        // The corners are given on the picture, so the boundary needs the way from the drawing
        // back to it.
        boundary.toPlane = own.toWorld().inverse();
        m_isLimited = m_geometry.pushClipBoundary(&boundary);
    }
    ~ShownPart()
    {
        // Only a boundary that was really pushed is popped, else one that belongs to somebody else
        // would go.
        if (m_isLimited)
            m_geometry.popClipBoundary();
    }
    // A copy would pop the same boundary a second time.
    ShownPart(const ShownPart&) = delete;
    ShownPart& operator=(const ShownPart&) = delete;

private:
    ZrGiWorldGeometry& m_geometry;
    bool m_isLimited = false;
};

// Where the picture should be.
void drawName(ZrGiWorldDraw& draw, const Data& own, const ZrString& name)
{
    // The height below is divided by the length of the name, which must not be zero.
    if (name.empty())
        return;
    const ZrDbImage::Place place = wholePlace(own);
    constexpr double shareOfWidth = 0.9, shareOfHeight = 0.1; // at the most
    const ZrGeVector3d &u = place.u, &v = place.v;
    // The stricter limit wins. In a picture 100 wide and 50 high, a name of 10 characters gets
    // min(5, 9) = 5, and one of 30 gets min(5, 3) = 3.
    const double height =
        std::min(v.length() * shareOfHeight, u.length() * shareOfWidth / static_cast<double>(name.size()));
    // The text begins a twentieth of the width from the left edge, at half the height.
    draw.geometry().text(place.origin + u * ((1 - shareOfWidth) / 2) + v * 0.5, own.normal(), u.normal(),
                         height, 1, 0, name);
}
} // namespace

zr::ImageData& zr::dataOf(const ZrDbImage* image)
{
    // The cast holds because the constructors give the entity an ImageData or a type derived from
    // it. Those derived classes must keep to that.
    return static_cast<ImageData&>(*image->imp());
}

std::vector<std::vector<ZrGePoint3d>> zr::outlinesOf(const ZrDbImage& image)
{
    return outlines(dataOf(&image));
}

std::vector<ZrGePoint2d> zr::allCorners(const std::vector<ZrGePoint2d>& corners)
{
    // The boundary class itself completes the corners, so outlines and grips agree with what is
    // cut when drawing. Two corners stand for a rectangle.
    ZrGiClipBoundary boundary;
    boundary.points = corners;
    return boundary.corners();
}

ZrDbImage::ZrDbImage() : ZrDbImage(new Data) {}
ZrDbImage::ZrDbImage(zr::ImageData* data) : ZrDbEntity(data) {}

ZrDbObjectId ZrDbImage::definitionId() const
{
    return data(this).definition;
}
const ZrDbImage::Place& ZrDbImage::place() const
{
    return data(this).place;
}
const ZrDbImage::Clip& ZrDbImage::clip() const
{
    return data(this).clip;
}
const zr::PictureLook& ZrDbImage::look() const
{
    return data(this).look;
}
bool ZrDbImage::isImageShown() const
{
    return data(this).isShown;
}

Status ZrDbImage::setDefinitionId(ZrDbObjectId definition)
{
    return zr::change(this, true, [&] { data(this).definition = definition; });
}
Status ZrDbImage::setPlace(const Place& place)
{
    // ShownPart, moveCorner() and takeShapeOfFile() invert the matrix made from the place, which
    // fails without an area.
    return zr::change(this, hasArea(place), [&] { data(this).place = place; });
}
Status ZrDbImage::setClip(Clip clip)
{
    // No corners at all are allowed and mean the whole picture. The corners are tested before the
    // lambda moves them away.
    return zr::change(this, clip.corners.size() != 1 && hasArea(clip.corners),
                      [&] { data(this).clip = std::move(clip); });
}
Status ZrDbImage::setLook(const zr::PictureLook& look)
{
    // Shares are percentages, and both 0 and 100 are allowed.
    const auto isShare = [](int value) { return value >= 0 && value <= 100; };
    return zr::change(this, isShare(look.brightness) && isShare(look.contrast) && isShare(look.fade),
                      [&] { data(this).look = look; });
}
Status ZrDbImage::setImageShown(bool shown)
{
    return zr::change(this, true, [&] { data(this).isShown = shown; });
}

// Drawing

// Where its file has got other proportions than before, it is shown whole within its frame, not squeezed.
static ZrDbImage::Place fitted(ZrDbImage::Place place, double before, double now)
{
    // Differences of up to one percent, as rounded sizes bring them, leave the place alone.
    constexpr double unseen = 0.01;
    // Proportions that aren't known count as unchanged.
    const double wider = before > 0 && now > 0 ? now / before : 1;
    if (std::abs(wider - 1) <= unseen)
        return place;
    // The edge that has become too long is shortened, and half of what it loses is added to the
    // origin to keep the picture centred. From 2 to 1, wider is 0.5: u is halved and the origin
    // moves by a quarter of the old u. From 2 to 4, v is halved instead.
    ZrGeVector3d& shorter = wider > 1 ? place.v : place.u;
    // shorter refers into place and is about to change, so the full edge is copied first.
    const ZrGeVector3d whole = shorter;
    shorter *= std::min(wider, 1 / wider);
    place.origin += (whole - shorter) / 2;
    return place;
}

ZrDbImage::Place zr::turned(const ZrDbImage::Place& place, int from, int to)
{
    const zr::PhotoTurn &before = zr::photoTurn(from), &now = zr::photoTurn(to);
    // A direction is split into its shares along the old row and the old up, which are what u and
    // v stand for. The new edges are then put together from those shares.
    const auto way = [&](int x, int y) { // on the upright picture
        return place.u * (x * before.rowX + y * before.rowY) + place.v * (x * before.upX + y * before.upY);
    };
    return {place.origin + way(now.x - before.x, now.y - before.y), way(now.rowX, now.rowY),
            way(now.upX, now.upY)};
}

static ZrDbImage::Place placeOfPixels(const ZrDbImage::Place& place, const ZrDbImageDefinition& definition,
                                      const zr::SharedPicture& picture)
{
    // A turn of 0 in the definition means that none was noted. The picture's own turn is taken
    // then, and turned() has nothing to change.
    const int turn = definition.turn() ? definition.turn() : picture.turn;
    // When one of the turns lies across the other, width and height have changed places. A file of
    // 4000 by 3000 is then compared as 0.75 and not 1.33, so a definition of 3000 by 4000 finds it
    // unchanged. The caller has made sure that the definition's height isn't zero.
    const bool isAcross = zr::photoTurn(turn).isAcross() != zr::photoTurn(picture.turn).isAcross();
    const double now = picture.width / picture.height;
    return zr::turned(fitted(place, definition.width() / definition.height(), isAcross ? 1 / now : now), turn,
                      picture.turn);
}

// Older versions kept what partners say of pages, where 100 means: as it is.
static zr::PictureLook lookOfPage(zr::PictureLook look)
{
    // Only the copy used for drawing is changed; the look that the image keeps stays as it is.
    constexpr int asItIsForOthers = 100;
    if (look.contrast == asItIsForOthers)
        look.contrast = zr::PictureLook().contrast;
    return look;
}

// Returns false when there is no picture to paint, and subWorldDraw() then writes the name in its
// place.
bool ZrDbImage::drawContent(ZrGiWorldDraw& draw) const
{
    const Data& own = data(this);
    std::shared_ptr<const zr::SharedPicture> picture;
    Place shown = own.place;
    if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(own.definition); definition) {
        const zr::PictureFile file{definition->getActiveFileName(), zr::pageOf(*definition)};
        const bool isPage = zr::isPagesFile(file.path);
        picture =
            file.path.empty() ? nullptr : zr::shownPicture(file, isPage ? lookOfPage(own.look) : own.look);
        if (picture && isPage) {
            // The paper size is noted first, because wholePlace() asks the definition how far the
            // page reaches.
            definition->notePaper(picture->width, picture->height);
            shown = wholePlace(own);
        } else if (picture && definition->height() > 0) {
            shown = placeOfPixels(own.place, *definition, *picture);
        }
    }
    if (!picture)
        return false;
    // The picture is moved away here, so whatever depends on its size has to be worked out before.
    draw.geometry().image(ZrGiImageBGRA32(std::move(picture)), shown.origin, shown.u, shown.v);
    return true;
}

ZrString ZrDbImage::caption() const
{
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(definitionId());
    // Without a definition the caption is empty, and drawName() leaves it out.
    return definition ? definition->getSourceFileName() : ZrString();
}

bool ZrDbImage::subWorldDraw(ZrGiWorldDraw* draw)
{
    const Data& own = data(this);
    // Who looks for lines wants the outline, not what would be painted.
    const bool isPainted = draw->context()->showsPictures();
    if (isPainted && own.isShown) {
        // Ends with this block, before the outlines are drawn, so the clip doesn't cut the frame.
        const ShownPart part(own, *draw);
        // Where the picture is missing the frame setting isn't asked: the outline is drawn in any
        // case, to show where the picture belongs. An image outside a database counts as having
        // its frame shown.
        if (!drawContent(*draw)) {
            drawName(*draw, own, caption());
            draw->context()->missesPicture(caption());
        } else if (const int frame = database() ? frameIn(database()->imp()->header()) : int{Shown};
                   frame == Hidden || (frame == ShownOnScreen && draw->context()->isPlotGeneration()))
            return true;
    } else if (own.isShown && ZrDbWipeout::cast(this)) {
        const ShownPart part(own, *draw); // a mask is no picture: it hides lines in views of lines, too
        drawContent(*draw);
    }
    for (std::vector<ZrGePoint3d>& loop : outlines(own)) {
        // The polyline doesn't close by itself, so the first corner is added at the end: four
        // corners make five points.
        loop.push_back(loop.front());
        draw->geometry().polyline(static_cast<unsigned>(loop.size()), loop.data());
    }
    return true;
}

// subWorldDraw() asks for the frame through this method, so each sort of picture follows its own
// header variable.
int ZrDbRasterImage::frameIn(const ZrDbHeader& header) const
{
    return header.imageFrame();
}
int ZrDbWipeout::frameIn(const ZrDbHeader& header) const
{
    return header.wipeoutFrame();
}
int ZrDbPdfReference::frameIn(const ZrDbHeader& header) const
{
    return header.pdfframe();
}
int ZrDbDwfReference::frameIn(const ZrDbHeader& header) const
{
    return header.dwfframe();
}
int ZrDbDgnReference::frameIn(const ZrDbHeader& header) const
{
    return header.dgnframe();
}

bool ZrDbWipeout::drawContent(ZrGiWorldDraw& draw) const
{
    // A wipeout has no file. Its whole place is filled with the background colour, and the clip
    // set by the caller gives it its shape. As this can't fail, no name is ever written in its
    // place.
    const std::vector<ZrGePoint3d> corners = inWorld(place(), wholePicture);
    fillPolygon(draw, static_cast<unsigned>(corners.size()), corners.data(), backgroundColour());
    return true;
}

// Where it is

Status ZrDbImage::subGetGeomExtents(ZrDbExtents& extents) const
{
    // Starts afresh, so only the outlines count. A clipped picture reaches as far as what shows of
    // it and not as its whole place.
    extents = {};
    for (const std::vector<ZrGePoint3d>& loop : outlines(data(this)))
        for (const ZrGePoint3d& corner : loop)
            extents.grow(corner);
    return Zorv::eOk;
}

void ZrDbImage::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(data(this).normal());
}

Status ZrDbImage::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    plane = ZrGePlane(place().origin, data(this).normal());
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}

Status ZrDbImage::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    for (const std::vector<ZrGePoint3d>& loop : outlines(data(this)))
        for (std::size_t i = 0; i < loop.size(); ++i)
            edges.push_back(std::make_unique<ZrGeLineSeg3d>(loop[i], loop[(i + 1) % loop.size()]));
    return Zorv::eOk;
}

void ZrDbImage::subList() const
{
    const Data& own = data(this);
    // Turn 1 is the upright one. It also stands in where there is no definition, or where the
    // definition has noted none.
    int turn = 1;
    if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(own.definition); definition) {
        zr::listText(Message::ListedFile, definition->getSourceFileName());
        if (definition->getActiveFileName().empty())
            zr::listText(Message::ListedFileFound, zr::databaseText(Message::ListedNo));
        else if (const ZrString other = definition->standIn(); !other.empty())
            zr::listText(Message::ListedFileFound, other);
        if (!definition->getItemName().empty())
            zr::listText(Message::ListedPage, definition->getItemName());
        turn = std::max(definition->turn(), turn);
    }
    const Place whole =
        zr::turned(wholePlace(own), turn, 1); // as it was attached, however the phone was held
    zr::listPoint(Message::ListedPoint, whole.origin);
    zr::listDistance(Message::ListedWidth, whole.u.length());
    zr::listDistance(Message::ListedHeight, whole.v.length());
    const ZrGeVector3d normal = whole.u.crossProduct(whole.v).normal();
    // The angle is measured within the plane of the picture, so it makes sense for pictures that
    // are tilted in space as well.
    const ZrGeVector3d way = ZrGeMatrix3d::worldToPlane(normal) * whole.u;
    zr::listDirection(Message::ListedRotation, std::atan2(way.y, way.x), normal);
}

// Changes

Status ZrDbImage::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // The result is tried on a copy. A matrix that flattens the picture gives an error and leaves
    // the place as it was.
    Place moved = place();
    moved.origin.transformBy(matrix);
    moved.u.transformBy(matrix);
    moved.v.transformBy(matrix);
    if (!hasArea(moved))
        return Zorv::eSingular;
    data(this).place = moved;
    return Zorv::eOk;
}

Status ZrDbUnderlayReference::subTransformBy(const ZrGeMatrix3d& matrix)
{
    constexpr double upright = 1e-9; // cosine
    // Both edges have length 1 here, so their product is the cosine of the angle between them.
    // Edges (1, 1) and (-1, 1), stretched to twice their x, become (2, 1) and (-2, 1) with a
    // cosine of -0.6: refused, as a page must keep its right angles.
    const ZrGeVector3d u = (matrix * place().u).normal(), v = (matrix * place().v).normal();
    return std::abs(u.dotProduct(v)) > upright ? Zorv::eNotApplicable : ZrDbImage::subTransformBy(matrix);
}

// The corners of what shows, then its middle.
Status ZrDbImage::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    const std::vector<ZrGePoint3d> corners = cornersOf(data(this));
    // Points can't be added, so the offsets from the first corner are summed and their average is
    // put onto it. The middle comes after all corners, and subMoveGripPointsAt() knows it by that
    // index.
    ZrGeVector3d sum;
    for (const ZrGePoint3d& corner : corners) {
        points.append(corner);
        sum += corner - corners.front();
    }
    points.append(corners.front() + sum / static_cast<double>(corners.size()));
    return Zorv::eOk;
}

namespace
{
// A corner of a rectangle takes along those beside it.
void moveCorner(Data& own, std::size_t corner, const ZrGeVector3d& offset)
{
    // The offset comes in units of the drawing, while clip corners are counted along the edges of
    // the picture.
    const ZrGeVector3d way = own.toWorld().inverse() * offset;
    std::vector<ZrGePoint2d>& corners = own.clip.corners;
    if (corners.size() != 2) {
        corners[corner] += ZrGeVector2d(way.x, way.y);
        return;
    }
    // Only the lower left and the upper right corner are kept. Pulling grip 1, the lower right,
    // changes x of the second and y of the first; grip 3 changes x of the first and y of the
    // second.
    corners[corner == 1 || corner == 2].x += way.x;
    corners[corner >= 2].y += way.y;
}

// The opposite corner stays, and so does the shape.
ZrDbImage::Place sizedAt(const ZrDbImage::Place& place, std::size_t corner, const ZrGeVector3d& offset)
{
    // This is the diagonal from the fixed corner to the pulled one, and only the part of the
    // offset along it counts. For edges of 4 and 3 and corner 2 it is (4, 3): an offset of (4, 3)
    // gives 1 + 25 / 25 = 2, and one of (3, -4) lies across it and gives 1.
    const ZrGeVector3d across =
        place.u * (corner == 1 || corner == 2 ? 1 : -1) + place.v * (corner >= 2 ? 1 : -1);
    const double factor = 1 + offset.dotProduct(across) / across.lengthSqrd();
    const ZrGePoint3d fixed =
        place.origin + place.u * (corner == 1 || corner == 2 ? 0 : 1) + place.v * (corner >= 2 ? 0 : 1);
    return {fixed + (place.origin - fixed) * factor, place.u * factor, place.v * factor};
}
} // namespace

Status ZrDbImage::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& own = data(this);
    const bool isClipped = own.isClipped();
    const int corners = isClipped ? static_cast<int>(zr::allCorners(own.clip.corners).size()) : 4;
    // Several corners may have moved before the clip turns out to be flat, so the old one is kept
    // to go back to.
    const Clip before = own.clip;
    // This pass comes before any corner is moved, so a bad index found here leaves the clip
    // untouched. The middle moves the whole picture once, and other grips held with it are
    // ignored.
    for (const int index : indices) {
        if (index < 0 || index > corners)
            return Zorv::eBadIndex;
        if (index == corners) {
            own.place.origin += offset;
            return Zorv::eOk;
        }
    }
    for (const int index : indices) {
        if (isClipped) {
            moveCorner(own, static_cast<std::size_t>(index), offset);
            continue;
        }
        const ZrGePoint2d far = farCorner(own);
        const Place sized = sizedAt(wholePlace(own), static_cast<std::size_t>(index), offset);
        // A corner pulled past the fixed one makes the factor negative, which would turn the
        // picture round.
        if (!hasArea(sized) || sized.u.dotProduct(own.place.u) < 0)
            return Zorv::eNotApplicable;
        // The size was worked out for the whole picture, but the place is counted without the far
        // corner. With a far corner of 2 in x, a whole width of 8 gives a u of 4.
        own.place = {sized.origin, sized.u / far.x, sized.v / far.y};
        break; // two corners would be a stretch, which a picture doesn't follow
    }
    if (hasArea(own.clip.corners))
        return Zorv::eOk;
    own.clip = before;
    return Zorv::eNotApplicable;
}

// STRETCH moves it as a whole, or not at all.
Status ZrDbImage::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(place().origin);
    return Zorv::eOk;
}
Status ZrDbImage::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // However many indices are given, the offset is applied once, as there is a single point.
    if (!indices.isEmpty())
        data(this).place.origin += offset;
    return Zorv::eOk;
}

// Files

void zr::ImageData::fields(Fields& f)
{
    ZrDbImpEntity::fields(f);
    // The same calls serve reading and writing, so their order is the layout in the file and has
    // to stay.
    f(0, definition);
    f(0, place.origin);
    f(0, place.u);
    f(0, place.v);
    f.list(clip.corners, [&](ZrGePoint2d& each) { f(0, each); });
    for (bool* const flag : {&clip.isInverted, &clip.isOn, &isShown, &look.isOpaque})
        f(0, *flag);
    for (int* const share : {&look.brightness, &look.contrast, &look.fade}) {
        // A byte goes up to 255, a share only to 100: larger ones are cut down to that.
        f.byte(0, *share);
        *share = std::min(*share, 100);
    }
    // Reading goes past the setters, so their rules for place and clip are applied here too.
    if (f.reads() && (!hasArea(place) || clip.corners.size() == 1 || !hasArea(clip.corners)))
        f.refuse();
}

ZrDbObjectIdArray zr::imagesOf(ZrDbObjectId definition)
{
    ZrDbObjectIdArray images;
    for (SymUtil::Iterator block(SymUtil::kBlock, definition.database(), SymUtil::Iterator::kPattern, L"*");
         !definition.isNull() && !block.done(); block.step()) {
        const ZrDbSpace* const space = zrdbSpaceOf(block.getRecordId());
        // The class is known from the id, so entities that aren't pictures needn't be opened.
        for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
            if (const ZrDbObjectPointer<ZrDbImage> image(
                    ZrDbObjectId(each).objectClass()->isDerivedFrom(ZrDbImage::desc()) ? ZrDbObjectId(each)
                                                                                       : ZrDbObjectId());
                image && image->definitionId() == definition)
                images.append(each);
    }
    return images;
}

// Clips stay where they are in the drawing.
void zr::takeShapeOfFile(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(id, ZrDb::kForWrite);
    const ZrGePoint2d now = definition ? definition->sizeNow() : ZrGePoint2d();
    // When the file tells no size, everything stays as it is.
    if (!(now.x > 0 && now.y > 0))
        return;
    const double before = definition->height() > 0 ? definition->width() / definition->height() : 0;
    for (const ZrDbObjectId each : imagesOf(id)) {
        const ZrDbObjectPointer<ZrDbImage> image(each, ZrDb::kForWrite);
        if (!image)
            continue;
        const Data& own = dataOf(&*image);
        // A copy from before the change: own is a reference, and its place is replaced by
        // setPlace().
        const ZrGeMatrix3d toWorld = own.toWorld();
        image->setPlace(definition->isKindOf(ZrDbUnderlayDefinition::desc())
                            ? wholePlace(own)
                            : fitted(own.place, before, now.x / now.y));
        // Leads from the old picture into the drawing and from there onto the new one. If u
        // shrinks from 4 to 2 and the origin moves by 1, an old corner at x = 0.25 is at 1 in the
        // drawing and becomes x = 0 on the new picture.
        const ZrGeMatrix3d toNew = own.toWorld().inverse() * toWorld;
        ZrDbImage::Clip clip = own.clip;
        for (ZrGePoint2d& corner : clip.corners) {
            const ZrGePoint3d there = toNew * ZrGePoint3d(corner.x, corner.y, 0);
            corner = {there.x, there.y};
        }
        image->setClip(std::move(clip));
    }
    // Comes last, when all pictures have been fitted from the proportions before to the new ones.
    // The next change of the file starts from this size.
    definition->setSize(now.x, now.y);
}
