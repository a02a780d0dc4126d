#include "graphics/iterator.h"

#include "graphics/paint/area.h"
#include "graphics/paint/ellipse.h"
#include "graphics/paint/text.h"
#include "graphics/scene/pen_text.h"
#include "graphics/vrel_state.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

namespace
{

std::int64_t read64(const std::uint32_t* words)
{
    return static_cast<std::int64_t>(words[0] | static_cast<std::uint64_t>(words[1]) << 32);
}

int whole(std::uint32_t word)
{
    return static_cast<int>(word);
}

bool penPaints(const Vrel::State& state, std::uint32_t index, bool alsoGaps)
{
    const zr::Pen& pen = state.scene.pen(index);
    constexpr int noPattern = 31;
    return state.settings.colourOf(pen.colour) && pen.attributes.linePattern() != noPattern &&
           !(pen.attributes.word & VrelLineAttributes::neverPicked) &&
           (alsoGaps || !(pen.attributes.word & VrelLineAttributes::undashedPath));
}

bool meets(const LogicalWindow& window, const LogicalVector& v)
{
    return window.meets(std::min(v.x1, v.x2), std::min(v.y1, v.y2), std::max(v.x1, v.x2),
                        std::max(v.y1, v.y2));
}

} // namespace

bool ZorvVectorIterator::start(const Vrel& device, Vrel::Segment segment, int viewport, bool all)
{
    m_device = &device;
    m_segment = segment;
    m_viewport = viewport;
    m_all = all;
    m_isSearch = false;
    m_place = 0;
    m_vectors.clear();
    m_nextVector = 0;
    m_layerIsHidden = m_penPaints = false;
    m_marker = 0;
    m_count = -1;

    const zr::Scene& scene = device.state().scene;
    const zr::SceneList* const list = scene.listOf(segment, viewport);
    m_atEnd = !list || (list->hidden && !all);
    if (m_atEnd)
        return false;
    m_nesting.assign(1, {list->key, scene.hintOf(*list), 0});
    m_length = list->length;
    readOn(scene.words(*list));
    next();
    return !m_atEnd;
}

bool ZorvVectorIterator::mayMeet(const Vrel& device, Vrel::Segment segment, int viewport,
                                 const LogicalWindow& window)
{
    const zr::SceneList* const list = device.state().scene.listOf(segment, viewport);
    return !list || window.meets(list->box.x1, list->box.y1, list->box.x2, list->box.y2);
}

bool ZorvVectorIterator::startSearch(const Vrel& device, Vrel::Segment segment, int viewport,
                                     const LogicalWindow& window, bool all)
{
    m_atEnd = !mayMeet(device, segment, viewport, window);
    if (m_atEnd)
        return false;
    m_window = window;
    start(device, segment, viewport, all);
    m_isSearch = true;
    if (!m_atEnd && !meets(window, m_vector))
        next();
    return !m_atEnd;
}

// Looked up each time: the words may have moved, and another viewport's graphics may have joined them.
const std::uint32_t* ZorvVectorIterator::words() const
{
    const zr::Scene& scene = m_device->state().scene;
    const zr::SceneList* list = scene.listOf(m_segment, m_viewport);
    return list && list->length >= m_length ? scene.words(*list) : nullptr;
}

void ZorvVectorIterator::next()
{
    while (!m_atEnd) {
        while (m_nextVector < m_vectors.size()) {
            m_vector = m_vectors[m_nextVector++];
            ++m_count;
            if (!m_isSearch || meets(m_window, m_vector))
                return;
        }
        readOn(m_place < m_length ? words() : nullptr);
    }
}

void ZorvVectorIterator::passTo(std::uint32_t end)
{
    while (!m_atEnd && m_place <= end)
        next();
}

void ZorvVectorIterator::readOn(const std::uint32_t* list)
{
    do
        readEntry(list);
    while (!m_atEnd && m_vectors.empty());
}

void ZorvVectorIterator::readEntry(const std::uint32_t* list)
{
    m_vectors.clear();
    m_nextVector = 0;
    m_hasMiddle = false;
    if (!list || m_place >= m_length) {
        m_atEnd = true;
        return;
    }
    const auto kind = zr::entryKind(list[m_place]);
    const auto length = zr::entryLength(list[m_place]);
    const std::uint32_t* const values = list + m_place + 1;
    m_place += 1 + length;
    switch (kind) {
    case zr::Entry::Pen: {
        const zr::Pen& pen = m_device->state().scene.pen(values[0]);
        m_penPaints = penPaints(m_device->state(), values[0], m_takesGaps);
        m_penHides = pen.colour == ComplexColor::index(0);
        m_penIsClear = pen.transparency != VrelTransparency();
        m_isUndashedPath = pen.attributes.word & VrelLineAttributes::undashedPath;
        m_isOnlyHighlighted = pen.attributes.word & VrelLineAttributes::onlyHighlighted;
        break;
    }
    case zr::Entry::Layer: m_layerIsHidden = values[0] & zr::hiddenLayer; break;
    case zr::Entry::Marker: m_marker = read64(values); break;
    case zr::Entry::EntityBegin:
        m_nesting.push_back({read64(values), whole(values[2]), whole(values[3])});
        break;
    case zr::Entry::EntityEnd: m_nesting.pop_back(); break;
    default:
        if (m_all || (m_penPaints && !m_layerIsHidden))
            expand(static_cast<int>(kind), values, length);
    }
}

