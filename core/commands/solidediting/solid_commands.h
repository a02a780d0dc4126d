// Commands that combine, cut and measure solids and areas.
#pragma once

void unionCommand();
void intersectCommand();
void subtractCommand();
void sliceCommand();
void sectionCommand();
void regionCommand();
void massAndAreaPropCommand(); // MASSPROP
void stloutCommand();
void solidEditCommand();
void xedgesCommand();
void imprintCommand();
