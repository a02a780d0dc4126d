/*
 * Implements an entity made of a note and leader lines, where the note is a text, a block or
 * nothing. Its state lies in Data: place, contents, leaders and the fields of the look that differ
 * from the style. look() merges style and own fields, and setLook() sorts wanted values back into
 * them. mtext() and blockReference() build temporary objects at drawn size; takeText() and
 * transformBlock() bring changes to them back, divided by size(). Drawing, exploding and extents
 * go through zr::piecesOf, while contentType() decides how the note is written and transformed.
 */
#include "database/ZrDbMLeader.h"

#include <algorithm>
#include <functional>

#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/multileaders/mleader_data.h"
#include "database/multileaders/mleader_picture.h"
#include "database/needed_fields.h"
#include "database/text/style_fonts.h"
#include "database/text/used_style.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbMLeader, L"ZrDbEntity", zrrxInstantiateClass<ZrDbMLeader>, 0, L"MULTILEADER")
ZR_FIELD_VERSION(ZrDbMLeader, 3)

using Status = Zorv::ErrorStatus;
using Data = zr::MLeaderData;
using Leader = ZrDbMLeader::Leader;

// The cast holds because the constructor puts a Data behind the entity. The reference is writable
// even for a const leader, so the compiler won't stop a const method that changes state through
// it.
Data& zr::dataOf(const ZrDbMLeader* leader)
{
    return static_cast<Data&>(*leader->imp());
}
static Data& data(const ZrDbMLeader* leader)
{
    return zr::dataOf(leader);
}

ZrDbMLeader::ZrDbMLeader() : ZrDbEntity(new Data) {}

// Look

ZrDbObjectId ZrDbMLeader::MLeaderStyle() const
{
    // The leader's own style counts while it is there. If it is null or erased, the current style
    // of the drawing takes its place; a leader outside a drawing answers what it has.
    const ZrDbStub* const own = data(this).style;
    const ZrDbDatabase* const drawing = own && !own->isErased() ? nullptr : zr::drawingOf(*this);
    return drawing ? drawing->cmleaderstyle() : ZrDbObjectId(data(this).style);
}

// Starts from the style, or from the defaults if it can't be opened, and lays the leader's own
// fields over it. The include expands the macro once for each listed field, and bit says which bit
// of ownFields marks that field.
ZrMLeaderLook Data::shownLook(const ZrDbMLeader& leader) const
{
    const ZrDbObjectPointer<ZrDbMLeaderStyle> record(leader.MLeaderStyle());
    ZrMLeaderLook shown = record ? record->look() : ZrMLeaderLook();
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit)                                         \
    if (ownFields >> (bit)&1)                                                                                \
        shown.name = look.name;
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    return shown;
}

// Fields that are no longer own go back to their defaults, so look keeps no stale value that would
// still be filed.
void Data::setOwnFields(std::uint32_t fields)
{
    const ZrMLeaderLook usual;
    ownFields = fields;
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit)                                         \
    if (!(ownFields >> (bit)&1))                                                                             \
        look.name = usual.name;
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
}

ZrMLeaderLook ZrDbMLeader::look() const
{
    return data(this).shownLook(*this);
}

// A field becomes own where the wanted value differs from what shows now. With a style height of
// 2.5, a wanted 2.5 leaves the field to the style, while 5 sets its bit. A field that is own
// already stays so, even when it gets the style's value again.
Status ZrDbMLeader::setLook(const ZrMLeaderLook& wanted)
{
    return zr::change(this, wanted.isPossible(), [&] {
        Data& leader = data(this);
        const ZrMLeaderLook shown = look();
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit)                                         \
    if (!(shown.name == wanted.name)) {                                                                      \
        leader.look.name = wanted.name;                                                                      \
        leader.ownFields |= 1u << (bit);                                                                     \
    }
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    });
}