void ZorvVectorIterator::addMiddle(int x, int y)
{
    m_hasMiddle = m_takesMiddles && m_window.meets(x, y, x, y);
    if (m_hasMiddle)
        m_vectors.push_back({x, y, x, y});
}

void ZorvVectorIterator::expand(int kind, const std::uint32_t* values, std::uint32_t length)
{
    const auto join = [&](std::uint32_t from, std::uint32_t to) {
        m_vectors.push_back(
            {whole(values[from]), whole(values[from + 1]), whole(values[to]), whole(values[to + 1])});
    };
    const auto entry = static_cast<zr::Entry>(kind);
    m_isImage = false;
    m_isEdgeOfLetter = entry == zr::Entry::Text;
    m_isEdgeOfArea = entry == zr::Entry::Fill || entry == zr::Entry::Triangles || entry == zr::Entry::Shaded;
    switch (entry) {
    case zr::Entry::Vector: join(0, 2); break;
    case zr::Entry::Fill:
        if (length >= 2)
            join(length - 2, 0);
        [[fallthrough]];
    case zr::Entry::Polyline:
        for (std::uint32_t i = 0; i + 3 < length; i += 2)
            join(i, i + 2);
        break;
    case zr::Entry::Triangles:
    case zr::Entry::Shaded:
        for (std::uint32_t i = 0; i + 5 < length; i += 6) {
            join(i, i + 2);
            join(i + 2, i + 4);
            join(i + 4, i);
        }
        break;
    case zr::Entry::Ellipse:
        addMiddle(whole(values[0]), whole(values[1]));
        if (const zr::ViewportState* viewport = m_device->state().viewports.find(m_viewport)) {
            const std::vector<double> xy = zr::ellipsePoints(values, *viewport);
            const auto at = [&](std::size_t i) { return static_cast<int>(std::lround(xy[i])); };
            for (std::size_t i = 0; i + 3 < xy.size(); i += 2)
                m_vectors.push_back({at(i), at(i + 1), at(i + 2), at(i + 3)});
        }
        break;
    case zr::Entry::Text:
        if (const zr::ViewportState* viewport = m_device->state().viewports.find(m_viewport))
            zr::forEachTextLoop(
                zr::TextRun::read(values, length), *viewport, [&](const std::vector<double>& xy) {
                    const auto at = [&](std::size_t i) { return static_cast<int>(std::lround(xy[i])); };
                    for (std::size_t i = 0, from = xy.size() - 2; i < xy.size(); from = i, i += 2)
                        m_vectors.push_back({at(from), at(from + 1), at(i), at(i + 1)});
                });
        break;
    case zr::Entry::PenText:
        zr::forEachPenLetter(zr::readPenText(values, length), [&](const auto& letter, auto& frame) {
            zr::forEachStrokeOf(letter, frame, [&](const std::uint32_t* xy, std::uint32_t count) {
                for (std::uint32_t i = 0; i + 3 < count; i += 2)
                    m_vectors.push_back({whole(xy[i]), whole(xy[i + 1]), whole(xy[i + 2]), whole(xy[i + 3])});
            });
        });
        break;
    case zr::Entry::Record:
        if (const zr::ViewportState* viewport = m_device->state().viewports.find(m_viewport))
            expandRecord(values, *viewport);
        break;
    default: break;
    }
}

void ZorvVectorIterator::addVector(double x1, double y1, double x2, double y2)
{
    const auto at = [](double value) {
        return static_cast<int>(std::lround(std::clamp(value, -2147483647.0, 2147483647.0)));
    };
    m_vectors.push_back({at(x1), at(y1), at(x2), at(y2)});
}

