// How near two given values have to be to count as equal.
#pragma once

class ZrGeTol
{
public:
    constexpr ZrGeTol() = default;

    constexpr double equalPoint() const { return m_point; }   // distance, in drawing units
    constexpr double equalVector() const { return m_vector; } // length of the difference
    constexpr void setEqualPoint(double distance) { m_point = distance; }
    constexpr void setEqualVector(double length) { m_vector = length; }

    // 1: distances also allow rounding at the size of the coordinates.
    constexpr int mode() const { return m_mode; }
    constexpr void setMode(int mode) { m_mode = mode; }

    // The distance within which values computed from coordinates of this size are equal.
    constexpr double computed(double largestCoordinate) const
    {
        const double rounding =
            16 * 0x1p-52 * (largestCoordinate < 0 ? -largestCoordinate : largestCoordinate);
        return rounding > m_point ? rounding : m_point;
    }

private:
    double m_point = 1e-10;
    double m_vector = 1e-10;
    int m_mode = 0;
};

struct ZrGeContext {
    static constexpr ZrGeTol gTol{};
    static constexpr double gKnotTol = 1e-10;
};
