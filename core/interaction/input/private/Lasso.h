// A free outline that the pointer draws while its button stays down.
#pragma once

#include <cstdint>
#include <vector>

#include "geometry/points.h"
#include "input/CZrGetUserInput.h"

class Lasso
{
public:
    // Fences may be drawn at once; elsewhere a short press is a click, whatever the hand does.
    Lasso(const ZrGePoint3d& first, bool isFence);
    ~Lasso();
    Lasso(const Lasso&) = delete;
    Lasso& operator=(const Lasso&) = delete;

    static bool mayBegin(); // the button, or a finger, is down, and the user wants lassos

    void follow(const ZrGePoint3d& point); // of each movement
    bool isDrawn() const { return m_isDrawn; }
    bool isOver() const { return m_isOver; }
    bool isStraight() const; // from corner to corner, as a hand draws a window
    const std::vector<ZrGePoint3d>& way() const { return m_way; }

private:
    bool begins(const ZrGePoint3d& point) const;
    void add(const ZrGePoint3d& point);

    const bool m_isInAnother; // a command within the command may draw another
    const bool m_isFence;
    const std::uint64_t m_start;
    std::vector<ZrGePoint3d> m_way;  // local
    std::vector<ZrGePoint3d> m_hand; // in pixels: at its edge the drawing runs on below a pointer that rests
    bool m_isDrawn = false;
    bool m_isOver = false; // the button is up
};

// Enter changes what a lasso that is being drawn will select.
PickedWindow::Shape nextLassoShape(PickedWindow::Shape shape);
void tellLassoShape(PickedWindow::Shape shape); // on the command line

int pixelsBetween(const ZrGePoint3d& a, const ZrGePoint3d& b); // of local points, the larger way
