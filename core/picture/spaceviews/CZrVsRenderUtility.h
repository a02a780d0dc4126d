// Small pictures of solids in a visual style, as the current viewport would show them: for lists of styles.
#pragma once

#include <memory>
#include <vector>

#include "imaging/image.h"
#include "spaceviews/OffScreenView.h"

class CZrVsSwatchGeoemtry;

class CZrVsRenderUtility
{
public:
    enum class PreviewShape { BoxAndCone, Cubes, Cylinder, Sphere };

    explicit CZrVsRenderUtility(PreviewShape shape = PreviewShape::BoxAndCone);
    ~CZrVsRenderUtility();
    CZrVsRenderUtility(const CZrVsRenderUtility&) = delete;
    CZrVsRenderUtility& operator=(const CZrVsRenderUtility&) = delete;

    // In pixels. Empty: there is no such style, or no drawing.
    Imvel::Image GetRenderedImage(ZrDbObjectId style, int width, int height);
    Imvel::Image GetRenderedImage(const wchar_t* style, int width, int height); // of the current drawing

private:
    CZrVsSwatchGeoemtry& add(const ZrCmColor& colour);
    void build(PreviewShape shape);
    ZrViewParameters camera() const; // that sees all, and a little more

    std::vector<std::unique_ptr<CZrVsSwatchGeoemtry>> m_solids;
    OffScreenView m_view;
    std::unique_ptr<ZrGsModel> m_model;
};
