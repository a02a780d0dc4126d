// Multileaders: a note, and lines that lead from it. Their groups stand in braces inside of each other, and
// the same codes mean other things in each.
#include "database/exchange/kinds/mleader_fields.h"

#include <algorithm>
#include <cmath>

#include "database/annotative/annotation_data.h"
#include "database/exchange/others/foreign.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/others/others_forms.h"
#include "database/exchange/scales/places_at_scales.h"
#include "database/multileaders/mleader_data.h"
#include "database/open_objects.h"
#include "database/text/used_style.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"

namespace zr
{
namespace
{

namespace Code
{
// 302 opens a leader within the note but holds an attribute's text behind it, and 90 has two
// meanings as well. So partsOf has to split the groups before a code is looked up.
constexpr int Note = noteBegins, NoteEnd = noteEnds, Leader = 302, LeaderEnd = 303, Line = 304, LineEnd = 305;
constexpr int Definition = 330, Value = 302;               // of attributes, behind the note
constexpr int Style = 340, OwnFields = 90, TextColor = 90; // the latter within the note
constexpr int OwnOfLine = 93, LineColor = 92;              // within a line
} // namespace Code

// Colours with the way in which they are given.
template <class T> void put(FieldWriter& f, int code, const T& value)
{
    // A colour goes out as one signed 32-bit word. For other types the code 0 means that the value
    // has no group in this form, and it is left out.
    if constexpr (std::is_same_v<T, ZrCmColor>)
        f.put(code, static_cast<std::int32_t>(value.getRGBM()));
    else if (code)
        f.put(code, value);
}

template <class T> void get(const FieldReader& f, int code, T& value)
{
    // Without a group the colour stays as it was, so callers set their fallback before. The code 0
    // is passed over as in put.
    if constexpr (std::is_same_v<T, ZrCmColor>) {
        if (int word = 0; f.get(code, word))
            value.setRGBM(static_cast<std::uint32_t>(word));
    } else if (code) {
        f.get(code, value);
    }
}

struct GroupsOfLine {
    ZrArray<ZrGePoint3d> points{}; // from its arrow on
    ObjectGroups own{};
};

struct GroupsOfLeader {
    ObjectGroups own;
    std::vector<GroupsOfLine> lines;
};

// content is what stands in the note's braces but in no leader; look is what stands before and
// behind the note.
struct GroupsOfNote {
    ObjectGroups content, look;
    std::vector<GroupsOfLeader> leaders;
};

GroupsOfNote partsOf(const ObjectGroups& from)
{
    // The same code opens or closes something only in its own place. 302 opens a leader within the
    // note, for instance, but goes to look as plain text once the note has ended.
    enum { InLook, InNote, InLeader, InLine } place = InLook;
    GroupsOfNote note;
    for (const Group& group : from.fields()) {
        if (place == InLook && group.code == Code::Note) {
            place = InNote;
        } else if (place == InNote && group.code == Code::Leader) {
            place = InLeader;
            note.leaders.emplace_back();
        } else if (place == InLeader && group.code == Code::Line) {
            place = InLine;
            note.leaders.back().lines.emplace_back();
        } else if (place == InLine) {
            // This closing group is still added to the line's own groups below, while the other
            // marks are dropped.
            if (group.code == Code::LineEnd)
                place = InLeader;
            GroupsOfLine& line = note.leaders.back().lines.back();
            line.own.groups.push_back(group);
            // The points are gathered beside the raw groups, so that a line's other values can
            // still be looked up by code.
            addCoordinate(line.points, group);
        } else if (place == InLeader && group.code == Code::LeaderEnd) {
            place = InNote;
        } else if (place == InNote && group.code == Code::NoteEnd) {
            place = InLook;
        } else {
            ObjectGroups& part = place == InLook   ? note.look
                                 : place == InNote ? note.content
                                                   : note.leaders.back().own;
            part.groups.push_back(group);
        }
    }
    const auto close = [&](ObjectGroups& groups) {
        // The parts have no group at their head, so the body begins at 0. Its end can be set only
        // when nothing more is added.
        groups.body = 0;
        groups.bodyEnd = groups.groups.size();
    };
    close(note.content);
    close(note.look);
    for (GroupsOfLeader& leader : note.leaders) {
        close(leader.own);
        for (GroupsOfLine& line : leader.lines)
            close(line.own);
    }
    return note;
}

void writeText(FieldWriter& f, const MLeaderData& data, const ZrDbMText& text)
{
    f.put(304, text.contents());
    f.put(11, text.normal());
    f.put(340, text.textStyle());
    f.put(12, text.location());
    f.put(13, text.direction());
    f.put(43, text.width());
    f.put(45, text.lineSpacingFactor());
    f.put(170, text.lineSpacingStyle());
    f.put(171, text.attachment());
    // Two flags carry three kinds of mask: neither is set without one, both for the colour of the
    // background, and 292 alone for a colour of its own. readText takes them apart in the same
    // way.
    f.put(292, data.mask.kind != TextMask::None);
    f.put(291, data.mask.kind == TextMask::AsBackground);
    f.put(141, data.mask.border);
    put(f, 91, ZrCmColor(data.mask.colour));
}

ZrDbObjectId textStyleOf(const FieldReader& f, const ZrDbMLeader& leader)
{
    // The file's style comes first, then the one in the leader's look, then the usual one. The
    // look must therefore be in the leader before the text is read.
    const ZrDbObjectId style = f.valueOr(340, dataOf(&leader).look.textStyle);
    return style.isNull() ? ZrDbObjectId(f.finder.usualTextStyle()) : style;
}

void readText(const FieldReader& f, ZrDbMLeader& leader, double height)
{
    ZrDbMText text;
    text.setContents(f.valueOr(304, ZrString()));
    text.setNormal(f.valueOr(11, ZrGeVector3d::kZAxis));
    text.setTextStyle(textStyleOf(f, leader));
    text.setLocation(f.valueOr(12, ZrGePoint3d()));
    text.setDirection(f.valueOr(13, ZrGeVector3d::kXAxis));
    text.setTextHeight(height);
    text.setWidth(f.valueOr(43, 0.0));
    text.setLineSpacingFactor(f.valueOr(45, 1.0));
    text.setLineSpacingStyle(f.valueOr(170, ZrDbMText::kAtLeast));
    text.setAttachment(f.valueOr(171, ZrDbMText::kTopLeft));
    if (f.valueOr(292, false)) {
        ZrCmColor colour;
        get(f, 91, colour);
        text.setMask({f.valueOr(291, false) ? TextMask::AsBackground : TextMask::Coloured,
                      f.valueOr(141, TextMask().border), colour.entityColor()});
    }
    takeText(leader, text);
}

// Others may color the text of one note alone, whatever stands behind.
void readTextColor(const FieldReader& f, ZrDbMLeader& leader)
{
    constexpr std::uint32_t ownColor = 1 << 15; // its bit in mleader_look.inc
    MLeaderData& data = dataOf(&leader);
    ZrCmColor color = leader.look().textColor;
    const ZrCmColor usual = color;
    get(f, Code::TextColor, color);
    // The same colour as before leaves ownFields alone, so a note that follows its style goes on
    // doing so.
    if (color == usual)
        return;
    data.look.textColor = color;
    // Marks the colour as the note's own, so that it doesn't count as taken from the style.
    data.ownFields |= ownColor;
}

void writeBlock(FieldWriter& f, const ZrDbBlockReference& reference)
{
    const ZrGeScale3d scale = reference.blockScale();
    f.put(341, reference.blockTableRecord());
    f.put(14, reference.normal());
    f.put(15, reference.position());
    f.put(16, ZrGeVector3d(scale.sx, scale.sy, scale.sz));
    f.put(46, reference.rotation());
}

void readBlock(const FieldReader& f, ZrDbMLeader& leader, ZrMLeaderLook& look)
{
    MLeaderData& data = dataOf(&leader);
    const ZrGeVector3d normal = f.valueOr(14, ZrGeVector3d::kZAxis);
    // A zero normal can't be normalized, and the plane stays as it was.
    if (!normal.isZeroLength())
        data.plane.set(normal.normal(), 0);
    f.get(341, look.block);
    f.get(15, data.location);
    // The file has the whole rotation, of which the look already holds a part: with 90 degrees in
    // the file and 30 in the look, the direction is turned by 60. So blockRotation must have been
    // read before.
    data.direction = data.plane.normal().perpVector().rotateBy(f.valueOr(46, 0.0) - look.blockRotation,
                                                               data.plane.normal());
}

// What others keep in the note, and this program has elsewhere.
void writeFurther(FieldWriter& f, const ZrDbMLeader& leader)
{
    const ZrMLeaderLook look = leader.look();
    const ZrGeVector3d normal = dataOf(&leader).plane.normal();
    // The text's angle in group 42 is measured from the same x that group 111 names, so both have
    // to use this one.
    const ZrGeVector3d x = normal == ZrGeVector3d::kZAxis ? ZrGeVector3d::kXAxis : normal.perpVector();
    if (const auto& leaders = leader.leaders(); !leaders.empty()) // where the landing ends
        f.put(10, leaders.front().end + leaders.front().toNote * (look.landingLength * leader.size()));
    f.put(174, look.leftAttachment);
    f.put(175, look.rightAttachment);
    f.put(176, look.alignment);
    if (const std::unique_ptr<ZrDbMText> text = leader.mtext())
        f.put(42, x.angleTo(text->direction(), normal));
    if (const std::unique_ptr<ZrDbBlockReference> block = leader.blockReference()) {
        put(f, 93, look.blockColor);
        const ZrGeMatrix3d placing = block->blockTransform();
        // The entries follow each other row by row under one code, so their order alone tells them
        // apart.
        for (const auto& row : placing.entry)
            for (const double value : row)
                f.put(47, value);
    }
    f.put(110, ZrGePoint3d());
    f.put(111, x);
    f.put(112, normal.crossProduct(x));
}

void writeLook(FieldWriter& f, const ZrDbMLeader::LineLook& line)
{
    // A line that has nothing of its own gets no groups at all, not even an empty mask.
    if (!line.ownFields)
        return;
// The list in the include file expands this test once for each field, so a field added there is
// written here and read by readLook without further code.
#define ZR_LINE_FIELD(type, name, initial, code, bit)                                                        \
    if (line.ownFields >> (bit)&1)                                                                           \
        put(f, code, line.name);
#include "database/mleader_line_look.inc"
#undef ZR_LINE_FIELD
    f.put(Code::OwnOfLine, line.ownFields);
}

// Some files don't say which values are its own.
ZrDbMLeader::LineLook readLook(const FieldReader& f)
{
    ZrDbMLeader::LineLook line;
    f.get(Code::OwnOfLine, line.ownFields);
// A value other than the initial one sets its bit even if the mask is missing or lacks it. Values
// equal to the initial one count as the line's own only if the mask says so.
#define ZR_LINE_FIELD(type, name, initial, code, bit)                                                        \
    get(f, code, line.name);                                                                                 \
    if (!(line.name == type(initial)))                                                                       \
        line.ownFields |= 1u << (bit);
#include "database/mleader_line_look.inc"
#undef ZR_LINE_FIELD
    // A look that isn't possible is replaced as a whole, together with its bits.
    return line.in({}).isPossible() ? line : ZrDbMLeader::LineLook();
}

void writeLeader(FieldWriter& f, const ZrDbMLeader::Leader& leader, double landing)
{
    f.put(Code::Leader, ZrString(L"LEADER{"));
    f.put(290, true);
    f.put(291, true);
    f.put(10, leader.end);
    f.put(11, leader.toNote);
    // Each leader gets the same landing, since the look has one for all; the reader takes that of
    // the first leader.
    f.put(40, landing);
    for (std::size_t i = 0; i < leader.lines.size(); ++i) {
        f.put(Code::Line, ZrString(L"LEADER_LINE{"));
        for (const ZrGePoint3d& point : leader.lines[i])
            f.put(10, point);
        writeLook(f, leader.lookOf(i));
        f.put(Code::LineEnd, ZrString(L"}"));
    }
    f.put(Code::LeaderEnd, ZrString(L"}"));
}

// Without an end the last point of a line is one.
std::vector<ZrDbMLeader::Leader> leadersOf(std::vector<GroupsOfLeader>& groups, ObjectFinder& finder)
{
    std::vector<ZrDbMLeader::Leader> leaders;
    for (GroupsOfLeader& from : groups) {
        const FieldReader own(from.own, finder);
        ZrDbMLeader::Leader leader;
        // Remembered for all lines of this leader, as the end found in one of them mustn't pass
        // for one given in the file.
        const bool hasEnd = own.get(10, leader.end);
        own.get(11, leader.toNote);
        for (auto& [points, look] : from.lines) {
            // The end is taken off the line, since lines are kept without it. If several lines
            // have more than one point, the last of them sets the end. A line with a single point
            // keeps it.
            if (!hasEnd && points.length() > 1) {
                leader.end = points.last();
                points.removeLast();
            }
            // The look is left out with the line, so that lines and looks keep the same index,
            // which lookOf goes by.
            if (points.isEmpty())
                continue;
            leader.lines.emplace_back(points.begin(), points.end());
            leader.looks.push_back(readLook(FieldReader(look, finder)));
        }
        // Without a direction to the note the leader is dropped together with its lines.
        if (!leader.toNote.isZeroLength())
            leaders.push_back(std::move(leader));
    }
    return leaders;
}

} // namespace

// Others want a text style named.
static ZrMLeaderLook lookForOthers(const ZrDbMLeader& leader)
{
    ZrMLeaderLook look = leader.look();
    if (!look.textStyle)
        look.textStyle = standardTextStyle(drawingOf(leader));
    return look;
}

static void writeOwnNote(FieldWriter& f, const ZrDbMLeader& leader)
{
    const MLeaderData& data = dataOf(&leader);
    const ZrMLeaderLook look = lookForOthers(leader);
    // Lengths in the look are those at size 1, and files hold them multiplied: a text height of
    // 2.5 at size 4 is written as 10. Reading divides by the size in group 40 again.
    const double size = leader.size();
    const std::unique_ptr<ZrDbMText> text = leader.mtext();
    const std::unique_ptr<ZrDbBlockReference> block = leader.blockReference();
    f.put(Code::Note, ZrString(L"CONTEXT_DATA{"));
    f.put(40, size);
    f.put(10, data.location);
    f.put(41, look.textHeight * size);
    f.put(140, look.arrowheadSize * size);
    f.put(145, look.gap * size);
    f.put(290, text != nullptr);
    if (text) {
        // mtext hands over an object that belongs to this function, so the style named here
        // doesn't get into the leader.
        text->setTextStyle(look.textStyle);
        writeText(f, data, *text);
        if (!f.isList()) // which has it in one place
            put(f, Code::TextColor, look.textColor);
    }
    f.put(296, block != nullptr);
    if (block)
        writeBlock(f, *block);
    for (const ZrDbMLeader::Leader& each : data.leaders)
        writeLeader(f, each, look.landingLength * size);
    f.put(Code::NoteEnd, ZrString(L"}"));
}

static void writeLook(FieldWriter& f, const ZrDbMLeader& leader)
{
    const MLeaderData& data = dataOf(&leader);
    const ZrMLeaderLook look = lookForOthers(leader);
    f.put(Code::Style, leader.MLeaderStyle());
    f.put(Code::OwnFields, data.ownFields);
// Expands to one put for each field of the look. Fields whose code for leaders is 0 are left out
// there.
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit) put(f, inLeader, look.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    // Each text must stand right behind its definition, because the reader gives a text to the
    // last definition it has seen. An erased definition is left out with its text.
    for (const BlockValue& each : valuesNow(data.attributes))
        if (!each.definition.isErased()) {
            f.put(Code::Definition, each.definition);
            f.put(Code::Value, each.text);
        }
}

namespace
{

// Others read notes group by group.
class NoteForOthers
{
public:
    // Writes the leader in this program's form and the further groups into memory, and splits them
    // and the groups it once came with into the same parts. The write methods then hand the
    // present part and the one that came to the forms of others, side by side.
    NoteForOthers(FieldWriter& f, const ZrDbMLeader& leader)
        : m_f(f), m_leader(leader), m_written(binaryOf(f,
                                                       [&](FieldWriter& own) {
                                                           writeOwnNote(own, leader);
                                                           writeLook(own, leader);
                                                       })),
          m_further(binaryOf(f, [&](FieldWriter& own) { writeFurther(own, leader); })),
          m_original(numbersOfOriginal(leader)), m_held(partsOf(m_written)), m_came(partsOf(m_original))
    {
        ObjectGroups& content = m_held.content;
        // Further groups take the place of those with the same code. Group 10, for instance, holds
        // the note's location in this program's form, but the end of the landing for others if
        // there is a leader.
        std::erase_if(content.groups, [&](const Group& each) { return m_further.find(each.code); });
        content.groups.insert(content.groups.end(), m_further.groups.begin() + 1, m_further.groups.end());
        // The content has a new length, so the end set in partsOf no longer fits.
        content.bodyEnd = content.groups.size();
    }

