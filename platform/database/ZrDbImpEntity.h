// The data that all entities share.
#pragma once

#include <memory>

#include "database/ZrDbImpObject.h"
#include "geometry/points.h"
#include "gi/codes.h"
#include "gi/colour.h"
#include "gi/lineweight.h"

class ZrDbDwgFiler;

namespace zr
{
class Parts;
}

// Normal and thickness of flat entities. Nearly all have the usual ones, and then it is one pointer.
class ZrDbExtrusion
{
public:
    ZrDbExtrusion() = default;
    ZrDbExtrusion(const ZrDbExtrusion&) = delete;
    ZrDbExtrusion& operator=(const ZrDbExtrusion&) = delete;
    ~ZrDbExtrusion() { delete m_values; }

    const ZrGeVector3d& normal() const { return m_values ? m_values->normal : ZrGeVector3d::kZAxis; }
    double thickness() const { return m_values ? m_values->thickness : 0; }
    bool isUsual() const { return !m_values; }
    void set(const ZrGeVector3d& normal, double thickness);
    // False and unchanged for a matrix that flattens the plane. Mirrored: what ran counter-clockwise about
    // the normal now runs clockwise.
    bool transformBy(const ZrGeMatrix3d& matrix, bool& mirrored);

    void out(ZrDbDwgFiler* filer) const;
    void in(ZrDbDwgFiler* filer);

private:
    struct Values {
        ZrGeVector3d normal;
        double thickness;
    };
    Values* m_values = nullptr;
};

class ZrDbImpEntity : public ZrDbImpObject
{
public:
    // The number of its kind in old lists; 26 for every kind that they don't know.
    virtual int tcode() const { return 26; }
    void fields(zr::Fields& f) override;
    virtual zr::Parts* parts() { return nullptr; }   // vertices or attributes, if its kind has any
    virtual bool isComplex() const { return false; } // and they follow it
    virtual const ZrDbExtrusion* extrusion() const { return nullptr; } // of flat entities

    // What few entities have.
    struct Rare {
        ZrDbStub* material = nullptr; // null: by layer
        ZrDbStub* plotStyle = nullptr;
        ZrDb::PlotStyleNameType plotStyleType = ZrDb::kPlotStyleByLayer;
        ZrString colorBook, colorName; // of a colour out of a book
        bool operator==(const Rare&) const = default;
    };
    const Rare& rare() const;
    bool hasRare() const { return m_rare != nullptr; }
    void setRare(const Rare& values);

    ZrCmEntityColor color{ZrCm::kByLayer};
    ZrDbStub* layer = nullptr;
    ZrDbStub* linetype = nullptr; // null: by layer
    double linetypeScale = 1;
    ZrCmTransparency transparency;
    short lineWeight = ZrDb::kWidthByLayer;
    bool invisible = false;
    bool notShown = false; // now, by an editor that draws it itself; neither stored nor undone

private:
    void out(ZrDbDwgFiler& filer) const;
    void in(ZrDbDwgFiler& filer);

    std::unique_ptr<const Rare> m_rare; // null: the usual ones
};