// The own fields are dropped first, so that the new style shows through. setLook then compares the
// kept content with that style and makes own what differs.
Status ZrDbMLeader::setMLeaderStyle(ZrDbObjectId style)
{
    const bool isStyle = !style.isNull() && style.objectClass()->isDerivedFrom(ZrDbMLeaderStyle::desc());
    return zr::change(this, isStyle, [&] {
        const ZrMLeaderLook before = look();
        Data& leader = data(this);
        leader.style = style;
        leader.setOwnFields(0);
        ZrMLeaderLook now = look(); // what the note is belongs to no style
        now.contentKind = before.contentKind;
        if (before.contentKind == ZrMLeaderLook::Block)
            now.block = before.block;
        setLook(now);
    });
}

Status ZrDbMLeader::setTextStyleId(ZrDbObjectId style)
{
    ZrMLeaderLook wanted = look();
    wanted.textStyle = style;
    return setLook(wanted);
}

// The factor from stored to drawn sizes: mtext and blockReference multiply by it, takeText and
// transformBlock divide by it.
double ZrDbMLeader::size() const
{
    const double own = look().scale; // 0: as annotations are
    return (own > 0 ? own : 1) * imp()->annotationFactor();
}

// Lines

const std::vector<Leader>& ZrDbMLeader::leaders() const
{
    return data(this).leaders;
}

// Lays the line's own fields over the look of the note. note comes by value, so the caller's look
// isn't touched.
ZrMLeaderLook ZrDbMLeader::LineLook::in(ZrMLeaderLook note) const
{
#define ZR_LINE_FIELD(type, name, initial, code, bit)                                                        \
    if (ownFields >> (bit)&1)                                                                                \
        note.name = name;
#include "database/mleader_line_look.inc"
#undef ZR_LINE_FIELD
    return note;
}

// What setLeaders and reading ask of a leader: finite points, a way to the note that isn't zero,
// and no line without points. moveNote relies on the last when it takes the end of the first line.
static bool isPossible(const Leader& leader)
{
    const auto canLookSo = [](const ZrDbMLeader::LineLook& line) { return line.in({}).isPossible(); };
    return std::ranges::all_of(leader.looks, canLookSo) && zr::isFinite(leader.end) &&
           zr::isFinite(leader.toNote) && !leader.toNote.isZeroLength() &&
           std::ranges::all_of(leader.lines, [](const Leader::Line& line) {
               return !line.empty() && std::ranges::all_of(line, zr::isFinite<ZrGePoint3d>);
           });
}

Status ZrDbMLeader::setLeaders(std::vector<Leader> leaders)
{
    const bool arePossible = std::ranges::all_of(leaders, isPossible);
    return zr::change(this, arePossible, [&] {
        // isPossible has ruled out a zero way, so it can be brought to length 1, which moveNote
        // and transformLanding count on.
        for (Leader& each : leaders)
            each.toNote = each.toNote.normal();
        data(this).leaders = std::move(leaders);
    });
}

// The note

ZrMLeaderLook::ContentKind ZrDbMLeader::contentType() const
{
    // Answers what can be shown, not what the look asks for: a text without contents or an erased
    // block counts as nothing. mtext and blockReference answer null by the same test.
    const ZrMLeaderLook shown = look();
    if (shown.contentKind == ZrMLeaderLook::Text && !data(this).contents.empty())
        return ZrMLeaderLook::Text;
    return shown.contentKind == ZrMLeaderLook::Block && !shown.block.isErased() ? ZrMLeaderLook::Block
                                                                                : ZrMLeaderLook::Nothing;
}

// Its lines begin, end or have their middles above one another; it stays where it is.
static void align(ZrDbMText& text, int alignment)
{
    // The columns of the attachment count 0 to 2 from the left. From top left, 1, to alignment 2
    // with a width of 10, the location moves 10 * 2 / 2 = 10 along the direction and the
    // attachment becomes 3, in the same row.
    const int now = (text.attachment() - 1) % 3;
    if (alignment < ZrMLeaderLook::Left || alignment > ZrMLeaderLook::Right || alignment == now)
        return;
    const double width = text.width() > 0 ? text.width() : text.actualWidth();
    text.setLocation(text.location() + text.direction() * (width * (alignment - now) / 2));
    text.setAttachment(static_cast<ZrDbMText::AttachmentPoint>(text.attachment() + alignment - now));
}

