// Which one of several objects under a click is meant. The last one in the list goes first.
#include <algorithm>
#include <functional>
#include <numeric>
#include <span>

#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbMline.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "regeneration/hidden_lines.h"
#include "runtime/ZrRxClass.h"
#include "selected/document_selections.h"
#include "selection/private/query_search.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"

void ZrQueryEntity::Search::bringForwardHinted(std::vector<ZrDbStub*>& under) const
{
    const auto hinted = hint.isNull() ? under.end()
                                      : std::ranges::find(under, hint.top(),
                                                          [](ZrDbStub* each) { return ZrDbObjectId(each); });
    if (hinted != under.end())
        std::rotate(hinted, hinted + 1, under.end());
}

void ZrQueryEntity::Search::leaveOutUnselected(const SelectionView& view, const apbox& box, Shape& shape,
                                               std::vector<ZrDbStub*>& under)
{
    const auto isSelected = [&](ZrDbStub* each) { return selected->find(ZrDbObjectId(each)) >= 0; };
    const auto leaves = [&](ZrDbStub* each) {
        return isSelected(each) && (meets(view, each, shape) || !metInSpace(view, each, box).entity.isNull());
    };
    if (std::ranges::any_of(under, leaves))
        std::erase_if(under, [&](ZrDbStub* each) { return !isSelected(each); });
}

bool ZrQueryEntity::Search::isOfUse(ZrDbObjectId object) const
{
    const DocumentSelections* const selections = documentSelections();
    if (takesAnyKind || !selections || flags & QueryFlag::AllUnderTheBox || isHinted(object))
        return true;
    const int refused = selections->refuses | (mask & RejectBit::ForItsKind);
    return (!selections->takes || selections->takes(object)) &&
           ZrRejEntHandler().chkreject(refused, object, LNSEL_PICK);
}

// Who takes something back out of the selection means what he sees.
std::vector<ZrDbStub*> ZrQueryEntity::Search::takeOutUseless(std::vector<ZrDbStub*>& under) const
{
    const bool deselects = selected && !adds;
    const auto useless =
        std::ranges::stable_partition(under, [&](ZrDbStub* each) { return deselects || isOfUse(each); });
    std::vector<ZrDbStub*> taken(useless.begin(), useless.end());
    under.erase(useless.begin(), useless.end());
    return taken;
}

bool ZrQueryEntity::Search::coversParts(ZrDbObjectId object) const
{
    return flags & QueryFlag::Parts && !(flags & QueryFlag::AllUnderTheBox) && !isHinted(object) &&
           (object.objectClass()->isDerivedFrom(ZrDbHatch::desc()) ||
            object.objectClass()->isDerivedFrom(ZrDbImage::desc()));
}

// Lines alone, so that what lies below them is seen. Not where the user has seen that the hatch itself is
// meant.
bool ZrQueryEntity::Search::isOpenPattern(ZrDbObjectId object) const
{
    if (object.objectClass() != ZrDbHatch::desc() || isHinted(object))
        return false;
    const ZrDbObjectPointer<ZrDbHatch> hatch(object);
    return hatch && !hatch->isSolidFill() && !hatch->isGradient() && hatch->backgroundColor().isNone();
}

// Lines of dimensions lie on what they measure, and patterns cross what lies below them: who changes curves
// means the curve there.
void ZrQueryEntity::Search::bringForwardCrossed(const SelectionView& view, Shape& shape,
                                                std::vector<ZrDbStub*>& under)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections || !selections->takes || flags & QueryFlag::AllUnderTheBox)
        return;
    const auto isDimension = [](ZrDbObjectId each) {
        return each.objectClass()->isDerivedFrom(ZrDbDimension::desc());
    };
    const auto givesWay = [&](ZrDbObjectId each) {
        return isDimension(each) || (selections->below && isOpenPattern(each));
    };
    if (std::ranges::none_of(under, givesWay))
        return;
    bool isDimensionAbove = false, isPatternAbove = false;
    for (auto each = under.rbegin(); each != under.rend(); ++each) {
        const ZrDbObjectId object(*each);
        if (!meets(view, *each, shape))
            continue;
        const bool isAtEdge = !vectors.atEnd() && vectors.isEdgeOfArea() && isEdgeOfHatch(object, shape);
        if (givesWay(object) || isAtEdge) { // where the line may run, too
            isDimensionAbove = isDimensionAbove || isDimension(object);
            isPatternAbove = isPatternAbove || (givesWay(object) && !isDimension(object));
            continue;
        }
        const bool isMeant = isDimensionAbove && selections->takes(object) &&
                             !object.objectClass()->isDerivedFrom(ZrDbHatch::desc());
        if (isMeant || (isPatternAbove && selections->below(object)))
            std::rotate(std::prev(each.base()), each.base(), under.end());
        return;
    }
}

