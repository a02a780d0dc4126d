/*
 * Keeps the data of a one-line text entity consistent and answers for its drawing, extents,
 * snapping and movement. Nearly every setter goes through one helper, which changes the shared
 * TextData and then, for justified text, works the place out again from the alignment point.
 * Readers turn that place into a frame, which converts between the coordinates of the letters and
 * those of the drawing. Text whose data shows paragraphs takes another path: it is described as
 * PlacedParagraphs, and these give its middle, corners, letters and drawing.
 */
#include "database/ZrDbText.h"

#include <cmath>
#include <numbers>

#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/fields/background.h"
#include "database/held_fields.h"
#include "database/text/justification.h"
#include "database/text/placed_letters.h"
#include "database/text/placed_paragraphs.h"
#include "database/text/used_style.h"
#include "database/text/written_line.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "geometry/classic_vectors.h"
#include "geometry/plane.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbText, L"ZrDbEntity", zrrxInstantiateClass<ZrDbText>, 0, L"TEXT")

using Status = Zorv::ErrorStatus;
using zr::TextData;
using zr::TextPlace;

namespace
{

// Takes a const text but gives data that can be changed, so the compiler does not keep a const
// method from writing. Whoever changes something through it sees to the write check.
TextData& data(const ZrDbText* text)
{
    return static_cast<TextData&>(*text->imp());
}

const ZrDbTextStyleTableRecord* styleOf(const ZrDbText* text)
{
    return zr::usedStyle(data(text).style, zr::drawingOf(*text));
}

// Whatever changes about justified text, its alignment point holds it.
template <class Change> Status change(ZrDbText* text, bool valid, const Change& change)
{
    return zr::change(text, valid, [&] {
        change(data(text));
        // Asked after the change, so a setter that makes text justified also moves it to its
        // alignment point at once. Setting it back to left and base moves nothing: the position
        // stays where it was last put.
        if (text->isJustified())
            zr::justify(data(text), text->fonts());
    });
}

// Only for text that shows paragraphs: the column is dereferenced untested, so each caller asks
// showsParagraphs() first.
zr::PlacedParagraphs paragraphsOf(const ZrDbText* text)
{
    const TextData& from = data(text);
    const TextPlace& place = from.place;
    const zr::TextColumn& column = *from.column();
    zr::PlacedParagraphs all;
    all.contents = from.text;
    all.frame = {place.height, column.width, zr::attachmentOf(from), column.spacing, column.isExact};
    all.origin = text->isJustified() ? from.alignment : place.position;
    all.x = place.direction() * (place.isBackward ? -1.0 : 1.0);
    // With up being normal × x, text that is only backward has both turned, which mirrors it
    // sideways and leaves up alone. Only upside down turns the normal, so just up is reversed.
    // With both, x turns and the normal does not, which is half a turn without any mirroring.
    all.normal = text->normal() * (place.isBackward != place.isUpsideDown ? -1.0 : 1.0); // seen from behind
    all.drawing = zr::drawingOf(*text);
    all.takeLook(from.style, place.height);
    // These come after takeLook(), so that the width factor and slant of the text itself have the
    // last word.
    all.look.widthFactor = place.widthFactor;
    all.look.obliquing = place.obliquing;
    return all;
}

// The box is in units of the text height, before width factor, slant and rotation. Blanks at first
// do not count; a text of nothing but blanks would then have no box, so it is measured again with
// blanks counted.
zr::WrittenLine::Box boxOf(const ZrDbText* text)
{
    const ZrString& shown = data(text).shownText();
    const zr::WrittenLine line(shown, static_cast<int>(shown.size()), zr::Codes::Resolve);
    const auto box = line.measure(text->fonts(), 1, false);
    return box.isEmpty ? line.measure(text->fonts(), 1, true) : box;
}

// In the frame of its letters. What holds the middle of a text has to stay there, whatever it says later, and
// words on one line stay on one, whichever of them have a tail.
ZrGePoint2d middleOf(const ZrDbText* text)
{
    const TextData& from = data(text);
    const TextPlace::Frame frame = from.place.frame();
    if (from.showsParagraphs())
        return frame.from(paragraphsOf(text).middle());
    const ZrGePoint2d held = frame.from(from.alignment);
    if (text->horizontalMode() == ZrDbText::kMiddle)
        return held;
    // In units of the text height. A fixed half is used for letters in a row, since the measured
    // box would shift the middle whenever a letter with a tail came or went.
    constexpr double middleOfCapitals = 0.5;
    const auto box = boxOf(text);
    const bool isColumn = text->fonts().flags & ZrFontDescription::Vertical;
    ZrGePoint2d middle((box.low.x + box.high.x) / 2,
                       isColumn ? (box.low.y + box.high.y) / 2 : middleOfCapitals);
    double& along = isColumn ? middle.y : middle.x;
    const double heldAlong = isColumn ? held.y : held.x;
    // The frame leans with the letters, so a point straight above another in the drawing has a
    // smaller x in it. With the middle 0.5 above the held point, a tangent of 0.2 and a width
    // factor of 0.8, that is 0.5 * 0.2 / 0.8 = 0.125.
    const double lean =
        isColumn ? 0 : (middle.y - held.y) * std::tan(text->obliquing()) / text->widthFactor();
    // Centered text is fixed by the point that holds it, and aligned or fitted text runs from its
    // start to that point, so half way is its middle. For the other modes the middle of the
    // measured box stays.
    if (text->horizontalMode() == ZrDbText::kCenter)
        along = heldAlong - lean; // straight above what holds it
    else if (text->horizontalMode() == ZrDbText::kAligned || text->horizontalMode() == ZrDbText::kFit)
        along = heldAlong / 2;
    return middle;
}

// Lines under and over letters belong to what is seen, though not to the frame that words are placed by.
void appendRules(const ZrDbText* text, ZrArray<ZrGePoint3d>& corners)
{
    const ZrString& shown = data(text).shownText();
    // Rules come from %% codes, so text without them need not be read a second time.
    if (shown.find(L"%%") == ZrString::npos || data(text).showsParagraphs())
        return;
    const double left = boxOf(text).low.x;
    const zr::WrittenLine line(shown, static_cast<int>(shown.size()), zr::Codes::Resolve);
    for (const auto& rule : line.rules())
        corners.append(data(text).place.frame().at({left, rule.height()}));
}

} // namespace