// Builds a new text at drawn size that the caller owns. Changes to it don't reach the leader until
// it is handed to setMText or takeText.
std::unique_ptr<ZrDbMText> ZrDbMLeader::mtext() const
{
    if (contentType() != ZrMLeaderLook::Text)
        return nullptr;
    const Data& from = data(this);
    const ZrMLeaderLook shown = look();
    auto text = std::make_unique<ZrDbMText>();
    text->setPropertiesFrom(this);
    text->setNormal(from.plane.normal());
    text->setDirection(from.direction);
    text->setLocation(from.location);
    text->setAttachment(static_cast<ZrDbMText::AttachmentPoint>(from.attachment));
    text->setTextStyle(shown.textStyle.isNull() ? zr::standardTextStyle(zr::drawingOf(*this))
                                                : shown.textStyle);
    text->setTextHeight(shown.textHeight);
    text->setWidth(from.width);
    text->setLineSpacingFactor(from.spacing);
    text->setLineSpacingStyle(from.isExact ? ZrDbMText::kExactly : ZrDbMText::kAtLeast);
    text->setMask(from.mask);
    text->setContents(zr::contentsForPiece(*this, from.contents));
    // Enlarging waits until height, width and contents are there to be scaled. align comes last
    // because it may measure the finished text.
    text->enlarge(size());
    align(*text, shown.alignment);
    return text;
}

// A factor that went there and back leaves the last digits different.
static double settled(double value, double before)
{
    // With 2.5 before, 2.5000000000000004 goes back to 2.5; otherwise setLook would see a
    // difference and make the field own. A before of 0 lets the new value through.
    return std::abs(value - before) <= 1e-12 * before ? before : value;
}

// The way back from mtext: a clone is shrunk to stored size, then its parts go into Data and the
// look. It divides by the size that the leader has at this moment, so a new scale must be set
// before the call.
Status zr::takeText(ZrDbMLeader& leader, const ZrDbMText& text)
{
    const std::unique_ptr<ZrDbMText> own(ZrDbMText::cast(text.clone()));
    own->enlarge(1 / leader.size());
    Data& to = dataOf(&leader);
    to.contents = own->contents();
    to.plane.set(own->normal(), 0);
    to.direction = own->direction();
    to.location = own->location();
    to.attachment = own->attachment();
    to.width = own->width();
    to.spacing = own->lineSpacingFactor();
    to.isExact = own->lineSpacingStyle() == ZrDbMText::kExactly;
    to.mask = own->mask();
    ZrMLeaderLook wanted = leader.look();
    wanted.contentKind = ZrMLeaderLook::Text;
    if (!own->textStyle().isNull())
        wanted.textStyle = own->textStyle();
    wanted.textHeight = settled(own->textHeight(), wanted.textHeight);
    // The alignment follows the attachment, so align finds nothing to move when mtext builds this
    // text again.
    wanted.alignment = (own->attachment() - 1) % 3;
    return leader.setLook(wanted);
}

// Fills in a text style where neither the note nor its leader style names one.
void zr::nameTextStyle(ZrDbMLeader& note, ZrDbObjectId usual)
{
    if (note.look().textStyle.isNull())
        note.setTextStyleId(usual);
}

static ZrGePoint3d sideOf(const ZrDbMText& text, bool isLeft)
{
    // 0, 0.5 or 1: with a middle attachment and a width of 10, the left side lies 5 before the
    // location and the right side 5 after it.
    const double share = (text.attachment() - 1) % 3 / 2.0; // of its width, from the left to its location
    return text.location() + text.direction() * (text.actualWidth() * ((isLeft ? 0 : 1) - share));
}

