// A surface that the user sees while he still chooses how it is made.
#pragma once

#include <memory>

#include "modeler/surface.h"

class ShownSurface
{
public:
    ShownSurface() = default;
    ~ShownSurface() { hide(); }
    ShownSurface(const ShownSurface&) = delete;
    ShownSurface& operator=(const ShownSurface&) = delete;

    bool show(const zr::SharedShape& shape); // false: there is none, and the one before stays
    void accept();                           // it goes into the drawing

private:
    void hide();

    std::unique_ptr<ZrDbSurface> m_surface;
};

// Enter keeps it. False: cancelled.
bool askSmoothness(unsigned question, zr::Smoothness& smoothness);