ZrDbText::ZrDbText() : ZrDbText(new TextData) {}
// The imp has to be a TextData or derived from it, as data() casts to that without asking.
ZrDbText::ZrDbText(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}

ZrDbText::ZrDbText(const ZrGePoint3d& position, const wchar_t* text, ZrDbObjectId style, double height,
                   double rotation)
    : ZrDbText()
{
    // The style goes first, because width factor, slant and a missing height are read from it
    // below.
    setTextStyle(style);
    const ZrDbTextStyleTableRecord* const from = styleOf(this);
    if (from) {
        setWidthFactor(from->xScale());
        setObliquing(from->obliquingAngle());
        // A height of 0 or less asks for that of the style. With a textSize of 2.5 it becomes 2.5;
        // with a textSize of 0 and a priorSize of 0.2 it becomes 0.2.
        if (height <= 0)
            height = from->textSize() > 0 ? from->textSize() : from->priorSize();
    }
    setHeight(height);
    setPosition(position);
    setRotation(rotation);
    setTextString(text);
}

const ZrString& ZrDbText::textString() const
{
    return data(this).text;
}
ZrDbObjectId ZrDbText::textStyle() const
{
    return data(this).style;
}
ZrGePoint3d ZrDbText::position() const
{
    return data(this).place.position;
}
ZrGePoint3d ZrDbText::alignmentPoint() const
{
    return data(this).alignment;
}
ZrDbText::Horizontal ZrDbText::horizontalMode() const
{
    return static_cast<Horizontal>(data(this).horizontal);
}
ZrDbText::Vertical ZrDbText::verticalMode() const
{
    return static_cast<Vertical>(data(this).vertical);
}
// Decides which point rules. Left and base text stands at its position; in any other mode the
// alignment point is what was given and the position follows from it.
bool ZrDbText::isJustified() const
{
    return horizontalMode() != kLeft || verticalMode() != kBase;
}
ZrGeVector3d ZrDbText::normal() const
{
    return data(this).place.extrusion.normal();
}
double ZrDbText::thickness() const
{
    return data(this).place.extrusion.thickness();
}
double ZrDbText::height() const
{
    return data(this).place.height;
}
double ZrDbText::widthFactor() const
{
    return data(this).place.widthFactor;
}
double ZrDbText::obliquing() const
{
    return data(this).place.obliquing;
}
double ZrDbText::rotation() const
{
    return data(this).place.rotation;
}
bool ZrDbText::isBackward() const
{
    return data(this).place.isBackward;
}
bool ZrDbText::isUpsideDown() const
{
    return data(this).place.isUpsideDown;
}