Status ZrDbMLeader::setMText(const ZrDbMText& text)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // Has to be built before takeText overwrites the values it is made from.
    const std::unique_ptr<ZrDbMText> before = mtext();
    const Status status = zr::takeText(*this, text);
    std::vector<Leader>& all = data(this).leaders;
    if (!before || text.contents().empty() || all.empty())
        return status;
    // toNote leads from the leader's end to the note, so a positive product with the reading
    // direction means that the leader meets the left side.
    const auto comesFromLeft = [&](const Leader& leader) {
        return leader.toNote.dotProduct(text.direction()) > 0;
    };
    const auto wayOfSide = [&](bool isLeft) { return sideOf(text, isLeft) - sideOf(*before, isLeft); };
    const bool isLeft = comesFromLeft(all.front());
    const bool isOneSided =
        std::ranges::all_of(all, [&](const Leader& leader) { return comesFromLeft(leader) == isLeft; });
    // If a centred text grows from 10 to 14 wide, its left side goes 2 further left. Taking that
    // way off moves the location 2 to the right, so the side stays at the leader's end. In the
    // other case the text stays and the ends follow their sides.
    if (isOneSided && text.location().isEqualTo(before->location())) // it was written, not moved
        data(this).location -= wayOfSide(isLeft);
    else
        for (Leader& leader : all)
            leader.end += wayOfSide(comesFromLeft(leader));
    return status;
}

// Joins the attribute texts in their order with betweenTexts, the form that writeInSymbol takes
// apart again. A note that shows nothing, or a block without attributes, has no answer, which
// differs from an empty text.
std::optional<ZrString> zr::writtenIn(const ZrDbMLeader& leader)
{
    const MLeaderData& data = dataOf(&leader);
    const ZrMLeaderLook::ContentKind kind = leader.contentType();
    if (kind == ZrMLeaderLook::Text)
        return data.contents;
    if (kind != ZrMLeaderLook::Block || data.attributes.empty())
        return {};
    ZrString all = data.attributes.front().text;
    for (std::size_t i = 1; i < data.attributes.size(); ++i)
        all += zr::betweenTexts + data.attributes[i].text;
    return all;
}

static Status writeInSymbol(ZrDbMLeader& leader, const ZrString& all)
{
    BlockValues& values = data(&leader).attributes;
    // The pieces have to match the values in number: three values need exactly two separators. An
    // empty list of values fits no text at all.
    const bool isForEach = std::ranges::count(all, zr::betweenTexts) + 1 == std::ssize(values);
    return zr::change(&leader, isForEach, [&] {
        std::size_t from = 0;
        for (BlockValue& each : values) {
            // Behind the last piece there is no separator; find then answers npos, and the size
            // takes its place.
            const std::size_t to = std::min(all.find(zr::betweenTexts, from), all.size());
            each.text = all.substr(from, to - from);
            from = to + 1;
        }
    });
}

// Contents are kept for the stored size, so the text is shrunk before they go in and enlarged
// again for setMText, which takes drawn size. An empty text, or a note that shows none yet, goes
// straight to the last step.
Status zr::writeNote(ZrDbMLeader& leader, const ZrString& contents)
{
    if (leader.contentType() == ZrMLeaderLook::Block)
        return writeInSymbol(leader, contents);
    const std::unique_ptr<ZrDbMText> text = leader.mtext();
    if (text && !contents.empty()) {
        text->enlarge(1 / leader.size());
        text->setContents(contents);
        text->enlarge(leader.size());
        if (const Status status = leader.setMText(*text); status != Zorv::eOk)
            return status;
    }
    // Also runs after setMText, so that the data holds the contents exactly as they were given.
    return change(&leader, true, [&] { dataOf(&leader).contents = contents; });
}

std::vector<ZrDbObjectId> ZrDbMLeader::blockAttributes() const
{
    return contentType() == ZrMLeaderLook::Block ? zr::definitionsToFill(look().block)
                                                 : std::vector<ZrDbObjectId>();
}

std::unique_ptr<ZrDbBlockReference> ZrDbMLeader::blockReference() const
{
    if (contentType() != ZrMLeaderLook::Block)
        return nullptr;
    const Data& from = data(this);
    const ZrMLeaderLook shown = look();
    // The rotation is counted from perpVector, an axis that follows from the normal alone.
    // transformBlock starts from the same axis to get the direction back.
    const ZrGeVector3d x = from.plane.normal().perpVector();
    const ZrGeVector3d factors = shown.blockScale * size();
    auto reference = std::make_unique<ZrDbBlockReference>(from.location, shown.block);
    reference->setPropertiesFrom(this);
    reference->setNormal(from.plane.normal());
    reference->setRotation(x.angleTo(from.direction, from.plane.normal()) + shown.blockRotation);
    reference->setBlockScale({factors.x, factors.y, factors.z});
    zr::fillIn(*reference, from.attributes);
    return reference;
}

