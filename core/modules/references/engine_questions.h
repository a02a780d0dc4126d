// What opening and closing ask of external references.
#pragma once

bool zorvRegenXref(); // draws them anew; false: there is no drawing
