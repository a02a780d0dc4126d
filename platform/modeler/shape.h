// The shape of a solid, a surface or a region: numbers that never change, shared by all that look alike. An
// edit makes a new shape, so a failure leaves the old one, and copies cost a pointer.
//
// Drawings hold these tables, and edges are drawn from them. The kernel (shape_kernel.h) turns them into its
// own form when somebody needs it.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "database/ZrDbExtents.h"
#include "modeler/parts_now.h"

class ZrDbDwgFiler;
class ZrGeCurve3d;

namespace zr
{

// A curve or a surface: its kind, then what defines it in the order that the kind tells.
struct Form {
    enum Kind : std::uint8_t {
        Line,      // point, direction
        Circle,    // centre, normal, direction of angle 0, radius; in a plane: centre, both axes, radius
        Ellipse,   // the same with two radii
        Spline,    // shape/numbers.h tells what
        Plane,     // frame: origin, normal, X axis, 1 when mirrored
        Cylinder,  // frame, radius
        Cone,      // frame, radius, half angle
        Sphere,    // frame, radius
        Torus,     // frame, both radii
        SplineNet, // shape/numbers.h tells what
        Extruded,  // direction, then the kind and the numbers of a curve
        Revolved   // point and direction of the axis, then the same
    };
    Kind kind = Line;
    std::vector<double> numbers;
};

struct ShapeTables {
    struct Vertex {
        ZrGePoint3d point;
        double tolerance = 0;
    };
    struct Edge {
        int curve = -1; // none: the pole of a sphere, the tip of a cone
        double first = 0, last = 0;
        int start = -1, end = -1;
        double tolerance = 0;
    };
    // Along a loop of a face. `turn` is 0 with the edge, 1 against it, 2 and 3 for edges that bound nothing.
    struct Use {
        int edge = 0;
        int flatCurve = -1; // in the parameters of the surface; none on planes
        std::uint8_t turn = 0;
    };
    struct Face {
        int surface = 0;
        bool isReversed = false; // the solid lies on the other side
        double tolerance = 0;
        std::vector<std::vector<Use>> loops; // of a flat one the outline comes first, then the holes
    };
    struct Shell {
        std::vector<int> faces;
        bool isClosed = false;
    };
    // Lines that show how a face is bent.
    struct Isoline {
        int face = 0;
        std::vector<ZrGePoint3d> points;
    };

    std::vector<Form> curves, flatCurves, surfaces;
    std::vector<Vertex> vertices;
    std::vector<Edge> edges;
    std::vector<Face> faces;
    std::vector<Shell> shells;
    std::vector<std::vector<int>> lumps; // the shells round each piece of a solid; other shells are sheets
    std::vector<Isoline> isolines;
    int isolineCount = 0; // a full turn has so many
    ZrDbExtents box;
};

class Shape
{
public:
    explicit Shape(ShapeTables tables, std::shared_ptr<const void> kernelForm = nullptr);

    const ShapeTables& tables() const { return m_tables; }
    const ZrDbExtents& box() const { return m_tables.box; }
    bool isSolid() const { return !m_tables.lumps.empty(); }
    // Both ends of a seam lie in the same face: nobody sees it.
    bool isSeam(int edge) const { return m_isSeam[static_cast<std::size_t>(edge)]; }
    std::vector<int> edgesOf(int face) const; // loop by loop; a seam comes twice
    // Null for the tip of a cone and the like.
    std::unique_ptr<ZrGeCurve3d> edgeCurve(int edge) const;

    // For each edge by how many degrees its faces turn there; 1 at the least, also where they go on into each
    // other. 0: nobody knows, or only one face ends there. Worked out once: each hidden view asks.
    const std::vector<int>& creases() const;

    const std::shared_ptr<const PartNumbers>& numbers() const { return m_numbers; } // see parts_now.h
    void setNumbers(std::shared_ptr<const PartNumbers> numbers) const { m_numbers = std::move(numbers); }

    // Of the kernel that runs; null until it has built it.
    std::shared_ptr<const void>& kernelForm() const { return m_kernelForm; }
    // The kernel takes the tables for a body. Those of a damaged record may be none.
    bool isProven() const { return m_isProven; }
    void setProven() const { m_isProven = true; } // any thread

private:
    ShapeTables m_tables;
    std::vector<bool> m_isSeam;
    mutable std::shared_ptr<const PartNumbers> m_numbers = std::make_shared<const PartNumbers>();
    mutable std::shared_ptr<const void> m_kernelForm;
    mutable std::atomic<bool> m_isProven;
    mutable std::once_flag m_hasCreases;
    mutable std::vector<int> m_creases;
};

using SharedShape = std::shared_ptr<const Shape>;

SharedShape movedShape(const Shape& shape, const ZrGeVector3d& offset);

// Null shapes are stored, too. A damaged record reads as none, and the filer tells.
void writeShape(ZrDbDwgFiler& filer, const SharedShape& shape);
SharedShape readShape(ZrDbDwgFiler& filer);

} // namespace zr