// The look goes first: if it is refused, the note keeps its place as well.
Status ZrDbMLeader::setBlock(ZrDbObjectId block, const ZrGePoint3d& position)
{
    if (block.isNull() || !block.objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
        return Zorv::eWrongKind;
    ZrMLeaderLook wanted = look();
    wanted.contentKind = ZrMLeaderLook::Block;
    wanted.block = block;
    const Status status = setLook(wanted);
    return status == Zorv::eOk ? zr::setValue(this, data(this).location, position) : status;
}

Status ZrDbMLeader::setBlockAttributeValue(ZrDbObjectId definition, const wchar_t* value)
{
    return zr::change(this, !definition.isNull(),
                      [&] { zr::setValue(data(this).attributes, definition, value); });
}

// Filing

using LineLook = ZrDbMLeader::LineLook;

// Version 2 had only a color.
static void fields(zr::Fields& f, LineLook& line)
{
    // In this first field, by block stands for a line without a color of its own. Reading version
    // 2 turns it back into a line without own fields.
    ZrCmColor color =
        line.ownFields & LineLook::ownColor ? line.lineColor : ZrCmColor::fromIndex(ZrCm::indexByBlock);
    f(0, color); // all that the first ones had of their own
    if (!f.since(ZrDbMLeader::desc(), 3)) {
        if (f.reads()) {
            line.lineColor = color;
            line.ownFields = color.isByBlock() ? 0 : LineLook::ownColor;
        }
        return;
    }
    f.count(0, line.ownFields);
#define ZR_LINE_FIELD(type, name, ...) f(0, line.name);
#include "database/mleader_line_look.inc"
#undef ZR_LINE_FIELD
}

// One function for both ways, so the order of these calls is the order in the file. The looks of
// the lines follow in a pass of their own after the leaders, since they exist only from version 2
// on.
void zr::MLeaderData::fields(Fields& f)
{
    ZrDbImpEntity::fields(f);
    f(0, plane);
    f(0, style);
    f.count(0, ownFields);
#define ZR_LEADER_FIELD(type, name, ...) f(0, look.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    f(0, location);
    f(0, direction);
    f(0, contents);
    f(0, width);
    f(0, spacing);
    f(0, attachment);
    f(0, isExact);
    f.byte(0, mask.kind);
    f(0, mask.border);
    f(0, mask.colour);
    if (ZrDbDwgFiler* const filer = f.filer())
        f.reads() ? void(attributes = readValues(*filer)) : writeValues(*filer, attributes);
    f.list(leaders, [&](Leader& leader) {
        f(0, leader.end);
        f(0, leader.toNote);
        f.list(leader.lines, [&](Leader::Line& line) { f.packed(line); });
    });
    if (f.since(ZrDbMLeader::desc(), 2))
        for (Leader& leader : leaders)
            for (std::size_t i = 0; i < leader.lines.size(); ++i) {
                // Reading appends one look for each line, in the order of the lines, which is how
                // i finds it again when writing.
                LineLook line = f.reads() ? LineLook() : leader.lookOf(i);
                ::fields(f, line);
                if (f.reads())
                    leader.looks.push_back(line);
            }
    if (!f.reads())
        return;
    // The column arithmetic in align and moveNote needs an attachment within these bounds, so
    // others become top left. A look or leader that isn't possible has no such substitute and is
    // refused.
    if (attachment < ZrDbMText::kTopLeft || attachment > ZrDbMText::kBottomRight)
        attachment = ZrDbMText::kTopLeft;
    if (!look.isPossible() || !std::ranges::all_of(leaders, isPossible))
        f.refuse();
}

template <class Test> static bool hasLine(const ZrDbMLeader& note, const Test& test)
{
    return std::ranges::any_of(note.leaders(),
                               [&](const Leader& each) { return std::ranges::any_of(each.looks, test); });
}

bool ZrDbMLeader::hasLineWithMoreThanColor() const
{
    return hasLine(*this, std::mem_fn(&LineLook::hasMoreThanColor));
}

static bool hasLineWithLook(const ZrDbMLeader& note)
{
    // mem_fn on a data member answers its value, so a line counts as soon as one of its bits is
    // set.
    return hasLine(note, std::mem_fn(&LineLook::ownFields));
}
static bool hasLineWithMoreThanColor(const ZrDbMLeader& note)
{
    return note.hasLineWithMoreThanColor();
}
ZR_FIELDS_OF_SOME(ZrDbMLeader, 2, hasLineWithLook)
ZR_FIELDS_OF_SOME(ZrDbMLeader, 3, hasLineWithMoreThanColor)

// As an entity

unsigned ZrDbMLeader::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Nests | ZrGiAttribute::Compound;
}