// Half a pixel to each side of its middle, and one for the width of a line.
static apbox middleOf(const apbox& box, const ViewScale& scale)
{
    constexpr double pixels = 1.5;
    const int half = static_cast<int>(pixels * scale.displayPerPixel * scale.unitsPerDisplay),
              x = std::midpoint(box.xmin, box.xmax), y = std::midpoint(box.ymin, box.ymax);
    return {std::max(box.xmin, x - half), std::max(box.ymin, y - half), std::min(box.xmax, x + half),
            std::min(box.ymax, y + half)};
}

// So that nothing is seen there of what was drawn before it.
bool ZrQueryEntity::Search::paintsAllOf(const SelectionView& view, ZrDbStub* entity, const Shape& shape)
{
    lookFor(shape);
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(entity), view.viewport().index());
    const apbox& box = shape.box;
    std::vector<ScreenPoint> bare{
        {box.xmin, box.ymin}, {box.xmax, box.ymin}, {box.xmax, box.ymax}, {box.xmin, box.ymax}};
    std::vector<svector> border;
    const auto isPainted = [&border](const ScreenPoint& corner) {
        CrossingBox place;
        place.box = {corner.x, corner.y, corner.x, corner.y};
        return place.liesIn(border);
    };
    for (; !vectors.atEnd() && !bare.empty(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        if (vectors.isEdgeOfArea())
            border.push_back({v.x1, v.y1, v.x2, v.y2});
        if (vectors.completesPaint() && !vectors.isClear() && !vectors.isOnlyHighlighted())
            std::erase_if(bare, isPainted);
        if (vectors.completesPaint() || !vectors.isEdgeOfArea())
            border.clear();
    }
    return bare.empty();
}

// Fills are painted over all that was drawn before them, also where that lies nearer to the viewer.
std::vector<ZrDbStub*>::iterator
ZrQueryEntity::Search::lastFill(const SelectionView& view, const Shape& shape, std::vector<ZrDbStub*>& under)
{
    const auto fill = meansSeen()
                          ? std::find_if(under.rbegin(), under.rend(),
                                         [&](ZrDbStub* each) { return paintsAllOf(view, each, shape); })
                          : under.rend();
    return fill == under.rend() ? under.end() : std::prev(fill.base());
}

// Where it was just met.
bool ZrQueryEntity::Search::isClearFill(ZrDbObjectId object) const
{
    return object.objectClass() == ZrDbHatch::desc() && !isHinted(object) && vectors.isEdgeOfArea() &&
           vectors.isClear();
}

// As bodies do where no faces are drawn.
static bool consistsOfLines(ZrDbObjectId object)
{
    const ZrRxClass& kind = *object.objectClass();
    return kind.isDerivedFrom(ZrDbCurve::desc()) || kind.isDerivedFrom(ZrDbMline::desc()) ||
           kind.isDerivedFrom(ZrDbDimension::desc()) || zr::hasFaces(kind);
}

// The line under the pointer is meant, not a pattern, a fill that it is seen through, or another line that
// only passes beside it. Wide ones are hard to miss, and may lie below thin lines. In space the nearest is
// meant.
void ZrQueryEntity::Search::bringForwardPointed(const SelectionView& view, Shape& shape,
                                                std::vector<ZrDbStub*>& under)
{
    constexpr std::size_t soon = 1000; // else the user would wait
    if (under.size() < 2 || under.size() > soon || chosenShadeMode(view.viewport()) != ShadeMode::Flat2d)
        return;
    CrossingBox middle;
    middle.box = middleOf(shape.box, view.viewport().scale());
    bool isBelowHatch = false, isText = false;
    const auto pointed = std::find_if(under.rbegin(), under.rend(), [&](ZrDbStub* each) {
        const ZrRxClass& kind = *ZrDbObjectId(each).objectClass();
        isBelowHatch = isBelowHatch || &kind == ZrDbHatch::desc();
        // Others are hard to miss elsewhere, and some symbols have a million lines.
        isText = isBelowHatch && takesTextsOf(view, each, middle);
        const bool isSymbol = isBelowHatch && kind.isDerivedFrom(ZrDbBlockReference::desc());
        return isText || ((isSymbol || consistsOfLines(each)) && meets(view, each, middle));
    });
    if (pointed == under.rend() || (!isText && (vectors.atEnd() || vectors.isEdgeOfArea())))
        return;
    const auto isMeant = [&](ZrDbStub* each) {
        return !consistsOfLines(each) && !isOpenPattern(each) && meets(view, each, shape) &&
               !isClearFill(each);
    };
    if (std::none_of(under.rbegin(), pointed, isMeant))
        std::rotate(std::prev(pointed.base()), pointed.base(), under.end());
}

