/*
 * Makes one body of a list in three passes over the same list: first those that stand level with
 * each other, then groups at once, then what is left in pairs. The first two passes only shorten
 * the list where they succeed; unless the user cancels, a union that fails there leaves its bodies
 * for the next pass. In the last one a failure ends the whole. The clock starts before the first
 * pass, but only the last asks it.
 */
#include "kernel/bodies/unions.h"

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <iterator>
#include <span>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/standing_bodies.h"
#include "kernel/guard/usual_size.h"

namespace zr::kernel
{
namespace
{
// Asked between two steps, which have bounds of their own.
class Haste
{
public:
    explicit Haste(double mostSeconds) : m_most(mostSeconds) {}

    Zorv::ErrorStatus status() const
    {
        ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - m_start;
        // Cancelling is asked first, so it wins when the time has run out as well.
        return host && host->userBreak(false) ? Zorv::eCancelled
               : passed.count() > m_most      ? Zorv::eStopped
                                              : Zorv::eOk;
    }

private:
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
    const double m_most;
};

// What is small or no solid gets no ways. It then finds no partner and is no partner, and goes
// through uniteLevelOnes unchanged.
std::vector<StandingBody> waysOf(const SharedShape& shape)
{
    const ZrDbExtents& room = shape->box();
    const bool isSmall = (room.maxPoint() - room.minPoint()).length() < leastUsualSize;
    return shape->isSolid() && !isSmall ? waysToStand(bodyOf(*shape)) : std::vector<StandingBody>();
}

struct Level {
    std::vector<StandingBody> bodies;
    std::vector<std::size_t> places; // theirs in the list
};

// The most that are level with the first, whichever way that stands.
Level levelWithFirst(const std::vector<std::vector<StandingBody>>& ways, std::size_t first)
{
    Level most;
    for (const StandingBody& way : ways[first]) {
        Level level;
        // Those before first needn't be asked: each had its own turn as first.
        for (std::size_t place = first; place < ways.size(); ++place) {
            const auto same = std::ranges::find_if(
                ways[place], [&](const StandingBody& other) { return areLevel(way, other); });
            if (same == ways[place].end())
                continue;
            level.bodies.push_back(*same);
            level.places.push_back(place);
        }
        // Only a larger group replaces the one found, so of equal ones the earliest way stays.
        if (level.places.size() > most.places.size())
            most = std::move(level);
    }
    return most;
}

// They take one place of the list.
Zorv::ErrorStatus uniteLevelOnes(std::vector<SharedShape>& shapes)
{
    // Runs beside shapes, place by place. So a body that was used up becomes null at first, and
    // goes only after the loop.
    std::vector<std::vector<StandingBody>> ways;
    std::ranges::transform(shapes, std::back_inserter(ways), waysOf);
    for (std::size_t first = 0; first < shapes.size(); ++first) {
        const Level level = levelWithFirst(ways, first);
        if (level.places.size() < 2)
            continue;
        const ShapeResult united = unitedOnFeet(level.bodies);
        if (united.status == Zorv::eCancelled)
            return united.status;
        for (const std::size_t place : level.places) {
            // Cleared even when the union failed, so that the same bodies aren't tried again from
            // a later place.
            ways[place].clear();
            // For places 0, 2 and 5, the union goes to 0, while 2 and 5 become null.
            if (united.shape)
                shapes[place] = place == first ? united.shape : nullptr;
        }
    }
    std::erase(shapes, nullptr);
    return Zorv::eOk;
}

// Staves, rings and rails: the kernel compares each only with those that it meets.
Zorv::ErrorStatus uniteAtOnce(std::vector<SharedShape>& shapes)
{
    constexpr std::size_t most = 64;
    std::vector<SharedShape> united;
    for (std::size_t from = 0; from < shapes.size(); from += most) {
        // 150 shapes make groups of 64, 64 and 22, and at best three bodies. A group of one or two
        // is left to uniteInPairs.
        const std::span group(shapes.data() + from, std::min(most, shapes.size() - from));
        const ShapeResult whole = group.size() > 2 ? unitedAtOnce(group) : ShapeResult();
        if (whole.status == Zorv::eCancelled)
            return whole.status;
        if (whole.shape)
            united.push_back(whole.shape);
        else
            std::ranges::copy(group, std::back_inserter(united));
    }
    shapes = std::move(united);
    return Zorv::eOk;
}

// Neighbours first, then these in pairs: one that grew by each of thousands would be gone through as often.
ShapeResult uniteInPairs(std::vector<SharedShape> shapes, const Haste& haste)
{
    // Of five, 0 takes 1 and 2 takes 3, then 0 takes 2, and last 0 takes 4. The whole is always
    // gathered at the front, so the list mustn't be empty.
    for (std::size_t apart = 1; apart < shapes.size(); apart *= 2)
        for (std::size_t i = 0; i + apart < shapes.size(); i += 2 * apart) {
            // A union that has begun runs to its end: the limit can be passed by the length of one
            // step.
            if (const Zorv::ErrorStatus status = haste.status(); status != Zorv::eOk)
                return {status, nullptr};
            const ShapeResult both =
                combine(Combination::Unite, bodyOf(*shapes[i]), bodyOf(*shapes[i + apart]));
            if (!both.shape)
                return both;
            shapes[i] = both.shape;
        }
    return {Zorv::eOk, shapes.front()};
}
} // namespace

ShapeResult unite(std::vector<SharedShape> shapes, double mostSeconds)
{
    const Haste haste(mostSeconds);
    for (const auto unite : {uniteLevelOnes, uniteAtOnce})
        if (const Zorv::ErrorStatus status = unite(shapes); status != Zorv::eOk)
            return {status, nullptr};
    return uniteInPairs(std::move(shapes), haste);
}
} // namespace zr::kernel
