// A point as text: "3,4", "@3,4", "@5<90", "*1,2,3", and with Z also "5<90<30" and "5<90,3".
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/ZrString.h"
#include "snapping/PacqNode.h"

class PointText
{
public:
    // Points are local; "@" starts from `last`.
    PointText(const wchar_t* text, bool takesZ, const ZrGePoint3d& last, PacqExpression lastExpression);

    // An empty result means that the text is no point, so the caller can try it as something else.
    std::optional<ZrGePoint3d> read();

    bool hasZ() const { return m_hasZ; }
    bool isRelative() const { return m_isRelative; }
    bool isPolar() const { return m_isPolar; }
    // For "@3,4" from a last point of 10,10 this holds 3,4, while read() gives 13,14.
    const ZrGeVector3d& typed() const { return m_typed; } // x and y as they were typed
    double distance() const { return m_distance; }
    double angle() const { return m_angle; }
    const PacqExpression& expression() const { return m_expression; }

private:
    ZrString m_text;
    const bool m_takesZ;
    // A copy, so "@" keeps its start even if the caller's last point moves meanwhile.
    const ZrGePoint3d m_last;
    const PacqExpression m_lastExpression;
    PacqExpression m_expression;
    ZrGeVector3d m_typed;
    double m_distance = 0;
    double m_angle = 0;
    // No accessor tells of this one, as callers get points that are already local.
    bool m_isWorld = false;
    bool m_isRelative = false;
    bool m_isPolar = false;
    bool m_hasZ = false;

    bool readPolar();
    bool readCartesian();
    ZrGePoint3d toLocal() const;
};