Status ZrDbText::setTextString(const wchar_t* text)
{
    return change(this, true, [&](TextData& data) { data.text = text; });
}
Status ZrDbText::setTextStyle(ZrDbObjectId style)
{
    return change(this, true, [&](TextData& data) {
        data.style = style;
        // Cleared within the change, because for justified text fonts() is asked right after it
        // and should answer for the new style.
        data.ownFonts = nullptr;
    });
}
Status ZrDbText::setPosition(const ZrGePoint3d& position)
{
    return change(this, zr::isFinite(position), [&](TextData& data) { data.place.position = position; });
}
Status ZrDbText::setAlignmentPoint(const ZrGePoint3d& point)
{
    // On text that is not justified this only stores the point. A later change of mode then moves
    // the text to it.
    return change(this, zr::isFinite(point), [&](TextData& data) { data.alignment = point; });
}
Status ZrDbText::setHorizontalMode(Horizontal mode)
{
    return change(this, mode >= kLeft && mode <= kFit,
                  [&](TextData& data) { data.horizontal = static_cast<signed char>(mode); });
}
Status ZrDbText::setVerticalMode(Vertical mode)
{
    return change(this, mode >= kBase && mode <= kTop,
                  [&](TextData& data) { data.vertical = static_cast<signed char>(mode); });
}
Status ZrDbText::setNormal(const ZrGeVector3d& normal)
{
    return change(this, zr::isFinite(normal) && !normal.isZeroLength(), [&](TextData& data) {
        // Direction and thickness are set together, so this setter and setThickness each hand the
        // other part back unchanged. The direction is brought to length 1, since the extents
        // multiply it by the thickness.
        data.place.extrusion.set(normal.normal(), data.place.extrusion.thickness());
    });
}
Status ZrDbText::setThickness(double thickness)
{
    return change(this, std::isfinite(thickness), [&](TextData& data) {
        data.place.extrusion.set(data.place.extrusion.normal(), thickness);
    });
}
Status ZrDbText::setHeight(double height)
{
    return change(this, std::isfinite(height) && height > 0,
                  [&](TextData& data) { data.place.height = height; });
}
Status ZrDbText::setWidthFactor(double factor)
{
    return change(this, std::isfinite(factor) && factor > 0,
                  [&](TextData& data) { data.place.widthFactor = factor; });
}
Status ZrDbText::setObliquing(double angle)
{
    // Keeps the slant away from a quarter turn, where its tangent grows without bound. The limit
    // lies about 0.001 radians from it: 89.9 degrees passes with a cosine of 0.0017, 89.95 does
    // not with 0.0009.
    return change(this, std::isfinite(angle) && std::fabs(std::cos(angle)) > 1e-3,
                  [&](TextData& data) { data.place.obliquing = angle; });
}
Status ZrDbText::setRotation(double angle)
{
    return change(this, std::isfinite(angle), [&](TextData& data) { data.place.rotation = angle; });
}
Status ZrDbText::setBackward(bool backward)
{
    return change(this, true, [&](TextData& data) { data.place.isBackward = backward; });
}
Status ZrDbText::setUpsideDown(bool upsideDown)
{
    return change(this, true, [&](TextData& data) { data.place.isUpsideDown = upsideDown; });
}

// Letters that stand upright follow one another downwards.
static double fromUprightLetters(const ZrDbText& text, ZrDbDatabase* database)
{
    return text.fonts(database).flags & ZrFontDescription::Vertical ? -std::numbers::pi / 2 : 0;
}
double ZrDbText::lineAngle(ZrDbDatabase* database) const
{
    return fixangle(rotation() + fromUprightLetters(*this, database));
}
Status ZrDbText::setLineAngle(double angle, ZrDbDatabase* database)
{
    // Undoes lineAngle(): for upright letters the quarter turn is taken off again, so a line
    // running straight down, at -90 degrees, means a rotation of 0.
    return setRotation(fixangle(angle - fromUprightLetters(*this, database)));
}

