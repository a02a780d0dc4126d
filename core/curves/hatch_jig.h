// Hands an arc that is being drawn to a hatch that follows it.
#pragma once

class ZrDbArc;
class ZrDbEntity;
class ZrHatchDrawJig;

class ZrHatchArcDragAlternativeInterface
{
public:
    explicit ZrHatchArcDragAlternativeInterface(ZrHatchDrawJig*) {}
    ZrDbEntity* dragEntity() const { return nullptr; }
    void updateDragEntity(ZrDbArc*) {}
};