// But for what is cut out.
static bool holds(const zr::Loops& loops, double x, double y)
{
    bool isInside = false;
    std::size_t begin = 0;
    for (std::size_t loop = 0; loop < loops.counts.size() && loop < static_cast<std::size_t>(loops.cutsFrom);
         ++loop) {
        const auto points = static_cast<std::size_t>(loops.counts[loop]);
        for (std::size_t i = 0; i < points; ++i) {
            const double* p = &loops.xy[begin + 2 * i];
            const double* q = &loops.xy[begin + 2 * ((i + 1) % points)];
            if ((p[1] > y) != (q[1] > y) && x < p[0] + (y - p[1]) / (q[1] - p[1]) * (q[0] - p[0]))
                isInside = !isInside;
        }
        begin += 2 * points;
    }
    return isInside;
}

// Areas and images as their borders.
void ZorvVectorIterator::expandRecord(const std::uint32_t* values, const zr::ViewportState& viewport)
{
    const auto outline = [&](const zr::Loops& loops) {
        m_isEdgeOfArea = true;
        std::size_t begin = 0;
        // What is cut out, such as a text, may reach beyond the area, where nothing is painted.
        const bool isBeside = m_patterns == Patterns::Outlines ||
                              (m_patterns == Patterns::Near && !holds(loops, m_soughtX, m_soughtY));
        const auto most = static_cast<std::size_t>(isBeside ? loops.cutsFrom : INT_MAX);
        for (std::size_t loop = 0; loop < std::min(most, loops.counts.size()); ++loop) {
            const auto points = static_cast<std::size_t>(loops.counts[loop]);
            for (std::size_t i = 0; i < points; ++i) {
                const double* p = &loops.xy[begin + 2 * i];
                const double* q = &loops.xy[begin + 2 * ((i + 1) % points)];
                addVector(p[0], p[1], q[0], q[1]);
            }
            begin += 2 * points;
        }
    };
    const zr::Affine placement = zr::readPlacement(values + 1);
    const zr::Record& record = m_device->state().scene.record(values[0]);
    if (const auto* curve = std::get_if<zr::CurveRecord>(&record)) {
        const double scale = std::max(viewport.scaleX(), viewport.scaleY()) *
                             std::max(std::fabs(placement.xx), std::fabs(placement.yy));
        const auto& xy = curve->points(scale);
        for (std::size_t i = 0; i + 3 < xy.size(); i += 2)
            addVector(placement.atX(xy[i], xy[i + 1]), placement.atY(xy[i], xy[i + 1]),
                      placement.atX(xy[i + 2], xy[i + 3]), placement.atY(xy[i + 2], xy[i + 3]));
        return;
    }
    const auto* area = std::get_if<zr::AreaRecord>(&record);
    if (!area) {
        m_isImage = true;
        return outline(zr::frameOf(std::get<zr::ImageRecord>(record)).mapped(placement));
    }
    bool isPainted = true;
    if (!area->pattern.empty() && m_patterns != Patterns::Outlines)
        isPainted = expandPattern(*area, placement, viewport);
    if (isPainted || (m_vectors.empty() && !zr::hasPatternLines(*area)))
        outline(area->loops.mapped(placement));
    m_isEdgeOfArea &= isPainted; // else its lines lie too far apart to be seen here
}

// False: as lines. True: they lie too close to be told apart, and people see an area.
bool ZorvVectorIterator::expandPattern(const zr::AreaRecord& area, const zr::Affine& placement,
                                       const zr::ViewportState& viewport)
{
    zr::Affine pixels = zr::pixelsOf(viewport);
    PixelRect seen = viewport.bounds;
    if (m_patterns == Patterns::Near) { // as if the window filled a small picture
        constexpr int size = 200;
        const LogicalWindow& w = m_patternWindow;
        const double scale = size / std::max({1., double(w.x2) - w.x1, double(w.y2) - w.y1});
        pixels = {scale, 0, -w.x1 * scale, 0, scale, -w.y1 * scale};
        seen = {0, 0, size, size};
    }
    const zr::Affine back = pixels.inverse();
    bool isGrey = false;
    zr::forEachPatternLine(
        area, pixels.after(placement), seen,
        [&](double x1, double y1, double x2, double y2) {
            addVector(back.atX(x1, y1), back.atY(x1, y1), back.atX(x2, y2), back.atY(x2, y2));
        },
        [&](double) { isGrey = true; });
    if (isGrey)
        m_vectors.clear();
    return isGrey;
}

void ZorvVectorIterator::nextEntity()
{
    const std::size_t depth = m_nesting.size();
    if (depth == 1)
        m_atEnd = true;
    while (!m_atEnd && m_nesting.size() >= depth)
        readEntry(words());
    next();
}

namespace
{

// Boxes round the halves of a path, round their halves and so on, down to the single ways.
class WayTree
{
public:
    explicit WayTree(const std::vector<LogicalWay>& path) : m_path(path), m_boxes(2 * path.size())
    {
        if (!path.empty())
            build(0, 0, path.size());
    }

