// What opening and closing ask of external references.
#pragma once

void end_xscan();
bool zorvRegenXref(); // draws them anew; false: there is no drawing
