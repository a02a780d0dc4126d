// Room on the display for many lines that look like one that is there, above all else. Workers fill it, each
// place once, and the places of a portion one after the other; the display isn't whole before all are full
// and this has gone.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace zr
{

class VectorRoom
{
public:
    static constexpr std::size_t portion = 1024;

    ~VectorRoom(); // what was put there is painted with the next picture

    // The segment of a line from x1 y1 to x2 y2, in logical coordinates.
    std::uint64_t put(std::size_t place, std::int64_t key, const int (&ends)[4]) const;

private:
    friend class Scene;
    struct Places;
    explicit VectorRoom(std::unique_ptr<const Places> places);

    std::unique_ptr<const Places> m_places;
};

} // namespace zr