    void writeNote()
    {
        begin(Code::Note, "CONTEXT_DATA{");
        writePart("note", m_held.content, m_came.content);
        const ZrMLeaderLook::ContentKind kind = m_leader.contentType();
        // Text and block exclude each other, so at most one of the two parts stands between the
        // common ones.
        if (kind == ZrMLeaderLook::Text)
            writePart("text", m_held.content, m_came.content);
        m_f.put(296, kind == ZrMLeaderLook::Block);
        if (kind == ZrMLeaderLook::Block)
            writePart("block", m_held.content, m_came.content);
        writePart("plane", m_held.content, m_came.content);
        for (std::size_t i = 0; i < m_held.leaders.size(); ++i)
            writeLeader(i);
        writePart("note end", m_held.content, m_came.content);
        begin(Code::NoteEnd, "}");
    }

    void writeAll()
    {
        constexpr int versionCode = 270, version = 2, isAnnotativeCode = 293;
        m_f.put(versionCode, version);
        writeNote();
        writePart("look", m_held.look, m_came.look);
        // A leader that isn't annotative here still counts as such for others if it has places of
        // theirs.
        m_f.put(isAnnotativeCode, annotationOf(m_leader).isAnnotative || !othersPlacesOf(m_leader).isNull());
        writeAttributes();
        writePart("look end", m_held.look, m_came.look);
    }

private:
    void begin(int code, std::string_view word) { m_f.out.text(code, word); }
    void writePart(std::string_view form, const ObjectGroups& held, const ObjectGroups& came)
    {
        writeInForm(m_f.out, form, held, came);
    }