// Fonts that belong to this piece of text go before those of its style.
const ZrFontDescription& ZrDbText::fonts(ZrDbDatabase* database) const
{
    const ZrFontDescription* const own = data(this).fontsOfPiece();
    return own ? *own : zr::usedFonts(data(this).style, zr::drawingOf(*this, database));
}

Status ZrDbText::realign(ZrDbDatabase* database)
{
    // This does not go through change(), so it makes the write check itself. It also calls
    // justify() whatever the modes are, where the setters do so only for justified text.
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        zr::justify(data(this), fonts(database));
    return status;
}

ZrGePoint3d ZrDbText::middle() const
{
    return data(this).place.frame().at(middleOf(this));
}

// Appends to what the array already holds. For a single line the corners go round from low left
// over low right and high right to high left, as seen in the frame of the letters.
Status ZrDbText::getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const
{
    if (data(this).showsParagraphs()) {
        paragraphsOf(this).appendCorners(zr::PlacedParagraphs::Boxes::OfAll, corners);
        return Zorv::eOk;
    }
    const auto box = boxOf(this);
    const TextPlace::Frame frame = data(this).place.frame();
    for (const ZrGePoint2d corner :
         {box.low, ZrGePoint2d(box.high.x, box.low.y), box.high, ZrGePoint2d(box.low.x, box.high.y)})
        corners.append(frame.at(corner));
    return Zorv::eOk;
}

zr::PlacedLetters ZrDbText::letters() const
{
    return data(this).showsParagraphs()
               ? zr::placedLetters(paragraphsOf(this))
               : zr::placedLetters(data(this).shownText(), data(this).place, fonts());
}

void TextData::fields(zr::Fields& f)
{
    ZrDbImpEntity::fields(f);
    f.whole(place);
    f(0, text);
    f(0, style);
    // Both modes share one byte, horizontal in the low four bits and vertical in the high four.
    // Horizontal 1 with vertical 2 is stored as 1 + 2 * 16 = 33, and reading takes 33 & 15 = 1 and
    // 33 >> 4 = 2.
    auto modes = static_cast<std::uint8_t>(horizontal | vertical << 4);
    f(0, modes);
    // What the source may not contain is reset first, or an object read into a second time would
    // keep its old alignment point and fonts.
    if (f.reads()) {
        horizontal = static_cast<signed char>(modes & 15);
        vertical = static_cast<signed char>(modes >> 4);
        alignment = {};
        ownFonts = nullptr;
    }
    if (modes != 0) // it has another point than where it begins
        f(0, alignment);
    // This is the bare address, which means something only within the running process, so it goes
    // along with a copy in memory and no other filer. The copy then points to the same fonts.
    if (ZrDbDwgFiler* const filer = f.filer(); filer && filer->filerType() == ZrDbDwgFiler::kCopy)
        f.reads() ? filer->readBytes(&ownFonts, sizeof ownFonts)
                  : filer->writeBytes(&ownFonts, sizeof ownFonts);
}

unsigned ZrDbText::subSetAttributes(ZrGiDrawableTraits* traits)
{
    const unsigned flags = ZrDbEntity::subSetAttributes(traits);
    if (traits)
        traits->setThickness(thickness());
    return flags;
}

bool ZrDbText::subWorldDraw(ZrGiWorldDraw* draw)
{
    const TextData& text = data(this);
    if (text.shownText().empty())
        return true;
    // Compares addresses, not contents: shownText() gives a reference, and it is this very string
    // only when nothing else is shown in its place.
    if (&text.shownText() == &text.text) // and not a tag
        zr::markFields(*this, *draw);
    if (text.showsParagraphs()) {
        paragraphsOf(this).draw(*draw);
        return true;
    }
    ZrGiTextStyle style;
    // The style fills in everything first and the values of the text then replace what it has of
    // its own, so this order has to stay. Without a style the text's own values are still set.
    if (const ZrDbTextStyleTableRecord* const from = styleOf(this))
        fromZrDbTextStyle(style, *from);
    style.setFonts(&fonts());
    style.setTextSize(height());
    style.setXScale(widthFactor());
    style.setObliquingAngle(obliquing());
    style.setBackward(isBackward());
    style.setUpsideDown(isUpsideDown());
    draw->geometry().text(position(), normal(), text.place.direction(), text.shownText(), -1, false, style);
    return true;
}

