// Commands that combine and measure solids.
#pragma once

void unionCommand();
void intersectCommand();
void subtractCommand();
void massAndAreaPropCommand(); // MASSPROP
