/*
 * Walks along a path, cuts each edge to the window and its margin, and hands over the drawn dashes
 * piece by piece. The Dasher keeps its piece open from one edge to the next, so a dash can turn a
 * corner. Its place in the pattern comes from the length since the beginning of the path, so edges
 * out of sight don't shift the dashes.
 */
#include "graphics/raster/dashes.h"

#include "graphics/raster/clip.h"

#include <cmath>

namespace zr
{

namespace
{

class Dasher
{
public:
    using Taker = std::function<void(const std::vector<double>& xy)>;

    // Keeps references, so both arguments must outlive it. At least one length must differ from 0,
    // as edge moves on by them alone.
    Dasher(const std::vector<double>& lengths, const Taker& take) : m_lengths(lengths), m_take(take)
    {
        for (const double length : lengths)
            m_period += std::fabs(length);
    }

    void finishPiece()
    {
        if (!m_piece.empty())
            m_take(m_piece);
        m_piece.clear();
    }

    // From one length of the edge to another; it begins at a length of the whole path.
    void edge(const double* start, const double (&way)[2], double begin, double from, double to)
    {
        const auto add = [&](double at) {
            m_piece.insert(m_piece.end(), {start[0] + way[0] * at, start[1] + way[1] * at});
        };
        auto [dash, rest] = dashAt(begin + from);
        // With the lengths 5 and -3, an edge of 10 from the beginning gives the piece 0 to 5 and
        // leaves 8 to 10 open for the next edge.
        for (double at = from;;) {
            const bool isDrawn = m_lengths[dash] >= 0, ends = at + rest <= to;
            const double next = ends ? at + rest : to;
            if (isDrawn && m_piece.empty())
                add(at);
            if (isDrawn)
                add(next);
            if (!ends)
                return;
            if (isDrawn)
                finishPiece();
            dash = (dash + 1) % m_lengths.size();
            rest = std::fabs(m_lengths[dash]);
            at = next;
        }
    }

private:
    struct Place {
        std::size_t dash;
        double rest; // of it
    };

    Place dashAt(double length) const
    {
        length = std::fmod(length, m_period);
        std::size_t dash = 0;
        // The test for length above 0 keeps a dot at the beginning of the pattern from being
        // passed over.
        while (dash + 1 < m_lengths.size() && length >= std::fabs(m_lengths[dash]) && length > 0)
            length -= std::fabs(m_lengths[dash++]);
        return {dash, std::max(std::fabs(m_lengths[dash]) - length, 0.0)};
    }

    const std::vector<double>& m_lengths;
    const Taker& m_take;
    double m_period = 0;
    std::vector<double> m_piece;
};

} // namespace

void forEachDash(const std::vector<double>& xy, const std::vector<double>& lengths, const PixelRect& window,
                 double margin, const std::function<void(const std::vector<double>& xy)>& take)
{
    Dasher dasher(lengths, take);
    double begin = 0;
    for (std::size_t i = 0; i + 3 < xy.size(); i += 2) {
        const double* const p = &xy[i];
        const double length = std::hypot(p[2] - p[0], p[3] - p[1]);
        if (!(length > 0))
            continue;
        double from = 0, to = 1;
        const bool isSeen = cutToRectangle(window, margin, p[0], p[1], p[2], p[3], from, to);
        // A piece from before the gap must not be joined to the point where the path comes in
        // again.
        if (!isSeen || from > 0)
            dasher.finishPiece();
        if (isSeen)
            dasher.edge(p, {(p[2] - p[0]) / length, (p[3] - p[1]) / length}, begin, from * length,
                        to * length);
        if (to < 1)
            dasher.finishPiece();
        // Edges that aren't seen count too, or the dashes after them would move with the window.
        begin += length;
    }
    dasher.finishPiece();
}

} // namespace zr
