// Commands that combine, cut and measure solids and areas.
#pragma once

class ZrString;
struct EntityPick;

void unionCommand();
void intersectCommand();
void subtractCommand();
void sliceCommand();
void sectionCommand();
void regionCommand();
void massAndAreaPropCommand();                      // MASSPROP
void stloutCommand(const ZrString* path = nullptr); // null: asks for it
void print3dCommand();                              // hands the file to a program of the user's
void acisoutCommand(const ZrString* path = nullptr);
void acisinCommand(const ZrString* path = nullptr);
void solidEditCommand();
void xedgesCommand();
void imprintCommand();
void brepCommand();
void offsetEdgeCmd();
void surfExtractCurveCmd();
void projectGeometryCommand();

// FILLET and CHAMFER hand solids over, with the edge that was clicked.
void roundEdgesFrom(const EntityPick& pick);
void bevelEdgesFrom(const EntityPick& pick);
