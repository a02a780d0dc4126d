// A solid or surface that the user sees while he still chooses how it is made.
#pragma once

#include <memory>
#include <vector>

#include "modeler/surface.h"

class ShownBody
{
public:
    ShownBody() = default;
    ~ShownBody() { hide(); }
    ShownBody(const ShownBody&) = delete;
    ShownBody& operator=(const ShownBody&) = delete;

    // False: there is none, and the one before stays.
    bool show(const zr::SharedShape& shape);
    bool show(const zr::SurfaceRecipe& recipe); // it will follow what it is made of
    void hide();
    std::vector<ZrDbObjectId> accept(); // it goes into the drawing, as addSurface has it

private:
    std::unique_ptr<ZrDbShapedEntity> m_body;
    zr::SurfaceRecipe m_recipe;
};
