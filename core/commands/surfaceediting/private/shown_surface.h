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

    // False: there is none, and the one before stays.
    bool show(const zr::SharedShape& shape);
    bool show(const zr::SurfaceRecipe& recipe); // it will follow what it is made of
    void accept();                              // it goes into the drawing

private:
    void hide();

    std::unique_ptr<ZrDbSurface> m_surface;
    zr::SurfaceRecipe m_recipe;
};

// Enter keeps it. False: cancelled.
bool askSmoothness(unsigned question, zr::Smoothness& smoothness);
