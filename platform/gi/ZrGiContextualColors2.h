// Colours that the user has chosen for grids and for the glyphs of lights and cameras, as they suit one view.
// Numbers have red in the low byte; tints are switches: each axis has a colour of its own.
#pragma once

#include "gi/colour.h"
#include "runtime/ZrRxClass.h"

class ZrGiContextualColors2 : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiContextualColors2)

public:
    virtual unsigned gridMajorLines() const = 0;
    virtual unsigned gridMinorLines() const = 0;
    virtual unsigned gridAxisLines() const = 0;
    virtual unsigned gridMajorLineTintXYZ() const = 0;
    virtual unsigned gridMinorLineTintXYZ() const = 0;
    virtual unsigned gridAxisLineTintXYZ() const = 0;
    virtual unsigned lightGlyphs() const = 0;
    virtual unsigned lightHotspot() const = 0;
    virtual unsigned lightFalloff() const = 0;
    virtual unsigned lightStartLimit() const = 0;
    virtual unsigned lightEndLimit() const = 0;
    virtual unsigned cameraGlyphs() const = 0;
    virtual unsigned cameraFrustrum() const = 0;
    virtual unsigned cameraClipping() const = 0;
    virtual void setContextFlags(unsigned flags, bool on) = 0;
    virtual bool flagsSet(unsigned flags) const = 0; // any of them
    virtual ZrCmColor webMeshColor() const = 0;
    virtual ZrCmColor webMeshMissingColor() const = 0;
    virtual ZrCmColor lightShapeColor() const = 0;
    virtual ZrCmColor lightDistanceColor() const = 0;
};