bool ZrDbMLeader::subWorldDraw(ZrGiWorldDraw* draw)
{
    for (const auto& piece : zr::piecesOf(*this))
        draw->geometry().draw(piece.get());
    return true;
}

Status ZrDbMLeader::subExplode(ZrArray<void*>& pieces) const
{
    // release() hands the pieces over to the caller, who has to delete them or put them somewhere.
    for (auto& piece : zr::piecesOf(*this))
        pieces.append(piece.release());
    return pieces.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

Status ZrDbMLeader::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = {};
    // A piece without extents is passed over; the whole fails only if no piece has some.
    for (const auto& piece : zr::piecesOf(*this))
        if (ZrDbExtents part; piece->getGeomExtents(part) == Zorv::eOk)
            extents.grow(part);
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}

Status ZrDbMLeader::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(data(this).location, data(this).plane.normal()), plane, planarity);
}

void ZrDbMLeader::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(data(this).plane.normal());
}

// The note knows how it is transformed; the leader takes its place and size from there.
static Status transformText(ZrDbMLeader& leader, const ZrGeMatrix3d& matrix)
{
    // Not null here: subTransformBy comes this way only when contentType() is Text.
    const std::unique_ptr<ZrDbMText> text = leader.mtext();
    const double before = text->textHeight();
    if (const Status status = text->transformBy(matrix); status != Zorv::eOk)
        return status;
    ZrMLeaderLook look = leader.look();
    // The growth of the letters is the factor. A matrix that doubles sizes turns a height of 5
    // into 10, and the scale goes from 1 to 2.
    look.scale = settled((look.scale > 0 ? look.scale : 1) * text->textHeight() / before, look.scale);
    // The scale has to be in place before takeText divides by it: the height of 10 is then stored
    // as 5 again. In the other order the growth would count twice.
    leader.setLook(look);
    return zr::takeText(leader, *text);
}

static Status transformBlock(ZrDbMLeader& leader, const ZrGeMatrix3d& matrix)
{
    const std::unique_ptr<ZrDbBlockReference> reference = leader.blockReference();
    if (const Status status = reference->transformBy(matrix); status != Zorv::eOk)
        return status;
    Data& to = data(&leader);
    const ZrGeVector3d normal = reference->normal();
    const ZrGeScale3d scale = reference->blockScale();
    ZrMLeaderLook look = leader.look();
    // Growth is measured along the direction of the note, and has to be read before the new
    // direction is stored below.
    const double factor = (matrix * to.direction).length();
    look.scale = settled((look.scale > 0 ? look.scale : 1) * factor, look.scale);
    leader.setLook(look);
    // size() has the new scale by now, so blockScale gets just what is left. Enlarging evenly by 2
    // doubles both and leaves it unchanged; an uneven stretch stays in it.
    look.blockScale = ZrGeVector3d(scale.sx, scale.sy, scale.sz) / leader.size();
    to.plane.set(normal, 0);
    to.location = reference->position();
    // The reverse of blockReference: taking the block's own rotation off leaves the direction of
    // the note.
    to.direction = normal.perpVector().rotateBy(reference->rotation() - look.blockRotation, normal);
    return leader.setLook(look);
}