// Letters are kept as their outlines, and what these surround is ink. Strokes that don't close surround
// nothing.
bool ZrQueryEntity::Search::meetsInk(const SelectionView& view, ZrDbStub* text, Shape& shape)
{
    shape.begin();
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(text), view.viewport().index());
    std::vector<svector> outlines, path;
    for (; !vectors.atEnd(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        const svector stroke{v.x1, v.y1, v.x2, v.y2};
        if (shape.test(stroke) == Verdict::Take)
            return true;
        if (!path.empty() && (path.back().x2 != v.x1 || path.back().y2 != v.y1))
            path.clear();
        path.push_back(stroke);
        if (path.front().x1 == v.x2 && path.front().y1 == v.y2) {
            outlines.insert(outlines.end(), path.begin(), path.end());
            path.clear();
        }
    }
    return shape.liesIn(outlines);
}

// Beside the ink of a text another one or a line may be seen, and is meant. Areas and symbols lie below many
// texts, and are hard to miss elsewhere.
void ZrQueryEntity::Search::bringForwardPainted(const SelectionView& view, Shape& shape,
                                                std::vector<ZrDbStub*>& under)
{
    const auto hasGaps = [this](ZrDbStub* each) { return hasTextGaps(each); };
    if (under.size() < 2 || std::ranges::none_of(under, hasGaps))
        return;
    bool isTextAbove = false;
    for (auto each = under.rbegin(); each != under.rend(); ++each) {
        if (!meets(view, *each, shape))
            continue;
        const bool isText = hasTextGaps(*each);
        if (isText && !meetsInk(view, *each, shape)) {
            isTextAbove = true;
            continue;
        }
        const bool isLine = consistsOfLines(*each) && !vectors.atEnd() && !vectors.isEdgeOfArea();
        if (isTextAbove && (isText || isLine))
            std::rotate(std::prev(each.base()), each.base(), under.end());
        return;
    }
}

namespace
{
using Nesting = std::vector<ZorvVectorIterator::Level>;

// Down to the first object that isn't a reference: what that one consists of belongs together.
std::span<const ZorvVectorIterator::Level> innerIn(const Nesting& nesting)
{
    const auto isReference = [](const ZorvVectorIterator::Level& level) {
        return level.hint == SegmentHints::Insert || level.hint == SegmentHints::InsertWithAttributes;
    };
    const auto end = std::ranges::find_if_not(nesting, isReference);
    return {nesting.begin(), end == nesting.end() ? end : std::next(end)};
}

bool isSameInner(const Nesting& one, const Nesting& other)
{
    return std::ranges::equal(innerIn(one), innerIn(other), [](const auto& a, const auto& b) {
        return a.key == b.key && a.instance == b.instance;
    });
}

struct MetInner {
    int stroke; // the first one that is met
    bool isArea, isLine;
    bool givesWay;          // a hatch at its edge, or that is seen through
    bool isPointed = false; // not only beside the pointer
};

// What lies on top, but rather the line under the pointer, or at the edge of a hatch.
const MetInner& meantOf(const std::vector<MetInner>& met)
{
    const auto isFirm = [](const MetInner& each) {
        return !each.givesWay && (!each.isLine || each.isPointed);
    };
    const auto top = met.rbegin(), firm = std::find_if(top, met.rend(), isFirm),
               line = std::find_if(top, firm, std::mem_fn(&MetInner::isLine));
    if (firm != met.rend() && (firm == top || !firm->isArea))
        return *firm;
    return line != firm ? *line : *top;
}
} // namespace

// Objects that a reference shows lie on each other like those outside.
void ZrQueryEntity::Search::goToInnerMeant(const SelectionView& view, ZrDbStub* entity, Shape& shape)
{
    if (vectors.atEnd())
        return;
    const bool isFlat = chosenShadeMode(view.viewport()) == ShadeMode::Flat2d;
    CrossingBox middle;
    middle.box = isFlat ? middleOf(shape.box, view.viewport().scale()) : shape.box;
    std::vector<MetInner> met; // the lowest first
    Nesting last;
    bool isSeen = true;
    do {
        if (met.empty() || !isSameInner(last, vectors.nesting())) {
            last = vectors.nesting();
            const ZrDbObjectId object(entityOfKey(innerIn(last).back().key));
            met.push_back({vectors.count(), vectors.isEdgeOfArea(),
                           !object.isNull() && consistsOfLines(object),
                           !object.isNull() && (isEdgeOfHatch(object, shape) || isClearFill(object))});
        }
        const LogicalVector& v = vectors.segment();
        met.back().isPointed |= middle.test({v.x1, v.y1, v.x2, v.y2}) == Verdict::Take;
        vectors.next();
    } while (goToDecidingStroke(view, shape, isSeen) == Verdict::Take);
    const int meant = meantOf(met).stroke;
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(entity), view.viewport().index());
    while (!vectors.atEnd() && vectors.count() < meant)
        vectors.next();
    if (vectors.isEdgeOfArea()) // it doesn't fill the gaps of a text over it
        goToTextOf(entity);
}
