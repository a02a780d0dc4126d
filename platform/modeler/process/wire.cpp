/*
 * Holds the larger parts of Writer and Reader: the checks on how many bytes are left, and the
 * curves, which go as a flag, their type and what defines them. The two switches over the type
 * mirror each other: a new kind of curve needs a case in both, with the same values in the same
 * order. Curves made of others call the same methods again for their parts.
 */
#include "modeler/process/wire.h"

#include <stdexcept>

#include "geometry/composite.h"
#include "geometry/nurbs.h"
#include "geometry/offset.h"

namespace zr::process
{

std::string_view Reader::take(std::size_t size)
{
    // Checked before anything is cut off, so a failed read leaves the rest as it was.
    if (size > m_rest.size())
        throw std::length_error("the other side has said less");
    // A view into the given bytes, not a copy: they must outlive what is done with it.
    const std::string_view taken = m_rest.substr(0, size);
    m_rest.remove_prefix(size);
    return taken;
}

std::size_t Reader::sizeOfList(std::size_t least)
{
    const auto size = next<std::size_t>();
    // Keeps a wrong count from asking for huge memory. With 80 bytes left and at least 24 for each
    // element, 3 pass and 4 throw. Dividing can't overflow, as size * least could.
    if (size > m_rest.size() / least)
        throw std::length_error("the other side has said less");
    return size;
}

void Reader::get(const ZrGePoint3d*& point)
{
    const auto given = next<std::optional<ZrGePoint3d>>();
    // The list holds pointers, so the point stays where it is when the list grows. It lives as
    // long as the reader.
    point = given ? m_points.emplace_back(std::make_unique<ZrGePoint3d>(*given)).get() : nullptr;
}

void Reader::get(const ZrGeCurve3d*& curve)
{
    std::unique_ptr<ZrGeCurve3d> own;
    get(own);
    // The reader keeps the curve, and the value just points to it, so the reader must outlive the
    // value.
    curve = own ? m_curves.emplace_back(std::move(own)).get() : nullptr;
}

namespace
{
template <class Curve> const Curve& as(const ZrGeCurve3d& curve)
{
    // Without a check: the caller must have looked at type() first.
    return static_cast<const Curve&>(curve);
}
} // namespace

void Writer::put(const ZrGeCurve3d* curve)
{
    put(curve != nullptr);
    if (!curve)
        return;
    put(curve->type());
    switch (curve->type()) {
    case ZrGe::kLine3d:
    case ZrGe::kRay3d:
    case ZrGe::kLineSeg3d: {
        // The three kinds send the same, a point and a vector; the type before them tells the
        // reader which class to make.
        const auto& line = as<ZrGeLinearEnt3d>(*curve);
        return (*this)(line.pointOnLine(), line.givenDirection());
    }
    case ZrGe::kCircArc3d: {
        const auto& arc = as<ZrGeCircArc3d>(*curve);
        return (*this)(arc.center(), arc.normal(), arc.refVec(), arc.radius(), arc.startAng(), arc.endAng());
    }
    case ZrGe::kEllipArc3d: {
        const auto& arc = as<ZrGeEllipArc3d>(*curve);
        return (*this)(arc.center(), arc.majorAxis(), arc.minorAxis(), arc.majorRadius(), arc.minorRadius(),
                       arc.startAng(), arc.endAng());
    }
    case ZrGe::kPolyline3d: return put(as<ZrGePolyline3d>(*curve).points());
    case ZrGe::kCompositeCrv3d: {
        const auto& chain = as<ZrGeCompositeCurve3d>(*curve);
        // The pieces follow their count, each with its own flag and type, so a chain may hold
        // other chains.
        put(chain.numCurves());
        for (int i = 0; i < chain.numCurves(); ++i)
            put(&chain.curveAt(i));
        return;
    }
    case ZrGe::kOffsetCurve3d: {
        const auto& offset = as<ZrGeOffsetCurve3d>(*curve);
        put(offset.curve());
        return (*this)(offset.normal(), offset.offsetDistance(), offset.interval());
    }
    case ZrGe::kNurbCurve3d: {
        const auto& spline = as<ZrGeNurbCurve3d>(*curve);
        return (*this)(spline.degree(), spline.knots().values(), spline.points(), spline.weights(),
                       spline.isPeriodic());
    }
    // An error of the program, unlike bytes that can't be read, hence another exception than in
    // the reader.
    default: throw std::logic_error("no curve that the kernel takes");
    }
}

void Reader::get(std::unique_ptr<ZrGeCurve3d>& curve)
{
    curve.reset();
    if (!next<bool>())
        return;
    // These take the next bytes when called, and C++ leaves open in which order arguments are
    // worked out. So values are read into variables first, and a call that makes a curve has at
    // most one read among its arguments.
    const auto point = [this] { return next<ZrGePoint3d>(); };
    const auto vector = [this] { return next<ZrGeVector3d>(); };
    const auto real = [this] { return next<double>(); };
    const auto type = next<ZrGe::EntityId>();
    // The pointer is null and not used; it just carries the class to make.
    const auto line = [&]<class Line>(Line*) {
        const ZrGePoint3d start = point();
        curve = std::make_unique<Line>(start, vector());
    };
    switch (type) {
    case ZrGe::kLine3d: return line(static_cast<ZrGeLine3d*>(nullptr));
    case ZrGe::kRay3d: return line(static_cast<ZrGeRay3d*>(nullptr));
    case ZrGe::kLineSeg3d: return line(static_cast<ZrGeLineSeg3d*>(nullptr));
    case ZrGe::kCircArc3d: {
        const ZrGePoint3d centre = point();
        // Declarations in one statement run from left to right, so this keeps the order of the
        // bytes.
        const ZrGeVector3d normal = vector(), reference = vector();
        const double radius = real(), start = real();
        curve = std::make_unique<ZrGeCircArc3d>(centre, normal, reference, radius, start, real());
        return;
    }
    case ZrGe::kEllipArc3d: {
        const ZrGePoint3d centre = point();
        const ZrGeVector3d major = vector(), minor = vector();
        const double majorRadius = real(), minorRadius = real(), start = real();
        curve =
            std::make_unique<ZrGeEllipArc3d>(centre, major, minor, majorRadius, minorRadius, start, real());
        return;
    }
    case ZrGe::kPolyline3d:
        curve = std::make_unique<ZrGePolyline3d>(next<std::vector<ZrGePoint3d>>());
        return;
    case ZrGe::kCompositeCrv3d: {
        auto chain = std::make_unique<ZrGeCompositeCurve3d>();
        for (int left = next<int>(); left > 0; --left) {
            std::unique_ptr<ZrGeCurve3d> piece;
            get(piece);
            chain->append(std::move(piece));
        }
        curve = std::move(chain);
        return;
    }
    case ZrGe::kOffsetCurve3d: {
        std::unique_ptr<ZrGeCurve3d> base;
        get(base);
        const ZrGeVector3d normal = vector();
        curve = std::make_unique<ZrGeOffsetCurve3d>(*base, normal, real());
        // The constructor takes no interval, so it is set afterwards; it is also the last thing
        // written.
        curve->setInterval(next<ZrGeInterval>());
        return;
    }
    case ZrGe::kNurbCurve3d: {
        const int degree = next<int>();
        ZrGeKnotVector knots(next<std::vector<double>>());
        auto points = next<std::vector<ZrGePoint3d>>();
        auto weights = next<std::vector<double>>();
        curve = std::make_unique<ZrGeNurbCurve3d>(degree, std::move(knots), std::move(points),
                                                  std::move(weights), next<bool>());
        return;
    }
    // The type is copied from the bytes unchecked, so it can be a number that names no curve.
    default: throw std::length_error("no curve that anybody knows");
    }
}

} // namespace zr::process