// With no text or block to transform, place, direction and growth come from the matrix itself. A
// matrix that flattens the direction to zero is refused, as no direction of length 1 could be made
// from it.
static Status transformBare(ZrDbMLeader& leader, const ZrGeMatrix3d& matrix)
{
    Data& to = data(&leader);
    const ZrGeVector3d direction = matrix * to.direction;
    bool isMirrored = false;
    if (direction.isZeroLength() || !zr::transformFront(to.plane, matrix, isMirrored))
        return Zorv::eSingular;
    ZrMLeaderLook look = leader.look();
    look.scale = settled((look.scale > 0 ? look.scale : 1) * direction.length(), look.scale);
    to.location = matrix * to.location;
    to.direction = direction.normal();
    return leader.setLook(look);
}

// Stretched blocks lengthen it by another factor than the letters grow.
static Status transformLanding(ZrDbMLeader& leader, const ZrGeMatrix3d& matrix, double sizeBefore)
{
    if (data(&leader).leaders.empty())
        return Zorv::eOk;
    ZrMLeaderLook look = leader.look();
    // The first leader stands for the others. Its way must still be the one from before the
    // matrix, so subTransformBy turns the leaders after this call.
    const double factor = (matrix * data(&leader).leaders.front().toNote).length();
    // Enlarging evenly by 2 gives a factor of 2 and a size ratio of 1/2, so the length stays. A
    // stretch by 3 along the landing that leaves the letters as they are makes it 3 times as long.
    look.landingLength =
        settled(look.landingLength * factor * sizeBefore / leader.size(), look.landingLength);
    return leader.setLook(look);
}

Status ZrDbMLeader::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // Read before the note is transformed, because that changes the scale; transformLanding needs
    // the old value.
    const double sizeBefore = size();
    const ZrMLeaderLook::ContentKind kind = contentType();
    const Status status = kind == ZrMLeaderLook::Text    ? transformText(*this, matrix)
                          : kind == ZrMLeaderLook::Block ? transformBlock(*this, matrix)
                                                         : transformBare(*this, matrix);
    // The leaders haven't been touched yet, so a refused matrix leaves their points where they
    // were.
    if (status != Zorv::eOk)
        return status;
    if (const Status landed = transformLanding(*this, matrix, sizeBefore); landed != Zorv::eOk)
        return landed;
    for (Leader& leader : data(this).leaders) {
        leader.end = matrix * leader.end;
        // A way that the matrix flattens keeps its old direction, since isPossible would refuse a
        // zero one when the object is read again.
        if (const ZrGeVector3d way = matrix * leader.toNote; !way.isZeroLength())
            leader.toNote = way.normal();
        for (Leader::Line& line : leader.lines)
            for (ZrGePoint3d& point : line)
                point = matrix * point;
    }
    return Zorv::eOk;
}

// Grips, stretching, snapping

std::vector<double> Data::place() const
{
    // Seven numbers for the note and six for each leader, in the order that setPlace reads them:
    // two leaders give 19. The points of the lines aren't among them.
    std::vector<double> place{location.x,  location.y,  location.z, static_cast<double>(attachment),
                              direction.x, direction.y, direction.z};
    for (const Leader& leader : leaders)
        place.insert(place.end(), {leader.end.x, leader.end.y, leader.end.z, leader.toNote.x, leader.toNote.y,
                                   leader.toNote.z});
    return place;
}

bool Data::setPlace(const std::vector<double>& place)
{
    constexpr std::size_t ofNote = 7, ofLeader = 6;
    // Numbers taken with another count of leaders don't fit, and are refused before something
    // changes.
    if (place.size() != ofNote + ofLeader * leaders.size())
        return false;
    const double* at = place.data();
    location = {at[0], at[1], at[2]};
    attachment = static_cast<int>(at[3]);
    direction = {at[4], at[5], at[6]};
    at += ofNote;
    for (Leader& leader : leaders) {
        leader.end = {at[0], at[1], at[2]};
        leader.toNote = {at[3], at[4], at[5]};
        at += ofLeader;
    }
    return true;
}