Status ZrDbText::subGetGeomExtents(ZrDbExtents& extents) const
{
    ZrArray<ZrGePoint3d> corners;
    getBoundingPoints(corners);
    appendRules(this, corners);
    // Text without any corner still counts as a point, so that the extents do not stay empty.
    if (corners.isEmpty())
        corners.append(position());
    extents = {};
    for (const ZrGePoint3d& corner : corners) {
        extents.grow(corner);
        // Each corner counts twice, at both ends of the extrusion. With a thickness of 3 along z,
        // a corner at z = 0 gives 0 and 3.
        extents.grow(corner + normal() * thickness());
    }
    return Zorv::eOk;
}

Status ZrDbText::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(position(), normal()), plane, planarity);
}

void ZrDbText::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

// Letters that lean otherwise now reach another way from the point that holds them.
static void holdWhereItStands(ZrDbText& object)
{
    TextData& text = data(&object);
    const ZrGePoint3d start = text.place.position;
    // Justifying moves the start; the alignment point is then shifted back by as much and the
    // start restored. If a start at x = 10 moves to 10.4, an alignment point at 20 ends at 19.6,
    // from where the text reaches 10 again.
    zr::justify(text, object.fonts());
    text.alignment += start - text.place.position;
    text.place.position = start;
}

Status ZrDbText::subTransformBy(const ZrGeMatrix3d& matrix)
{
    TextData& text = data(this);
    // Frame, alignment point and slant are taken down before transformBy() changes the place they
    // come from.
    const TextPlace::Frame letters = text.place.frame();
    const ZrGePoint2d aligned = letters.from(text.alignment);
    const double leaned = obliquing();
    if (!text.transformBy(matrix, zr::readerOf(zr::drawingOf(*this), letters.x, letters.y), middleOf(this)))
        return Zorv::eSingular;
    const bool isStretched = horizontalMode() == kAligned || horizontalMode() == kFit;
    // The point returns through the new frame with its old letter coordinates, so it keeps its
    // spot among the letters however the frame has changed.
    if (isJustified())
        text.alignment = text.place.frame().at(aligned);
    // Aligned and fitted text is left out, being fixed by both its points. For the rest only a
    // real change of slant matters, not rounding.
    if (isJustified() && !isStretched && std::fabs(obliquing() - leaned) > 1e-12)
        holdWhereItStands(*this);
    return Zorv::eOk;
}

// The points by which it was placed.
Status ZrDbText::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The order counts: subMoveGripPointsAt takes index 0 for the position and 1 for the alignment
    // point.
    points.append(position());
    if (isJustified())
        points.append(alignmentPoint());
    return Zorv::eOk;
}

Status ZrDbText::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    TextData& text = data(this);
    const bool isStretched = horizontalMode() == kAligned || horizontalMode() == kFit;
    if (indices.isEmpty())
        return Zorv::eOk;
    // The ends of aligned or fitted text move one by one, and justify() then fits the letters
    // between them. Other text moves whole by whichever grip: dragging grip 1 of centered text by
    // 5 moves both points by 5, so nothing needs justifying.
    if (!isStretched || indices.contains(0))
        text.place.position += offset;
    if (isStretched ? indices.contains(1) : isJustified())
        text.alignment += offset;
    if (isStretched)
        zr::justify(text, fonts());
    return Zorv::eOk;
}

// Text moves as a whole with the point that holds it.
Status ZrDbText::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    const bool isStretched = horizontalMode() == kAligned || horizontalMode() == kFit;
    if (isStretched || !isJustified())
        points.append(position());
    if (isJustified())
        points.append(alignmentPoint());
    return Zorv::eOk;
}

Status ZrDbText::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Centered text, for one, offers only its alignment point here, as index 0, where grips have
    // the position. That does no harm, since text that is not stretched moves whole by any index.
    return subMoveGripPointsAt(indices, offset);
}

Status ZrDbText::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                   const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                   const ZrGeMatrix3d&) const
{
    const bool runsToTheOther = horizontalMode() == kAligned || horizontalMode() == kFit;
    // The insertion snap gives the point the text is placed by, and the node snap gives the other
    // one, so a justified text offers both without naming either twice.
    const bool startsThere = !isJustified() || runsToTheOther;
    if (mode == zr::SnapInsertion)
        points.append(startsThere ? position() : alignmentPoint());
    else if (mode == zr::SnapNode && isJustified())
        points.append(startsThere ? alignmentPoint() : position());
    return Zorv::eOk;
}
