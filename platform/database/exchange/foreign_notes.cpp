// Notes of other programs: a text or a block, and lines that point from there. Here these are entities of
// their own. Their groups stand in braces inside of each other, and the same codes mean other things in each.
#include "database/exchange/foreign.h"
#include "database/exchange/object_reader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbMText.h"

namespace zr
{

namespace
{

struct Leader {
    ObjectGroups own;
    std::vector<ZrArray<ZrGePoint3d>> lines; // from their arrows on
};

// kind has the groups outside of all braces, content those of the outer braces without the leaders
// in them.
struct Note {
    ObjectGroups content, kind;
    std::vector<Leader> leaders;
};

Note partsOf(const ObjectGroups& from)
{
    Note note;
    bool isInLine = false;
    ObjectGroups* part = &note.kind;
    for (const Group& group : from.fields()) {
        // part is where plain groups go at the moment. It points into note.leaders while a leader
        // is open, and adding another leader can move these in memory, so it is set anew with each
        // one. A closing 303 leads back to the content and a 301 to the outermost groups.
        if (group.code == 300 && group.text.ends_with('{'))
            part = &note.content;
        else if (group.code == 302 && group.text.ends_with('{'))
            part = &note.leaders.emplace_back().own;
        else if (group.code == 304 && group.text == "LEADER_LINE{" && !note.leaders.empty()) {
            // Group 304 also carries the text of the note, so only this exact wording opens a
            // line. Until 305 the coordinates go to this line and not to the leader's groups,
            // where 10 means its end point.
            note.leaders.back().lines.emplace_back();
            isInLine = true;
        } else if (group.code == 305)
            isInLine = false;
        else if (group.code == 303)
            part = &note.content;
        else if (group.code == 301)
            part = &note.kind;
        else if (isInLine)
            addCoordinate(note.leaders.back().lines.back(), group);
        else
            part->groups.push_back(group);
    }
    // Makes the whole list the body. This has to wait until the loop is done, because bodyEnd is
    // the final number of groups.
    const auto close = [&](ObjectGroups& groups) {
        groups.body = 0;
        groups.bodyEnd = groups.groups.size();
        groups.angleUnit = 1; // these are radians
    };
    close(note.content);
    close(note.kind);
    for (Leader& leader : note.leaders)
        close(leader.own);
    return note;
}

// The highest byte says which kind of colour it is.
void paint(ZrDbEntity& entity, int color)
{
    constexpr unsigned isRgb = 0xC2, isIndex = 0xC3;
    // The shifts need an unsigned value, as these colours are negative as int. 0xC2FF8000 is red
    // 255, green 128, blue 0, and 0xC3000005 is index 5. Other kinds leave the entity's colour as
    // it was.
    const auto bits = static_cast<std::uint32_t>(color);
    ZrCmColor own;
    if (bits >> 24 == isRgb)
        own.setRGB(static_cast<std::uint8_t>(bits >> 16), static_cast<std::uint8_t>(bits >> 8),
                   static_cast<std::uint8_t>(bits));
    else if (bits >> 24 == isIndex)
        own = ZrCmColor::fromIndex(bits & 0xFF);
    else
        return;
    entity.impEntity()->color = own.entityColor();
}

ZrDbEntity* textOf(const FieldReader& f)
{
    auto* const text = new ZrDbMText;
    text->setContents(f.valueOr(304, ZrString()));
    text->setNormal(f.valueOr(11, ZrGeVector3d::kZAxis));
    text->setLocation(f.valueOr(12, ZrGePoint3d()));
    text->setDirection(f.valueOr(13, ZrGeVector3d::kXAxis));
    text->setTextHeight(f.valueOr(41, text->textHeight()));
    text->setWidth(f.valueOr(43, 0.0));
    text->setLineSpacingFactor(f.valueOr(45, 1.0));
    text->setTextStyle(f.valueOr(340, ZrDbObjectId(f.finder.usualTextStyle())));
    const int attachment = f.valueOr(171, 1);
    // A number outside the enumeration leaves the attachment that the new text has.
    if (attachment >= ZrDbMText::kTopLeft && attachment <= ZrDbMText::kBottomRight)
        text->setAttachment(static_cast<ZrDbMText::AttachmentPoint>(attachment));
    paint(*text, f.valueOr(90, 0));
    return text;
}

ZrDbEntity* blockOf(const FieldReader& f, ZrDbStub* block)
{
    auto* const reference = new ZrDbBlockReference;
    static_cast<ZrDbImpBlockReference&>(*reference->imp()).block = block;
    // A missing scale must be 1 in each direction, as zeros would flatten the block.
    const ZrGeVector3d scale = f.valueOr(16, ZrGeVector3d(1, 1, 1));
    reference->setNormal(f.valueOr(14, ZrGeVector3d::kZAxis));
    reference->setPosition(f.valueOr(15, ZrGePoint3d()));
    reference->setBlockScale({scale.x, scale.y, scale.z});
    reference->setRotation(f.valueOr(46, 0.0));
    paint(*reference, f.valueOr(93, 0));
    return reference;
}

} // namespace

// The result can hold a text, a block and one entity for each leader line, all owned by the
// caller. It is empty for other types.
std::vector<ZrDbEntity*> makeNote(const ObjectGroups& from, ObjectFinder& finder)
{
    std::vector<ZrDbEntity*> made;
    if (from.type() != "MULTILEADER" && from.type() != "MLEADER")
        return made;
    const Note note = partsOf(from);
    const FieldReader content(note.content, finder), kind(note.kind, finder);
    // Group 290 says here whether there is a text, but in a leader's own groups whether it has an
    // end point. That is why each part has its own reader.
    if (content.valueOr(290, 0))
        made.push_back(textOf(content));
    if (ZrDbObjectId block; content.valueOr(296, 0) && content.get(341, block) && block)
        made.push_back(blockOf(content, block));
    enum { None = 0, Curved = 2 };
    const int form = kind.valueOr(170, 1);
    for (const Leader& leader : note.leaders) {
        const FieldReader own(leader.own, finder);
        // A copy, because the end and the landing are added to it. Both belong to the leader and
        // so are added to each of its lines.
        for (ZrArray<ZrGePoint3d> points : leader.lines) {
            if (ZrGePoint3d end; own.valueOr(290, 0) && own.get(10, end)) {
                points.append(end);
                // With an arrow at (0, 0), the end at (10, 5), the direction (1, 0) and a landing
                // of 2, the line runs through (0, 0), (10, 5) and (12, 5).
                if (const double landing = own.valueOr(40, 0.0); kind.valueOr(291, 0) && landing > 0)
                    points.append(end + own.valueOr(11, ZrGeVector3d::kXAxis) * landing);
            }
            // A line needs two points, and a leader without an end point may have only its arrow.
            if (form == None || points.length() < 2)
                continue;
            made.push_back(makeLeaderLine(points, form == Curved, content.valueOr(140, 0.0)));
            paint(*made.back(), kind.valueOr(91, 0));
        }
    }
    return made;
}

} // namespace zr
