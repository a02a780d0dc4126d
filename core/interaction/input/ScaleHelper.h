// What a distance that the user shows means as a factor: against half the longest side of what is scaled,
// so that objects first stay as they are. A typed number is the factor itself.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrString.h"

class SSet;

class ScaleHelper
{
public:
    explicit ScaleHelper(const SSet& objects);
    ~ScaleHelper() { resetReferenceLength(); }
    ScaleHelper(const ScaleHelper&) = delete;
    ScaleHelper& operator=(const ScaleHelper&) = delete;

    void resetReferenceLength(); // distances count as they are

    double convertToRelativeScaleFactor(double value, bool isTyped) const
    {
        return isTyped ? value : value / m_reference;
    }

    // Watchers of the input hear that a factor is asked for, and which one came. The point is local.
    static void sendBeginGetScaleFactor(const ZrGePoint3d& base, const ZrString& keywords);
    static void sendEndGetScaleFactor(int status, const ZrString& keywords, double factor); // UDStatus

private:
    static int getScaleCommandVersion(); // the form in which users run SCALE

    double m_reference = 1;
};