void Data::enlargeRoundEnd(double factor)
{
    // The end of the first leader stays fixed, so its lines, whose points aren't scaled, still
    // meet it. With a factor of 2, a location 3 away from there goes to 6.
    const ZrGePoint3d centre = leaders.empty() ? location : leaders.front().end;
    location = centre + (location - centre) * factor;
    for (Leader& leader : leaders)
        leader.end = centre + (leader.end - centre) * factor;
}

// Moves the note together with the ends of its leaders, while the points of the lines stay. When a
// single leader's end is moved past the last point of its first line, the note changes sides.
void Data::moveNote(const ZrGeVector3d& offset)
{
    location += offset;
    for (Leader& leader : leaders)
        leader.end += offset;
    if (leaders.size() != 1 || leaders.front().lines.empty())
        return;
    Leader& only = leaders.front();
    const ZrGeVector3d side = only.toNote;
    // side leads from the end to the note, so a negative product means that the end lies beyond
    // the line's last point. The second test takes the offset off again and leaves a note alone
    // that was beyond it already.
    if (side.dotProduct(only.end - only.lines.front().back()) >= 0 ||
        side.dotProduct(only.end - offset - only.lines.front().back()) < 0) // it lay there before
        return;
    // Mirrors the location at the leader's end: with a way of (1, 0, 0), an end at x = 2 and a
    // location at x = 4, it moves by -4 to x = 0. This needs a way of length 1.
    location -= side * (2 * side.dotProduct(location - only.end));
    const int column = (attachment - 1) % 3;
    // Left and right change places and the middle stays: 1 becomes 3, 2 stays 2, 3 becomes 1. The
    // row is kept.
    attachment += 2 - 2 * column;
    only.toNote.negate();
}

// The order of this list numbers the grips and stretch points. The pointers lead into the leader's
// own vectors, so they hold only until one of these changes its size.
static std::vector<ZrGePoint3d*> verticesOf(const ZrDbMLeader& leader)
{
    std::vector<ZrGePoint3d*> all;
    for (Leader& each : data(&leader).leaders)
        for (Leader::Line& line : each.lines)
            for (ZrGePoint3d& point : line)
                all.push_back(&point);
    return all;
}

Status ZrDbMLeader::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The stretch points come first, then the ends. A leader with one line of two points has 0 and
    // 1 on the line, 2 at the location and 3 at its end.
    subGetStretchPoints(points);
    for (const Leader& leader : data(this).leaders)
        points.append(leader.end);
    return Zorv::eOk;
}

Status ZrDbMLeader::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const std::vector<ZrGePoint3d*> vertices = verticesOf(*this);
    bool movesNote = false;
    // An index that isn't a line point means the note. It moves once however many of them come, so
    // location and end picked together don't double the offset.
    for (const int index : indices)
        if (index >= 0 && index < static_cast<int>(vertices.size()))
            *vertices[static_cast<std::size_t>(index)] += offset;
        else
            movesNote = true;
    if (movesNote)
        data(this).moveNote(offset);
    return Zorv::eOk;
}

Status ZrDbMLeader::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (const ZrGePoint3d* const vertex : verticesOf(*this))
        points.append(*vertex);
    points.append(data(this).location);
    return Zorv::eOk;
}

Status ZrDbMLeader::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Stretch points are the first of the grip points, in the same order, so the indices mean the
    // same.
    return subMoveGripPointsAt(indices, offset);
}

Status ZrDbMLeader::subGetOsnapPoints(int mode, long long, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                      const ZrGeMatrix3d& view, ZrArray<ZrGePoint3d>& points,
                                      ZrArray<int>& geometryIds, const ZrGeMatrix3d& insertion) const
{
    // These two modes ask the note as well as the lines; for the others just the lines answer.
    const bool isOnLine = mode != zr::SnapNode && mode != zr::SnapInsertion;
    for (const auto& piece : isOnLine ? zr::linesOf(*this) : zr::piecesOf(*this))
        piece->getOsnapPoints(mode, 0, pick, last, view, points, geometryIds, insertion);
    return Zorv::eOk;
}
