/*
 * Picks the colours of grids, lights and cameras from the application's colour settings, by what
 * the viewport shows at the moment of the call. Each getter names the first setting of a row, and
 * settingFrom adds the place that belongs to the viewport's context. Without a viewport, grid
 * lines turn white, their tints 0, and meshes take the place for 3D. AsOnSheets sends light and
 * camera glyphs to the place for sheets, but leaves grids and meshes alone.
 */
#include "viewports/ZrViewportContextColors.h"

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrViewportContextColors, L"ZrGiContextualColors2",
                   zrrxInstantiateClass<ZrViewportContextColors>)

namespace
{
constexpr unsigned white = 0xFFFFFF;
constexpr unsigned onSheets = 1, in3d = 2; // places in a row of settings

unsigned setting(unsigned number)
{
    return ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(number);
}
} // namespace

std::optional<unsigned> ZrViewportContextColors::settingFrom(unsigned first) const
{
    // Must keep the order of ZrViewport::Context. BlockEditor is 2 and finds place 4, so a row
    // from 18 gives setting 22; Perspective3d is 4 and finds place 3, setting 21.
    constexpr unsigned places[] = {0, onSheets, 4, in3d, 3}; // by context
    return m_viewport ? std::optional(setting(first + places[m_viewport->context()])) : std::nullopt;
}

unsigned ZrViewportContextColors::glyphFrom(unsigned first) const
{
    return flagsSet(AsOnSheets) ? setting(first + onSheets) : settingFrom(first).value_or(white);
}

unsigned ZrViewportContextColors::cameraFrom(unsigned first) const
{
    const bool isBlock = m_viewport && m_viewport->context() == ZrViewport::BlockEditor;
    // Camera rows have four settings: place 4 from 113 would be 117, which already begins the next
    // row. So blocks get white, unless AsOnSheets leads to place 1.
    return isBlock && !flagsSet(AsOnSheets) ? white : glyphFrom(first);
}

ZrCmColor ZrViewportContextColors::meshFrom(unsigned first) const
{
    // With a viewport settingFrom always has a value, so it can be read without a test.
    const unsigned bgr = m_viewport ? *settingFrom(first) : setting(first + in3d);
    ZrCmColor colour;
    // Red is the lowest byte: 0x0000FF gives 255, 0, 0. The casts cut off all higher bits.
    colour.setRGB(static_cast<std::uint8_t>(bgr), static_cast<std::uint8_t>(bgr >> 8),
                  static_cast<std::uint8_t>(bgr >> 16));
    return colour;
}

void ZrViewportContextColors::setContextFlags(unsigned flags, bool on)
{
    m_flags = on ? m_flags | flags : m_flags & ~flags;
}

// The first setting of each row

unsigned ZrViewportContextColors::gridMajorLines() const
{
    return settingFrom(18).value_or(white);
}
unsigned ZrViewportContextColors::gridMinorLines() const
{
    return settingFrom(23).value_or(white);
}
unsigned ZrViewportContextColors::gridAxisLines() const
{
    return settingFrom(28).value_or(white);
}
unsigned ZrViewportContextColors::gridMajorLineTintXYZ() const
{
    return settingFrom(142).value_or(0);
}
unsigned ZrViewportContextColors::gridMinorLineTintXYZ() const
{
    return settingFrom(147).value_or(0);
}
unsigned ZrViewportContextColors::gridAxisLineTintXYZ() const
{
    return settingFrom(152).value_or(0);
}
unsigned ZrViewportContextColors::lightGlyphs() const
{
    return glyphFrom(88);
}
unsigned ZrViewportContextColors::lightHotspot() const
{
    return glyphFrom(93);
}
unsigned ZrViewportContextColors::lightFalloff() const
{
    return glyphFrom(98);
}
unsigned ZrViewportContextColors::lightStartLimit() const
{
    return glyphFrom(103);
}
unsigned ZrViewportContextColors::lightEndLimit() const
{
    return glyphFrom(108);
}
unsigned ZrViewportContextColors::cameraGlyphs() const
{
    return cameraFrom(113);
}
unsigned ZrViewportContextColors::cameraFrustrum() const
{
    return cameraFrom(117);
}
unsigned ZrViewportContextColors::cameraClipping() const
{
    return cameraFrom(121);
}
ZrCmColor ZrViewportContextColors::webMeshColor() const
{
    return meshFrom(157);
}
ZrCmColor ZrViewportContextColors::webMeshMissingColor() const
{
    return meshFrom(162);
}
ZrCmColor ZrViewportContextColors::lightShapeColor() const
{
    return meshFrom(167);
}
ZrCmColor ZrViewportContextColors::lightDistanceColor() const
{
    return meshFrom(172);
}