    void writeLeader(std::size_t index)
    {
        const GroupsOfLeader& leader = m_held.leaders[index];
        // What came is matched by position. A leader beyond those in the original gets an empty
        // one, which has to live as long as the reference to it.
        const GroupsOfLeader none, &came = index < m_came.leaders.size() ? m_came.leaders[index] : none;
        begin(Code::Leader, "LEADER{");
        writePart("leader", leader.own, came.own);
        m_f.put(90, index);
        writePart("leader landing", leader.own, came.own);
        for (std::size_t i = 0; i < leader.lines.size(); ++i)
            writeLine(leader.lines[i], i < came.lines.size() ? came.lines[i] : GroupsOfLine());
        writePart("leader end", leader.own, came.own);
        begin(Code::LeaderEnd, "}");
    }

    void writeLine(const GroupsOfLine& line, const GroupsOfLine& came)
    {
        begin(Code::Line, "LEADER_LINE{");
        for (const ZrGePoint3d& point : line.points)
            m_f.put(10, point);
        // The count goes on through all leaders: two leaders with two lines each have the numbers
        // 0 to 3.
        m_f.put(91, m_lines++);
        const Group* const own = line.own.find(Code::OwnOfLine);
        // A mask that names the colour alone fits the short form. The long one is taken if the
        // line has more of its own, or if the original line had a mask.
        const bool hasMore = own && own->integer != ZrDbMLeader::LineLook::ownColor;
        writePart(hasMore || came.own.find(Code::OwnOfLine) ? "line" : "line color", line.own, came.own);
        begin(Code::LineEnd, "}");
    }

