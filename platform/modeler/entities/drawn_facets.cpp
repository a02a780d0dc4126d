/*
 * Decides how finely shapes are cut for drawing and hands out their facets, cutting as seldom as
 * it can. A request first gets its deviation, then looks into the innermost FacetsAhead, then into
 * a store shared by all threads, and is cut only if both fail. FacetsAhead::make fills its table
 * in parallel before the drawing asks. The two static variables have no lock and belong to the
 * main thread, while the store has a mutex. FinerFacets and FacetsAhead restore what they
 * replaced, so they must end in the reverse order of their making.
 */
#include "modeler/drawn_facets.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <mutex>
#include <utility>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "modeler/shape/plain_facets.h"
#include "pal/workers.h"

namespace zr
{

static FacetsAhead* innermost = nullptr; // of the main thread, which draws

static FinerFacets::Factor fineness; // of the main thread, too; null: they are as usual

FinerFacets::FinerFacets(Factor factor) : m_before(std::exchange(fineness, std::move(factor))) {}

FinerFacets::~FinerFacets()
{
    fineness = m_before;
}

double drawnDeviation(const Shape& shape)
{
    constexpr double usual = 3e-4; // of the shape's size
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    const double size = (shape.box().maxPoint() - shape.box().minPoint()).length();
    // A shape of size 100 gets 0.03 with a facetres of 1 and 0.015 with 2. A fineness factor of 2
    // then halves that again.
    const double deviation = size * usual / (drawing ? drawing->facetres() : 1);
    return fineness ? deviation / fineness(shape, deviation) : deviation;
}

double isolineDeviation(const Shape& shape)
{
    constexpr double ofLength = 2e-4;
    double longest = 0;
    for (const ShapeTables::Isoline& line : shape.tables().isolines) {
        double length = 0;
        // Lines of two points are straight at any deviation and count as length 0. If the longest
        // bent one measures 50, the result is 0.01; without bent ones it is 0.
        for (std::size_t i = 1; line.points.size() > 2 && i < line.points.size(); ++i)
            length += line.points[i].distanceTo(line.points[i - 1]);
        longest = std::max(longest, length);
    }
    return ofLength * longest;
}

Facets cutIntoFacets(const SharedShape& shape, double deviation)
{
    // Shapes that plainFacets can handle need no kernel. For the others a missing kernel means
    // empty facets, not an error.
    if (std::optional<Facets> flat = plainFacets(*shape, deviation))
        return std::move(*flat);
    ShapeKernel* const kernel = shapeKernel();
    return kernel ? kernel->facets(shape, deviation) : Facets();
}

namespace
{
// What took long to make serves the next picture as well, while its shape lives and there is room. Any
// thread.
class KeptFacets
{
public:
    std::shared_ptr<const Facets> of(const SharedShape& shape, double deviation)
    {
        if (auto known = find(shape, deviation))
            return known;
        const auto start = std::chrono::steady_clock::now();
        // Cutting happens outside the lock, so other threads can go on searching. Two threads may
        // therefore cut the same shape at once; both results are valid.
        auto made = std::make_shared<const Facets>(cutIntoFacets(shape, deviation));
        if (std::chrono::steady_clock::now() - start > std::chrono::milliseconds(5))
            keep({shape, deviation, made, pointsOf(*made)});
        return made;
    }

private:
    struct Kept {
        // Weak, so that the store keeps no shape alive. Once the shape is gone, lock() gives null
        // and the entry matches no living shape.
        std::weak_ptr<const Shape> shape;
        double deviation;
        std::shared_ptr<const Facets> facets;
        std::size_t points;
    };

    static std::size_t pointsOf(const Facets& facets)
    {
        std::size_t points = 0;
        for (const Facets::Face& face : facets.faces)
            points += face.points.size();
        return points;
    }

    std::shared_ptr<const Facets> find(const SharedShape& shape, double deviation)
    {
        const std::lock_guard lock(m_mutex);
        // The deviation must match exactly, so a changed facetres or fineness leads to a new cut.
        for (const Kept& each : m_kept)
            if (each.deviation == deviation && each.shape.lock() == shape)
                return each.facets;
        return nullptr;
    }

    void keep(Kept made)
    {
        constexpr std::size_t most = 1'000'000; // points, some 70 MB
        const std::lock_guard lock(m_mutex);
        std::erase_if(m_kept, [](const Kept& each) { return each.shape.expired(); });
        m_kept.push_back(std::move(made));
        std::size_t points = 0;
        for (const Kept& each : m_kept)
            points += each.points;
        // The oldest go first: with 400,000, 500,000 and a new 300,000 points, dropping the first
        // leaves 800,000. An entry above the limit on its own is dropped too, but its caller still
        // holds the facets.
        for (; points > most; m_kept.pop_front())
            points -= m_kept.front().points;
    }

    std::mutex m_mutex;
    std::deque<Kept> m_kept; // the oldest first
};

std::shared_ptr<const Facets> keptFacets(const SharedShape& shape, double deviation)
{
    static KeptFacets all;
    return all.of(shape, deviation);
}
} // namespace

std::shared_ptr<const Facets> drawnFacets(const SharedShape& shape)
{
    const double deviation = drawnDeviation(*shape);
    if (!innermost)
        return keptFacets(shape, deviation);
    FacetsAhead::Made& made = innermost->m_made[shape];
    // A shape that make() was not told of has an empty entry by now, and one whose deviation has
    // changed since is stale; both are filled here.
    if (!made.facets || made.deviation != deviation)
        made = {deviation, keptFacets(shape, deviation)};
    return made.facets;
}

FacetsAhead::FacetsAhead() : m_outer(std::exchange(innermost, this)) {}

FacetsAhead::~FacetsAhead()
{
    innermost = m_outer;
}

void FacetsAhead::make(const std::vector<SharedShape>& next)
{
    m_made.clear();
    // A shape listed twice gets one entry, so no two workers write to the same place.
    for (const SharedShape& shape : next)
        m_made.try_emplace(shape);
    std::vector<std::pair<const SharedShape, Made>*> wanted;
    for (auto& each : m_made) {
        // Worked out before the workers start, because it reads the fineness of the main thread.
        // No entry is added after this, so the pointers stay valid.
        each.second.deviation = drawnDeviation(*each.first);
        wanted.push_back(&each);
    }
    parallel(wanted.size(), [&](std::size_t i) {
        wanted[i]->second.facets = keptFacets(wanted[i]->first, wanted[i]->second.deviation);
    });
}

} // namespace zr
