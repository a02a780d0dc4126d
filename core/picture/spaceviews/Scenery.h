// What stands behind the objects of a view: its colour wherever one looks.
#pragma once

#include <cstdint>
#include <memory>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

struct SeenWindow;

class Scenery
{
public:
    class Picture // that it is painted into
    {
    public:
        Picture(int width, int height, const SeenWindow& seen);

        int width() const { return m_width; }
        int height() const { return m_height; }
        ZrGeVector3d towards(double x, double y) const; // world, of unit length; pixels from the lower left
        bool isUnderground() const { return m_isUnderground; }

    private:
        int m_width, m_height;
        double m_left, m_bottom, m_pixel; // display units
        ZrGeVector3d m_straight, m_right, m_up;
        bool m_isUnderground;
    };

    virtual ~Scenery() = default;
    virtual std::uint32_t colourAt(const Picture& picture, double x, double y) const = 0; // 0x00RRGGBB

    // Of a background that the drawing keeps. Null: there is none, or its picture can't be found. `beside`
    // shows where that doesn't reach.
    static std::unique_ptr<Scenery> of(ZrDbObjectId background, std::uint32_t beside);
    // A horizon between the colours of the user's settings.
    static std::unique_ptr<Scenery> usualLandscape();
    static std::unique_ptr<Scenery> plain(std::uint32_t colour); // 0x00RRGGBB
};

std::uint32_t mixedColour(std::uint32_t from, std::uint32_t to, double share); // each 0x00RRGGBB