    void writeAttributes()
    {
        constexpr int indexCode = 177, widthCode = 44;
        int index = 0;
        // Keeps the order in which writeLook wrote them: a definition, then the number and width,
        // then the text. The number counts texts from 0.
        for (const Group& group : m_held.look.groups) {
            if (group.code == Code::Value) {
                m_f.put(indexCode, index++);
                m_f.put(widthCode, 1.0);
            }
            if (group.code == Code::Definition || group.code == Code::Value)
                m_f.out.copy(group);
        }
    }

    FieldWriter& m_f;
    const ZrDbMLeader& m_leader;
    // Members are set up in the order of their declaration, so these three must stand before the
    // parts that are made from them.
    const WrittenGroups m_written, m_further, m_original;
    GroupsOfNote m_held;
    const GroupsOfNote m_came;
    int m_lines = 0;
};

} // namespace

void writeNote(FieldWriter& f, const ZrDbMLeader& leader)
{
    if (f.out.names())
        NoteForOthers(f, leader).writeNote();
    else
        writeOwnNote(f, leader);
}

void fields(FieldWriter& f, ZrDbMLeader& leader)
{
    if (f.out.names())
        return NoteForOthers(f, leader).writeAll();
    writeOwnNote(f, leader);
    writeLook(f, leader);
}

void takeNote(const resbuf* note, ObjectFinder& finder, ZrDbMLeader& leader)
{
    // Builds a whole multileader in memory, the given note followed by the leader's present look,
    // and reads it back. The note thus goes through the same steps as one from a file.
    GroupWriter written(true, 16);
    FieldWriter f(written);
    written.text(0, "MULTILEADER");
    writeForeignFields(written, note);
    // Reading sets style and look from these groups; without them the leader would lose its style.
    writeLook(f, leader);
    const WrittenGroups groups{std::string(written.written())};
    FieldReader from(groups, finder);
    fields(from, leader);
}

static bool areAlike(double a, double b)
{
    // Lengths are multiplied by the size for the file and divided again, so equal ones may differ
    // in their last digits. The tolerance is 1e-9 up to 1 and grows with the value: 1000 allows
    // 1e-6.
    return std::abs(a - b) <= 1e-9 * std::max(1.0, std::abs(a));
}
// Compares exactly. Two doubles go to the overload above, as a plain function comes before a
// template that fits equally well.
template <class T> static bool areAlike(const T& a, const T& b)
{
    return a == b;
}

std::uint32_t ownFieldsOfNote(const ObjectGroups& from)
{
    const GroupsOfNote note = partsOf(from);
    const Group* const own = note.look.find(Code::OwnFields);
    // Without a mask all fields count as the note's own, so nothing in it is taken from a style by
    // mistake.
    return own ? static_cast<std::uint32_t>(own->integer) : MLeaderData::allFields;
}

void followStyle(ZrDbMLeader& leader, std::uint32_t ownFields)
{
    MLeaderData& data = dataOf(&leader);
    const ZrDbObjectPointer<ZrDbMLeaderStyle> style(data.style);
    // If the style can't be opened there is nothing to compare with, and the mask in the leader
    // stays as it is.
    if (!style)
        return;
// Bits are added and not taken away: a gap that differs from the style's becomes the leader's own
// even if the file's mask is 0.
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit)                                         \
    if (!areAlike(data.look.name, style->look().name))                                                       \
        ownFields |= 1u << (bit);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    data.setOwnFields(ownFields);
}

