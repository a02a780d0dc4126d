/*
 * Keeps the distance with each document's globals; without a document it reads as 1 and setting it
 * does nothing.
 */
#include "requests/scale_reference.h"

#include "application/ZrDocGlobals.h"

namespace
{
struct ScaleReference {
    double distance = 1;
};
} // namespace

double scaleReference()
{
    return GetDocGlobals() ? GetDocGlobals()->part<ScaleReference>().distance : 1;
}

void setScaleReference(double distance)
{
    if (GetDocGlobals())
        GetDocGlobals()->part<ScaleReference>().distance = distance;
}