    LogicalWindow window() const
    {
        const Box& all = m_boxes.front();
        return {static_cast<int>(std::max(all.x1, lowest)), static_cast<int>(std::max(all.y1, lowest)),
                static_cast<int>(std::min(all.x2, highest)), static_cast<int>(std::min(all.y2, highest))};
    }
    bool meets(const zr::LogicalBox& box) const { return !m_path.empty() && meets(box, 0, 0, m_path.size()); }

private:
    static constexpr double lowest = INT_MIN, highest = INT_MAX;
    struct Box {
        double x1, y1, x2, y2;
    };

    // A node with n ways has 2n - 1 nodes in all: its left half follows it, and the right half that.
    const Box& build(std::size_t node, std::size_t from, std::size_t to)
    {
        if (to - from == 1) {
            const LogicalWay& way = m_path[from];
            return m_boxes[node] = {
                       std::min(way.x1, way.x2) - way.reach, std::min(way.y1, way.y2) - way.reach,
                       std::max(way.x1, way.x2) + way.reach, std::max(way.y1, way.y2) + way.reach};
        }
        const std::size_t middle = (from + to) / 2;
        const Box a = build(node + 1, from, middle), b = build(node + 2 * (middle - from), middle, to);
        return m_boxes[node] = {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2),
                                std::max(a.y2, b.y2)};
    }

    bool meets(const zr::LogicalBox& box, std::size_t node, std::size_t from, std::size_t to) const
    {
        const Box& own = m_boxes[node];
        if (box.x1 > own.x2 || box.x2 < own.x1 || box.y1 > own.y2 || box.y2 < own.y1)
            return false;
        if (to - from == 1)
            return passes(m_path[from], box);
        const std::size_t middle = (from + to) / 2;
        return meets(box, node + 1, from, middle) || meets(box, node + 2 * (middle - from), middle, to);
    }

    // Its corners don't all lie on one side of the way.
    static bool passes(const LogicalWay& way, const zr::LogicalBox& box)
    {
        const double dx = way.x2 - way.x1, dy = way.y2 - way.y1;
        const double halfWidth = (double(box.x2) - box.x1) / 2 + way.reach,
                     halfHeight = (double(box.y2) - box.y1) / 2 + way.reach;
        const double beside =
            dx * (box.y1 - way.reach + halfHeight - way.y1) - dy * (box.x1 - way.reach + halfWidth - way.x1);
        return std::fabs(beside) <= std::fabs(dx) * halfHeight + std::fabs(dy) * halfWidth;
    }

    const std::vector<LogicalWay>& m_path;
    std::vector<Box> m_boxes;
};

// Those along the border alone, or all.
std::vector<KeptSegment> segmentsWhere(const Vrel& device, int viewport, const LogicalWindow& window,
                                       const WayTree& border, bool takesOthers)
{
    std::vector<KeptSegment> found;
    const zr::Scene& scene = device.state().scene;
    const zr::LogicalBox area{window.x1, window.y1, window.x2, window.y2};
    std::uint32_t pen = zr::noSlot; // neighbours mostly have the same
    bool isSeen = false;
    scene.forEachMainListIn(area, [&](const zr::SceneList& list) {
        if (list.viewport != viewport)
            return;
        const bool isAtBorder = border.meets(list.box);
        if (!isAtBorder && !takesOthers)
            return;
        if (std::exchange(pen, list.pen) != list.pen)
            isSeen = pen != zr::noSlot && penPaints(device.state(), pen, false);
        found.push_back({scene.idOf(list), list.key, isSeen && !list.hidden && area.contains(list.box),
                         isAtBorder, list.box.contains(area)});
    });
    scene.sortAsPainted(found, [](const KeptSegment& each) { return zr::Scene::slotIn(each.segment); });
    return found;
}

} // namespace

void fetchSegments(const Vrel& device, Vrel::Segment third, Vrel::Segment second, Vrel::Segment next)
{
    const zr::Scene& scene = device.state().scene;
    scene.fetch(third, zr::Scene::Fetch::Segment);
    scene.fetch(second, zr::Scene::Fetch::List);
    scene.fetch(next, zr::Scene::Fetch::Words);
}

std::vector<KeptSegment> segmentsIn(const Vrel& device, int viewport, const LogicalWindow& window,
                                    const std::vector<LogicalWay>& border)
{
    return segmentsWhere(device, viewport, window, WayTree(border), true);
}

std::vector<KeptSegment> segmentsAlong(const Vrel& device, int viewport, const std::vector<LogicalWay>& path)
{
    if (path.empty())
        return {};
    const WayTree tree(path);
    return segmentsWhere(device, viewport, tree.window(), tree, false);
}