void fields(FieldReader& f, ZrDbMLeader& leader)
{
    GroupsOfNote note = partsOf(f.from);
    const FieldReader content(note.content, f.finder), own(note.look, f.finder);
    MLeaderData& data = dataOf(&leader);
    // Starts from the usual look and not from the leader's, so a group missing in the file gives
    // the usual value.
    ZrMLeaderLook look;
#define ZR_LEADER_FIELD(type, name, initial, inStyle, inLeader, bit) get(own, inLeader, look.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    // The lengths below are divided by this size, so a zero or negative one counts as 1.
    const double given = content.valueOr(40, 1.0), size = given > 0 ? given : 1;
    const double height = content.valueOr(41, look.textHeight * size);
    // The size in the file includes the annotation factor: 100 with a factor of 50 leaves a scale
    // of 2.
    look.scale = size / leader.imp()->annotationFactor();
    look.textHeight = height / size;
    look.arrowheadSize = content.valueOr(140, look.arrowheadSize * size) / size;
    look.gap = content.valueOr(145, look.gap * size) / size;
    // The look has one landing for all leaders, so the first one decides.
    if (!note.leaders.empty())
        look.landingLength =
            FieldReader(note.leaders.front().own, f.finder).valueOr(40, look.landingLength * size) / size;
    // If both flags are set the text wins, and the block isn't read.
    look.contentKind = content.valueOr(290, false)   ? ZrMLeaderLook::Text
                       : content.valueOr(296, false) ? ZrMLeaderLook::Block
                                                     : ZrMLeaderLook::Nothing;
    // Needs the rotation that the list above has read, and puts the block into look, so it stands
    // before look is given to the leader.
    if (look.contentKind == ZrMLeaderLook::Block)
        readBlock(content, leader, look);
    data.style = own.valueOr(Code::Style, ZrDbObjectId());
    // Stays so without a style. With one, the mask is worked out below, when the text has been
    // read.
    data.ownFields = MLeaderData::allFields;
    // An unknown weight is replaced before the look is tested as a whole.
    if (!ZrDbDatabase::isValidLineWeight(look.lineWeight))
        look.lineWeight = ZrDb::kWidthByBlock;
    // A look that isn't possible leaves the leader with its former one, while leaders, note and
    // attributes are still read.
    if (look.isPossible())
        data.look = look;
    leader.setLeaders(leadersOf(note.leaders, f.finder));
    if (look.contentKind == ZrMLeaderLook::Text)
        readText(content, leader, height);
    // Only now is it known what the text has changed.
    if (data.style && f.from.isOurs())
        data.setOwnFields(own.valueOr(Code::OwnFields, MLeaderData::allFields));
    else if (data.style)
        followStyle(leader, own.valueOr(Code::OwnFields, MLeaderData::allFields));
    // Comes after the mask has been set, since it adds a bit to it that would otherwise be
    // overwritten.
    if (look.contentKind == ZrMLeaderLook::Text)
        readTextColor(content, leader);
    // The leader may already have values, as in takeNote, and they mustn't stand there twice. A
    // text with no definition before it is dropped.
    data.attributes.clear();
    for (const Group& group : note.look.groups)
        if (group.code == Code::Definition)
            data.attributes.push_back({f.finder.byHandle(static_cast<std::uint64_t>(group.integer)), {}});
        else if (group.code == Code::Value && !data.attributes.empty())
            data.attributes.back().text = decoded(group.text);
}

static void writeStyle(FieldWriter& f, const ZrDbMLeaderStyle& style)
{
    const ZrMLeaderLook& look = style.look();
// The same list serves styles with their own codes, and a code of 0 again leaves a field out. The
// three parts of the block's scale are written by hand below.
#define ZR_LEADER_FIELD(type, name, initial, inStyle, ...) put(f, inStyle, look.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    f.put(47, look.blockScale.x);
    f.put(49, look.blockScale.y);
    f.put(140, look.blockScale.z);
}

void fields(FieldWriter& f, ZrDbMLeaderStyle& style)
{
    if (f.out.names())
        writeInForm(f, "note style", style, writeStyle);
    else
        writeStyle(f, style);
}

void fields(FieldReader& f, ZrDbMLeaderStyle& style)
{
    ZrMLeaderLook look;
#define ZR_LEADER_FIELD(type, name, initial, inStyle, ...) get(f, inStyle, look.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    f.get(47, look.blockScale.x);
    f.get(49, look.blockScale.y);
    f.get(140, look.blockScale.z);
    style.setLook(look);
    // Follows setLook, which puts in a whole look whose text style may not be named.
    nameTextStyle(style, standardTextStyle(f.finder.drawing()));
}

} // namespace zr
